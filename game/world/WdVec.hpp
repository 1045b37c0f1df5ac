#pragma once
// The world's own vectors: positions in world units and map tiles.
#include <array>
#include <cmath>
#include <string>

#include "engine/core/Record.hpp"
#include "engine/core/Vec.hpp"

struct WdVecInt;

struct WdVec {
    float x = 0, y = 0;

    constexpr WdVec() = default;
    constexpr WdVec(float x, float y) : x(x), y(y) {}
    constexpr WdVec(Vec2 v) : x(v.x), y(v.y) {}
    operator Vec2() const { return {x, y}; }
    static constexpr WdVec Build(float x, float y) { return {x, y}; }

    static const WdVec zero, one, half, up, down, left, right;
    static const std::array<WdVec, 4> news;  // up, left, right, down

    WdVec Add(WdVec rhs) const { return {x + rhs.x, y + rhs.y}; }
    WdVec Subtract(WdVec rhs) const { return {x - rhs.x, y - rhs.y}; }
    WdVec Scalar(float s) const { return {x * s, y * s}; }
    /// Against the clock, in radians.
    WdVec Rotate(float angle) const;
    float Len2() const { return x * x + y * y; }
    float Len() const { return std::sqrt(Len2()); }
    /// Halves away from zero.
    WdVecInt Round() const;
    /// Truncates toward zero.
    WdVecInt Floor() const;
    /// Not a number for a vector without length: see WdUnitUtil::GetDirection for a safe one.
    WdVec Normalize() const;
    static WdVec Lerp(WdVec a, WdVec b, float t);
    static float Dot(WdVec lhs, WdVec rhs);
    /// Degrees, 0 to 180.
    static float Angle(WdVec from, WdVec to);
    static float SignedAngle(WdVec from, WdVec to);
    std::string ToString() const;

    friend WdVec operator+(WdVec a, WdVec b) { return a.Add(b); }
    friend WdVec operator-(WdVec a, WdVec b) { return a.Subtract(b); }
    friend WdVec operator*(WdVec a, float s) { return a.Scalar(s); }
    friend bool operator==(WdVec a, WdVec b) { return a.x == b.x && a.y == b.y; }
    void fields(rec::Fields& v) { v("x", x)("y", y); }
    void afterRead();
};

struct WdVecInt {
    int x = 0, y = 0;

    static const WdVecInt zero, one, up, down, left, right, leftTop, top, rightTop, leftBottom, bottom,
        rightBottom;
    static const std::array<WdVecInt, 4> news;      // up, left, right, down
    static const std::array<WdVecInt, 8> news8;     // row by row from the top left
    static const std::array<WdVecInt, 4> diagonal;  // top left, top right, bottom left, bottom right

    static constexpr WdVecInt Build(int x, int y) { return {x, y}; }
    /// Halves to even.
    static WdVecInt From(Vec3 point);
    WdVecInt Add(WdVecInt rhs) const { return {x + rhs.x, y + rhs.y}; }
    WdVecInt Subtract(WdVecInt rhs) const { return {x - rhs.x, y - rhs.y}; }
    WdVec ToWdVec() const { return {float(x), float(y)}; }
    std::string ToString() const;

    friend WdVecInt operator+(WdVecInt a, WdVecInt b) { return a.Add(b); }
    friend WdVecInt operator-(WdVecInt a, WdVecInt b) { return a.Subtract(b); }
    friend auto operator<=>(const WdVecInt&, const WdVecInt&) = default;
    void fields(rec::Fields& v) { v("x", x)("y", y); }
};

std::ostream& operator<<(std::ostream& out, WdVecInt v);

template <>
struct std::hash<WdVec> {
    size_t operator()(WdVec v) const { return size_t(int(v.x * 1000) ^ (int(v.y * 1000) << 2)); }
};
template <>
struct std::hash<WdVecInt> {
    size_t operator()(WdVecInt v) const { return size_t(v.x ^ (v.y << 2)); }
};
