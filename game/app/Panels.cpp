/*
 * Shows and hides the layers that lie over the whole screen: the dimming under popups, the wait
 * for a server, blinds, flashes, a spinner and the cover between scenes. They are separate
 * components with a common pattern: showing switches a node or canvas on and starts a routine that
 * fades or moves it, and hiding plays the way back. Where a handle to such a routine is kept, it
 * is stopped before the next one starts, so that two don't work on the same value. BlackPanel
 * differs in that it comes from a pool and passes clicks and the back key on to an observer.
 */
#include "game/app/Panels.hpp"

#include "engine/input/Input.hpp"
#include "engine/scene/Action.hpp"
#include "engine/ui/Ui.hpp"
#include "game/app/UIPresenterBase.hpp"

REGISTER(BlackPanel);
CALLABLE(BlackPanel, OnClickClose);
REGISTER(WaitingPanel);
REGISTER(TransitionPanelBlind);
REGISTER(BlinkPanel);
REGISTER(Spinner);
REGISTER(SceneTransitionEffect);

// --- Black panel

void BlackPanel::fields(rec::Fields& v) { v("image", image)("showDuration", showDuration); }

void BlackPanel::onCreate() {
    cg = get<CanvasGroup>();
    raycaster = get<HitTester>();
}

void BlackPanel::Display(Ref<BlackPanelObserver> observer) {
    this->observer = observer;
    node().setActive(true);
    if (observer) {
        if (auto target = observer->QueryBlackTargetPanel()) {
            // Becomes a sibling just before the target, so that it dims what comes earlier and
            // leaves the target itself clear.
            node().setParent(target->node().parent());
            node().placeBefore(target->node());
        }
        // The observer's darkness goes into the colour while the fade runs on the group from 0 to
        // 1. The two multiply: an observer that answers 0.8 ends at 0.8.
        image->color = Color{0, 0, 0, observer->QueryBlackPanelAlpha()};
    }
    cover();
    if (raycaster) raycaster->setEnabled(true);
    fade(1, showDuration);
}

void BlackPanel::Hide() {
    // Clicks are let go at once, not only when the fade has ended. The panel returns to its pool
    // after the fade.
    if (raycaster) raycaster->setEnabled(false);
    fade(0, 0.15f, [this] {
        if (pool) pool->Return(this);
    });
}

// Clears what belongs to the last use, as the same object is handed out again. The alpha of 0 is
// where the next Display starts its fade.
void BlackPanel::OnGoingIntoPool() {
    alphaRoutine.stop();
    observer = nullptr;
    panelsBefore = 0;
    cg->alpha = 0;
}

void BlackPanel::fade(float to, float duration, TweenExtensions::OnDone onDone) {
    // Stopping the old fade also drops its onDone: a Display during Hide keeps the panel from
    // going back to the pool.
    alphaRoutine.stop();
    if (App::mainUI)
        alphaRoutine = App::mainUI->Run(
            TweenExtensions::AlphaTo(cg, EaseType::easeInOutQuad, duration, to, std::move(onDone), false));
}

/// The whole screen, wherever its parent stands and however it is scaled.
void BlackPanel::cover() {
    const float scale = App::mainUI ? App::mainUI->canvasScaler->GetScale() : 1;
    node().setLocalScale({1, 1, 1});
    // GetScale gives units for each pixel. A window of 1920 by 1080 is about 2276 by 1280 units,
    // and with the factor 1.25 the panel reaches an eighth of the screen beyond each edge.
    need(get<UiRect>()).setSize(Input::screen * (scale * 1.25f));
    node().setPosition(Input::screen * 0.5f);
}

void BlackPanel::OnClickClose() {
    // The checker is asked last, so clicks during a fade or without an observer don't count for
    // it.
    if (alphaRoutine.running() || !observer || !checker.CanEnter("Close", 0.5f, "click")) return;
    observer->OnClickBlackPanel();
}

void BlackPanel::onFrame() {
    cover();
    // The press that opened or closed something isn't meant for what is on top now.
    const size_t now = App::mainUI ? App::mainUI->blackPanelCount() : 0;
    // Exchanged in each frame, with or without a press. If a back key closes the upper of two
    // panels, the count falls from 2 to 1 and the lower one ignores that press. A panel fresh from
    // the pool starts at 0 and so sees a change in its first counted frame.
    const bool unchanged = std::exchange(panelsBefore, now) == now;
    if (Input::wentBack() && unchanged && observer) observer->OnAndroidBack();
}

// --- Waiting panel

void WaitingPanel::fields(rec::Fields& v) { v("panel", panel); }

void WaitingPanel::Show() {
    node().setActive(true);
    easeRoutine.stop();
    easeRoutine = run(appear());
}

void WaitingPanel::Hide() { node().setActive(false); }

/// Keys and pads reach what the pointer reaches: a question or a film above this panel, nothing beneath it.
void WaitingPanel::onFrame() { Input::keysHeld = !UiFocus::isIn(*App::mainUI->pushLayer()); }
// onFrame no longer runs on a hidden panel, so the keys would stay held without this.
void WaitingPanel::onDisable() { Input::keysHeld = false; }

Routine<> WaitingPanel::appear() {
    // Nearly invisible for the first tenth of a second; an answer that comes within it hides the
    // panel before the fade begins.
    panel->alpha = 0.05f;
    co_await realSeconds(0.1);
    co_await TweenExtensions::AlphaTo(panel, EaseType::easeInOutQuad, 0.2f, 1, {}, false);
}

// --- Blind

void TransitionPanelBlind::fields(rec::Fields& v) { v("anchor", anchor); }

void TransitionPanelBlind::Display(Action onDone) {
    screenSize = App::mainUI->GetSceneOriginSize();
    if (Canvas* canvas = get<Canvas>()) canvas->setEnabled(true);
    // Starts one screen height up, wherever the last move left it. Hide uses the same screenSize
    // for its way back, so it needs a Display before it.
    anchor->setAnchoredPosition({0, screenSize.y});
    moveRoutine.stop();
    moveRoutine = run(MoveTo(-720, std::move(onDone)));
}

void TransitionPanelBlind::Hide(bool easing, Action onDone) {
    auto gone = [this, onDone = std::move(onDone)] {
        if (Canvas* canvas = get<Canvas>()) canvas->setEnabled(false);
        if (onDone) onDone();
    };
    moveRoutine.stop();
    // Without easing the canvas goes off and onDone is called before Hide returns.
    if (!easing) return gone();
    moveRoutine = run(MoveTo(screenSize.y, gone));
}

/// In jerks, as a blind does. It may end a little beyond.
Routine<> TransitionPanelBlind::MoveTo(float y, Action onDone) {
    const float start = anchor->anchoredPosition().y, step = start < y ? 80 : -80;
    // Rounded up to whole steps of 80. From 1280 to -720 it takes 2000 / 80 = 25 steps; from 1400
    // it takes 27 and ends at -760.
    for (int i = int(std::ceil(std::abs(y - start) / 80)); i > 0; --i) {
        anchor->setAnchoredPosition(anchor->anchoredPosition() + Vec2{0, step});
        co_await realSeconds(0.01);
    }
    if (onDone) onDone();
}

// --- Blink panel

void BlinkPanel::fields(rec::Fields& v) { v("cv", cv)("cg", cg)("background", background); }

// Begin, Fade and End can also be called one by one for longer effects. Fade changes only the
// alpha, so it shows nothing unless Begin has enabled the canvas.
Routine<> BlinkPanel::Blink(float duration, Color color, bool scaled) {
    Begin(color, 1);
    co_await (scaled ? seconds(duration) : realSeconds(duration));
    co_await Fade(EaseType::easeOutQuad, 0.4f, 0);
    End();
}

void BlinkPanel::Begin(Color color, float alpha) {
    cv->setEnabled(true);
    background->color = color;
    cg->alpha = alpha;
}

Routine<> BlinkPanel::Fade(EaseType easeType, float duration, float to) {
    return TweenExtensions::AlphaTo(cg, easeType, duration, to, {}, false);
}

void BlinkPanel::End() { cv->setEnabled(false); }

// --- Spinner

void Spinner::fields(rec::Fields& v) { v("canvasGroup", canvasGroup)("icon", icon)("autoStart", autoStart); }

void Spinner::onStart() {
    if (autoStart) Display();
}

void Spinner::Display() {
    // Both are stopped first, so that a second Display doesn't leave two spins turning one icon.
    showRoutine1.stop();
    showRoutine2.stop();
    node().setActive(true);
    canvasGroup->alpha = 0;
    showRoutine1 = run(TweenExtensions::AlphaTo(canvasGroup, EaseType::easeOutQuad, 0.2f, 1, {}, false));
    showRoutine2 = run(spin());
}

void Spinner::Hide() {
    showRoutine1.stop();
    run(TweenExtensions::AlphaTo(
        canvasGroup, EaseType::easeOutQuad, 0.2f, 0,
        [this] {
            // spin has no end of its own and has to be stopped. Done after the fade, so the icon
            // turns until it is gone.
            showRoutine2.stop();
            node().setActive(false);
        },
        false));
}

/// Fills up and empties again, mirrored each time.
Routine<> Spinner::spin() {
    // The first pass empties a full icon, the second fills it again. Each pass begins with the
    // amount the last one ended with, so only the mirroring changes between them.
    for (bool grows = false;; grows = !grows) {
        icon->node().setLocalScale({grows ? -1.f : 1.f, 1, 1});
        co_await TweenExtensions::RunEase(EaseType::linear, 1,
                                          [this, grows](float v) { icon->fillAmount = grows ? v : 1 - v; });
    }
}

// --- Change of scene

void SceneTransitionEffect::onCreate() {
    canvas = get<Canvas>();
    cg = get<CanvasGroup>();
}

// Returns after the whole course, about 1.75 seconds: 0.4 to cover, 0.75 and another 0.2 fully
// covered, and 0.4 to clear.
Routine<> SceneTransitionEffect::Display() {
    node().setActive(true);
    if (canvas) canvas->setEnabled(true);
    co_await endOfFrame();
    cg->alpha = 0;
    co_await TweenExtensions::AlphaTo(cg, EaseType::easeInQuad, 0.4f, 1, {}, false);
    co_await seconds(0.75);
    co_await Hide();
}

Routine<> SceneTransitionEffect::Hide() {
    co_await seconds(0.2);
    co_await TweenExtensions::AlphaTo(cg, EaseType::easeInQuad, 0.4f, 0, {}, false);
}
