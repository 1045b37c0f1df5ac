// Somebody who presses, taps, drags and leaves at random. Whatever he does, the log holds no errors, and a
// few calm presses give the hero back to the player. Another one: SEED=5 ./test_play
// --gtest_filter='*Monkey*'
#include "engine/ui/Button.hpp"
#include "tests/play/Grown.hpp"

class MonkeyTest : public Homecomer, public testing::WithParamInterface<const char*> {
  public:
    std::string done;  // so far, for who looks for the fault

    static int pick(int count) { return Random::range(0, count); }
    static Vec2 anywhere() { return {float(pick(int(Input::screen.x))), float(pick(int(Input::screen.y)))}; }
    void open(const std::string& place) {
        scenes = place == "Story";
        if (place == "Story") {
            openTitle();
            return tap("Story");
        }
        place == "Village" ? openVillage(2) : openArea(WdTrial::ReadKey(place));
        world().player()->asset.coin = 5000;
        world().player()->remainUnlockPoint = 5;
        hero().entity->skillPoint = 3;
        for (const auto& [code, rule] : rules->materials)
            if (rule->category != WdResourceCategory::PartyCard) materials->AddToChest(code, 5, false);
    }
    void tapAButton() {
        std::vector<SceneNode*> all;
        for (SceneNode* root : Scenes::roots())
            for (Button* button : root->allInChildren<Button>())
                if (button->activeInScene() && button->interactable) all.push_back(&button->node());
        if (all.empty()) return;
        SceneNode& node = *all[size_t(pick(int(all.size())))];
        done += " " + node.name;
        tap(place(node));
    }
    void act() {
        constexpr int sizes[][2] = {{720, 1280}, {1280, 720}, {360, 640}, {1440, 900}};
        const std::function<void()> acts[] = {
            [&] { tapAButton(); },
            [&] { tapAButton(); },
            [&] { Input::press(PadButton(pick(5)), pick(2) ? InputKind::Pad : InputKind::Keys); },
            [&] { Input::press(PadButton::A); },
            [&] { Input::press(Key(1 + pick(12))); },
            [&] { tap(anywhere()); },
            [&] { drag(anywhere(), anywhere(), 0.3f); },
            [&] { Input::steer(Vec2(WdVec(1, 0).Rotate(float(pick(7))))); },
            [&] { frames(pick(60)); },
            [&] {
                const auto [width, height] = sizes[pick(4)];
                if (pick(5) == 0) Input::resize({float(width), float(height)});
            },
            [&] {
                if (pick(5) == 0) Input::minimise(true), frames(3), Input::minimise(false);
            },
            [&] {  // the next blow fells him
                if (isPlaying() && !hero().IsDead() && pick(5) == 0)
                    hero().entity->stats.AddHp(5 - hero().entity->stats.hp());
            }};
        const int what = pick(int(std::size(acts)));
        done += str(' ', what);
        acts[what]();
        frames(pick(4));
    }
    bool isCalm() const {
        if (Scenes::active() == "Title") return !App::mainUI->currentCommonAlert;
        return isPlaying() && isFree() && !hero().IsDead() && !world().IsMovingArea();
    }
    void calmDown() {
        Input::release();
        Input::steer({});
        Input::resize({720, 1280});
        int calm = 0;
        for (int i = 0; i < 400 && calm < 4; ++i) {
            seconds(0.5f);
            calm = isCalm() ? calm + 1 : 0;
            if (calm > 0) continue;
            if (i > 60 && i % 4 == 0) {
                tapAButton();  // the focus lies on something that only tells
            } else {
                i % 3 == 2 ? press(Key::Escape) : press(PadButton::A);
            }
        }
        if (calm < 4) picture("stuck");
        ASSERT_EQ(calm, 4) << Scenes::active() << done;
        if (!isPlaying()) return;
        EXPECT_TRUE(world().pausedList.empty()) << *world().pausedList.begin() << " holds the world:" << done;
        EXPECT_EQ(presenters().ui()->dashboard->get<CanvasGroup>()->alpha, 1) << "the HUD is hidden:" << done;
    }
};

TEST_P(MonkeyTest, HoldsNothingUpForEver) {
    open(GetParam());
    for (int i = 1; i <= 1200 && !HasFailure(); ++i) {
        act();
        if (i % 150 == 0) calmDown(), done.clear();
    }
    std::erase_if(records, [](const LogRecord& r) {
        return r.text.starts_with("ShowReward error:");  // he may leave a film
    });
}

INSTANTIATE_TEST_SUITE_P(At, MonkeyTest,
                         testing::Values("Story", "Village", "Act2_1", "Act0_2", "Act100_1",
                                         "Act101_1_Battle"));
