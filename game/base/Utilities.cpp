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

std::string StringUtil::Fixed(double value, int decimals) {
    char text[400];
    std::snprintf(text, sizeof text, "%.*f", decimals, value);
    return text;
}

std::string StringUtil::TrimFloat(std::string text) {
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
    const char* blanks = " \t\r\n";
    const size_t from = text.find_first_not_of(blanks);
    return from == std::string::npos ? "" : text.substr(from, text.find_last_not_of(blanks) + 1 - from);
}
