#pragma once
#include "game/app/Bec.hpp"
#include "game/app/EnvironmentService.hpp"
#include "game/app/IntroUIPresenter.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/world/WdRandom.hpp"
#include "tests/engine/GameTest.hpp"

/// The whole program as a player gets it: an empty data folder, and nothing started yet.
class AppTest : public GameTest {
  public:
    /// Through intro and logo to the title, with everything on it in its place.
    void openTitle() {
        Scenes::load("Intro");
        ASSERT_TRUE(until([] { return Scenes::active() == "Title"; }));
        seconds(1.5);
    }
    /// All services and an empty screen.
    void openTest() {
        Files::makeFolder(URL::localRoot());
        scene("Test");
        ASSERT_TRUE(App::ready);
    }
    void restart() {
        App::mainUI->SwitchScene(SceneType::Intro);
        until([] { return Scenes::active() == "Intro"; });
    }
    /// As once there are a server, a page and an address for letters.
    static void setAddresses() {
        Environment& env = *BeanContainer::GetBean<EnvironmentService>()->env;
        env.apiHost = "https://account.mizzlewick.invalid";
        env.site = "https://mizzlewick.invalid/";
        env.contact = "hello@mizzlewick.invalid";
    }
    std::vector<std::string> logged(const std::string& start) const {
        std::vector<std::string> found;
        for (const LogRecord& r : records)
            if (r.text.starts_with(start)) found.push_back(r.text.substr(start.size()));
        return found;
    }

  protected:
    void SetUp() override {
        GameTest::SetUp();
        // Or each test would go on where the one before it has stopped.
        WdRandom::instance().seed = WdRandomUtil::rand().seed = 1;
        Bec::instance.Clear();
        App::ready = IntroUIPresenter::logoDisplayed = false;
        URL::phase = "Production";
        BeanContainer::Reset();
        Bec::instance.Clear();  // its clock starts anew as well
    }
    void TearDown() override {
        GameTest::TearDown();
        log::onException = nullptr;
        BeanContainer::Reset();
        App::ready = false;
    }
};
