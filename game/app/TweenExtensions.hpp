#pragma once
// Routines that change something from where it is to a target, a step a frame. They begin when somebody runs
// them, and stop with whoever runs them:
//
//     run(TweenExtensions::MoveTo(&node(), EaseType::easeOutQuad, 0.25f, {0, 2, 0}));
//     co_await TweenExtensions::AlphaTo(panel, EaseType::easeInQuad, 0.1f, 0, {}, false);
//
// `scaled`: in game time, otherwise in real time, which goes on while the world is paused. What is changed
// never passes start or target, `onEase` also gets the values of curves that do. The target is set in two
// frames, onDone comes in the frame after them. A tween ends silently when its target is gone.
#include <functional>

#include "engine/draw/Camera.hpp"
#include "engine/draw/SpriteRenderer.hpp"
#include "engine/ui/Canvas.hpp"
#include "engine/ui/Graphic.hpp"
#include "game/base/Ease.hpp"

struct TweenExtensions {
    using OnEase = std::function<void(float value)>;
    using OnDone = std::function<void()>;

    /// The local position.
    static Routine<> MoveTo(Ref<SceneNode> v, EaseType type, float duration, Vec3 to, OnEase onEase = {},
                            OnDone onDone = {}, bool scaled = true);
    /// The anchored position.
    static Routine<> MoveTo(Ref<UiRect> v, EaseType type, float duration, Vec2 to, bool scaled = true,
                            OnEase onEase = {}, OnDone onDone = {});
    static Routine<> ScaleTo(Ref<SceneNode> v, EaseType type, float duration, Vec3 to, bool scaled = true,
                             OnDone onDone = {}, OnEase onUpdate = {});
    /// The size of the rectangle. A width below 0 mirrors it.
    static Routine<> ScaleTo(Ref<UiRect> v, EaseType type, float duration, Vec2 to, OnDone onDone = {},
                             OnEase onUpdate = {});
    /// Each angle for itself: from 350 to 10 degrees it turns back through 180.
    static Routine<> RotationTo(Ref<SceneNode> v, EaseType type, float duration, Vec3 to);
    static Routine<> ValueTo(Ref<Slider> v, EaseType type, float duration, float to);
    /// The camera's part of the screen, each edge for itself.
    static Routine<> CameraRectTo(Ref<Camera> v, EaseType type, float duration, Rect to);
    static Routine<> TintColorTo(Ref<SpriteRenderer> v, EaseType type, float duration, Color to);
    static Routine<> TintColorTo(Ref<Graphic> v, EaseType type, float duration, Color to);
    static Routine<> ColorTo(Ref<Graphic> v, EaseType type, float duration, Color to);
    static Routine<> ColorTo(Ref<SpriteRenderer> v, EaseType type, float duration, Color to);
    static Routine<> AlphaTo(Ref<CanvasGroup> v, EaseType type, float duration, float to, OnDone onDone = {},
                             bool scaled = true);
    static Routine<> AlphaTo(Ref<SpriteRenderer> v, EaseType type, float duration, float to);
    static Routine<> AlphaTo(Ref<Graphic> v, EaseType type, float duration, float to);

    /// Only reports the eased progress from 0 to 1.
    static Routine<> RunEase(EaseType type, float duration, OnEase onEase, OnDone onDone = {},
                             bool scaled = true);
    static Routine<> RunEaseUnscaled(EaseType type, float duration, OnEase onEase, OnDone onDone = {}) {
        return RunEase(type, duration, std::move(onEase), std::move(onDone), false);
    }
    /// Squashes and stretches once in 0.24 seconds of real time; reports the scale.
    static Routine<> RunBubble(Vec2 magnitude, std::function<void(Vec3 scale)> onEase, OnDone onDone = {});
    /// Half a second of ever smaller jumps of the scale.
    static Routine<> TweenBounce(Ref<SceneNode> v);
    /// Up and down around its place, `count` times.
    static Routine<> WaveIt(Ref<UiRect> v, int count, float power, float duration);
    /// `wave` jerks in any direction and back to the middle of its parent. With `scaleDown` they fade.
    static Routine<> Shake(Ref<SceneNode> v, float magnitude, float duration, int wave, bool scaleDown);
    static Routine<> WaitDone(Routine<> routine, OnDone onDone);
};
