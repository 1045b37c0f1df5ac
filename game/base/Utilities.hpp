#pragma once
// Small things that the whole game uses.
#include <deque>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Record.hpp"
#include "engine/core/Time.hpp"
#include "engine/core/Vec.hpp"

/// The mean of a value over a window of game time. Stands still while the world is paused.
template <class T>
class AverageFilter {
  public:
    struct FilterItem {
        float dt;
        T value;
    };

  private:
    std::deque<FilterItem> raw;
    float time;
    float sumTime = 0;
    T sumValue{}, avg{};

  public:
    int inputCount = 0;

    explicit AverageFilter(float window) : time(window) {}
    void Clear() { *this = AverageFilter(time); }
    T value() const { return avg; }
    /// The oldest first.
    const std::deque<FilterItem>& GetRaw() const { return raw; }
    T Filter(T value) {
        if (Time::scale < 0.01f) return avg;
        if (sumTime > time) {
            sumTime -= raw.front().dt;
            sumValue = sumValue - raw.front().value;
            raw.pop_front();
        }
        raw.push_back({Time::dt, value});
        sumTime += Time::dt;
        sumValue = sumValue + value;
        ++inputCount;
        return avg = sumValue * (1.f / float(raw.size()));
    }
};
using AverageFilterFloat = AverageFilter<float>;
using AverageFilterVector3 = AverageFilter<Vec3>;

struct ColorUtil {
    /// Of six hex digits.
    static Color FromHex(std::string_view hex);
    /// Brighter by powers of two.
    static Color HdrColor(Color color, float intensity);
};

/// Turned around an axis by an angle in radians. In the plane, Vec2::rotated does it.
struct Vector3Extension {
    static Vec3 RotateX(Vec3 v, float angle);
    static Vec3 RotateY(Vec3 v, float angle);
    static Vec3 RotateZ(Vec3 v, float angle) { return {v.xy().rotated(angle), v.z}; }
};

struct RectExtensions {
    /// The point of the rectangle that is nearest.
    static Vec2 FitIn(const Rect& rect, Vec2 point);
};

/// Reads a text word by word.
class Scanner {
  public:
    explicit Scanner(std::string_view source) : rest_(source) { next(); }
    bool HasNext() const { return !word_.empty(); }
    // A word that is no number throws; the next one follows all the same.
    int NextInt() { return number<int>(); }
    double NextDouble() { return number<double>(); }

  private:
    template <class T>
    T number();
    void next();
    std::string_view rest_, word_;
};

struct EnumUtil {
    /// By exact name or number; throws for anything else.
    template <class E>
    static E To(std::string_view text) {
        E value{};
        if (!rec::readText(text, &value, rec::typeOf<E>()))
            throw std::invalid_argument("there is no " + std::string(rec::typeName<E>()) + " \"" +
                                        std::string(text) + "\"");
        return value;
    }
};

struct StringUtil {
    /// With a fixed number of decimals.
    static std::string Fixed(double value, int decimals);
    /// "1.50" becomes "1.5", "2.00" becomes "2".
    static std::string TrimFloat(std::string text);
    /// Four digits at most, then in thousands or millions: "12K".
    static std::string Short(int amount);
    /// Without blanks and line ends around it.
    static std::string Trim(const std::string& text);
    /// So many letters from its start, however many bytes each has.
    static std::string Head(const std::string& text, size_t letters);
    /// Empty lines too.
    static std::vector<std::string> Lines(const std::string& text);
    /// Each line moved to the right by two blanks and two more for each step.
    static std::string Indent(const std::string& text, int steps);
};
