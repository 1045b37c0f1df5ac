#pragma once
// The real engine in the test's own process, without a window and with a clock of the test's own:
//
//     TEST_F(BagTest, AClickOpensIt) {
//         scene("World");
//         tap("Bag");                        // by the node's name or by the text that the player reads
//         seconds(0.5);
//         EXPECT_TRUE(shown("Equip"));
//         picture("bag");                    // pictures/BagTest.AClickOpensIt.bag.png
//     }
//
// An error or exception in the log fails the test, unless it was announced with expectLog(). So does an
// announced one that never came.
#include <gtest/gtest.h>

#include "engine/app/Engine.hpp"
#include "engine/draw/Camera.hpp"
#include "engine/draw/Renderer.hpp"
#include "engine/input/Input.hpp"
#include "engine/scene/Scenes.hpp"
#include "engine/sound/Sound.hpp"
#include "engine/ui/Text.hpp"
#include "engine/ui/Ui.hpp"
#include "tests/Scratch.hpp"

class GameTest : public testing::Test {
  public:
    static constexpr float frameTime = 1.f / 60;
    std::vector<LogRecord> records;
    std::vector<std::string> sounds;  // names of all clips that were played

    // --- Time
    void frames(int count = 1) {
        for (int i = 0; i < count; ++i) Engine::frame(frameTime);
    }
    void seconds(float time) { frames(int(std::ceil(time / frameTime - 0.001f))); }
    /// False when it didn't happen in time.
    bool until(const std::function<bool()>& happened, float atMost = 10) {
        for (float t = 0; t < atMost; t += frameTime) {
            if (happened()) return true;
            frames();
        }
        return happened();
    }
    /// Loads a scene in place of the others and shows its first frame.
    void scene(const std::string& name) {
        Scenes::load(name);
        frames(2);
        ASSERT_EQ(Scenes::active(), name);
    }

    // --- What the player sees. Only active nodes count.
    /// Of several texts the one that says the least besides: a button rather than the question above it.
    SceneNode* find(const std::string& nameOrText) const {
        if (SceneNode* node = SceneNode::findActive(nameOrText)) return node;
        SceneNode* found = nullptr;
        size_t shortest = std::string::npos;
        for (SceneNode* root : Scenes::roots())
            for (Text* text : root->allInChildren<Text>()) {
                const std::string said = text->activeInScene() ? text->plain() : "";
                if (said.size() < shortest && said.find(nameOrText) != std::string::npos)
                    found = &text->node(), shortest = said.size();
            }
        return found;
    }
    bool shown(const std::string& nameOrText) const { return find(nameOrText); }

    // --- What the player does
    static Vec2 place(SceneNode& node) {
        if (auto* rect = node.get<UiRect>()) return rect->worldBounds().center();
        return Camera::main() ? Camera::main()->worldToScreen(node.position()) : node.position();
    }
    void tap(Vec2 screen) {
        Input::press(screen);
        frames();
        Input::release();
        frames();
    }
    void tap(const std::string& nameOrText) {
        SceneNode* node = find(nameOrText);
        ASSERT_TRUE(node) << "nobody sees \"" << nameOrText << '"';
        tap(place(*node));
    }
    void drag(Vec2 from, Vec2 to, float time = 0.2f) {
        Input::press(from);
        const int steps = std::max(2, int(time / frameTime));
        for (int i = 0; i <= steps; ++i) {
            Input::movePointer(lerp(from, to, float(i) / float(steps)));
            frames();
        }
        Input::release();
        frames();
    }
    /// Of the window. Whoever does it gives it back as 720 x 1280.
    void resize(int width, int height) {
        Renderer::resize(width, height);
        frames();
        Renderer::render();
        frames();
    }
    void press(Key key) {
        Input::press(key);
        frames(2);
    }
    void press(PadButton button) {
        Input::press(button);
        frames(2);
    }

    // --- Log and pictures
    /// An error with this in its text has to come.
    void expectLog(const std::string& part) { expected_.push_back(part); }
    void picture(const std::string& name) {
        const auto* test = testing::UnitTest::GetInstance()->current_test_info();
        Files::makeFolder("pictures");
        std::string file = str(test->test_suite_name(), '.', test->name(), '.', name, ".png");
        std::replace(file.begin(), file.end(), '/', '.');
        file = "pictures/" + file;
        EXPECT_TRUE(Engine::screenshot(file)) << file;
    }

  protected:
    void SetUp() override {
        log::listener = [this](const LogRecord& r) { records.push_back(r); };
        if (!Renderer::started()) Engine::start({.offscreen = true, .sound = false, .ownClock = true});
        Sound::onPlay = [this](const std::string& clip) { sounds.push_back(clip); };
        Engine::renderInterval = 0;  // pictures are drawn when a test asks for one
        Random::seed(1);
        Time::fixedDate = 1'700'000'000;
        Files::data = scratch_.folder;
    }
    void TearDown() override {
        Engine::clear();
        std::vector<std::string> missing = expected_;
        for (const LogRecord& r : records) {
            if (r.type < LogType::Error) continue;
            const auto isIn = [&](const std::string& part) { return r.text.find(part) != std::string::npos; };
            EXPECT_TRUE(std::ranges::any_of(expected_, isIn)) << "unexpected in the log: " << r.text;
            std::erase_if(missing, isIn);
        }
        for (const std::string& part : missing) ADD_FAILURE() << "missing in the log: " << part;
        log::listener = nullptr;
        Sound::onPlay = nullptr;
        Time::fixedDate = -1;
    }

  private:
    Scratch scratch_{"data"};
    std::vector<std::string> expected_;
};
