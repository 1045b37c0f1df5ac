/*
 * Does the arithmetic of world positions and map tiles: rotation, rounding, interpolation, angles
 * and text. Operations return new values, except afterRead, which clamps the vector in place. The
 * ways to a tile differ at halves: WdVec::Round goes away from zero, WdVecInt::From to the even
 * neighbour.
 */
#include "game/world/WdVec.hpp"

#include <algorithm>

#include "engine/core/Text.hpp"
#include "game/world/WdUtil.hpp"

const WdVec WdVec::zero{0, 0}, WdVec::one{1, 1}, WdVec::half{0.5f, 0.5f}, WdVec::up{0, 1}, WdVec::down{0, -1},
    WdVec::left{-1, 0}, WdVec::right{1, 0};
const std::array<WdVec, 4> WdVec::news{WdVec{0, 1}, WdVec{-1, 0}, WdVec{1, 0}, WdVec{0, -1}};

// Y grows upward, so the top tiles have y 1 and the bottom ones -1.
const WdVecInt WdVecInt::zero{0, 0}, WdVecInt::one{1, 1}, WdVecInt::up{0, 1}, WdVecInt::down{0, -1},
    WdVecInt::left{-1, 0}, WdVecInt::right{1, 0}, WdVecInt::leftTop{-1, 1}, WdVecInt::top{0, 1},
    WdVecInt::rightTop{1, 1}, WdVecInt::leftBottom{-1, -1}, WdVecInt::bottom{0, -1},
    WdVecInt::rightBottom{1, -1};
const std::array<WdVecInt, 4> WdVecInt::news{WdVecInt{0, 1}, {-1, 0}, {1, 0}, {0, -1}};
const std::array<WdVecInt, 8> WdVecInt::news8{WdVecInt{-1, 1}, {0, 1},   {1, 1},  {-1, 0},
                                              {1, 0},          {-1, -1}, {0, -1}, {1, -1}};
const std::array<WdVecInt, 4> WdVecInt::diagonal{WdVecInt{-1, 1}, {1, 1}, {-1, -1}, {1, -1}};

WdVec WdVec::Rotate(float angle) const {
    // A quarter turn takes (1, 0) to (0, 1).
    float c = std::cos(angle), s = std::sin(angle);
    return {c * x - s * y, s * x + c * y};
}
void WdVec::afterRead() {
    constexpr float farthest = 1000;  // no map is that wide, and beyond it cells can't be counted any more
    x = std::clamp(x, -farthest, farthest);
    y = std::clamp(y, -farthest, farthest);
}
WdVecInt WdVec::Round() const { return {WdUtil::Round(x), WdUtil::Round(y)}; }
// Both -0.5 and 0.5 land on 0.
WdVecInt WdVec::Floor() const { return {WdUtil::Floor(x), WdUtil::Floor(y)}; }
WdVec WdVec::Normalize() const {
    float length = Len();
    return {x / length, y / length};
}
WdVec WdVec::Lerp(WdVec a, WdVec b, float t) {
    // A t outside 0 to 1 ends at a or b, never beyond them.
    t = std::clamp(t, 0.f, 1.f);
    return {a.x + (b.x - a.x) * t, a.y + (b.y - a.y) * t};
}
float WdVec::Dot(WdVec lhs, WdVec rhs) {
    // The products are added in double, and only the sum is narrowed.
    return float(double(lhs.x) * double(rhs.x) + double(lhs.y) * double(rhs.y));
}
float WdVec::Angle(WdVec from, WdVec to) {
    double lengths = std::sqrt(double(from.Len2()) * double(to.Len2()));
    // Without length there is no direction, and the division below would fail.
    if (lengths < 1e-15) return 0;
    // Rounding can push the quotient slightly past 1, where acos gives no number; hence the clamp.
    return float(std::acos(std::clamp(Dot(from, to) / lengths, -1.0, 1.0)) * 57.29578);
}
float WdVec::SignedAngle(WdVec from, WdVec to) {
    // The cross product gives the sign: (1, 0) to (0, 1) is +90, the reverse -90. Opposite vectors
    // have a product of 0 and give +180.
    return Angle(from, to) * (from.x * to.y - from.y * to.x < 0 ? -1.f : 1.f);
}
std::string WdVec::ToString() const { return str("(x:", x, ", y:", y, ")"); }

// 2.5 becomes 2 and 3.5 becomes 4; z is dropped.
WdVecInt WdVecInt::From(Vec3 point) { return {WdUtil::RoundToEven(point.x), WdUtil::RoundToEven(point.y)}; }
std::string WdVecInt::ToString() const { return str("(x:", x, ", y:", y, ")"); }
std::ostream& operator<<(std::ostream& out, WdVecInt v) { return out << v.ToString(); }
