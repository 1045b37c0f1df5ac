#pragma once
// The training gym, or another place, on the screen, with a hero who stands still and the enemies that a test
// puts there.
#include "game/app/App.hpp"
#include "game/area/WdArea.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/presentation/WdHeroFactory.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/scenery/WdAreaPreview.hpp"
#include "game/units/WdEnemyService.hpp"
#include "game/views/WdEnemyPresenter.hpp"
#include "game/views/WdProjectile.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/views/WdUnitRadar.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"
#include "tests/engine/GameTest.hpp"

/// As much of the world scene as a fight needs.
struct RingPresenter : Component, IWorldPresenter {
    Ref<WdCamera> camera;
    Ref<WdAreaPresenter> area;
    Ref<WdUnitFactory> factory;
    Ref<WdEnemyPresenter> enemies;
    std::vector<Ref<NavSurface>> ground;

    Ref<WdCamera> mainCam() const override { return camera; }
    Ref<WdHeroPresenter> heroPresenter() const override { return nullptr; }
    Ref<WdEnemyPresenter> enemyPresenter() const override { return enemies; }
    Ref<WdObjectPresenter> objectPresenter() const override { return nullptr; }
    Ref<WdResourcePresenter> resourcePresenter() const override { return nullptr; }
    Ref<WdDropMaterialPresenter> dropMaterialPresenter() const override { return nullptr; }
    Ref<WdNpcPresenter> npcPresenter() const override { return nullptr; }
    Ref<WdBuildingPresenter> buildingPresenter() const override { return nullptr; }
    Ref<WdAreaPresenter> areaPresenter() const override { return area; }
    const std::vector<Ref<NavSurface>>& navMeshes() const override { return ground; }
    Ref<WdIScriptPresenter> scripts() const override { return nullptr; }
    Ref<WduUIPresenter> ui() const override { return nullptr; }
    Ref<WduIPopups> popups() const override { return nullptr; }
    Ref<WduIAlerts> alerts() const override { return nullptr; }
    Ref<WduColorPalette> palette() const override { return nullptr; }
    Ref<WdUnitFactory> unitFactory() const override { return factory; }
    void SetUnitFactory(Ref<WdUnitFactory> factory) override { this->factory = factory; }
};

/// Counts what the hero loses.
struct Wounds : Object {
    Ref<WdHero> hero;
    float sum = 0;
    void OnAttack(Ref<WdDamageSet> damages) {
        for (const WdDamage& damage : damages->damages)
            if (damage.to == hero->key()) sum += damage.amount;
    }
};

class Ring : public GameTest {
  public:
    AutoWired<WorldService> service;
    AutoWired<WdEnemyService> enemyService;
    AutoWired<GoPooler> pooler;
    Ref<World> world;
    Ref<WdHero> hero;
    Ref<RingPresenter> presenter;
    Ref<Wounds> wounds = make<Wounds>();
    WdAreaKey place = WdAreaKey::Build(99, 1);
    WdVec middle;  // of the ring, where the hero stands

    void SetUp() override {
        GameTest::SetUp();
        log::quietBelow = LogType::Info;
        Files::makeFolder(URL::localRoot());
        BeanContainer::Reset();
        auto started = run(nullptr, BeanContainer::Initialize());
        ASSERT_TRUE(until([&] { return started.done(); }));
        App::ready = true;
        WdAreaPreview::ReadyWorld({place, 12, 5});
        SceneNode* root = Scenes::root().addChild("World");
        presenter = root->add<RingPresenter>();
        service->presenters = presenter.get();
        Scenes::load("Factory", LoadMode::Beside);
        frames(2);
        service->Boot();
        world = service->world;
        hero = wounds->hero = world->hero;
        world->eventBus->onAttack.Add(wounds.get(), &Wounds::OnAttack);
        showArea(*root);
        for (const auto& [no, enemy] : WdArea::Units<WdEnemy>(world->area->enemies)) enemy->Kill();
        seconds(1.5f);
        newEnemy(190, {0, 6});  // an area without enemies would take no new ones
        frames(3);
        items = pooler->GetAliveItems().size();
    }
    void TearDown() override {
        service->presenters = nullptr;
        world = nullptr;
        hero = wounds->hero = nullptr;
        WdWorldObject::EndAll();
        GameTest::TearDown();
        BeanContainer::Reset();
        App::ready = false;
        log::quietBelow = LogType::Debug;
    }

    Ref<WdEnemy> newEnemy(int code, WdVec fromHero, bool boss = false) {
        auto enemy =
            make<WdEnemy>(enemyService->NewEnemy(world->area->key(), code, 1, 0, middle + fromHero, boss));
        enemy->playBirth = false;
        enemy->Boot(*world);
        world->area->AddEnemy(enemy, true);
        return enemy;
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
            return enemies.size() == 1 && pooler->GetAliveItems().size() <= items;
        }));
    }
    std::vector<Ref<WdProjectile>> shots() const {
        std::vector<Ref<WdProjectile>> flying;
        for (const Ref<GoItem>& item : pooler->GetAliveItems())
            if (auto shot = cast<WdProjectile>(item)) flying.push_back(shot);
        return flying;
    }

  private:
    size_t items = 0;  // from the pool, while nothing happens

    void showArea(SceneNode& root) {
        Molds::instantiate("World/Scenery", &root);
        presenter->area = root.getInChildren<WdAreaPresenter>();
        presenter->camera = root.getInChildren<WdCamera>();
        presenter->camera->radar = presenter->camera->node().addChild("Radar")->add<WdUnitRadar>();
        presenter->ground = {presenter->area->getInChildren<NavSurface>()};
        presenter->area->Boot(*world);
        presenter->enemies = root.add<WdEnemyPresenter>();
        presenter->enemies->Boot(*world);
        middle = world->area->bp().rooms.back()->rect.center();
        hero->entity->pos = middle;
        presenter->factory->heroFactory().Generate(*hero);
        presenter->camera->SetTarget(hero, 0);
    }
};
