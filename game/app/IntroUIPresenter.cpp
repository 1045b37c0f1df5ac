/*
 * Takes the program from its launch to the title or the world, and holds the components for the
 * logo, for the passage between scenes and for trying a scene alone. IntroUIPresenter::start is
 * the main path: it sets the phase and the data folder, starts the beans, restores the window,
 * plays the logo and loads the next scene. What reads settings through a bean has to come after
 * startBeans. When that fails, a question takes over and loads the Intro scene again; the static
 * fields keep their values through such a return.
 */
#include "game/app/IntroUIPresenter.hpp"

#include "engine/app/Device.hpp"
#include "engine/app/Engine.hpp"
#include "engine/core/Files.hpp"
#include "engine/draw/Renderer.hpp"
#include "engine/input/Input.hpp"
#include "engine/scene/Scenes.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TextLocale.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/world/WorldSaveService.hpp"

REGISTER(IntroUIPresenter);
REGISTER(GameLogo);
REGISTER(SceneSwitcher);
REGISTER(TestUIPresenter);

void IntroUIPresenter::fields(rec::Fields& v) {
    UIPresenterBase::fields(v);
    v("loading", loading)("logo", logo);
}

void IntroUIPresenter::onStart() { run(start()); }

Routine<> IntroUIPresenter::start() {
    Initialize();
    // Leaves before StartBeans, so the ordinary start doesn't happen while another program uses
    // the folder.
    if (isOpenElsewhere) co_return co_await sendAway();
    App::version = Version(Device::version);
    ReadyPhase();
    // The question to try again already runs on its own by now; the steps below need the beans and
    // must not go on without them.
    if (!co_await startBeans()) co_return;
    ReadyWindow();
    if (!logoDisplayed && firstScene.empty()) co_await showLogo();
    TextLocale::RefreshAll();
    if (firstScene.empty()) co_await seconds(0.5);
    App::ready = true;
    SetResolution();
    MoveToNextScene();
}

void IntroUIPresenter::ReadyPhase() {
    App::phase = Phase::Production;
    URL::phase = rec::enumName(App::phase);
    // Set before the beans start, so that a loss reported while they load already reaches
    // App::TellOfLoss.
    PersistenceUtil::onLoss = &App::TellOfLoss;
    // A folder that can't be made is only logged, and the start goes on.
    if (!Files::makeFolder(URL::localRoot()))
        log::error("The folder " + URL::localRoot() + " can't be made.");
}

/// As the player has left it. What he chooses from now on is kept.
void IntroUIPresenter::ReadyWindow() {
    if (settingService->value->fullScreen) Renderer::setFullScreen(true);
    // Captures nothing and fetches the bean at each call, because the callback stays with the
    // renderer after this scene has gone.
    Renderer::onFullScreen = [](bool fullScreen) {
        const Ref<SettingService> settings = BeanContainer::GetBean<SettingService>();
        settings->value->fullScreen = fullScreen;
        settings->Sync(false);
    };
}

/// Two programs would replace each other's saves.
Routine<> IntroUIPresenter::sendAway() {
    // These two are initialized by hand, as StartBeans isn't run on this path. The language has to
    // be known before the texts are loaded.
    settingService->Initialize();  // tells the player's language
    sb->Initialize();
    co_await alertEarly(sb->Get("application.open"), AlertBoxType::Ok);
    Engine::quit();
}

/// False: the player is asked to try again.
Routine<bool> IntroUIPresenter::startBeans() {
    bool started = false;
    std::string reason;
    try {
        started = co_await StartBeans();
    } catch (const std::exception& e) {
        reason = e.what();
        log::error("Failed starting " + startingBean + ": " + reason);
    }
    // Both ways of failing meet here: an exception, with its text in reason, and a plain false,
    // with reason empty. The question is run and not awaited, so start() can end while it stays
    // open. It takes its strings by value because these locals are gone by then.
    if (!started) run(AlertContainerFailed(startingBean, reason));
    co_return started;
}

Routine<> IntroUIPresenter::showLogo() {
    co_await seconds(0.1);
    SceneNodeExtensions::SetState(logo, "Play");
    soundService->PlayFx("points", true);
    co_await seconds(1);
    // Set only when the logo has had its time. As it is static, a later return to this scene skips
    // the logo.
    logoDisplayed = true;
}

/// On large screens a quarter of the pixels shows the same, as long as a unit still covers whole ones.
static Vec2 resolutionFor(Vec2 window) {
    constexpr float large = 1440;
    // Without a card, enlarging would take longer than it saves.
    if (!Renderer::hasGraphicsCard || window.x < large) return window;
    const SettingGraphicQuality quality = BeanContainer::GetBean<SettingService>()->value->graphicQuality;
    // 1 / ScaleOf is the number of pixels to a unit, and only an even number can be halved. A
    // window of 1440 by 2560 has 2, so it is drawn at 720 by 1280 with one pixel to a unit. One of
    // 3840 by 2160 has 1.6875 and keeps its full resolution.
    const bool even = std::fmod(1 / MyCanvasScaler::ScaleOf(window), 2.f) == 0;
    if (quality == SettingGraphicQuality::Best || !even) return window;
    return {std::floor(window.x / 2), std::floor(window.y / 2)};
}

/// Now, and whenever the window changes.
void IntroUIPresenter::SetResolution() {
    // resolutionFor reads the settings bean, so this has to wait for startBeans. Input then gets
    // the renderer's resolution, which may be half the window's.
    Renderer::chooseResolution = resolutionFor;
    Input::resize(Renderer::resolution());
}

void IntroUIPresenter::MoveToNextScene() {
    // The exchange empties firstScene, so a later return to the intro goes the ordinary way.
    if (!firstScene.empty()) return Scenes::load(std::exchange(firstScene, {}));
    const bool world = settingService->value->shared.nextScene == SceneType::World ||
                       BeanContainer::GetBean<WorldSaveService>()->TriesOn();
    SwitchScene(world ? SceneType::World : SceneType::Title, loading);
    // The cover lifts once more before the next scene comes.
    runAfter(0.6, [this] { SceneNodeExtensions::SetActive(logo, false); });
}

/// There is nothing behind this question, so it comes back until the player tries again.
Routine<> IntroUIPresenter::AlertContainerFailed(std::string bean, std::string reason) {
    const std::string message = failureText(bean) + '\n' + reason;
    while (co_await alertEarly(message, AlertBoxType::Retry) != AlertBoxResult::Ok) {
    }
    Scenes::load("Intro");
}

Handle<AlertBoxResult> IntroUIPresenter::alertEarly(const std::string& message, AlertBoxType type) {
    Handle<AlertBoxResult> alert = ShowAlert(message, type);
    if (currentCommonAlert)  // its buttons were made before the program is ready
        for (TextLocale* label : currentCommonAlert->node().allInChildren<TextLocale>()) label->Refresh();
    return alert;
}

/// The texts may not have been loaded yet, or be what failed.
std::string IntroUIPresenter::failureText(const std::string& bean) {
    try {
        sb->Initialize();
        // The bean's own text is tried first, then the general one: for a bean called Foo,
        // intro.Foo.failed and then intro.App.failed. With neither, or when loading throws, the
        // fixed sentence at the end is used.
        for (const std::string& key : {"intro." + bean + ".failed", std::string("intro.App.failed")})
            if (sb->Has(key)) return sb->Get(key);
    } catch (const std::exception& e) {
        log::error(e.what());
    }
    return "The game could not start. Press Retry.";
}

void GameLogo::fields(rec::Fields& v) {
    v("bgImage", bgImage)("logoIcon", logoIcon)("title", title)("titleKo", titleKo)("titleJp", titleJp)(
        "wideScale", wideScale);
}

void GameLogo::onStart() {
    // The player's choice, once his settings have been read.
    const std::string language = App::ready ? BeanContainer::GetBean<StringBundleService>()->language()
                                            : StringBundleService::GetLanguageCode();
    if (logoIcon) logoIcon->sprite = language == "ko" ? titleKo : language == "ja" ? titleJp : title;
    // Chosen once for the window as it is at the start; OnResize changes only the scale.
    if (bgImage) bgImage->setAnchoredPosition({Input::screen.x < Input::screen.y ? 375.f : 0, 0});
    // A scale of 1 is the same in wide and upright windows, so there is no need to listen for
    // changes.
    if (wideScale == 1) return;
    Input::onResize.Add(this, &GameLogo::OnResize);
    OnResize();
}

void GameLogo::OnResize() {
    // A square window counts as upright and keeps the scale 1.
    const float scale = Input::screen.x > Input::screen.y ? wideScale : 1;
    node().setLocalScale({scale, scale, 1});
}

void SceneSwitcher::onStart() { run(load()); }

Routine<> SceneSwitcher::load() {
    co_await nextFrame();
    const Setting& setting = *settingService->value;
    const SettingGraphicQuality quality = setting.graphicQuality;
    Renderer::fineness = quality == SettingGraphicQuality::Low    ? Renderer::Fineness::Coarse
                         : quality == SettingGraphicQuality::Good ? Renderer::Fineness::Art
                                                                  : Renderer::Fineness::Screen;
    // As long as the player hasn't chosen, the renderer's own setting stays.
    if (setting.vsyncChosen) Renderer::setWaitForScreen(setting.vsync);
    co_await nextFrame();
    // The enumerator's name is the scene's name, so the two have to be spelled alike.
    Scenes::load(std::string(rec::enumName(UIPresenterBase::GetNextScene())));
}

void TestUIPresenter::onCreate() { run(start()); }

Routine<> TestUIPresenter::start() {
    // The beans come before Initialize here, the other way round from the intro. App::ready is set
    // before the mold is made, so that components such as GameLogo find it true.
    co_await StartBeans();
    Initialize(true);
    App::ready = true;
    if (!mold.empty()) Molds::instantiate(mold, defaultUI())->setActive(true);
}
