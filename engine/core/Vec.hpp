#pragma once
#include <cmath>
#include <iosfwd>
#include <string_view>

namespace rec {
class Fields;
}

struct Vec2 {
    float x = 0, y = 0;

    friend Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
    friend Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
    friend Vec2 operator*(Vec2 a, Vec2 b) { return {a.x * b.x, a.y * b.y}; }
    friend Vec2 operator*(Vec2 a, float f) { return {a.x * f, a.y * f}; }
    friend Vec2 operator*(float f, Vec2 a) { return a * f; }
    friend Vec2 operator/(Vec2 a, float f) { return {a.x / f, a.y / f}; }
    Vec2 operator-() const { return {-x, -y}; }
    Vec2& operator+=(Vec2 o) { return *this = *this + o; }
    Vec2& operator-=(Vec2 o) { return *this = *this - o; }
    Vec2& operator*=(float f) { return *this = *this * f; }
    friend bool operator==(Vec2, Vec2) = default;

    float dot(Vec2 o) const { return x * o.x + y * o.y; }
    float length2() const { return dot(*this); }
    float length() const { return std::sqrt(length2()); }
    /// Length 1, or (0, 0) for a vector without direction.
    Vec2 normalized() const {
        float l = length();
        return l > 1e-6f ? *this / l : Vec2{};
    }
    /// Turned against the clock by an angle in radians.
    Vec2 rotated(float radians) const {
        float c = std::cos(radians), s = std::sin(radians);
        return {x * c - y * s, x * s + y * c};
    }
    bool finite() const { return std::isfinite(x) && std::isfinite(y); }
    void fields(rec::Fields& v);
};

struct Vec3 {
    float x = 0, y = 0, z = 0;

    Vec3() = default;
    Vec3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
    Vec3(Vec2 v, float z = 0) : x(v.x), y(v.y), z(z) {}
    Vec2 xy() const { return {x, y}; }
    friend Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend Vec3 operator*(Vec3 a, float f) { return {a.x * f, a.y * f, a.z * f}; }
    friend bool operator==(Vec3, Vec3) = default;
    bool finite() const { return xy().finite() && std::isfinite(z); }
    void fields(rec::Fields& v);
};

/// Colour parts may lie above 1; they are clamped only when drawn.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    friend Color operator*(Color p, Color q) { return {p.r * q.r, p.g * q.g, p.b * q.b, p.a * q.a}; }
    friend Color operator+(Color p, Color q) { return {p.r + q.r, p.g + q.g, p.b + q.b, p.a + q.a}; }
    friend Color operator-(Color p, Color q) { return {p.r - q.r, p.g - q.g, p.b - q.b, p.a - q.a}; }
    friend Color operator*(Color p, float f) { return {p.r * f, p.g * f, p.b * f, p.a * f}; }
    friend bool operator==(Color, Color) = default;
    Color withAlpha(float alpha) const { return {r, g, b, alpha}; }
    void fields(rec::Fields& v);
    /// "#RRGGBB", "#RRGGBBAA" or one of a few names (white, black, red …).
    static bool fromText(std::string_view text, Color& color);
};

/// (1, 2.5), for messages.
std::ostream& operator<<(std::ostream& out, Vec2 v);
std::ostream& operator<<(std::ostream& out, Vec3 v);
std::ostream& operator<<(std::ostream& out, Color c);

template <class T>
T lerp(T from, T to, float t) {
    return from + (to - from) * t;
}

struct Rect {
    float x = 0, y = 0, w = 0, h = 0;

    Vec2 min() const { return {x, y}; }
    Vec2 max() const { return {x + w, y + h}; }
    Vec2 size() const { return {w, h}; }
    Vec2 center() const { return {x + w / 2, y + h / 2}; }
    bool contains(Vec2 p) const { return p.x >= x && p.y >= y && p.x < x + w && p.y < y + h; }
    bool overlaps(const Rect& o) const {
        return x < o.x + o.w && o.x < x + w && y < o.y + o.h && o.y < y + h;
    }
    friend bool operator==(Rect, Rect) = default;
    void fields(rec::Fields& v);
};
