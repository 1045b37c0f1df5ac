#include "game/presentation/WdCamera.hpp"

#include <numbers>

#include "engine/core/Random.hpp"
#include "engine/draw/Sprite.hpp"
#include "engine/input/Input.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/presentation/WdCamEvo.hpp"
#include "game/presentation/WdLifeAlert.hpp"
#include "game/units/WdHero.hpp"
#include "game/views/WdUnitRadar.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/World.hpp"

REGISTER(WdCamera);

void WdCamera::fields(rec::Fields& v) {
    v("cam", cam)("anchor", anchor)("blackMask", blackMask)("evo", evo)("radar", radar)("lifeAlert",
                                                                                        lifeAlert);
}

void WdCamera::onStart() {
    Input::onResize.Add(this, &WdCamera::OnResize);
    RefreshSize(false);
}

void WdCamera::Boot(World& world) {
    radar->Boot();
    ready = true;
    runNextFrame([this, world = Ref<World>(&world)] { SetTarget(world->hero, 0); });
}

// --- Following

WdCamera::Targets WdCamera::SetTarget(Ref<WdICamTarget> target, float easing) {
    return SetTargets({target}, easing);
}

WdCamera::Targets WdCamera::SetTargets(Targets list, float easing, float stay) {
    Targets before = std::exchange(targets, std::move(list));
    std::exchange(focusRoutine, {}).stop();
    if (easing != 0) {
        focusRoutine = run(EasingTarget(easing, stay));
    } else {
        filter.Clear();
        UpdatePosition();
    }
    return before;
}

Vec3 WdCamera::focus() const {
    Vec3 sum;
    int count = 0;
    for (const Ref<WdICamTarget>& target : targets) {
        if (!target) continue;
        sum = sum + target->camFocusPos();
        ++count;
    }
    return count ? sum * (1 / float(count)) : sum;
}

void WdCamera::UpdatePosition() { node().setLocalPosition(filter.Filter(focus())); }

void WdCamera::onFrame() {
    if (ready && !focusRoutine.running()) UpdatePosition();
}

Routine<> WdCamera::EasingTarget(float duration, float stay) {
    if (stay > 0) co_await seconds(stay);
    const Vec2 from = node().localPosition().xy();
    co_await TweenExtensions::RunEase(EaseType::easeInOutQuad, duration, [this, from](float v) {
        node().setLocalPosition(lerp(from, focus().xy(), v));
    });
    filter.Clear();
}

// --- Size

// Pixels of the screen for one of the pictures; below, none is whole
static constexpr float leastSharp = 1.5f;

Vec2 WdCamera::GetScreenSize() const { return {baseSize * Input::screen.x / Input::screen.y, baseSize}; }

float WdCamera::restSize() const {
    return Input::screen.y / (pixels.inArea * 2 * Sprite::pixelsPerUnit) * (areaZoom / zoom);
}

/// A pixel of the pictures covers whole pixels of the screen: the nearest size at which edges stay sharp. An
/// area seen from farther away needs that, too: rather a little nearer than too small.
WdCamera::PixelSize WdCamera::sharpSize() const {
    constexpr float unitsOfInterface = 80;  // over one unit of the world
    constexpr float nearer = 0.1f;
    const float wished =
        Input::screen.y / App::mainUI->GetSceneOriginSize().y * unitsOfInterface / Sprite::pixelsPerUnit;
    if (wished < leastSharp) return {wished, wished * areaZoom};
    const float whole = std::round(wished);
    return {whole, areaZoom == 1 ? whole : std::round(wished * areaZoom + nearer)};
}

void WdCamera::SetAreaZoom(float zoom) {
    areaZoom = zoom;
    if (pixels.plain > 0) RefreshSize(false);
}

void WdCamera::RefreshSize(bool easing) {
    if (!App::mainUI) {
        runNextFrame([this, easing] { RefreshSize(easing); });
        return;
    }
    const PixelSize to = sharpSize();
    if (easing && sizeRoutine.running() && to == wantedPixels) return;
    sizeRoutine.stop();
    wantedPixels = to;
    if (!easing) return show(to);
    sizeRoutine = run(
        TweenExtensions::RunEaseUnscaled(EaseType::easeInOutQuad, 0.2f, [this, from = pixels, to](float v) {
            show({lerp(from.plain, to.plain, v), lerp(from.inArea, to.inArea, v)});
        }));
}

void WdCamera::show(PixelSize size) {
    pixels = size;
    baseSize = Input::screen.y / (pixels.plain * 2 * Sprite::pixelsPerUnit);
    if (!zoomRoutine.running()) cam->orthographicSize = restSize();
    seeAll();
}

/// How near the view is doesn't depend on the window. Who drags its edge sees more or less of the world,
/// which only now and then comes a step nearer, and doesn't jump then.
void WdCamera::OnResize() {
    if (pixels.plain > 0) show(pixels);
    RefreshSize(true);
}

/// The radar reaches as far as the corners of the view.
void WdCamera::seeAll() {
    constexpr float least = 12;
    radar->SetRange(std::max(least, GetScreenSize().length() / zoom));
}

void WdCamera::Zoom(EaseType easeType, float duration, float zoom) {
    zoomRoutine.stop();
    this->zoom = zoom;
    seeAll();
    const float from = cam->orthographicSize;
    zoomRoutine = run(TweenExtensions::RunEase(
        easeType, duration, [this, from](float v) { cam->orthographicSize = lerp(from, restSize(), v); }));
}

void WdCamera::PlayZoomInAndBackEffect() {
    zoomRoutine.stop();
    zoomRoutine = run(zoomInAndBack());
}

/// Back to where the view belongs: one nod in the other doesn't leave it closer each time.
Routine<> WdCamera::zoomInAndBack() {
    auto go = [this](EaseType ease, float duration, float to) {
        const float from = cam->orthographicSize / restSize();
        return TweenExtensions::RunEase(ease, duration, [this, from, to](float v) {
            cam->orthographicSize = restSize() * lerp(from, to, v);
        });
    };
    co_await go(EaseType::easeInQuad, 0.1f, 1 - 0.04f * shakeMagnitudeScaler);
    co_await go(EaseType::easeOutQuad, 0.4f, 1);
}

// --- Shaking

void WdCamera::PlayShake(WdCamShake preset) {
    switch (preset) {
        case WdCamShake::None:
            return;
        case WdCamShake::Lower:
            return PlayShake(0.5f, 0.05f, 1);
        case WdCamShake::Low:
            return PlayShake(0.6f, 0.05f, 1);
        case WdCamShake::Normal:
            return PlayShake(0.8f, 0.05f, 1);
        case WdCamShake::High:
            return PlayShake(1.2f, 0.1f, 2);
        case WdCamShake::Higher:
            return PlayShake(1.5f, 0.15f, 3);
    }
}

void WdCamera::PlayShake(float magnitude, float duration, int wave) {
    if (wave <= 0) return;
    shakeRoutine.stop();
    shakeRoutine = run(Shake(magnitude * 0.15f, duration / float(wave) * 0.85f, wave));
}

Routine<> WdCamera::Shake(float magnitude, float duration, int wave) {
    magnitude *= shakeMagnitudeScaler;
    for (int i = 0; i < wave; ++i) {
        const float gone = float(i) / float(wave);
        const float fade = std::max(1 - gone * gone, 0.2f);
        const Vec2 to =
            Vec2{fade * Random::range(0.9f * magnitude, magnitude), 0}.rotated(Random::range(0.f, 360.f));
        co_await TweenExtensions::MoveTo(anchor, EaseType::easeOutSine, fade * duration, to);
    }
    co_await TweenExtensions::MoveTo(anchor, EaseType::easeOutSine, duration / float(wave), Vec3{});
}

// --- Colours

void WdCamera::SetSaturation(float value, float easing) {
    std::exchange(saturationRoutine, {}).stop();
    if (easing <= WdUtil::epsilon) {
        cam->saturation = value;
        return;
    }
    const float from = cam->saturation;
    saturationRoutine =
        run(TweenExtensions::RunEaseUnscaled(EaseType::easeOutQuad, easing, [this, from, value](float v) {
            cam->saturation = lerp(from, value, v);
        }));
}

void WdCamera::TurnOnLifeAlert() { lifeAlert->TurnOnLifeAlert(); }
void WdCamera::TurnOffLifeAlert() { lifeAlert->TurnOffLifeAlert(); }
