/*
 * Moves values of nodes, rectangles, colours and cameras along easing curves, one step a frame.
 * The functions that go to a target pair a getter with a setter and leave the rest to tween, which
 * reads the start, blends with lerp and calls back. Bounces and shakes are chains of such tweens,
 * each starting where the one before ended, while RunEase, RunBubble and WaveIt have loops of
 * their own. Nothing here keeps two routines off the same value: each writes it in every frame, so
 * a caller stops the old one first.
 */
#include "game/app/TweenExtensions.hpp"

#include <numbers>

#include "engine/core/Random.hpp"

namespace {
using OnEase = TweenExtensions::OnEase;
using OnDone = TweenExtensions::OnDone;

/// What all tweens share: reads the value at its first step, then moves it towards `to`.
template <class T, class Value>
Routine<> tween(Ref<T> v, EaseType type, float duration, Value to, Value (*get)(T&), void (*set)(T&, Value),
                bool scaled = true, OnEase onEase = {}, OnDone onDone = {}) {
    if (!v) co_return;
    const Value from = get(*v);
    EaseRunner runner(type, duration);
    while (runner.IsPlaying()) {
        if (!v) co_return;
        // A curve that overshoots to 1.1 sets exactly the target value, while onEase is told 1.1,
        // after the value has been set.
        float eased = runner.Run(scaled);
        set(*v, lerp(from, to, std::clamp(eased, 0.f, 1.f)));
        if (onEase) onEase(eased);
        co_await nextFrame();
    }
    if (onDone) onDone();
}

// A rectangle by its edges, with the sums and products for lerp to blend it. From {0, 0, 1, 1} to
// {0.5, 0, 0.5, 1} halfway is {0.25, 0, 0.75, 1}: the right edge stays at 1 all the way.
struct Edges {
    float left, bottom, right, top;
    Edges(Rect r) : left(r.x), bottom(r.y), right(r.x + r.w), top(r.y + r.h) {}
    Edges(float l, float b, float r, float t) : left(l), bottom(b), right(r), top(t) {}
    Rect rect() const { return {left, bottom, right - left, top - bottom}; }
    friend Edges operator+(Edges a, Edges b) {
        return {a.left + b.left, a.bottom + b.bottom, a.right + b.right, a.top + b.top};
    }
    friend Edges operator-(Edges a, Edges b) { return a + b * -1; }
    friend Edges operator*(Edges a, float f) { return {a.left * f, a.bottom * f, a.right * f, a.top * f}; }
};

/// A mirrored rectangle has a width below 0.
Vec2 signedSize(UiRect& r) {
    Vec2 size = r.size();
    return {r.node().localScale().x < 0 ? -size.x : size.x, size.y};
}
void setSignedSize(UiRect& r, Vec2 size) {
    Vec3 scale = r.node().localScale();
    // Only the sign of the scale changes, its amount stays. From 100 to -100 the width shrinks to
    // 0 and grows again mirrored: at three quarters the size is 50 and the scale negative.
    if ((size.x >= 0) != (scale.x >= 0)) r.node().setLocalScale({-scale.x, scale.y, scale.z});
    r.setSize({std::abs(size.x), size.y});
}

template <class T>
Color colorOf(T& v) {
    return v.color;
}
template <class T>
void setColor(T& v, Color c) {
    v.color = c;
}
template <class T>
Color tintOf(T& v) {
    return v.material.tint;
}
template <class T>
void setTint(T& v, Color c) {
    v.material.tint = c;
}
/// Red, green and blue stay as they were when it began.
template <class T>
Routine<> alphaTo(Ref<T> v, EaseType type, float duration, float to) {
    // Tested here too, as the colour is read before tween can look. The target holds red, green
    // and blue of that moment, so another change of colour meanwhile is overwritten in each step.
    if (v) co_await tween<T, Color>(v, type, duration, v->color.withAlpha(to), colorOf<T>, setColor<T>);
}
}  // namespace

// The last parameters stand in another order than in the overload for UiRect: there scaled comes
// first, here last.
Routine<> TweenExtensions::MoveTo(Ref<SceneNode> v, EaseType type, float duration, Vec3 to, OnEase onEase,
                                  OnDone onDone, bool scaled) {
    return tween<SceneNode, Vec3>(
        v, type, duration, to, [](SceneNode& n) { return n.localPosition(); },
        [](SceneNode& n, Vec3 p) { n.setLocalPosition(p); }, scaled, std::move(onEase), std::move(onDone));
}

Routine<> TweenExtensions::MoveTo(Ref<UiRect> v, EaseType type, float duration, Vec2 to, bool scaled,
                                  OnEase onEase, OnDone onDone) {
    return tween<UiRect, Vec2>(
        v, type, duration, to, [](UiRect& r) { return r.anchoredPosition(); },
        [](UiRect& r, Vec2 p) { r.setAnchoredPosition(p); }, scaled, std::move(onEase), std::move(onDone));
}

Routine<> TweenExtensions::ScaleTo(Ref<SceneNode> v, EaseType type, float duration, Vec3 to, bool scaled,
                                   OnDone onDone, OnEase onUpdate) {
    return tween<SceneNode, Vec3>(
        v, type, duration, to, [](SceneNode& n) { return n.localScale(); },
        [](SceneNode& n, Vec3 s) { n.setLocalScale(s); }, scaled, std::move(onUpdate), std::move(onDone));
}

// Always in game time, unlike the overload for nodes, which can be told otherwise.
Routine<> TweenExtensions::ScaleTo(Ref<UiRect> v, EaseType type, float duration, Vec2 to, OnDone onDone,
                                   OnEase onUpdate) {
    return tween<UiRect, Vec2>(v, type, duration, to, signedSize, setSignedSize, true, std::move(onUpdate),
                               std::move(onDone));
}

Routine<> TweenExtensions::RotationTo(Ref<SceneNode> v, EaseType type, float duration, Vec3 to) {
    return tween<SceneNode, Vec3>(
        v, type, duration, to, [](SceneNode& n) { return n.localAngles(); },
        [](SceneNode& n, Vec3 a) { n.setLocalAngles(a); });
}

Routine<> TweenExtensions::ValueTo(Ref<Slider> v, EaseType type, float duration, float to) {
    return tween<Slider, float>(
        v, type, duration, to, [](Slider& s) { return s.value; },
        [](Slider& s, float value) { s.value = value; });
}

Routine<> TweenExtensions::CameraRectTo(Ref<Camera> v, EaseType type, float duration, Rect to) {
    return tween<Camera, Edges>(
        v, type, duration, to, [](Camera& c) { return Edges(c.viewport); },
        [](Camera& c, Edges e) { c.viewport = e.rect(); });
}

Routine<> TweenExtensions::TintColorTo(Ref<SpriteRenderer> v, EaseType type, float duration, Color to) {
    return tween<SpriteRenderer, Color>(v, type, duration, to, tintOf, setTint);
}
Routine<> TweenExtensions::TintColorTo(Ref<Graphic> v, EaseType type, float duration, Color to) {
    return tween<Graphic, Color>(v, type, duration, to, tintOf, setTint);
}
Routine<> TweenExtensions::ColorTo(Ref<Graphic> v, EaseType type, float duration, Color to) {
    return tween<Graphic, Color>(v, type, duration, to, colorOf, setColor);
}

Routine<> TweenExtensions::ColorTo(Ref<SpriteRenderer> v, EaseType type, float duration, Color to) {
    return tween<SpriteRenderer, Color>(v, type, duration, to, colorOf, setColor);
}

Routine<> TweenExtensions::AlphaTo(Ref<CanvasGroup> v, EaseType type, float duration, float to, OnDone onDone,
                                   bool scaled) {
    return tween<CanvasGroup, float>(
        v, type, duration, to, [](CanvasGroup& g) { return g.alpha; },
        [](CanvasGroup& g, float alpha) { g.alpha = alpha; }, scaled, {}, std::move(onDone));
}
Routine<> TweenExtensions::AlphaTo(Ref<SpriteRenderer> v, EaseType type, float duration, float to) {
    return alphaTo(v, type, duration, to);
}
Routine<> TweenExtensions::AlphaTo(Ref<Graphic> v, EaseType type, float duration, float to) {
    return alphaTo(v, type, duration, to);
}

Routine<> TweenExtensions::RunEase(EaseType type, float duration, OnEase onEase, OnDone onDone, bool scaled) {
    EaseRunner runner(type, duration);
    while (runner.IsPlaying()) {
        // Called untested, unlike in RunBubble: an empty function would throw. The value isn't
        // clamped, so a curve that overshoots is reported as it is.
        onEase(runner.Run(scaled));
        co_await nextFrame();
    }
    if (onDone) onDone();
}

Routine<> TweenExtensions::RunBubble(Vec2 magnitude, std::function<void(Vec3)> onEase, OnDone onDone) {
    auto between = [](Vec2 from, Vec2 to, float t) {
        return Vec3(Ease::Run(EaseType::easeInQuad, from.x, to.x, t),
                    Ease::Run(EaseType::easeOutQuad, from.y, to.y, t), 1);
    };
    EaseRunner runner(EaseType::linear, 0.24f);
    while (runner.IsPlaying()) {
        float v = runner.Run(false);
        // The first half goes from 1 to the magnitude, the second back. With {1.2, 0.8} at v =
        // 0.25 the way is half done: x has 1.05 on its slow start, y already 0.85.
        if (onEase)
            onEase(v < 0.5f ? between({1, 1}, magnitude, 2 * v) : between(magnitude, {1, 1}, 2 * v - 1));
        co_await nextFrame();
    }
    if (onEase) onEase({1, 1, 1});
    if (onDone) onDone();
}

Routine<> TweenExtensions::TweenBounce(Ref<SceneNode> v) {
    constexpr std::pair<float, EaseType> steps[] = {{0.9f, EaseType::easeOutQuad},
                                                    {1.08f, EaseType::easeInQuad},
                                                    {0.94f, EaseType::easeOutQuad},
                                                    {1.02f, EaseType::easeInQuad},
                                                    {1, EaseType::easeOutQuad}};
    // The scales are absolute: the node ends at 1, whatever scale it had before.
    for (auto [scale, type] : steps) co_await ScaleTo(v, type, 0.1f, {scale, scale, scale});
}

Routine<> TweenExtensions::WaveIt(Ref<UiRect> v, int count, float power, float duration) {
    if (!v) co_return;
    const Vec2 origin = v->anchoredPosition();
    for (float t = 0; t < duration && v; t += Time::dt) {
        // With count 2 and a duration of 1, t = 0.125 gives a quarter turn, the first crest. A
        // duration of 0 never gets here, so nothing is divided by it.
        float turn = t / duration * 2 * std::numbers::pi_v<float> * float(count);
        v->setAnchoredPosition(origin + Vec2{0, power * std::sin(turn)});
        co_await nextFrame();
    }
    // The last step seldom falls on a full turn. A routine stopped midway skips this and leaves
    // the rectangle off its place.
    if (v) v->setAnchoredPosition(origin);
}

Routine<> TweenExtensions::Shake(Ref<SceneNode> v, float magnitude, float duration, int wave,
                                 bool scaleDown) {
    // One step for each jerk and one for the way back: 0.2 seconds with 2 waves give three of
    // 0.067.
    const float step = duration / float(wave + 1);
    float scale = 1;
    for (int i = 0; i < wave; ++i) {
        const float done = float(i) / float(wave);
        // With 4 waves the scales are 1, 0.94, 0.75 and 0.44. They shorten the steps too, so such
        // a shake ends before its duration.
        if (scaleDown) scale = std::max(0.2f, 1 - done * done);
        const float length = Random::range(0.9f * magnitude, magnitude) * scale;
        const Vec2 to = Vec2{length, 0}.rotated(Random::range(0.f, 2 * std::numbers::pi_v<float>));
        // MoveTo's default is game time, so a paused world halts the shake.
        co_await MoveTo(v, EaseType::easeOutSine, step * scale, to);
    }
    co_await MoveTo(v, EaseType::easeOutSine, step * scale, Vec3{});
}

Routine<> TweenExtensions::WaitDone(Routine<> routine, OnDone onDone) {
    co_await std::move(routine);
    // Comes also when the routine gave up because its target was gone, where a tween's own onDone
    // stays out.
    if (onDone) onDone();
}
