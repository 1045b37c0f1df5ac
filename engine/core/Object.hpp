#pragma once
// Everything that is shared is an Object, made with make<T>() and held by Ref<T>.
#include <cstdint>
#include <cstdlib>
#include <new>
#include <stdexcept>
#include <type_traits>
#include <utility>
#include <vector>

class Object;

/// Count and state of one object. It outlives the object for as long as a Ref still looks at it.
struct Life {
    uint32_t refs;
    bool alive;
    bool queued;  // waits in the morgue for the end of the frame
    Object* object;
};

/// Raised by `ref->` when the object is gone or never was.
struct NoneError : std::logic_error {
    using logic_error::logic_error;
};
[[noreturn]] inline void throwNone() { throw NoneError("reference to none"); }

namespace life {
inline Life* pending = nullptr;  // handed from make<T>() to the constructor of Object
/// Never destroyed: at the end of the program static tables still let go of objects.
union Morgue {
    std::vector<Life*> objects;
    constexpr Morgue() : objects() {}
    ~Morgue() {}
};
inline constinit Morgue morgueMemory;
inline std::vector<Life*>& morgue = morgueMemory.objects;

inline void release(Life* l) {
    if (--l->refs > 0) return;
    if (l->alive) {
        if (!l->queued) {
            l->queued = true;
            morgue.push_back(l);
        }
    } else if (!l->queued) {
        std::free(l);
    }
}
void kill(Life* l);

/// Destroys what nobody refers to any more. Called at the end of every frame, so that `this` stays
/// valid when the last owner lets go inside a method.
inline void collect() {
    for (size_t i = 0; i < morgue.size(); ++i) {
        Life* l = morgue[i];
        l->queued = false;
        if (l->refs > 0) continue;
        if (l->alive) {
            kill(l);
        } else {
            std::free(l);
        }
    }
    morgue.clear();
}
}  // namespace life

class Object {
    template <class>
    friend class Ref;
    friend void life::kill(Life*);

    bool made_ = false;  // lives in memory of make<T>(), behind its Life
    Life* life_;

    Life* takeLife() {
        Life* l = std::exchange(life::pending, nullptr);
        if (l) {
            l->object = this;
            made_ = true;
        }
        return l;
    }

  protected:
    /// Last call before destruction, while the object is still whole.
    virtual void onKill() {}

  public:
    Object() : life_(takeLife()) {}
    Object(const Object&) : Object() {}
    Object& operator=(const Object&) { return *this; }
    virtual ~Object() {
        if (life_ && !made_) {
            life_->alive = false;
            life::release(life_);
        }
    }

    Life* life() {
        if (!life_) life_ = new (std::malloc(sizeof(Life))) Life{1, true, false, this};
        return life_;
    }
};

inline void life::kill(Life* l) {
    if (!l->alive) return;
    ++l->refs;
    l->object->onKill();
    l->alive = false;
    l->object->~Object();
    release(l);
}

/// Interfaces need not derive from Object; what stands behind them does.
template <class T>
Life* lifeOf(T* object) {
    if (!object) return nullptr;
    if constexpr (std::is_base_of_v<Object, T>) {
        return static_cast<Object*>(object)->life();
    } else {
        return dynamic_cast<Object*>(object)->life();
    }
}

/// A counted reference that reads as none once its object was destroyed.
template <class T>
class Ref {
    template <class>
    friend class Ref;
    T* object_ = nullptr;
    Life* life_ = nullptr;

    void hold() {
        if (life_) ++life_->refs;
    }
    Ref(T* object, Life* life) : object_(object), life_(life) {}

  public:
    using Target = T;

    Ref() = default;
    Ref(std::nullptr_t) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Ref(U* object) : object_(object), life_(lifeOf(object)) {
        hold();
    }
    Ref(const Ref& o) : object_(o.object_), life_(o.life_) { hold(); }
    Ref(Ref&& o) noexcept
        : object_(std::exchange(o.object_, nullptr)), life_(std::exchange(o.life_, nullptr)) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Ref(const Ref<U>& o) : object_(o.object_), life_(o.life_) {
        hold();
    }
    Ref& operator=(Ref o) noexcept {
        std::swap(object_, o.object_);
        std::swap(life_, o.life_);
        return *this;
    }
    ~Ref() {
        if (life_) life::release(life_);
    }

    explicit operator bool() const { return life_ && life_->alive; }
    T* get() const { return life_ && life_->alive ? object_ : nullptr; }
    T* operator->() const {
        if (!life_ || !life_->alive) throwNone();
        return object_;
    }
    T& operator*() const { return *operator->(); }
    operator T*() const { return get(); }
    friend bool operator==(const Ref& a, const Ref& b) { return a.get() == b.get(); }
    friend bool operator==(const Ref& a, T* b) { return a.get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return a.get() == nullptr; }

    /// Takes over the reference that make<T>() starts with.
    static Ref adopt(T* object, Life* life) { return Ref(object, life); }
    /// Destroys the object now, whoever still refers to it.
    void kill() {
        if (life_) life::kill(life_);
    }
};

template <class T, class... Args>
Ref<T> make(Args&&... args) {
    constexpr size_t room = alignof(T) > 16 ? alignof(T) : 16;
    static_assert(sizeof(Life) <= room);
    char* memory = static_cast<char*>(std::malloc(room + sizeof(T)));
    Life* l = new (memory) Life{1, true, false, nullptr};
    life::pending = l;
    try {
        T* object = new (memory + room) T(std::forward<Args>(args)...);
        return Ref<T>::adopt(object, l);
    } catch (...) {
        life::pending = nullptr;
        l->alive = false;
        life::release(l);
        throw;
    }
}

/// The same object seen as another class, or none when it isn't one.
template <class T, class U>
Ref<T> cast(const Ref<U>& ref) {
    return Ref<T>(dynamic_cast<T*>(ref.get()));
}

/// For lookups that must succeed: a missing thing is an error that callers can catch.
template <class T>
T& need(T* found, const char* what = "reference to none") {
    if (!found) throw NoneError(what);
    return *found;
}
