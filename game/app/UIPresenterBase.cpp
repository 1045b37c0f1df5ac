/*
 * Runs a scene's interface from its root. Initialize makes the presenter App::mainUI and sets
 * clock and frame rates before anything else is used. A switch of scene writes the target into the
 * static history and then loads "Empty"; GetNextScene reads that target back from the history's
 * end. Alerts take turns through currentCommonAlert, waiting panels are counted, black panels
 * belong to one observer each, and held keys raise the drawing rate.
 */
#include "game/app/UIPresenterBase.hpp"

#include "engine/app/Engine.hpp"
#include "engine/scene/Scenes.hpp"
#include "game/base/StringBundleService.hpp"

namespace {
/// Where no pictures are drawn at all, none are asked for here.
void setRenderInterval(int frames) {
    if (Engine::renderInterval > 0) Engine::renderInterval = frames;
}
}  // namespace

void UIPresenterBase::fields(rec::Fields& v) {
    v("mainAnchor", mainAnchor)("alertAnchor", alertAnchor)("waitingAnchor", waitingAnchor)(
        "pushAnchor", pushAnchor)("blinkPanel", blinkPanel)("canvasScaler", canvasScaler);
}

bool UIPresenterBase::Initialize(bool forceStart) {
    takeParts();
    App::mainUI = this;
    blackPanelMap.clear();
    popups.clear();
    Time::scale = 1;  // what the last scene opened on its way out may have stopped the clock
    Engine::targetFrameRate = 60;
    setRenderInterval(defaultRenderFrameInterval);
    // The intro itself must pass, or it would load itself again and again. `canvas` is set only on
    // this path.
    if (App::ready || forceStart || Scenes::active() == "Intro") {
        canvas = get<Canvas>();
        return true;
    }
    Scenes::load("Intro");
    return false;
}

Routine<bool> UIPresenterBase::StartBeans(LogType type) {
    // startingBean isn't cleared on success or failure, so after a failed start it still holds the
    // last name begun.
    co_return co_await BeanContainer::Initialize(
        [this, type](std::string bean) { log::write(type, "Starting " + (startingBean = bean)); },
        [type](std::string bean) { log::write(type, "Success starting " + bean); },
        [type](std::string bean) { log::write(type, "Failed starting " + bean); });
}

/// What isn't authored is found by its name in the template "Screen".
void UIPresenterBase::takeParts() {
    // Only empty references are filled, so what the scene authored wins over the template.
    if (!mainAnchor) mainAnchor = node().child("Main");
    if (!alertAnchor) alertAnchor = node().child("Alert");
    if (!waitingAnchor) waitingAnchor = node().child("Waiting");
    if (!pushAnchor) pushAnchor = node().child("Push");
    if (!blinkPanel) blinkPanel = getInChildren<BlinkPanel>(true);
    if (!canvasScaler) canvasScaler = get<MyCanvasScaler>();
}

// --- Scenes

Handle<> UIPresenterBase::SwitchScene(SceneType scene, Ref<SceneTransitionEffect> effect) {
    Time::scale = 1;
    // The hook runs before the push, so an override that asks GetNextScene still gets the old end
    // of the history.
    OnChangeScene(scene);
    sceneHistory.push_back(scene);
    return leave(effect);
}

Handle<> UIPresenterBase::SwitchPrevScene(Ref<SceneTransitionEffect> effect) {
    // Here the pop comes before the hook. From {Intro, World} the history shrinks to {Intro}, and
    // Intro is next; a single entry leaves it empty, which also means Intro.
    if (!sceneHistory.empty()) sceneHistory.pop_back();
    Time::scale = 1;
    OnChangeScene(GetNextScene());
    return leave(effect);
}

Handle<> UIPresenterBase::SwitchSceneWithHistoryClear(Ref<SceneTransitionEffect> effect) {
    sceneHistory.clear();
    Time::scale = 1;
    OnChangeScene(GetNextScene());
    return leave(effect);
}

SceneType UIPresenterBase::GetNextScene() {
    // The history is static: it outlives each presenter, so the next scene can read what the last
    // one wrote.
    return sceneHistory.empty() ? SceneType::Intro : sceneHistory.back();
}

/// "Empty" then loads the next scene.
Handle<> UIPresenterBase::leave(Ref<SceneTransitionEffect> effect) {
    // The effect is a parameter and not a capture: parameters are kept in the coroutine's frame,
    // while the lambda object is gone once this statement ends. The routine gets no owner, unlike
    // those started by Run.
    return ::run(nullptr, [](Ref<SceneTransitionEffect> effect) -> Routine<> {
        if (effect) co_await effect->Display();
        Scenes::load("Empty");
    }(effect));
}

void UIPresenterBase::RunOnce(Handle<>& last, Routine<> next) {
    last.stop();
    last = Run(std::move(next));
}

// --- Alerts

Handle<AlertBoxResult> UIPresenterBase::ShowAlert(std::string message, AlertBoxType type) {
    return run(showAlert(std::move(message), type));
}

Handle<AlertBoxResult> UIPresenterBase::ShowAlertKey(const std::string& key, AlertBoxType type) {
    return ShowAlert(sb->Get(key), type);
}

Routine<AlertBoxResult> UIPresenterBase::showAlert(std::string message, AlertBoxType type) {
    // Real time: the world may be paused.
    while (currentCommonAlert) co_await realSeconds(0.1);
    // No co_await stands between the end of the wait and the assignment below, so two waiting
    // alerts can't both get through. Nothing in this class empties currentCommonAlert; the next
    // turn comes when the reference itself tests false.
    Ref<CommonAlertBox> box =
        SceneNodeExtensions::InstantiateUI<CommonAlertBox>("Common/AlertBox", pushLayer());
    currentCommonAlert = box;
    onCommonAlertStart.Fire();
    AlertBoxResult result = co_await box->Show(std::move(message), type);
    onCommonAlertEnd.Fire();
    co_return result;
}

void UIPresenterBase::ShowPushAlert(const std::string& title, const std::string& message) {
    // When the pool gives no banner, the message is dropped.
    if (auto banner = goPooler->Get<PushAlert>("Molds/UI/Common/PushAlert", pushLayer()))
        banner->Display(title, message);
}

// --- Panels

void UIPresenterBase::ShowBlackPanel(Ref<BlackPanelObserver> ob) {
    // Entries whose observer is gone are dropped first. Then an observer that already has a panel
    // gets no second one.
    std::erase_if(blackPanelMap, [](const auto& entry) { return !entry.first; });
    for (const auto& [observer, panel] : blackPanelMap)
        if (observer == ob) return;
    auto panel = goPooler->Get<BlackPanel>("Molds/UI/Common/BlackPanel", defaultUI());
    if (!panel) return;
    panel->Display(ob);
    blackPanelMap.emplace_back(ob, panel);
}

void UIPresenterBase::HideBlackPanel(Ref<BlackPanelObserver> ob) {
    for (size_t i = 0; i < blackPanelMap.size(); ++i) {
        if (blackPanelMap[i].first != ob) continue;
        // Copied because erase destroys the entry, and erased before Hide, so that whatever Hide
        // sets off no longer finds it.
        GoItemRef<BlackPanel> panel = blackPanelMap[i].second;
        blackPanelMap.erase(blackPanelMap.begin() + ptrdiff_t(i));
        if (panel) panel->Hide();
        return;
    }
}

void UIPresenterBase::ShowWaitingPanel() {
    ++waitingPanelRefCount;
    // The panel is made once and used again. An active one is left alone; only the count has
    // risen.
    if (!lastWaiting) {
        lastWaiting = SceneNodeExtensions::InstantiateUI<WaitingPanel>("Common/WaitingPanel", waitingLayer());
        lastWaiting->node().name = "Waiting";
    } else if (lastWaiting->node().active()) {
        return;
    }
    lastWaiting->Show();
}

void UIPresenterBase::HideWaitingPanel() {
    // Never below zero, or a surplus Hide would swallow the next Show. Show, Show, Hide leaves 1
    // and the panel stays; one more Hide gives 0 and puts it away.
    waitingPanelRefCount = std::max(0, waitingPanelRefCount - 1);
    if (lastWaiting && waitingPanelRefCount == 0) lastWaiting->Hide();
}

void UIPresenterBase::RemovePopup(Ref<IPopupPanel> panel) {
    // A popup may leave from anywhere in the stack, not just the top; an unknown one is ignored.
    auto found = std::find(popups.begin(), popups.end(), panel);
    if (found != popups.end()) popups.erase(found);
}

// --- Pictures

void UIPresenterBase::DefaultRenderFrameInterval(int interval) {
    // Remembered as well as applied, since Initialize and the last RemoveDemandRendering return to
    // it.
    defaultRenderFrameInterval = interval;
    setRenderInterval(interval);
}

void UIPresenterBase::AddDemandRendering(const std::string& key) {
    if (defaultRenderFrameInterval == 1) return;
    // Keys form a set, so adding one twice still takes a single removal. With a default of 3,
    // adding "a" and "b" gives 1, removing "a" keeps 1, and removing "b" brings back 3.
    onDemandRenderings.insert(key);
    setRenderInterval(1);
}

void UIPresenterBase::RemoveDemandRendering(const std::string& key) {
    if (defaultRenderFrameInterval == 1) return;
    onDemandRenderings.erase(key);
    if (onDemandRenderings.empty()) setRenderInterval(defaultRenderFrameInterval);
}
