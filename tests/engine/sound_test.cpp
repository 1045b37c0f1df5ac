#include "engine/sound/Sound.hpp"

#include <SDL.h>
#include <gmock/gmock.h>

#include "engine/scene/Scenes.hpp"
#include "engine/sound/Mixer.hpp"
#include "tests/Scratch.hpp"

namespace {
/// One second of a loud, steady tone made of equal samples.
void writeTone(const std::string& file) {
    std::string data;
    auto put = [&](uint32_t value, int size) {
        for (int i = 0; i < size; ++i) data += char(value >> (8 * i) & 255);
    };
    uint32_t frames = 44100;
    data += "RIFF", put(36 + frames * 2, 4), data += "WAVEfmt ", put(16, 4), put(1, 2), put(1, 2);
    put(44100, 4), put(88200, 4), put(2, 2), put(16, 2), data += "data", put(frames * 2, 4);
    for (uint32_t i = 0; i < frames; ++i) put(16384, 2);
    ASSERT_TRUE(Files::write(file, data));
}

struct SoundTest : testing::Test {
    Scratch scratch{"sounds"};
    std::string before = Files::generated();
    SoundTest() {
        Files::makeFolder(scratch.folder + "/Sound/Test");
        writeTone(scratch.folder + "/Sound/Test/tone.wav");
        Files::setGenerated(scratch.folder);
    }
    ~SoundTest() override {
        Scenes::clear();
        Sound::close();
        Files::setGenerated(before);
    }
    static AudioSource* source(const char* name) {
        auto* s = Scenes::root().addChild("Source")->add<AudioSource>();
        s->clip = AudioClip::find(name);
        return s;
    }
    static void pass(float seconds) {
        Time::advance(seconds);
        Sound::update();
    }
    static float loudness() {
        std::vector<float> out(2 * 512);
        Mixer::mix(out.data(), 512);
        return out.back();
    }
};
}  // namespace

TEST_F(SoundTest, WithoutDeviceSoundsTakeTheirTime) {
    std::vector<std::string> played;
    Sound::onPlay = [&](const std::string& name) { played.push_back(name); };
    AudioSource* s = source("Sound/Test/tone");
    ASSERT_TRUE(s->clip);
    EXPECT_FLOAT_EQ(s->clip->length, 1);
    EXPECT_EQ(AudioClip::find("Sound/Test/missing"), nullptr);

    s->play();
    pass(0.6f);
    EXPECT_TRUE(s->playing());
    EXPECT_NEAR(s->position(), 0.6f, 0.01f);
    s->pause();
    pass(5);
    s->resume();
    EXPECT_TRUE(s->playing());
    pass(0.6f);
    EXPECT_FALSE(s->playing());

    s->loop = true;
    s->play();
    pass(2.3f);
    EXPECT_NEAR(s->position(), 0.3f, 0.01f);
    s->node().setActive(false);
    EXPECT_FALSE(s->playing());
    source("Sound/Test/missing")->play();
    EXPECT_EQ(played.size(), 2u);
    Sound::onPlay = nullptr;
}

TEST_F(SoundTest, TheOldestEffectMakesRoomButNeverWhatLoops) {
    AudioSource* music = source("Sound/Test/tone");
    music->loop = true;
    music->play();
    std::vector<AudioSource*> effects;
    for (size_t i = 0; i < Mixer::most + 4; ++i) {
        effects.push_back(source("Sound/Test/tone"));
        effects.back()->play();
    }
    EXPECT_TRUE(music->playing());
    EXPECT_FALSE(effects[4]->playing());
    EXPECT_TRUE(effects[5]->playing());
    EXPECT_TRUE(effects.back()->playing());
}

TEST_F(SoundTest, MixesVolumePitchAndEnd) {
    AudioSource* s = source("Sound/Test/tone");
    s->volume = 0.5f;
    s->play();
    EXPECT_NEAR(loudness(), 0.25f, 0.01f);
    s->volume = 1;
    Sound::update();
    loudness();
    EXPECT_NEAR(loudness(), 0.5f, 0.02f);
    s->pitch = 2;
    Sound::update();
    for (int i = 0; i < 42; ++i) loudness();  // half of the second is enough now
    EXPECT_FALSE(s->playing());
    EXPECT_EQ(loudness(), 0);
}

TEST_F(SoundTest, ManyAtOnceStayClean) {
    for (int i = 0; i < 5; ++i) source("Sound/Test/tone")->play();
    EXPECT_NEAR(loudness(), 0.9f, 0.001f);
    Scenes::clear();
    Sound::update();
    for (int i = 0; i < 100; ++i) loudness();
    source("Sound/Test/tone")->play();
    EXPECT_NEAR(loudness(), 0.5f, 0.001f) << "and are soon as loud as before";
}

TEST(Music, PlaysFromItsFileAndStartsAgain) {
    AudioClip* clip = AudioClip::find("Sound/Bgm/mode");
    if (!clip) GTEST_SKIP() << "the sounds aren't made yet";
    EXPECT_GT(clip->length, 20);
    SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);
    Sound::open();
    Sound::pauseAll(true);  // here the test is the device
    auto* s = Scenes::root().addChild("Source")->add<AudioSource>();
    s->clip = clip;
    s->loop = true;
    s->play();
    s->setPosition(clip->length - 0.1f);
    std::vector<float> out(2 * 4410);
    float loudest = 0;
    for (int i = 0; i < 10; ++i) {
        Mixer::mix(out.data(), 4410);
        for (float f : out) loudest = std::max(loudest, std::abs(f));
    }
    EXPECT_NEAR(s->position(), 0.9f, 0.02f);
    EXPECT_GT(loudest, 0.01f);
    EXPECT_LT(loudest, 1);
    Scenes::clear();
    Sound::close();
}
