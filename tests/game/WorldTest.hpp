#pragma once
#include "game/app/UIPresenterBase.hpp"
#include "game/area/WdArea.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/presentation/WdHeroPresenter.hpp"
#include "game/presentation/WorldPresenter.hpp"
#include "game/scenery/WdTrial.hpp"
#include "game/world/World.hpp"
#include "game/world/WorldService.hpp"
#include "tests/game/AppTest.hpp"

/// The game as it is played: a new player, in the first room or in any other area.
class WorldTest : public AppTest {
  public:
    World& world() const { return *BeanContainer::GetBean<WorldService>()->world; }
    WorldPresenter& presenters() const {
        return *cast<WorldPresenter>(BeanContainer::GetBean<WorldService>()->presenters);
    }
    WdHero& hero() const { return *world().hero; }
    WdHeroActor& actor() const { return *presenters().heroPresenter()->heroActor; }

    /// Until the hero may move.
    void openWorld() {
        IntroUIPresenter::firstScene = "World";
        Scenes::load("Intro");
        ASSERT_TRUE(until([] { return App::ready; }));
        if (!scenes) WdTrial::ForgetScenes();
        ASSERT_TRUE(until([] {
            const Ref<WorldService> service = BeanContainer::GetBean<WorldService>();
            return App::ready && service->world && service->world->hero && service->world->hero->actor;
        }));
        seconds(1.5);
    }
    /// A new world that begins in this area.
    void openArea(WdAreaKey key, int hour = 12) {
        openTest();  // the world before has to end first
        if (!scenes) WdTrial::ForgetScenes();
        WdTrial::ReadyWorld({.key = key, .hour = hour, .seed = 5});
        scene("World");
        ASSERT_TRUE(until([] {
            const Ref<World> world = BeanContainer::GetBean<WorldService>()->world;
            return world && world->hero && world->hero->actor;
        }));
    }
    /// Through a gate, until the hero has come in.
    void enter(int act, int level) {
        WdAreaEntrance entrance;
        entrance.to = WdAreaKey::Build(act, level);
        entrance.method = WdAreaEntranceMethod::Gate;
        world().ChangeArea(entrance);
        ASSERT_TRUE(until([&] { return world().area->key() == *entrance.to; }));
    }

  protected:
    /// Whether the story begins by itself and holds the world; people talk anyway.
    bool scenes = false;

    void TearDown() override {
        IntroUIPresenter::firstScene.clear();
        AppTest::TearDown();
    }
};
