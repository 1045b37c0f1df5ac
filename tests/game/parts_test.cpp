// The small parts that all screens are made of.
#include <gmock/gmock.h>

#include "engine/app/Device.hpp"
#include "engine/core/Files.hpp"
#include "engine/draw/Camera.hpp"
#include "engine/draw/Renderer.hpp"
#include "engine/net/Http.hpp"
#include "game/app/EnvironmentService.hpp"
#include "game/app/ImageLoaderService.hpp"
#include "game/app/SingletonSceneNode.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/SpriteExtras.hpp"
#include "game/app/TextOutFitter.hpp"
#include "tests/game/AppTest.hpp"

using testing::ElementsAre;

// --- Pool

/// Remembers what happened to it.
class TestItem : public GoItem {
  public:
    // Gets one letter per call, so both the number and the order of the calls can be read from it:
    // "coi" is made, handed out, taken back.
    std::string life;
    void onCreate() override { life += 'c'; }
    void OnGettingOutPool() override { life += 'o'; }
    void OnGoingIntoPool() override { life += 'i'; }
};
REGISTER(TestItem);

class PoolTest : public GameTest {
  protected:
    AutoWired<GoPooler> pooler;
    Ref<TestItem> mold;
    void SetUp() override {
        GameTest::SetUp();
        // Reset has to come before Initialize, as it would drop a pooler that was already set up.
        BeanContainer::Reset();
        pooler->Initialize();
        SceneNode* node = Scenes::root().addChild("Mold");
        // The mold is only copied from, so it stays inactive itself while what is taken from it is
        // active.
        node->setActive(false);
        mold = node->add<TestItem>();
    }
    void TearDown() override {
        mold = nullptr;
        GameTest::TearDown();
        BeanContainer::Reset();
    }
};

TEST_F(PoolTest, TheLastParkedComesFirstAndHandlesKnowTheirUse) {
    SceneNode* box = Scenes::root().addChild("Box");
    Ref<TestItem> a = pooler->Get(mold, box), b = pooler->Get(mold, box);
    // This handle is bound to the present use of the item and not just to the object. It turns
    // false when that use ends, and stays false when the same object is handed out again.
    GoItemRef<TestItem> firstUse = a;
    EXPECT_EQ(a->life, "co");
    // An item fresh from the pool lies far away at a height of 9999 until its taker places it.
    EXPECT_EQ(a->node().localPosition(), (Vec3{0, 9999, 0}));
    EXPECT_EQ(a->node().parent(), box);
    EXPECT_THAT(pooler->GetAliveItems(), ElementsAre(a, b));

    // The delayed return is started during the first use and comes due in the second one, which it
    // must leave alone.
    auto later = run(nullptr, pooler->ReturnWithDelay(a, 0.1f));
    // The order matters: b is parked before a, so the next Get has to hand out a. The second
    // Return of a must do nothing, or it would be parked twice.
    pooler->Return(b);
    pooler->Return(a);
    pooler->Return(a);
    EXPECT_FALSE(firstUse);
    EXPECT_FALSE(a->IsActive());
    EXPECT_EQ(pooler->Get(mold), a);
    // Made once, out, in, out again: the doubled Return left only one i.
    EXPECT_EQ(a->life, "coio");
    EXPECT_EQ(a->useCount, 2);
    EXPECT_FALSE(firstUse) << "another use";
    // Twice the delay of 0.1 seconds, so the old return has surely come due by now.
    seconds(0.2);
    EXPECT_TRUE(a->IsActive()) << "the delay was for the first use";
    // Destroys an item while it is parked. The pool must pass over it and make a new one, which is
    // then alive together with a: two in all.
    b->node().destroy();
    frames();
    EXPECT_NE(pooler->Get(mold), a);
    EXPECT_THAT(pooler->GetAliveItems(), testing::SizeIs(2));
}

TEST_F(PoolTest, FaultsAreSaidAndASceneChangeForgets) {
    // The expected messages are announced before the calls that cause them: first a path that
    // leads to nothing, then a node without a GoItem. Both give an empty reference.
    expectLog("Can not load SceneNode:Molds/Nothing");
    expectLog("Doesn't have GoItem");
    EXPECT_FALSE(pooler->Get("Molds/Nothing"));
    EXPECT_FALSE(pooler->Get<TestItem>(Ref<SceneNode>(Scenes::root().addChild("Bare"))));
    // Lives under the kept root, so the object outlasts the scene change although the pooler no
    // longer lists it as alive.
    Ref<TestItem> kept = pooler->Get(mold, &Scenes::kept());
    Scenes::load("Empty");
    frames(1);
    EXPECT_TRUE(pooler->GetAliveItems().empty());
    Ref<TestItem> own = Scenes::root().addChild("Own")->add<TestItem>();
    pooler->Return(own);  // no pool made it
    pooler->Return(kept);
    // Gives the destruction of the poolless item time to happen. Return destroys such an item,
    // while one from a pool is parked even after a scene change.
    frames();
    EXPECT_FALSE(own);
    EXPECT_TRUE(kept->isInPool);
}

// --- Tweens

TEST_F(GameTest, TweensStayBetweenStartAndTarget) {
    SceneNode* node = Scenes::root().addChild("Group");
    auto* group = node->add<CanvasGroup>();
    group->alpha = 0;
    // At a thousandth of the speed a tween of 0.25 seconds can end within these few frames only if
    // it doesn't follow the world's time.
    Time::scale = 0.001f;  // the world is paused
    bool done = false;
    group->run(TweenExtensions::AlphaTo(group, EaseType::easeOutQuad, 0.25f, 1, [&] { done = true; }, false));
    std::vector<float> seen;
    // The first value is taken before any frame, then four frames of 0.0625 seconds make up
    // exactly 0.25, so the last value has to be the target itself.
    for (int i = 0; i < 5; ++i) {
        if (i > 0) Engine::frame(0.0625f);
        seen.push_back(group->alpha);
    }
    EXPECT_FLOAT_EQ(seen.back(), 1);
    // Reaching the target and calling back are two steps: the callback comes in one of the next
    // frames.
    EXPECT_FALSE(done);
    frames(3);
    EXPECT_TRUE(done);

    Time::scale = 1;
    // The curve easeOutBack shoots past its end. The callback gets that raw value, above 1.05,
    // while the node must stop at its target: following the curve it would rise above 2.1 instead
    // of 2.
    float highest = 0, top = 0;
    group->run(TweenExtensions::MoveTo(node, EaseType::easeOutBack, 0.3f, {0, 2, 0},
                                       [&](float v) { highest = std::max(highest, v); }));
    for (int i = 0; i < 30; ++i, frames()) top = std::max(top, node->localPosition().y);
    EXPECT_GT(highest, 1.05f);
    EXPECT_FLOAT_EQ(top, 2);

    // The tween has a whole second to go when its node disappears, and the half second afterwards
    // gives it the chance to touch what is gone.
    group->run(TweenExtensions::MoveTo(node, EaseType::linear, 1, {}));
    node->destroy();  // and nobody complains
    seconds(0.5);
}

// --- Layout

TEST_F(GameTest, TheInterfaceFitsEveryWindow) {
    // Sizes are in canvas units, of which at least 720 by 1280 must fit. A window of 1080 by 2400
    // gives a scale of 1.5 and so 720 by 1600; one of 1536 by 2048 is bound by its height, 2048 /
    // 1280 = 1.6, and gets 960 by 1280.
    struct {
        Vec2 window, origin, crop;
        bool overMax;
        float cutoutRoom;
    } const cases[] = {{{1080, 2400}, {720, 1600}, {720, 1400}, false, 0},
                       {{1080, 2400}, {720, 1600}, {720, 1520}, true, 80 / 3.f},
                       {{1536, 2048}, {960, 1280}, {720, 1280}, false, 100},
                       {{1920, 1080}, {2275.5557f, 1280}, {720, 1280}, false, 0}};
    Device::cutouts = {{300, 160}, {40, 20}};
    for (const auto& c : cases) {
        Input::screen = c.window;
        SceneNode* root = Scenes::root().addChild("Canvas");
        root->add<UiRect>();
        auto* scaler = root->addChild("Scaler")->add<MyCanvasScaler>();
        scaler->canvas = root->add<Canvas>();
        scaler->defaultUI = root->addChild("Main")->add<UiRect>();
        scaler->overMax = c.overMax;
        EXPECT_FLOAT_EQ(scaler->GetOriginSize().x, c.origin.x);
        EXPECT_FLOAT_EQ(scaler->GetOriginSize().y, c.origin.y);
        EXPECT_EQ(scaler->GetCropSize(), c.crop);
        EXPECT_NEAR(scaler->defaultUI->size().y, c.crop.y - c.cutoutRoom, 0.01f);
        // The height shrinks by the whole room and the centre sinks by half of it, so only the
        // upper edge moves. With a room of 100 the height is 1180 and the centre lies at -50.
        EXPECT_NEAR(scaler->defaultUI->anchoredPosition().y, -c.cutoutRoom / 2, 0.01f) << "below the cutout";
        EXPECT_FLOAT_EQ(scaler->canvas->scaleFactor * scaler->GetScale(), 1);
        root->destroy();
        frames();
    }
    // The cutouts belong to the whole program and would change the layout in later tests.
    Device::cutouts.clear();
}

// --- Sound

class SoundServiceTest : public AppTest {
  protected:
    AutoWired<SoundService> sound;
    void SetUp() override {
        AppTest::SetUp();
        openTest();
    }
    // Looks under every root, since the sources needn't lie in the active scene.
    int playing() {
        int count = 0;
        for (SceneNode* root : Scenes::roots())
            for (auto* source : root->allInChildren<AudioSource>()) count += source->playing();
        return count;
    }
};

TEST_F(SoundServiceTest, AmongManySoundsEachIsSofterAndLongOnesCountForMore) {
    // Waits until earlier sounds are over, plays the same one six times at once and returns the
    // volume of the sixth as a share of the first.
    const auto lastOfSix = [this](const std::string& name) {
        seconds(5);
        const float first = sound->PlayFx(name)->source().volume;
        for (int i = 0; i < 4; ++i) sound->PlayFx(name);
        return sound->PlayFx(name)->source().volume / first;
    };
    const float shortOne = lastOfSix("hit1"), longOne = lastOfSix("exp3");
    EXPECT_LT(shortOne, 0.7f);
    EXPECT_LT(longOne, shortOne * 0.8f);
}

TEST_F(SoundServiceTest, MusicFadesAndRepeatedEffectsAreDropped) {
    sound->PlayBGM("Bgm/mode");
    // Asking for the music that is already playing must not start it again, hence the single entry
    // below.
    sound->PlayBGM("Bgm/mode");
    EXPECT_THAT(sounds, ElementsAre("Sound/Bgm/mode"));
    sound->PlayBGM("Bgm/village");
    EXPECT_EQ(playing(), 2) << "the old one fades";
    seconds(0.7);
    EXPECT_EQ(playing(), 1);
    sound->StopBGM();
    seconds(0.7);
    EXPECT_EQ(playing(), 0);

    sounds.clear();
    // With true an effect is dropped if the same one has only just started, and the result is
    // empty. Without it the effect plays anyway, so three calls leave two entries.
    EXPECT_TRUE(sound->PlayFx("click", true));
    EXPECT_FALSE(sound->PlayFx("click", true));
    EXPECT_TRUE(sound->PlayFx("click"));
    EXPECT_THAT(sounds, ElementsAre("Sound/click", "Sound/click"));
    seconds(3);
    EXPECT_TRUE(BeanContainer::GetBean<GoPooler>()->GetAliveItems().empty())
        << "players go back by themselves";
}

TEST_F(SoundServiceTest, ACrowdIsAsLoudAsAFew) {
    const float alone = sound->PlayFx("hit1")->source().volume;
    float last = alone;
    // One more sound in each frame, so the crowd builds up gradually. After two quiet seconds the
    // volume must be back at exactly its first value.
    for (int i = 0; i < 20; ++i, frames()) last = sound->PlayFx("hit1")->source().volume;
    EXPECT_LT(last, alone / 2);
    seconds(2);
    EXPECT_FLOAT_EQ(sound->PlayFx("hit1")->source().volume, alone);
}

// --- Scene objects

class Lamp : public SingletonSceneNode<Lamp> {};

TEST_F(GameTest, ASingleOneIsMadeAtNeedAndGoesWithItsParent) {
    EXPECT_FALSE(Lamp::HasInstance());
    const Ref<Lamp> lamp = Lamp::GetInstance();
    EXPECT_EQ(lamp->node().name, "_Lamp");
    EXPECT_EQ(Lamp::GetInstance(), lamp);
    // The instance was made under the root of the scene, so clearing the root takes it away, and
    // the class must notice that.
    SceneNodeExtensions::ClearChildren(Scenes::root());
    frames();
    EXPECT_FALSE(Lamp::HasInstance());
}

TEST_F(GameTest, ASecondLookLiesOverTheFirst) {
    SceneNode& thing = *Scenes::root().addChild("Thing");
    SpriteRenderer& first = *thing.add<SpriteRenderer>();
    first.sprite = Sprites::white();
    first.mode = DrawMode::Sliced;
    first.size = {100, 100};
    first.color = {1, 0, 0, 1};
    Camera& camera = *Scenes::root().addChild("Camera")->add<Camera>();
    camera.orthographicSize = 10;
    frames();
    const Vec2 middle = Input::screen / 2;
    auto seen = [&] { return Renderer::picture().at(int(middle.x), int(middle.y)); };
    EXPECT_EQ(seen(), Color(1, 0, 0, 1));
    // The second look is added to the first: red and blue make (1, 0, 1). If it merely covered the
    // first, the pixel would be blue.
    thing.add<DualSpriteRenderer>()->_material.tint = {0, 0, 1, 1};
    frames();
    EXPECT_EQ(seen(), Color(1, 0, 1, 1));
}

// --- Pictures from the web

class ImageTest : public AppTest {
  protected:
    AutoWired<ImageLoaderService> images;
    int asked = 0;
    std::string bytes;
    void SetUp() override {
        AppTest::SetUp();
        ASSERT_TRUE(Files::read(Files::generated() + "/Art/picture/umbrellas.png", bytes));
        // Answers every request in place of the network and counts it. It reads bytes at the time
        // of the answer, so a test can change them in between. As it holds this fixture, TearDown
        // has to remove it.
        Http::stand = [this](const HttpRequest&, Http::Answer answer) {
            ++asked;
            answer({200, bytes, ""});
        };
        images->Initialize();
    }
    void TearDown() override {
        Http::stand = nullptr;
        AppTest::TearDown();
    }
    // Runs frames until the coroutine is done, and only then may its result be fetched.
    Ref<Texture> load(const std::string& url) {
        auto loading = run(nullptr, images->LoadTexture(url));
        until([&] { return loading.done(); });
        return loading.await_resume();
    }
    // Acts like a new start of the game: what the service held in memory is gone, and only its
    // files remain.
    void startAnew() {
        BeanContainer::Reset();
        images->Initialize();
    }
};

TEST_F(ImageTest, KeepsTheNewestForADay) {
    // One picture more than the 128 that are kept. The clock moves on by a second after each, so
    // number 0 is clearly the oldest.
    for (int i = 0; i < 129; ++i) {
        ASSERT_TRUE(load(str("https://a.b/", i)));
        Time::fixedDate += 1;
    }
    EXPECT_EQ(Files::list(Files::data + "/ImageCache").size(), 128);
    startAnew();
    asked = 0;
    Ref<Texture> picture = load("https://a.b/128");
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->width(), 64);
    EXPECT_EQ(asked, 0);
    load("https://a.b/0");
    EXPECT_EQ(asked, 1) << "the oldest made room";
    startAnew();
    // A day has 86400 seconds, so the stored picture is now too old and is asked for again, though
    // its file is still there.
    Time::fixedDate += 86500;
    load("https://a.b/128");
    EXPECT_EQ(asked, 2);
    EXPECT_EQ(Files::list(Files::data + "/ImageCache").size(), 128);
}

TEST_F(ImageTest, TrustsNeitherIndexNorPictures) {
    Files::write(Files::data + "/setting", "{}");
    // The entry looks fresh because of its late time, but its file name leads out of the cache
    // folder. It must be neither shown nor deleted, so the picture is fetched instead.
    Files::write(Files::data + "/imageCache.db",
                 "[{\"url\":\"https://a.b/x\",\"file\":\"../setting\",\"time\":9999999999}]");
    startAnew();
    EXPECT_TRUE(load("https://a.b/x"));
    EXPECT_EQ(asked, 1);
    EXPECT_TRUE(Files::exists(Files::data + "/setting"));
    // Half a picture still has a valid beginning, so it is the decoding that has to fail.
    bytes.resize(bytes.size() / 2);
    EXPECT_FALSE(load("https://a.b/broken"));
    bytes = "\xFF\xD8\xFF\xE0 no picture";
    EXPECT_FALSE(load("https://a.b/jpeg"));
    EXPECT_FALSE(load("ftp://a.b/x"));
}

// --- Set-up

TEST(EnvironmentTest, ThePhaseChangesWhatItNames) {
    auto base = make<Environment>(), phase = make<Environment>();
    base->admobAndroid = make<EnvAdMob>();
    base->admobAndroid->bannerUnitId = "b";
    base->admobAndroid->rewardUnitId = "r";
    base->testDevices = {"one"};
    phase->admobAndroid = make<EnvAdMob>();
    phase->admobAndroid->rewardUnitId = "R";
    phase->admobIOS = make<EnvAdMob>();
    phase->testDevices = {"two"};
    // Fields which the phase names win, unnamed ones stay, a block missing in the base is taken
    // over as the same object, and lists are joined with the base first.
    base->Merge(phase);
    EXPECT_EQ(base->admob()->bannerUnitId, "b");
    EXPECT_EQ(base->admob()->rewardUnitId, "R");
    EXPECT_EQ(base->admobIOS, phase->admobIOS);
    EXPECT_THAT(base->testDevices, ElementsAre("one", "two"));
}
