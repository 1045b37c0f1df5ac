/*
 * Gives enemy attacks three aids: bringing further enemies into the area, choosing a landing cell
 * near the hero, and building the element line of a shot. The first two work on the current area
 * of the shared resources, the third needs nothing but the shot's number.
 */
#include "game/units/WdEmAttackHelpers.hpp"

#include "game/area/WdArea.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdEnemyService.hpp"
#include "game/units/WdHero.hpp"

void WdEmAttackWombHelper::Spawn(int code, int level, float rewardRate, WdVec pos, bool playBirth,
                                 bool foundHero) {
    Ref<WdArea> area = ws->area;
    if (area->IsCleared()) return;
    Ref<WdEnemyEntity> record = enemyService->NewEnemy(area->key(), code, level, rewardRate, pos, false);
    // NewEnemy may give no record; then nothing joins the area.
    if (!record) return;
    auto enemy = make<WdEnemy>(record);
    enemy->Boot(*ws);
    enemy->SetPlayBirth(playBirth);
    if (foundHero) enemy->SetFoundHero(false);
    area->AddEnemy(enemy, true);
}

WdVec WdEmJumpHelper::GetMovePos(WdEnemy& enemy, int range, int minLen) {
    WdArea& area = *enemy.ws().area;
    const BpMap& map = *area.bp().map;
    WdVecInt center = enemy.ws().hero->pos().Floor();
    std::vector<WdVecInt> cells;
    for (int dy = -range; dy <= range; ++dy) {
        for (int dx = -range; dx <= range; ++dx) {
            WdVecInt cell = center + WdVecInt{dx, dy};
            int len2 = dx * dx + dy * dy;
            // The lower bound is exclusive, the upper one is not: with range 3 and minLen 2, (2,0)
            // gives 4 and is out, while (2,1) with 5 and (3,0) with 9 are in.
            if (len2 <= minLen * minLen || len2 > range * range) continue;
            if (!map.Contains(cell) || !area.IsFree(cell)) continue;
            BpTileType type = map.At(cell).type;
            if (type != BpTileType::Room && type != BpTileType::Corridor) continue;
            if (enemy.ws().hero->CanReach(cell.ToWdVec() + WdVec::half)) cells.push_back(cell);
        }
    }
    if (cells.empty()) return center.ToWdVec();
    return cells[size_t(WdRandom::instance().NextInt(int(cells.size())))].ToWdVec();
}

std::vector<WdStat> WdEmElementLine(int shot) {
    // Each call makes its own rule, so the lines of two shots don't share one.
    auto cc = make<RuleCc>();
    cc->fireRate = 0.8f;
    WdStatType type{};
    switch (shot) {
        case 2:
            type = WdStatType::ColdAttack;
            cc->type = WdCcType::Slow;
            cc->effect = WdCcEffectType::Cold;
            cc->duration = 1.5f;
            cc->v1 = 0.3f;
            break;
        case 3:
            type = WdStatType::LightningAttack;
            cc->type = WdCcType::Hurt;
            cc->duration = 0.5f;
            break;
        case 4:
            type = WdStatType::PoisonAttack;
            cc->type = WdCcType::DotDamage;
            cc->effect = WdCcEffectType::Poison;
            cc->duration = 3;
            break;
        default:
            // Shot 1 ends here: the empty list leaves the enemy's own attack lines as they are.
            return {};
    }
    return {WdStat(type, 1, 1, {}, cc)};
}
