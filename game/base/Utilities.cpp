/*
 * Reads numbers, colours and words out of text, formats them back, and does small sums on vectors
 * and rectangles. Apart from Scanner nothing here keeps state between calls. Scanner holds two
 * views into the caller's text, not a copy, so that text must outlive it. The readers of colours
 * and numbers throw std::invalid_argument for bad input, while the text helpers take empty strings
 * as they come.
 */
#include "game/base/Utilities.hpp"

#include <cmath>
#include <cstdio>

Color ColorUtil::FromHex(std::string_view hex) {
    Color color;
    if (hex.size() < 6 || !Color::fromText("#" + std::string(hex.substr(0, 6)), color))
        throw std::invalid_argument("\"" + std::string(hex) + "\" is no colour");
    return color;
}

Color ColorUtil::HdrColor(Color color, float intensity) {
    return (color * std::exp2(intensity)).withAlpha(1);
}

Vec3 Vector3Extension::RotateX(Vec3 v, float angle) {
    const Vec2 yz = Vec2{v.y, v.z}.rotated(angle);
    return {v.x, yz.x, yz.y};
}

Vec3 Vector3Extension::RotateY(Vec3 v, float angle) {
    const Vec2 zx = Vec2{v.z, v.x}.rotated(angle);
    return {zx.y, v.y, zx.x};
}

Vec2 RectExtensions::FitIn(const Rect& rect, Vec2 point) {
    return {std::min(rect.max().x, std::max(point.x, rect.x)),
            std::min(rect.max().y, std::max(point.y, rect.y))};
}

static constexpr std::string_view blanks = " \t\r\n";

void Scanner::next() {
    // At the end of the text both searches give npos, which std::min turns into the length that is
    // left. From "12 7" the word becomes "12" and the rest "7"; the next call leaves the rest
    // empty.
    const size_t end = std::min(rest_.find_first_of(blanks), rest_.size());
    word_ = rest_.substr(0, end);
    rest_.remove_prefix(std::min(rest_.find_first_not_of(blanks, end), rest_.size()));
}

template <class T>
T Scanner::number() {
    const std::string_view word = word_;
    next();
    T value{};
    if (!rec::readText(word, &value, rec::typeOf<T>()))
        throw std::invalid_argument("\"" + std::string(word) + "\" is no number");
    return value;
}
// The template's body is only in this file, so a further number type needs its own line here to
// link.
template int Scanner::number<int>();
template double Scanner::number<double>();

std::string StringUtil::Fixed(double value, int decimals) {
    // The largest double has 309 digits before the point, which leaves room for a sign, the point
    // and 88 decimals; snprintf cuts off what is longer.
    char text[400];
    std::snprintf(text, sizeof text, "%.*f", decimals, value);
    return text;
}

std::string StringUtil::TrimFloat(std::string text) {
    // Without a point the zeros at the end count: "100" must not become "1".
    if (text.size() <= 1 || text.find('.') == text.npos) return text;
    while (!text.empty() && text.back() == '0') text.pop_back();
    while (!text.empty() && text.back() == '.') text.pop_back();
    text.erase(0, text.find_first_not_of('.'));
    return text;
}

std::string StringUtil::Short(int amount) {
    if (amount < 10'000) return str(amount);
    return amount < 1'000'000 ? str(amount / 1000, 'K') : str(amount / 1'000'000, 'M');
}

std::vector<std::string> StringUtil::Lines(const std::string& text) {
    // Starting with one line gives one more than there are line ends: "a\n" yields "a" and "", an
    // empty text one empty line.
    std::vector<std::string> lines(1);
    for (const char c : text) {
        if (c == '\n') {
            lines.emplace_back();
        } else {
            lines.back() += c;
        }
    }
    return lines;
}

std::string StringUtil::Trim(const std::string& text) {
    const size_t from = text.find_first_not_of(blanks);
    return from == std::string::npos ? "" : text.substr(from, text.find_last_not_of(blanks) + 1 - from);
}

std::string StringUtil::Head(const std::string& text, size_t letters) {
    size_t end = 0;
    for (; letters > 0 && end < text.size(); --letters) end = utf8::after(text, end);
    return text.substr(0, end);
}

std::string StringUtil::Indent(const std::string& text, int steps) {
    if (steps <= 0) return text;
    // One step gives four blanks, two steps six; zero steps have already returned the text
    // unmoved.
    const std::string margin(size_t(steps + 1) * 2, ' ');
    std::string indented = margin;
    for (const char c : text) {
        indented += c;
        if (c == '\n') indented += margin;
    }
    return indented;
}
