/*
 * Shows glimmering lights once a dungeon floor is cleared. The box asks the area when it boots and
 * again shortly after an enemy's death, and hides when another area starts. Each light runs an
 * endless routine of its own, which showing it again replaces.
 */
#include "game/scenery/WdDgClearLightBox.hpp"

#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/area/WdArea.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdDgClearLight);
REGISTER(WdDgClearLightBox);

void WdDgClearLight::onCreate() {
    rd = get<SpriteRenderer>();
    anchor = node().localPosition();
}

void WdDgClearLight::Show() {
    // The routine has no end of its own; without the stop two would pull at the same color and
    // position.
    playRoutine.stop();
    playRoutine = run(PlayRoutine());
}

Routine<> WdDgClearLight::PlayRoutine() {
    rd->color = {1, 1, 1, 0};
    co_await TweenExtensions::AlphaTo(rd, EaseType::easeInQuad, 0.1f, 1);
    // Each light waits for a different time, so they don't glimmer in step.
    co_await seconds(Random::range(0.f, 0.6f));
    while (true) {
        const Color from = rd->color, to{1, 1, 1, Random::range(0.5f, 1.f)};
        // Measured from the anchor and not from the present place, so the light never drifts more
        // than 0.1 away.
        const Vec3 place = anchor + Vec3{0, Random::range(-0.1f, 0.1f)};
        co_await TweenExtensions::MoveTo(
            &node(), EaseType::easeInOutQuad, Random::range(0.8f, 1.2f), place,
            [this, from, to](float share) { rd->color = lerp(from, to, share); });
    }
}

void WdDgClearLightBox::fields(rec::Fields& v) { v("body", body); }

void WdDgClearLightBox::onCreate() {
    for (WdDgClearLight* light : body->allInChildren<WdDgClearLight>(true)) lights.push_back(light);
}

void WdDgClearLightBox::Boot(World& world) {
    this->world = &world;
    world.eventBus->onAreaStart.Add(this, &WdDgClearLightBox::OnAreaStart);
    world.eventBus->onEnemyDead.Add(this, &WdDgClearLightBox::OnEnemyDead);
    Refresh();
}

void WdDgClearLightBox::onFrame() {
    if (isShown) {
        const Vec2 view = worldService->presenters->mainCam()->GetScreenSize();
        body->setLocalPosition({-view.x, view.y});
    }
    if (refreshRemain <= 0) return;
    // Stopping at exactly 0 makes the next line true once; after that the check above returns
    // early. Another death meanwhile starts the 0.25 seconds anew.
    refreshRemain = std::max(0.f, refreshRemain - Time::dt);
    if (refreshRemain == 0) Refresh();
}

void WdDgClearLightBox::Refresh() {
    const Ref<WdArea> area = world->area;
    if (area && area->key().IsDungeon() && area->IsCleared()) Show();
}

void WdDgClearLightBox::Show() {
    // Several deaths may lead here on a floor that is already cleared; isShown keeps the bell from
    // ringing again.
    if (isShown || world->area->key().IsGym()) return;
    soundService->PlayFx("bell", true);
    body->setActive(true);
    for (const Ref<WdDgClearLight>& light : lights) light->Show();
    isShown = true;
}

void WdDgClearLightBox::Hide() {
    body->setActive(false);
    isShown = false;
}
