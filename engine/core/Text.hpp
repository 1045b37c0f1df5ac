#pragma once
#include <algorithm>
#include <charconv>
#include <concepts>
#include <string>
#include <string_view>

namespace text_parts {
inline void append(std::string& out, std::string_view s) { out += s; }
inline void append(std::string& out, char c) { out += c; }
/// Exactly bool: a literal text would turn into one.
inline void append(std::string& out, std::same_as<bool> auto b) { out += b ? "true" : "false"; }
template <class T>
    requires(std::is_arithmetic_v<T> && !std::is_same_v<T, bool>)
void append(std::string& out, T number) {
    char buffer[40];
    out.append(buffer, std::to_chars(buffer, buffer + sizeof buffer, number).ptr);
}
template <class T>
    requires std::is_enum_v<T>
void append(std::string& out, T value) {
    append(out, int64_t(value));
}
}  // namespace text_parts

/// One text of all parts; floats in their shortest form: str("Enemy", 102, ':', 7).
template <class... Parts>
std::string str(const Parts&... parts) {
    std::string out;
    (text_parts::append(out, parts), ...);
    return out;
}

/// Steps from letter to letter, however many bytes each has.
namespace utf8 {
/// No letter begins with this byte.
constexpr bool continues(char c) { return (c & 0xC0) == 0x80; }
/// Where the letter before `at` begins.
constexpr size_t before(std::string_view s, size_t at) {
    while (at > 0 && continues(s[--at])) {
    }
    return at;
}
/// Where the letter that begins at `at` ends.
constexpr size_t after(std::string_view s, size_t at) {
    for (++at; at < s.size() && continues(s[at]);) ++at;
    return std::min(at, s.size());
}
}  // namespace utf8
