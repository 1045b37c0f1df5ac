#pragma once
// The curves of every timed movement, fade and scale.
#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

#include "engine/core/Record.hpp"
#include "engine/core/Time.hpp"
#include "engine/core/Vec.hpp"

ENUM(EaseType, easeInQuad, easeOutQuad, easeInOutQuad, easeInCubic, easeOutCubic, easeInOutCubic, easeInQuart,
     easeOutQuart, easeInOutQuart, easeInQuint, easeOutQuint, easeInOutQuint, easeInSine, easeOutSine,
     easeInOutSine, easeInExpo, easeOutExpo, easeInOutExpo, easeInCirc, easeOutCirc, easeInOutCirc, linear,
     spring, easeInBounce, easeOutBounce, easeInOutBounce, easeInBack, easeOutBack, easeInOutBack,
     easeInElastic, easeOutElastic, easeInOutElastic)

struct Ease {
    /// The curve's value between `from` and `to` at a time from 0 to 1; 0 for an unknown curve.
    static float Run(EaseType type, float from, float to, float time);

    // --- Ways through points
    /// On the cubic curve that leads from the first of four points to the last, drawn towards the other two.
    static Vec2 CalculateBezierPoint(std::span<const Vec2, 4> points, float t);
    /// `slice` pieces of that curve.
    static std::vector<Vec2> SimpleBezier(std::span<const Vec2, 4> points, int slice);
    /// Between `start` and `end`, on a curve that comes from the point before and goes on to the next one.
    static Vec2 CatmullRom(Vec2 previous, Vec2 start, Vec2 end, Vec2 next, float elapsedTime, float duration);
    /// A curve through all nodes, with `slices` points between two of them. With `loop` it leads back to the
    /// first one, and whoever goes on takes the same way from its second point.
    static std::vector<Vec2> NewCatmullRom(std::span<const Vec2> nodes, int slices, bool loop);
};

/// The eased progress of one animation. The step that reaches the end is followed by one more at the end:
/// IsPlaying answers true once again, IsDone false.
class EaseRunner {
  public:
    float duration = 0;
    float deltaTimes = 0;  // seconds run so far
    float process = 0;     // 0 to 1
    EaseType easeType{};
    bool isDone = false;

    EaseRunner() = default;
    EaseRunner(EaseType type, float duration) : duration(duration), easeType(type) {}
    /// Adds the length of this frame, in game or real time.
    float Run(bool scaled) {
        float progress = 1;
        if (duration != 0) {
            deltaTimes = std::min(duration, deltaTimes + (scaled ? Time::dt : Time::realDt));
            progress = deltaTimes / duration;
        }
        process = std::min(1.f, progress);
        return Ease::Run(easeType, 0, 1, process);
    }
    bool IsPlaying() {
        if (isDone) return false;
        end();
        return true;
    }
    bool IsDone() {
        if (isDone) return true;
        end();
        return false;
    }

  private:
    void end() {
        if (process < 1) return;
        process = 1;
        isDone = true;
    }
};
