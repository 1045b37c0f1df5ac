/*
 * Hands out pooled copies of projectiles by code, and the guide line that shows an aim beforehand.
 * The agency fills its map from its direct children when it is created, and Get draws on that map
 * from then on. A guide runs on two tracks after Play: a routine fades the line in and out and
 * returns it to the pool, while Arrange places it one frame later.
 */
#include "game/views/WdProjectileAgency.hpp"

#include "engine/core/Log.hpp"
#include "game/app/App.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/area/WdArea.hpp"
#include "game/views/PxLineDrawer.hpp"
#include "game/world/WdISharedRes.hpp"

REGISTER(WdProjectileAgency);
REGISTER(WdProjectileGuide);

void WdProjectileAgency::onCreate() {
    if (!App::ready) return;
    for (const Ref<SceneNode>& child : node().children())
        if (auto* projectile = child->get<WdProjectile>()) {
            projectiles[projectile->code()] = projectile;
            // Further codes share the one template. Where two children claim the same code, the
            // later child wins.
            for (int code : projectile->codes) projectiles[code] = projectile;
        }
}

Ref<WdProjectile> WdProjectileAgency::Get(int skillCode) {
    auto mold = projectiles.find(skillCode);
    // GetSkill comes through here too: skill 7 looks for 10007 and then falls back to 0, not to 7.
    if (mold == projectiles.end()) mold = projectiles.find(0);
    if (mold != projectiles.end()) return goPooler->Get(mold->second, &WdShotScene::GetBucketFor(_unitType));
    log::error(str("No projectile for code:", skillCode));
    return nullptr;
}

Ref<WdProjectileGuide> WdProjectileAgency::GetGuide() {
    return goPooler->Get(_guideMold, &WdShotScene::GetBucketFor(WdUnitType::Hero));
}

void WdProjectileAgency::fields(rec::Fields& v) { v("unitType", _unitType)("guideMold", _guideMold); }

// --- Where a shot will go

void WdProjectileGuide::Play(WdUnit& owner, WdUnit& target, float guideSec,
                             std::function<void(Vec2)> onUpdateGuide) {
    this->owner = &owner;
    this->target = &target;
    this->guideSec = guideSec;
    this->onUpdateGuide = std::move(onUpdateGuide);
    node().setActive(true);
    run(guide());
    // Arranged once, so the line keeps its place and direction even if the target moves on.
    runNextFrame([this] { Arrange(); });
}

Routine<> WdProjectileGuide::guide() {
    auto fade = [this](float from, float to) {
        return TweenExtensions::RunEase(EaseType::easeOutQuad, 0.1f, [this, from, to](float v) {
            line->SetColor(line->color.withAlpha(lerp(from, to, v)));
        });
    };
    co_await fade(0, 1);
    co_await seconds(guideSec - 0.15f);
    co_await fade(alpha, 0);
    goPooler->Return(this);
}

bool WdProjectileGuide::isHere(const Ref<WdUnit>& unit) const {
    // Between Play and the next frame a unit may lose its core or leave the area; the area must
    // still know it by its key.
    return unit && unit->core() && unit->ws().area && unit->ws().area->GetUnit(unit->key());
}

void WdProjectileGuide::Arrange() {
    if (!isHere(owner) || !isHere(target)) return;
    const Vec2 start = owner->core()->projAnchor(0), aim = WdShotScene::bodyOf(*target);
    owner->LookAt(aim);
    // The caller learns the same point that the line is drawn to, so a shot can follow the guide.
    if (onUpdateGuide) onUpdateGuide(aim);
    const Vec2 direction = WdProjectile::Normalized(aim - start);
    // Begins at the owner's edge rather than inside its body: from (0, 0) with radius 0.5 and an
    // aim to the right, the node stands at (0.5, 0).
    node().setLocalPosition(start + direction * owner->radius());
    line->LineTo(direction * 10);
}

// Without an owner an Arrange that is still waiting ends at its first check.
void WdProjectileGuide::OnGoingIntoPool() { owner = nullptr; }

void WdProjectileGuide::fields(rec::Fields& v) { v("line", line)("alpha", alpha); }
