// What is sound in a torn JSON text. Where the library can't go on, the field tables tell how the next value
// begins: writeJson keeps their order and sets no blanks.
#include "engine/core/Salvage.hpp"

namespace rec {
// Of Json.cpp
void readSound(std::string_view text, void* object, const Type& type, Damage& damage);
bool isMisspelt(std::string_view name, std::string_view known);
bool isWhole(std::string_view text);
void dropNone(void* list, const Type& type);

namespace {
constexpr size_t none = std::string_view::npos;

bool beginsNearly(std::string_view text, size_t at, std::string_view mark) {
    if (at > text.size()) return false;
    const std::string_view there = text.substr(at, mark.size());
    return there == mark || isMisspelt(there, mark);
}

/// The first place of a mark; else one that looks like it.
size_t find(std::string_view text, std::string_view mark, size_t from) {
    if (size_t exact = text.find(mark, from); exact != none) return exact;
    for (size_t at = from; at + mark.size() <= text.size(); ++at)
        if (isMisspelt(text.substr(at, mark.size()), mark)) return at;
    return none;
}

/// Where the value ends that begins here, if it is whole.
size_t endOfValue(std::string_view text, size_t at) {
    int depth = 0;
    for (bool isQuoted = false; at < text.size(); ++at) {
        const char c = text[at];
        if (isQuoted) {
            if (c == '\\') ++at;
            isQuoted = c != '"' || at >= text.size();
        } else if (c == '"') {
            isQuoted = true;
        } else if (depth == 0 && (c == ',' || c == '}' || c == ']')) {
            break;
        } else {
            depth += (c == '{' || c == '[') - (c == '}' || c == ']');
        }
    }
    return std::min(at, text.size());
}

/// The first name that begins nearly like this, and whose value is followed by the right one: a record
/// further in may have the same name, but hardly goes on with the same one.
size_t findFollowed(std::string_view text, std::string_view mark, std::string_view following, size_t from) {
    for (size_t at = from; at + mark.size() < text.size(); ++at)
        if (beginsNearly(text, at, mark) && beginsNearly(text, endOfValue(text, at + mark.size()), following))
            return at;
    return none;
}

const Type* recordBehind(const Type& type) {
    const Type* behind = type.kind == Kind::Ref ? type.element : &type;
    return behind && behind->kind == Kind::Record && !behind->fields.empty() ? behind : nullptr;
}

/// How a value of a type begins or ends, as far as that is always the same.
std::string bracket(const Type& type, bool isEnd) {
    const char* brackets = type.kind == Kind::List                               ? "[]"
                           : type.kind == Kind::Record || type.kind == Kind::Map ? "{}"
                                                                                 : "";
    return *brackets ? std::string(1, brackets[isEnd]) : "";
}

class Salvage {
    Damage& damage_;

    void readRecord(std::string_view text, void* object, const Type& type) {
        const auto& fields = type.fields;
        auto mark = [&](size_t i) { return '"' + std::string(fields[i].name) + "\":"; };
        size_t at = beginsNearly(text, 1, mark(0)) ? 1 : find(text, mark(0), 0), i = 0;
        // Without its beginning, it begins with the first list that still has a name,
        for (size_t list = 1; list < fields.size() && at != 1 && i == 0; ++list) {
            const size_t place = text.find("],\"" + std::string(fields[list].name) + "\":[");
            if (place < at) at = place + 2, i = list;
        }
        // or all that is left lies within its last value.
        if (at == none && fields.back().type->kind == Kind::List)
            return read(text, static_cast<char*>(object) + fields.back().offset, *fields.back().type);
        while (i < fields.size() && at != none) {
            const Type& own = *fields[i].type;
            const size_t value = at + mark(i).size();
            size_t end = endOfValue(text, value), next = i + 1;
            const bool isLast = next == fields.size();
            if (!isWhole(text.substr(value, end - value)) ||
                !(isLast || beginsNearly(text, end + 1, mark(next)))) {
                const std::string before = bracket(own, true) + ',';
                for (end = none; next < fields.size(); ++next) {
                    end = next + 1 == fields.size()
                              ? none
                              : findFollowed(text, before + mark(next), ',' + mark(next + 1), value);
                    if (end == none)
                        end = find(text, before + mark(next) + bracket(*fields[next].type, false), value);
                    if (end == none) continue;
                    end += before.size() - 1;
                    break;
                }
            }
            read(text.substr(value, end == none ? end : end - value),
                 static_cast<char*>(object) + fields[i].offset, own);
            at = end == none ? end : end + 1;
            i = next;
        }
        try {
            if (type.afterRead) type.afterRead(object);
        } catch (const std::exception& e) {
            damage_.faults.push_back(e.what());
        }
    }

    /// Where the next record of a list begins: its comma. Records within records may begin with the same
    /// name, but hardly go on with the same one.
    static size_t findNext(std::string_view text, const Type& record, size_t from) {
        const std::string mark = ",{\"" + std::string(record.fields[0].name) + "\":";
        for (size_t at = find(text, mark, from); at != none; at = find(text, mark, at + 1)) {
            const size_t end = endOfValue(text, at + mark.size());
            if (record.fields.size() == 1 ||
                beginsNearly(text, end, ",\"" + std::string(record.fields[1].name) + "\":"))
                return at;
        }
        return none;
    }

    void readList(std::string_view text, void* object, const Type& type, const Type& record) {
        type.clear(object);
        // Behind the last record may be brackets of what holds the list.
        for (size_t at = 1; at < text.size() && text.find('"', at) != none;) {
            size_t end = endOfValue(text, at);
            if (!isWhole(text.substr(at, end - at))) end = findNext(text, record, at);
            read(text.substr(at, end == none ? end : end - at), type.add(object, nullptr), *type.element);
            at = end == none ? end : end + 1;
        }
        dropNone(object, type);
    }

  public:
    explicit Salvage(Damage& damage) : damage_(damage) {}

    void read(std::string_view text, void* object, const Type& type) {
        Damage own;
        readSound(text, object, type, own);
        damage_.isTorn |= own.isTorn;
        damage_.faults.insert(damage_.faults.end(), own.faults.begin(), own.faults.end());
        if (!own.isTorn) return;
        if (const Type* record = recordBehind(type)) {
            readRecord(text, type.kind == Kind::Ref ? type.fill(object, false) : object, *record);
        } else if (type.kind == Kind::List && !type.added) {
            if (const Type* element = recordBehind(*type.element)) readList(text, object, type, *element);
        }
    }
};
}  // namespace

Damage salvageJson(std::string_view text, void* object, const Type& type) {
    Damage damage;
    Salvage(damage).read(text, object, type);
    const size_t first = text.find_first_not_of(" \t\r\n");
    if (type.kind == Kind::Record && (first == none || text[first] != '{')) {
        damage.faults.push_back("json: " + std::string(type.name) + " expected");
        damage.isTorn = true;
    }
    return damage;
}
}  // namespace rec
