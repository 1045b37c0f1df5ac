#pragma once
// One description of a type's fields serves every format: JSON, table cells, YAML, template components, names
// of enumerations. The description is a table filled once at run time; each format is written once over it.
//
//     struct Row : Object {
//         int no = 0;
//         float speed = 1.4f;
//         Kind kind{};
//         void fields(rec::Fields& v);
//     };
//     void Row::fields(rec::Fields& v) { v("no", no)("speed", speed)("kind", kind); }
//     ENUM(Kind, None, Walk = 4, Run)     // defines the enumeration and its names
//
// Optional members of a record: `void beforeWrite()`, `void afterRead()` and
// `static bool fromText(std::string_view, T&)` for the short form that authored files may use. What is shared
// by all who name it (pictures, sounds, clips) is a class with `static Ref<T> byName(std::string_view)`,
// which answers none for an unknown name; fields refer to it as Ref<T>.
#include <array>
#include <cstdint>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Object.hpp"

/// A fault in an authored file, for its author: "resources/Molds/UI/Bag.yaml:12: …".
struct DataError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

namespace rec {

struct EnumInfo {
    std::vector<std::pair<std::string_view, int64_t>> names;  // in declared order
    std::string_view name(int64_t value) const;               // empty for an unknown value
    bool value(std::string_view name, int64_t& value) const;
};
EnumInfo parseEnum(const char* declaration);

enum class Kind : uint8_t { Bool, Int, Float, Double, String, Enum, Record, List, Map, Ref };

struct Type;
struct Field {
    std::string_view name;
    uint32_t offset;
    const Type* type;
};

struct Type {
    std::string_view name;  // as C++ spells it
    Kind kind{};
    uint8_t size = 0;
    bool isSigned = true;
    const EnumInfo* enumInfo = nullptr;
    std::vector<Field> fields;  // of a record, in declared order
    const Type* element = nullptr;
    const Type* key = nullptr;  // of a map; a set is a list

    // Lists and maps
    size_t (*count)(const void*) = nullptr;
    void (*each)(const void*, void* context,
                 void (*visit)(void* context, const void* key, const void* value)) = nullptr;
    void* (*add)(void*, const void* key) = nullptr;  // answers the new element to fill
    void (*added)(void*, void* element) = nullptr;   // where the element is only now put in (sets)
    void (*clear)(void*) = nullptr;

    // References
    Object* (*get)(const void*) = nullptr;
    bool (*set)(void*, Object*) = nullptr;         // false: the object is of another class
    void* (*fill)(void*, bool makeNew) = nullptr;  // the record behind the reference, made when there is none
    const void* (*look)(const void*) = nullptr;
    bool (*byName)(std::string_view, void*) = nullptr;  // the shared one of that name; false: there is none

    // Records
    bool (*fromText)(std::string_view, void*) = nullptr;
    void (*beforeWrite)(void*) = nullptr;
    void (*afterRead)(void*) = nullptr;

    void (*copy)(void* to, const void* from) = nullptr;  // where it can be assigned

    const Field* field(std::string_view name) const;
};

template <class T>
const Type& typeOf();

/// Collects the fields of a type from one sample object.
class Fields {
    Type& type_;
    const char* sample_;

  public:
    Fields(Type& type, const void* sample) : type_(type), sample_(static_cast<const char*>(sample)) {}
    template <class T>
    Fields& operator()(std::string_view name, T& member) {
        auto offset = uint32_t(reinterpret_cast<const char*>(&member) - sample_);
        type_.fields.push_back({name, offset, &typeOf<T>()});
        return *this;
    }
};

template <class E>
const EnumInfo& enumInfo() {
    return enumInfoOf(E{});
}
template <class E>
std::string_view enumName(E value) {
    return enumInfo<E>().name(int64_t(value));
}
template <class E>
bool enumValue(std::string_view name, E& value) {
    int64_t v = 0;
    if (!enumInfo<E>().value(name, v)) return false;
    value = E(v);
    return true;
}

template <class T>
concept HasFields = requires(T& t, Fields& f) { t.fields(f); };

template <class T>
constexpr std::string_view typeName() {
    std::string_view s = __PRETTY_FUNCTION__;
    size_t from = s.find("T = ") + 4;
    return s.substr(from, s.rfind(']') - from);
}

template <class T>
struct Describe {
    static void fill(Type& t) {
        if constexpr (std::is_enum_v<T>) {
            t.kind = Kind::Enum;
            t.size = sizeof(T);
            t.enumInfo = &enumInfo<T>();
        } else if constexpr (std::is_same_v<T, bool>) {
            t.kind = Kind::Bool;
        } else if constexpr (std::is_integral_v<T>) {
            t.kind = Kind::Int;
            t.size = sizeof(T);
            t.isSigned = std::is_signed_v<T>;
        } else if constexpr (std::is_same_v<T, float>) {
            t.kind = Kind::Float;
        } else if constexpr (std::is_same_v<T, double>) {
            t.kind = Kind::Double;
        } else if constexpr (std::is_same_v<T, std::string>) {
            t.kind = Kind::String;
        } else {
            record(t);
        }
    }
    static void record(Type& t) {
        t.kind = Kind::Record;
        static T& sample = *new T();  // never destroyed: offsets only
        Fields fields(t, &sample);
        sample.fields(fields);
        if constexpr (requires(std::string_view s, T& x) { T::fromText(s, x); })
            t.fromText = [](std::string_view s, void* o) { return T::fromText(s, *static_cast<T*>(o)); };
        if constexpr (requires(T& x) { x.beforeWrite(); })
            t.beforeWrite = [](void* o) { static_cast<T*>(o)->beforeWrite(); };
        if constexpr (requires(T& x) { x.afterRead(); })
            t.afterRead = [](void* o) { static_cast<T*>(o)->afterRead(); };
    }
};

template <class T>
struct Describe<std::vector<T>> {
    using V = std::vector<T>;
    static void fill(Type& t) {
        t.kind = Kind::List;
        t.element = &typeOf<T>();
        t.count = [](const void* v) { return static_cast<const V*>(v)->size(); };
        t.each = [](const void* v, void* c, void (*visit)(void*, const void*, const void*)) {
            for (const T& x : *static_cast<const V*>(v)) visit(c, nullptr, &x);
        };
        t.add = [](void* v, const void*) -> void* { return &static_cast<V*>(v)->emplace_back(); };
        t.clear = [](void* v) { static_cast<V*>(v)->clear(); };
    }
};
/// std::vector<bool> has no elements to point at: use std::vector<uint8_t>.
template <>
struct Describe<std::vector<bool>>;

template <class T, size_t N>
struct Describe<std::array<T, N>> {
    struct Filling {
        std::array<T, N>* array;
        size_t next;
    };
    static void fill(Type& t) {
        using V = std::array<T, N>;
        t.kind = Kind::List;
        t.element = &typeOf<T>();
        t.count = [](const void*) { return N; };
        t.each = [](const void* v, void* c, void (*visit)(void*, const void*, const void*)) {
            for (const T& x : *static_cast<const V*>(v)) visit(c, nullptr, &x);
        };
        static Filling filling;
        static T overflow;
        t.clear = [](void* v) { filling = {static_cast<V*>(v), 0}; };
        t.add = [](void* v, const void*) -> void* {
            if (filling.array != v) filling = {static_cast<V*>(v), 0};
            return filling.next < N ? &(*filling.array)[filling.next++] : &overflow;
        };
    }
};

template <class T>
struct Describe<std::set<T>> {
    using V = std::set<T>;
    static void fill(Type& t) {
        t.kind = Kind::List;
        t.element = &typeOf<T>();
        t.count = [](const void* v) { return static_cast<const V*>(v)->size(); };
        t.each = [](const void* v, void* c, void (*visit)(void*, const void*, const void*)) {
            for (const T& x : *static_cast<const V*>(v)) visit(c, nullptr, &x);
        };
        static T incoming;
        t.add = [](void*, const void*) -> void* { return &(incoming = T{}); };
        t.added = [](void* v, void* element) { static_cast<V*>(v)->insert(*static_cast<T*>(element)); };
        t.clear = [](void* v) { static_cast<V*>(v)->clear(); };
    }
};

template <class K, class T>
struct Describe<std::map<K, T>> {
    using V = std::map<K, T>;
    static void fill(Type& t) {
        t.kind = Kind::Map;
        t.element = &typeOf<T>();
        t.key = &typeOf<K>();
        t.count = [](const void* v) { return static_cast<const V*>(v)->size(); };
        t.each = [](const void* v, void* c, void (*visit)(void*, const void*, const void*)) {
            for (const auto& [key, value] : *static_cast<const V*>(v)) visit(c, &key, &value);
        };
        t.add = [](void* v, const void* key) -> void* {
            return &(*static_cast<V*>(v))[*static_cast<const K*>(key)];
        };
        t.clear = [](void* v) { static_cast<V*>(v)->clear(); };
    }
};

template <class T>
struct Describe<Ref<T>> {
    static void fill(Type& t) {
        t.kind = Kind::Ref;
        t.get = [](const void* r) -> Object* {
            T* object = static_cast<const Ref<T>*>(r)->get();
            if constexpr (std::is_base_of_v<Object, T>) {
                return object;
            } else {
                return dynamic_cast<Object*>(object);  // an interface
            }
        };
        t.set = [](void* r, Object* o) {
            T* object = dynamic_cast<T*>(o);
            if (o && !object) return false;
            *static_cast<Ref<T>*>(r) = object;
            return true;
        };
        if constexpr (requires(std::string_view s) { Ref<T>(T::byName(s)); })
            t.byName = [](std::string_view s, void* r) {
                return bool(*static_cast<Ref<T>*>(r) = T::byName(s));
            };
        if constexpr (HasFields<T> && std::is_default_constructible_v<T>) {
            t.element = &typeOf<T>();
            t.look = [](const void* r) -> const void* { return static_cast<const Ref<T>*>(r)->get(); };
            t.fill = [](void* r, bool makeNew) -> void* {
                auto& ref = *static_cast<Ref<T>*>(r);
                if (!ref || makeNew) ref = ::make<T>();
                return ref.get();
            };
        }
    }
};

template <class T>
const Type& typeOf() {
    static Type& type = *new Type;
    static bool described = false;
    if (!described) {
        described = true;  // first, since a record may contain lists of itself
        type.name = typeName<T>();
        constexpr bool isValue =
            !std::is_base_of_v<Object, T> || requires(std::string_view s, T& t) { T::fromText(s, t); };
        if constexpr (isValue && std::is_copy_assignable_v<T>)
            type.copy = [](void* to, const void* from) {
                *static_cast<T*>(to) = *static_cast<const T*>(from);
            };
        Describe<T>::fill(type);
    }
    return type;
}

// --- JSON: declared order and names, enumerations as numbers, keys of maps as text (enumerations by name),
// shortest floats, absent references as null. Reading leaves members that the text lacks as they are.
void writeJson(std::string& out, const void* object, const Type& type);
/// Throws std::runtime_error; what was read before the fault stays.
void readJson(std::string_view text, void* object, const Type& type);

template <class T>
std::string toJson(const T& object) {
    std::string s;
    writeJson(s, &object, typeOf<T>());
    return s;
}
template <class T>
void fromJson(std::string_view text, T& object) {
    readJson(text, &object, typeOf<T>());
}

// --- Cells of a table. An empty cell leaves the default; a cell that doesn't convert throws.
void readCell(std::string_view cell, void* field, const Type& type);
void readCells(const std::vector<std::string_view>& columns, const std::vector<std::string_view>& cells,
               void* object, const Type& type);

// --- Values as text, for messages, options on the command line and short forms.
bool readText(std::string_view text, void* value, const Type& type);

/// Classes that authored files name: components, blocks. A class registers itself in its source file.
class Registry {
  public:
    struct Entry {
        std::string name;
        const Type& (*type)();
        Ref<Object> (*make)();
    };
    static const Entry* find(std::string_view name);
    static void add(Entry entry);
};
template <class T>
struct Registered {
    explicit Registered(const char* name) {
        Registry::add({name, &typeOf<T>, []() -> Ref<Object> { return ::make<T>(); }});
    }
};
}  // namespace rec

/// In a source file: makes the class known to authored files under its own name.
#define REGISTER(Class) static const rec::Registered<Class> registered_##Class(#Class)

#define ENUM(E, ...)                                                    \
    enum class E : int { __VA_ARGS__ };                                 \
    inline const rec::EnumInfo& enumInfoOf(E) {                         \
        static const rec::EnumInfo info = rec::parseEnum(#__VA_ARGS__); \
        return info;                                                    \
    }
