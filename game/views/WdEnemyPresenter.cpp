/*
 * Puts enemies on show and reacts to their deaths, and runs the training gym. Births and PlayAll()
 * meet in PlayEnemy(), which records the encounter and has the factory build the view; a death is
 * counted, and that of the last boss ends the remaining enemies too. The gym part heals the hero
 * at intervals and turns key numbers into new enemies, which it adds to the current area.
 */
#include "game/views/WdEnemyPresenter.hpp"

#include "game/app/SoundService.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/area/WdArea.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdEnemyService.hpp"
#include "game/units/WdHero.hpp"
#include "game/views/WdEnemyFactory.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdStats.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdEnemyPresenter);
REGISTER(WdGymPresenter);

static constexpr int finalBoss = 2999;

void WdEnemyPresenter::Boot(World& world) {
    boot(world, world.eventBus->onEnemyActorReturn);
    world.eventBus->onEnemyBorn.Add(this, &WdEnemyPresenter::OnEnemyBorn);
    world.eventBus->onEnemyDead.Add(this, &WdEnemyPresenter::OnEnemyDead);
}

void WdEnemyPresenter::PlayAll() {
    const Ref<WdArea> area = world->area;
    for (const auto& [no, enemy] : WdArea::Units<WdEnemy>(area->enemies)) PlayEnemy(*enemy);
    // Walks over a copy, so changes to the list of bodies during the loop do no harm.
    for (const auto& body : std::vector(area->deadBodies)) PlayEnemy(*body);
}

void WdEnemyPresenter::PlayEnemy(WdEnemy& enemy) {
    const WdAreaKey area = world->area->key();
    // Gym enemies don't count as met, nor their deaths as kills.
    if (!area.IsGym()) accountService->account->FindEnemy(enemy.code());
    add(worldService->presenters->unitFactory()->enemyFactory().Generate(enemy));
    if (area.IsParty()) enemy.SetFoundHero(true);
}

void WdEnemyPresenter::OnEnemyDead(Ref<WdEnemy> enemy) {
    const Ref<WdArea> area = world->area;
    if (!area->key().IsGym() && !area->key().IsParty()) accountService->account->KillEnemy(enemy->code());
    // The dead enemy may still be in the list, so it is left out of the search for another boss.
    const bool bossLeft = std::ranges::any_of(area->enemies, [&](const auto& other) {
        return other.second != enemy && other.second->entity->boss;
    });
    // With two bosses the first death stops here; only the second goes on to end the rest.
    if (!enemy->entity->boss || bossLeft) return;
    // Waits a frame, so that the kills don't happen inside the handling of this death. The area is
    // captured, so they hit the boss's own area even if the world has moved to another. Each kill
    // comes back to OnEnemyDead() and stops at the boss check.
    runNextFrame([area] {
        for (const auto& [no, rest] : WdArea::Units<WdEnemy>(area->enemies)) rest->Kill();
    });
    if (enemy->code() != finalBoss) return;
    runAfter(1, [this] {
        worldService->presenters->alerts()->OpenAlert(WduAlertType::Default,
                                                      sbService->Get("common.congratulations"));
        soundService->PlayFx("complete", true);
    });
}

// --- The gym

void WdGymPresenter::fields(rec::Fields& v) { v("enemyKeymap", enemyKeymap); }

void WdGymPresenter::Boot(World& world) {
    this->world = &world;
    world.eventBus->onEnemyBorn.Add(this, &WdGymPresenter::OnEnemyBorn);
}

void WdGymPresenter::onFrame() {
    if (!world || !world->area || !world->area->key().IsGym() || !world->hero) return;
    const double now = world->time.timestamp;
    // Heals once more than 2 seconds of world time have passed, by the full life total; a dead
    // hero is not brought back this way.
    if (now - lastHeal <= 2 || world->hero->IsDead()) return;
    world->hero->stats()->AddHp(world->hero->stats()->totalLife);
    lastHeal = now;
}

void WdGymPresenter::OnKeyMap(int index) {
    // Keys count from 1, the list from 0: key 1 takes the first entry. Numbers outside the list do
    // nothing.
    if (index >= 1 && index <= int(enemyKeymap.size())) NewGymEnemy(enemyKeymap[size_t(index - 1)]);
}

void WdGymPresenter::NewGymEnemy(int code) {
    if (code == 0) return;
    // Asked before a record is made, so an enemy that can't be shown never enters the area.
    if (!worldService->presenters->unitFactory()->enemyFactory().HasCore(code))
        return world->hero->actor->PlaySimpleTalk("Not implemented yet");
    const auto& rooms = world->area->entity->bp->rooms;
    // The new enemy stands 4 units below the top of the last room in the blueprint.
    const WdVec top = rooms.back()->rect.top();
    Ref<WdEnemyEntity> record =
        enemyService->NewEnemy(world->area->key(), code, 1, 0, top + WdVec::down * 4, false);
    if (!record) return;
    auto enemy = make<WdEnemy>(record);
    enemy->Boot(*world);
    world->area->AddEnemy(enemy, true);
    world->hero->stats()->RecoverAll();
}
