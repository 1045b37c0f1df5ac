/*
 * Turns text into values in memory, guided by the run-time description in a `Type` instead of by
 * templates. A table row goes from `readCells` through `readCell` to `readText`, which picks a
 * parser by kind; whole numbers and enumerations then pass the range check of `setInt` before they
 * are stored. Parsers report failure by returning false, and `readCell` turns that into an
 * exception to which `readCells` adds the column. Apart from this, a process-wide map keeps the
 * classes registered by name.
 */
#include "engine/core/Record.hpp"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <memory>
#include <stdexcept>

namespace rec {

std::string_view EnumInfo::name(int64_t value) const {
    // Where two names share a value, the one declared first is answered.
    for (const auto& [name, v] : names)
        if (v == value) return name;
    return {};
}

// An unknown name leaves `value` untouched.
bool EnumInfo::value(std::string_view name, int64_t& value) const {
    for (const auto& [n, v] : names) {
        if (n != name) continue;
        value = v;
        return true;
    }
    return false;
}

// The names are views into `p`, so the declaration must outlive the result; `ENUM` passes a string
// literal. "None, Walk = 4, Run" gives 0, 4 and 5.
EnumInfo parseEnum(const char* p) {
    EnumInfo info;
    int64_t next = 0;
    auto skipBlanks = [&] {
        while (isspace(static_cast<unsigned char>(*p))) ++p;
    };
    for (skipBlanks(); *p; skipBlanks()) {
        const char* begin = p;
        while (isalnum(static_cast<unsigned char>(*p)) || *p == '_') ++p;
        std::string_view name(begin, p - begin);
        skipBlanks();
        if (*p == '=') {
            char* end;
            // Base 0 also takes hexadecimal and octal. In "1 << 3" it stops after the 1, and the
            // check for a comma below throws.
            next = std::strtoll(p + 1, &end, 0);
            p = end;
            skipBlanks();
        }
        info.names.push_back({name, next++});
        if (*p == ',') {
            ++p;
        } else if (*p) {
            throw std::logic_error("an enumeration's values are plain numbers: " + std::string(begin));
        }
    }
    return info;
}

const Field* Type::field(std::string_view name) const {
    for (const Field& f : fields)
        if (f.name == name) return &f;
    return nullptr;
}

// Signedness matters for the narrow sizes: the byte 0xFF reads as -1 or as 255.
int64_t getInt(const void* o, const Type& t) {
    auto as = [&]<class S, class U>(S, U) -> int64_t {
        return t.isSigned ? int64_t(*static_cast<const S*>(o)) : int64_t(*static_cast<const U*>(o));
    };
    switch (t.size) {
        case 1:
            return as(int8_t{}, uint8_t{});
        case 2:
            return as(int16_t{}, uint16_t{});
        case 4:
            return as(int32_t{}, uint32_t{});
        default:
            return *static_cast<const int64_t*>(o);
    }
}

static bool fits(int64_t v, const Type& t) {
    // Must come first: the shifts below are undefined for 64 bits.
    if (t.size >= 8) return true;
    int bits = t.size * 8;
    if (t.isSigned) return v >= -(int64_t(1) << (bits - 1)) && v < (int64_t(1) << (bits - 1));
    return v >= 0 && v < (int64_t(1) << bits);
}

/// False, and nothing changes, where the number is too large for the type.
bool setInt(void* o, const Type& t, int64_t v) {
    if (!fits(v, t)) return false;
    // Signed types serve unsigned fields too, since the bits are the same: 200 is stored as 0xC8
    // and `getInt` reads 200 again.
    switch (t.size) {
        case 1:
            *static_cast<int8_t*>(o) = int8_t(v);
            break;
        case 2:
            *static_cast<int16_t*>(o) = int16_t(v);
            break;
        case 4:
            *static_cast<int32_t*>(o) = int32_t(v);
            break;
        default:
            *static_cast<int64_t*>(o) = v;
    }
    return true;
}

// --- Text

static std::string_view trimmed(std::string_view s) {
    while (!s.empty() && isspace(static_cast<unsigned char>(s.front()))) s.remove_prefix(1);
    while (!s.empty() && isspace(static_cast<unsigned char>(s.back()))) s.remove_suffix(1);
    return s;
}

template <class T>
static bool parseNumber(std::string_view s, T& value) {
    // `from_chars` accepts no leading plus.
    if (!s.empty() && s.front() == '+') s.remove_prefix(1);
    auto [end, error] = std::from_chars(s.data(), s.data() + s.size(), value);
    // The whole text must be used up, so "12px" fails.
    return error == std::errc{} && end == s.data() + s.size();
}

/// A whole number, also written like "3.0".
static bool parseWhole(std::string_view s, int64_t& value) {
    if (parseNumber(s, value)) return true;
    double d = 0;
    // The bound keeps the cast below within int64_t, and the negated comparison also turns away
    // NaN.
    if (!parseNumber(s, d) || !(std::abs(d) < 9e18)) return false;
    value = int64_t(d);
    // "3.5" is cut to 3, differs from 3.5 and fails.
    return double(value) == d;
}

/// One name, a number, or names joined by "|".
static bool parseEnumValue(std::string_view s, const EnumInfo& info, int64_t& value) {
    if (info.value(s, value) || parseWhole(s, value)) return true;
    size_t bar = s.find('|');
    int64_t first = 0, rest = 0;
    // Only the last part may be a number: with Walk = 4, "Walk | 8" gives 12 but "8 | Walk" fails.
    if (bar == s.npos || !info.value(trimmed(s.substr(0, bar)), first) ||
        !parseEnumValue(trimmed(s.substr(bar + 1)), info, rest))
        return false;
    value = first | rest;
    return true;
}

bool readText(std::string_view text, void* value, const Type& t) {
    // Before trimming, so that strings keep their outer blanks.
    if (t.kind == Kind::String) {
        *static_cast<std::string*>(value) = text;
        return true;
    }
    std::string_view s = trimmed(text);
    int64_t whole = 0;
    switch (t.kind) {
        case Kind::Bool: {
            std::string lower(s);
            for (char& c : lower) c = char(tolower(static_cast<unsigned char>(c)));
            bool yes = lower == "true" || lower == "1";
            if (!yes && lower != "false" && lower != "0") return false;
            *static_cast<bool*>(value) = yes;
            return true;
        }
        case Kind::Int:
            return parseWhole(s, whole) && setInt(value, t, whole);
        case Kind::Enum:
            return parseEnumValue(s, *t.enumInfo, whole) && setInt(value, t, whole);
        case Kind::Float:
            return parseNumber(s, *static_cast<float*>(value));
        case Kind::Double:
            return parseNumber(s, *static_cast<double*>(value));
        case Kind::Record:
            return t.fromText && t.fromText(s, value);
        default:
            return false;
    }
}

void readCell(std::string_view cell, void* field, const Type& t) {
    // A string field does take an empty cell and becomes empty.
    if (trimmed(cell).empty() && t.kind != Kind::String) return;
    if (!readText(cell, field, t))
        throw std::runtime_error("\"" + std::string(cell) + "\" is no " + std::string(t.name));
}

void readCells(const std::vector<std::string_view>& columns, const std::vector<std::string_view>& cells,
               void* object, const Type& type) {
    // Surplus columns or cells are ignored, as are unknown columns. Cells read before a fault stay
    // written.
    for (size_t i = 0; i < columns.size() && i < cells.size(); ++i) {
        const Field* f = type.field(columns[i]);
        if (!f) continue;
        try {
            // Offsets count from the start of the described type, so `object` must point to
            // exactly that type, not to a base.
            readCell(cells[i], static_cast<char*>(object) + f->offset, *f->type);
        } catch (const std::runtime_error& e) {
            throw std::runtime_error("column " + std::string(columns[i]) + ": " + e.what());
        }
    }
}

// --- Classes by name

static std::map<std::string, Registry::Entry, std::less<>>& registry() {
    // Built on first use, because `REGISTER` runs during static initialisation in no fixed order
    // between source files, and never destroyed.
    static auto& entries = *new std::map<std::string, Registry::Entry, std::less<>>;
    return entries;
}
const Registry::Entry* Registry::find(std::string_view name) {
    auto found = registry().find(name);
    return found == registry().end() ? nullptr : &found->second;
}
void Registry::add(Entry entry) {
    // Copied first, since `entry` is moved from in the next statement, while the message still
    // needs the name.
    std::string name = entry.name;
    if (!registry().emplace(name, std::move(entry)).second)
        throw std::logic_error("two classes are registered as " + name);
}

}  // namespace rec
