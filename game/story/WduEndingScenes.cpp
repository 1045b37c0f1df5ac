/*
 * Moves and times the pictures of the ending. A scene's Ready collects the moving items below it
 * and puts them back to their start, and its Play starts them and waits through the fades and
 * pauses. Ready has to come first, as it also fetches the canvas that Play switches. The items run
 * in routines of their own, so the scene's timing doesn't wait for them.
 */
#include "game/story/WduEndingScenes.hpp"

#include "engine/animation/Animator.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"

REGISTER(WduEndingKenBurns);
REGISTER(WduEndingMoving);
REGISTER(WduEndingSceneBase);
REGISTER(WduEndingScene1);

// --- What moves

void WduEndingKenBurns::fields(rec::Fields& v) {
    v("easeType", easeType)("toPos", toPos)("duration", duration);
}

void WduEndingKenBurns::onCreate() {
    rt = get<UiRect>();
    basePos = rt->anchoredPosition();
    // Kept from the start because place() overwrites the scale: multiplying the current one would
    // enlarge the picture with each call.
    baseScale = node().localScale().x;
}

void WduEndingKenBurns::Ready() {
    Stop();
    place(basePos);
}

void WduEndingKenBurns::Play() {
    Stop();
    movingRoutine = run(TweenExtensions::RunEaseUnscaled(
        easeType, duration, [this, from = rt->anchoredPosition()](float v) { place(lerp(from, toPos, v)); }));
}

/// Very wide windows see all of the picture's width, so that it hardly moves sideways, or else more of it.
void WduEndingKenBurns::place(Vec2 pos) {
    // With a picture 1500 wide and a window of 1200, zoom stays 1 and room is 150, so x = 200 is
    // held at 150. With a window of 2000, zoom is 1.33, room is 0 and the picture stays centred.
    const float picture = rt->size().x * baseScale,
                window = need(rt->node().parent()->get<UiRect>()).size().x;
    const float zoom = std::max(1.f, window / picture), room = (picture * zoom - window) / 2;
    rt->node().setLocalScale(Vec3{1, 1, 1} * (baseScale * zoom));
    rt->setAnchoredPosition({std::clamp(pos.x * zoom, -room, room), pos.y * zoom});
}

void WduEndingMoving::fields(rec::Fields& v) { v("speed", speed)("step", step); }

void WduEndingMoving::onCreate() {
    rt = get<UiRect>();
    basePos = rt->anchoredPosition();
}

void WduEndingMoving::Ready() {
    Stop();
    offset = {};
    rt->setAnchoredPosition(basePos);
}

void WduEndingMoving::Play() {
    Stop();
    moveRoutine = run(drift());
}

Routine<> WduEndingMoving::drift() {
    // A step of 0 or less counts as 1, as the division below needs.
    const int whole = std::max(1, step);
    // Division cuts toward zero: with step 5, an offset of -4.4 rounds to -4 and gives 0, while
    // -4.6 gives -5. The offset itself keeps its fractions, so slow speeds still add up.
    auto jump = [whole](float v) { return float(int(std::nearbyint(v)) / whole * whole); };
    for (;;) {
        offset += speed * Time::dt;
        rt->setAnchoredPosition(basePos + Vec2{jump(offset.x), jump(offset.y)});
        co_await nextFrame();
    }
}

// --- Scenes

void WduEndingScene::readyItems() {
    canvas = get<Canvas>();
    // Ready may run again for a second showing; without this the items would be listed twice.
    items.clear();
    for (WduEndingItem* item : node().allInChildren<WduEndingItem>(true)) items.emplace_back(item);
    for (const Ref<WduEndingItem>& item : items) item->Ready();
}

void WduEndingScene::playItems() {
    for (const Ref<WduEndingItem>& item : items) item->Play();
}

void WduEndingSceneBase::fields(rec::Fields& v) { v("duration", duration)("hideAfterPlay", hideAfterPlay); }

void WduEndingSceneBase::Ready() {
    readyItems();
    cg = get<CanvasGroup>();
    canvas->setEnabled(false);
    cg->alpha = 0;
}

Routine<> WduEndingSceneBase::Play() {
    soundService->PlayBGM("Bgm/happy");
    cg->alpha = 0;
    canvas->setEnabled(true);
    co_await seconds(0.5);
    // The items start before the fade, so the picture already moves as it appears.
    playItems();
    co_await TweenExtensions::AlphaTo(cg, EaseType::easeOutQuad, 1, 1, {}, false);
    co_await seconds(duration);
    if (hideAfterPlay) canvas->setEnabled(false);
}

void WduEndingScene1::fields(rec::Fields& v) { v("character", character)("foreGround", foreGround); }

void WduEndingScene1::Ready() {
    readyItems();
    foreGround->node().setActive(false);
    foreGround->color = {1, 1, 1, 0};
    canvas->setEnabled(true);
}

Routine<> WduEndingScene1::Play() {
    soundService->StopBGM();
    soundService->PlayFx("space", true);
    playItems();
    co_await seconds(4.95);
    character->play("End");
    co_await seconds(1.2);
    foreGround->node().setActive(true);
    co_await TweenExtensions::AlphaTo(Ref<Graphic>(foreGround), EaseType::easeInQuad, 0.25f, 1);
    for (const Ref<WduEndingItem>& item : items) item->Stop();
    co_await seconds(1.5);
    canvas->setEnabled(false);
    // Started but not awaited: Play ends here, and the next scene begins while the white clears.
    run(TweenExtensions::AlphaTo(Ref<Graphic>(foreGround), EaseType::easeInQuad, 0.5f, 0));
}
