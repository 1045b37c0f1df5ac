#pragma once
// The sparring ring of the running game, or another place, with a hero who stands still and the enemies that
// a test puts there.
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/scenery/WdProvingGround.hpp"
#include "game/units/WdEnemyService.hpp"
#include "game/views/WdEnemyPresenter.hpp"
#include "game/views/WdProjectile.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/views/WdUnitRadar.hpp"
#include "game/world/WdEventBus.hpp"
#include "tests/game/WorldTest.hpp"

/// Counts what the hero loses.
struct Wounds : Object {
    Ref<WdHero> hero;
    float sum = 0;
    void OnAttack(Ref<WdDamageSet> damages) {
        for (const WdDamage& damage : damages->damages)
            if (damage.to == hero->key()) sum += damage.amount;
    }
};

class Ring : public WorldTest {
  public:
    AutoWired<WdEnemyService> enemyService;
    AutoWired<GoPooler> pooler;
    Ref<World> world;
    Ref<WdHero> hero;
    Ref<WorldPresenter> presenter;
    Ref<Wounds> wounds = make<Wounds>();
    WdAreaKey place = WdAreaKey::Build(99, 1);
    WdVec middle;  // of the ring, where the hero stands

    void SetUp() override {
        WorldTest::SetUp();
        openArea(place);
        seconds(2);  // he has walked in
        world = &WorldTest::world();
        presenter = &presenters();
        hero = wounds->hero = world->hero;
        world->eventBus->onAttack.Add(wounds.get(), &Wounds::OnAttack);
        hero->entity->skills.clear();
        hero->RefreshSkills();
        middle = world->area->bp().rooms.back()->rect.center();
        hero->SetPosition(middle);
        for (const auto& [no, enemy] : WdArea::Units<WdEnemy>(world->area->enemies)) enemy->Kill();
        seconds(1.5f);
        newEnemy(190, {0, 6});  // an area without enemies would take no new ones
        frames(3);
        items = pooler->GetAliveItems().size();
    }
    void TearDown() override {
        world = nullptr;
        presenter = nullptr;
        hero = wounds->hero = nullptr;
        WorldTest::TearDown();
    }

    Ref<WdEnemy> newEnemy(int code, WdVec fromHero, bool boss = false) {
        return WdProvingGround::Put(*world, code, middle + fromHero, boss);
    }
    static WdEnemyActor& view(const Ref<WdEnemy>& enemy) {
        return dynamic_cast<WdEnemyActor&>(*enemy->actor);
    }
    /// The hero is back in the middle and well.
    void nextRound() {
        hero->SetPosition(middle);
        hero->stats()->RemoveAllCc();
        hero->stats()->RecoverAll();
        wounds->sum = 0;
    }
    /// Kills all but the one who came first, and whoever comes in their place, until nothing is left of them.
    void clear() {
        auto& enemies = world->area->enemies;
        EXPECT_TRUE(until([&] {
            for (const auto& [no, enemy] : WdArea::Units<WdEnemy>(enemies))
                if (no != enemies.begin()->first && !enemy->IsDead()) enemy->Kill();
            const size_t loot = 2 * world->area->dropItems.size();  // each with its picture
            return enemies.size() == 1 && pooler->GetAliveItems().size() <= items + loot;
        })) << left();
    }
    std::vector<Ref<WdProjectile>> shots() const {
        std::vector<Ref<WdProjectile>> flying;
        for (const Ref<GoItem>& item : pooler->GetAliveItems())
            if (auto shot = cast<WdProjectile>(item)) flying.push_back(shot);
        return flying;
    }

  private:
    std::string left() const {
        std::string names;
        for (const Ref<GoItem>& item : pooler->GetAliveItems())
            names += item->node().parent()->name + '/' + item->node().name + ' ';
        return names;
    }
    size_t items = 0;  // from the pool, while nothing happens
};
