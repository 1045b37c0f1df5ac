/*
 * Plays the birth of the world as one timed sequence. The presenter first starts the services,
 * then awaits the core's Play, which goes through its stages one after another. Dust runs beside
 * it in routines that Play doesn't await, so their delays and counts must fit the waits in Play.
 * Each speck comes from the pool, flies once and goes back.
 */
#include "game/app/WdBigBangPresenter.hpp"

#include <numbers>

#include "engine/core/Log.hpp"
#include "engine/core/Random.hpp"
#include "engine/draw/Trail.hpp"

REGISTER(WdBigBangPresenter);
REGISTER(WdbCoreExp);
REGISTER(WdbCoreDust);

Routine<> WdBigBangPresenter::start() {
    co_await BeanContainer::Initialize([](std::string bean) { log::debug("Starting " + bean); },
                                       [](std::string bean) { log::debug("Success starting " + bean); },
                                       [](std::string bean) { log::error("Failed starting " + bean); });
    co_await coreExp->Play();
}

void WdbCoreExp::fields(rec::Fields& v) {
    v("background", background)("core", core)("dustMold", dustMold)("animator", animator);
}

void WdbCoreExp::onCreate() {
    // The mold is only the pattern for pooled specks and is never shown itself. The core stays
    // hidden until Play turns it on.
    SceneNodeExtensions::SetActive(dustMold, false);
    SceneNodeExtensions::SetActive(core, false);
}

Routine<> WdbCoreExp::Play() {
    constexpr float pi = std::numbers::pi_v<float>;
    core->color = {0, 0, 0, 1};
    co_await seconds(1);
    core->node().setActive(true);
    co_await TweenExtensions::RunEase(EaseType::easeOutQuad, 0.2f,
                                      [this](float v) { core->color = {v, v, v, 1}; });
    co_await TweenExtensions::ScaleTo(&core->node(), EaseType::easeOutQuad, 0.2f, {1, 1, 1});
    // Lasts 0.1 + 40 * 0.1 = 4.1 seconds, so the last specks set out before the 1 + 4 seconds up
    // to the explosion are over.
    run(PlayParticles(0.1f, 0.1f, 40, true));
    co_await seconds(1);
    co_await TweenExtensions::RunEase(EaseType::linear, 4, [this](float v) {
        // The exponent climbs from 1 to 2, so brightness goes from 2 to 4. Two sine waves ride on
        // it, and the factor v makes them swing wider towards the end: 1.15 at v = 0.125, but 1.75
        // at v = 0.625.
        shine(std::exp2((std::sin(4 * pi * v) * 0.2f + 1) * v + 1));
    });
    SceneNodeExtensions::SetState(animator, "Explosion");
    co_await seconds(1);
    run(PlayParticles(0.5f, 0.01f, 40, false));
    // Takes up at 4, where the flicker ended, and falls to 1, which shine turns into black.
    co_await TweenExtensions::RunEase(EaseType::easeInQuad, 0.25f,
                                      [this](float v) { shine(std::exp2(2 - 2 * v)); });
    co_await seconds(0.4);
    co_await TweenExtensions::RunEase(EaseType::easeInQuad, 0.2f, [this](float v) {
        // The core's white is the square root of v while the background follows v itself, so the
        // core leads: at v = 0.25 it has 0.5 and the background 0.25.
        shine(std::exp2(10 * v));
        background->material.tint = {v, v, v, 1};
    });
}

/// From 1 to 1024 times as bright. Colours end at white, so the core takes more and more of it.
void WdbCoreExp::shine(float brightness) {
    // Brightness 4 gives sqrt(2 / 10), about 0.45, and 1024 gives 1. The lower bound keeps values
    // under 1 from reaching the root as negatives.
    const float white = std::sqrt(std::max(0.f, std::log2(brightness)) / 10);
    core->material.tint = {white, white, white, 1};
}

Routine<> WdbCoreExp::PlayParticles(float delay, float interval, int count, bool reverse) {
    co_await seconds(delay);
    for (int i = 0; i < count; ++i) {
        co_await seconds(interval);
        for (int k = 0; k < 3; ++k)
            if (auto dust = goPooler->Get(dustMold, &core->node())) dust->Play(reverse);
    }
}

Routine<> WdbCoreDust::fly(bool reverse) {
    Ref<SpriteRenderer> rd = get<SpriteRenderer>();
    Ref<Trail> trd = get<Trail>();
    float duration = Random::range(0.45f, 0.75f);
    const float distance = reverse ? float(Random::range(2, 10)) : 10;
    const float angle = float(Random::range(0, 360)) * std::numbers::pi_v<float> / 180;
    const Vec3 offset = Vec2{distance, 0}.rotated(angle);
    // Time grows with distance, so near specks arrive sooner: distance 4 with a draw of 0.5 takes
    // 1 second.
    if (reverse) duration = distance * Random::range(0.45f, 0.75f) / 10 * 5;
    // Pooled specks still stand where their last flight ended. The trail is cleared after the
    // move, so that this jump leaves no streak.
    node().setLocalPosition(reverse ? offset : Vec3{});
    trd->emitting = !reverse;
    trd->clear();
    const float grey = Random::range(0.3f, 0.9f);
    trd->color.a = grey * 0.8f;
    rd->color = {0, 0, 0, 1};
    co_await TweenExtensions::ColorTo(rd, EaseType::easeOutQuad, 0.1f, {grey, grey, grey, 1});
    co_await TweenExtensions::MoveTo(&node(), EaseType::easeInQuad, duration, reverse ? Vec3{} : offset);
    // Last of all, as the pool may hand the speck out again from here on.
    if (pool) pool->Return(this);
}
