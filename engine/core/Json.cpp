// JSON over the field tables of Record.hpp. The text may come from a damaged save or a server, so a library
// takes it apart and only its events reach the records; no tree is built.
#include <algorithm>
#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "engine/core/Salvage.hpp"

namespace rec {
int64_t getInt(const void* o, const Type& t);
bool setInt(void* o, const Type& t, int64_t v);

template <class T>
static void writeNumber(std::string& out, T value) {
    char buffer[40];
    auto end = std::to_chars(buffer, buffer + sizeof buffer, value).ptr;
    out.append(buffer, end);
}

template <class T>
static void writeReal(std::string& out, T value) {
    writeNumber(out, std::isfinite(value) ? value : T(0));
}

static void writeString(std::string& out, std::string_view s) {
    out += '"';
    size_t plainFrom = 0;
    for (size_t i = 0; i < s.size(); ++i) {
        unsigned char c = s[i];
        if (c >= 0x20 && c != '"' && c != '\\') continue;
        out.append(s, plainFrom, i - plainFrom);
        plainFrom = i + 1;
        switch (c) {
            case '"':
                out += "\\\"";
                break;
            case '\\':
                out += "\\\\";
                break;
            case '\n':
                out += "\\n";
                break;
            case '\t':
                out += "\\t";
                break;
            case '\r':
                out += "\\r";
                break;
            default: {
                char code[8];
                snprintf(code, sizeof code, "\\u%04x", c);
                out += code;
            }
        }
    }
    out.append(s, plainFrom);
    out += '"';
}

static void writeKey(std::string& out, const void* key, const Type& type) {
    if (type.kind == Kind::String) return writeString(out, *static_cast<const std::string*>(key));
    out += '"';
    std::string_view name = type.kind == Kind::Enum ? type.enumInfo->name(getInt(key, type)) : "";
    if (name.empty()) {
        writeNumber(out, getInt(key, type));
    } else {
        out += name;
    }
    out += '"';
}

void writeJson(std::string& out, const void* o, const Type& t) {
    switch (t.kind) {
        case Kind::Bool:
            out += *static_cast<const bool*>(o) ? "true" : "false";
            break;
        case Kind::Int:
        case Kind::Enum:
            writeNumber(out, getInt(o, t));
            break;
        case Kind::Float:
            writeReal(out, *static_cast<const float*>(o));
            break;
        case Kind::Double:
            writeReal(out, *static_cast<const double*>(o));
            break;
        case Kind::String:
            writeString(out, *static_cast<const std::string*>(o));
            break;
        case Kind::Record: {
            if (t.beforeWrite) t.beforeWrite(const_cast<void*>(o));
            out += '{';
            bool first = true;
            for (const Field& f : t.fields) {
                if (!first) out += ',';
                first = false;
                writeString(out, f.name);
                out += ':';
                writeJson(out, static_cast<const char*>(o) + f.offset, *f.type);
            }
            out += '}';
            break;
        }
        case Kind::Ref: {
            const void* target = t.look ? t.look(o) : nullptr;
            if (target) {
                writeJson(out, target, *t.element);
            } else {
                out += "null";
            }
            break;
        }
        case Kind::List:
        case Kind::Map: {
            struct Writing {
                std::string& out;
                const Type& type;
                bool first = true;
            } writing{out, t};
            out += t.key ? '{' : '[';
            t.each(o, &writing, [](void* context, const void* key, const void* value) {
                auto& w = *static_cast<Writing*>(context);
                if (!w.first) w.out += ',';
                w.first = false;
                if (key) {
                    writeKey(w.out, key, *w.type.key);
                    w.out += ':';
                }
                writeJson(w.out, value, *w.type.element);
            });
            out += t.key ? '}' : ']';
            break;
        }
    }
}

/// Whether a name is another one with a letter gone wrong.
bool isMisspelt(std::string_view name, std::string_view known) {
    if (name.size() != known.size() || name.size() < 4) return false;
    int wrong = 0;
    for (size_t i = 0; i < name.size() && wrong < 2; ++i) wrong += name[i] != known[i];
    return wrong == 1;
}

/// References that couldn't be read aren't in a list at all.
void dropNone(void* list, const Type& type) {
    if (type.kind != Kind::List || type.element->kind != Kind::Ref) return;
    struct Left {
        const Type& element;
        std::vector<Ref<Object>> objects;
    } left{*type.element, {}};
    type.each(list, &left, [](void* context, const void*, const void* value) {
        auto& left = *static_cast<Left*>(context);
        if (Object* object = left.element.get(value)) left.objects.push_back(object);
    });
    if (left.objects.size() == type.count(list)) return;
    type.clear(list);
    for (const Ref<Object>& object : left.objects) type.element->set(type.add(list, nullptr), object.get());
}

namespace {
/// A value that the next event fills; without a type the event is passed over.
struct Slot {
    void* object = nullptr;
    const Type* type = nullptr;
};

class Reader : public nlohmann::json_sax<nlohmann::json> {
    struct Level {
        Slot container;
        Slot whole;  // what the parent list gets when this value is complete
        const Field* field = nullptr;
        size_t nextField = 0;  // members mostly come in declared order
        std::string key;
    };
    std::vector<Level> levels_;
    Slot root_;
    bool rootTaken_ = false;
    Damage* damage_;  // none: the first fault ends it

    void fault(const std::string& what) {
        std::string path;
        for (const Level& l : levels_)
            if (!l.key.empty()) path += (path.empty() ? "" : ".") + l.key;
        std::string text = "json: " + (path.empty() ? "" : path + ": ") + what;
        if (!damage_) throw std::runtime_error(text);
        damage_->faults.push_back(std::move(text));
    }
    void fail(const Type& expected) { fault(std::string(expected.name) + " expected"); }

    void setWhole(Slot s, int64_t value) {
        const bool isKnown = !damage_ || s.type->kind != Kind::Enum || !s.type->enumInfo->name(value).empty();
        if (isKnown && setInt(s.object, *s.type, value)) return;
        fail(*s.type);
        constexpr int64_t enough = 1'000'000'000;  // so that adding to it is safe
        if (s.type->kind == Kind::Int && s.type->size == 4)
            setInt(s.object, *s.type, std::clamp(value, s.type->isSigned ? -enough : 0, enough));
    }

    /// The same for reals: rounded, they fit into a whole number.
    template <class T>
    void setReal(Slot s, T value) {
        constexpr T enough = sizeof(T) == sizeof(float) ? T(1e8) : T(1e9);
        if (damage_ && std::abs(value) > enough) {
            fail(*s.type);
            value = std::copysign(enough, value);
        }
        *static_cast<T*>(s.object) = value;
    }

    Slot mapSlot(Level& l) {
        const Type& keyType = *l.container.type->key;
        if (keyType.kind == Kind::String)
            return {l.container.type->add(l.container.object, &l.key), l.container.type->element};
        alignas(8) char key[64] = {};
        if (keyType.kind == Kind::Record || !readText(l.key, key, keyType)) {
            fault(std::string(keyType.name) + " as key expected");
            return {};
        }
        return {l.container.type->add(l.container.object, key), l.container.type->element};
    }

    Slot nextSlot() {
        if (levels_.empty()) {
            if (rootTaken_) return {};
            rootTaken_ = true;
            return root_;
        }
        Level& l = levels_.back();
        if (!l.container.type) return {};
        switch (l.container.type->kind) {
            case Kind::Record:
                if (!l.field) return {};
                return {static_cast<char*>(l.container.object) + l.field->offset, l.field->type};
            case Kind::Map:
                return mapSlot(l);
            default:
                return {l.container.type->add(l.container.object, nullptr), l.container.type->element};
        }
    }

    /// A set takes its element only when it is complete.
    void complete(Slot value) {
        if (levels_.empty()) return;
        const Slot& parent = levels_.back().container;
        if (parent.type && parent.type->added && value.type) parent.type->added(parent.object, value.object);
    }

    template <class T>
    bool whole(T value) {
        Slot s = nextSlot();
        if (!s.type) return true;
        switch (s.type->kind) {
            case Kind::Int:
            case Kind::Enum:
                setWhole(s, int64_t(value));
                break;
            case Kind::Float:
                setReal(s, float(value));
                break;
            case Kind::Double:
                setReal(s, double(value));
                break;
            case Kind::Bool:
                *static_cast<bool*>(s.object) = value != 0;
                break;
            default:
                fail(*s.type);
        }
        complete(s);
        return true;
    }

    bool giveUp(const std::string& why) {
        if (!damage_) throw std::runtime_error(why);
        damage_->faults.push_back(why);
        damage_->isTorn = true;
        return false;
    }

    bool enter(bool isObject) {
        constexpr size_t deepest = 100;  // brackets alone would fill the memory
        if (levels_.size() == deepest) return giveUp("json: too deep");
        Slot s = nextSlot();
        Slot whole = s;
        if (s.type && s.type->kind == Kind::Ref && s.type->fill)
            s = {s.type->fill(s.object, false), s.type->element};
        if (s.type) {
            bool fitting = isObject ? s.type->kind == Kind::Record || s.type->kind == Kind::Map
                                    : s.type->kind == Kind::List;
            if (!fitting) {
                fail(*s.type);
                if (whole.type->kind == Kind::Ref) whole.type->set(whole.object, nullptr);
                s = {};
            } else if (s.type->clear) {
                s.type->clear(s.object);
            }
        }
        levels_.push_back({s, whole, nullptr, 0, ""});
        return true;
    }

    bool leave() {
        Level done = std::move(levels_.back());
        levels_.pop_back();
        if (done.container.type && done.container.type->afterRead) finish(done);
        if (damage_ && done.container.type) dropNone(done.container.object, *done.container.type);
        complete(done.whole);
        return true;
    }

    /// A record that can't use what was read isn't there at all, where that is possible.
    void finish(const Level& done) {
        try {
            done.container.type->afterRead(done.container.object);
        } catch (const std::exception& e) {
            if (!damage_) throw;
            fault(e.what());
            if (done.whole.type->kind == Kind::Ref) done.whole.type->set(done.whole.object, nullptr);
        }
    }

  public:
    explicit Reader(Slot root, Damage* damage = nullptr) : root_(root), damage_(damage) {}

    bool null() override {
        Slot s = nextSlot();
        if (!s.type) return true;
        if (damage_ && !levels_.empty() && levels_.back().container.type->kind == Kind::List) fail(*s.type);
        if (s.type->kind == Kind::Ref) s.type->set(s.object, nullptr);
        if (s.type->kind == Kind::String) static_cast<std::string*>(s.object)->clear();
        complete(s);
        return true;
    }
    bool boolean(bool value) override {
        Slot s = nextSlot();
        if (!s.type) return true;
        if (s.type->kind == Kind::Bool) {
            *static_cast<bool*>(s.object) = value;
        } else {
            fail(*s.type);
        }
        complete(s);
        return true;
    }
    bool number_integer(number_integer_t value) override { return whole(value); }
    bool number_unsigned(number_unsigned_t value) override { return whole(value); }
    bool number_float(number_float_t value, const std::string& text) override {
        Slot s = nextSlot();
        if (!s.type) return true;
        switch (s.type->kind) {
            case Kind::Float: {
                // From the text, since rounding twice may miss the nearest float.
                float nearest = 0;
                setReal(s, readText(text, &nearest, *s.type) ? nearest : float(value));
                break;
            }
            case Kind::Double:
                setReal(s, value);
                break;
            case Kind::Int:
                if (std::abs(value) < 9e18) {
                    setWhole(s, int64_t(value));
                } else {
                    fail(*s.type);
                }
                break;
            default:
                fail(*s.type);
        }
        complete(s);
        return true;
    }
    bool string(string_t& value) override {
        Slot s = nextSlot();
        if (!s.type) return true;
        const bool fitting = s.type->kind == Kind::String || s.type->kind == Kind::Enum;
        if (!fitting || !readText(value, s.object, *s.type)) fail(*s.type);
        complete(s);
        return true;
    }
    bool binary(binary_t&) override { return false; }
    bool start_object(size_t) override { return enter(true); }
    bool start_array(size_t) override { return enter(false); }
    bool end_object() override { return leave(); }
    bool end_array() override { return leave(); }
    bool key(string_t& name) override {
        Level& l = levels_.back();
        l.key = name;
        if (!l.container.type || l.container.type->kind != Kind::Record) return true;
        const auto& fields = l.container.type->fields;
        l.field = nullptr;
        for (size_t i = 0; i < fields.size(); ++i) {
            const Field& f = fields[(l.nextField + i) % fields.size()];
            if (f.name != name) continue;
            l.field = &f;
            l.nextField = (&f - fields.data()) + 1;
            return true;
        }
        if (damage_ && l.nextField < fields.size() && isMisspelt(name, fields[l.nextField].name)) {
            l.field = &fields[l.nextField++];
            fault(std::string(l.field->name) + " expected");
        }
        return true;
    }
    bool parse_error(size_t position, const std::string&, const nlohmann::detail::exception&) override {
        return giveUp("json: damaged at byte " + std::to_string(position));
    }
};
}  // namespace

void readJson(std::string_view text, void* object, const Type& type) {
    Reader reader({object, &type});
    nlohmann::json::sax_parse(text.begin(), text.end(), &reader);
}

bool isWhole(std::string_view text) { return nlohmann::json::accept(text); }

/// Leaves out what doesn't fit.
void readSound(std::string_view text, void* object, const Type& type, Damage& damage) {
    Reader reader({object, &type}, &damage);
    nlohmann::json::sax_parse(text.begin(), text.end(), &reader);
}
}  // namespace rec
