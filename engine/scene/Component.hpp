#pragma once
#include <concepts>

#include "engine/core/Record.hpp"
#include "engine/core/Routine.hpp"

class Component;
class SceneNode;

/// What is known of a component's class, once for all its objects.
struct ComponentClass {
    std::string_view name;
    const rec::Type* type = nullptr;
    Ref<Component> (*make)() = nullptr;
    bool framed = false, late = false;  // overrides onFrame, onLate
    std::vector<const rec::Field*> references = referencesOf(*type);

    template <class T>
    static const ComponentClass& of();

  private:
    static std::vector<const rec::Field*> referencesOf(const rec::Type& type);
};

/// A part of a scene node: behaviour, picture, sound, trigger. Authored fields are described by `fields`; the
/// class is made known to data files with REGISTER(Class) in its source file.
///
/// Hooks run in this order. All created-hooks of a scene run before any started-hook; a hook may switch its
/// own node off. An error in a hook is logged and ends only that hook.
class Component : public Host {
  public:
    virtual void onCreate() {}   // once, at the node's first activation, before its maker gets it back
    virtual void onEnable() {}   // at every activation
    virtual void onStart() {}    // once, before the first onFrame
    virtual void onFrame() {}    // every frame
    virtual void onLate() {}     // every frame, after routines and animations
    virtual void onDisable() {}  // at every deactivation and before destruction
    virtual void onDestroy() {}  // once
    virtual void fields(rec::Fields&) {}

    SceneNode& node() const { return need(node_); }
    bool alive() const { return node_ != nullptr; }
    /// Switching a component off and on counts as a deactivation and activation of it alone: it gets no
    /// onFrame and isn't drawn meanwhile, but its routines run on. Data files may say `enabled: false`.
    bool enabled() const { return enabled_; }
    void setEnabled(bool enabled);
    bool activeInScene() const;
    /// Between onEnable and onDisable.
    bool live() const { return live_; }
    /// Routines start only where the node is active in the scene.
    bool canRun() const override;
    const ComponentClass& componentClass() const { return need(class_); }

    template <class T>
    Handle<T> run(Routine<T> routine) {
        return ::run(this, std::move(routine));
    }
    /// Calls at once when the delay is 0 or less.
    Handle<> runAfter(double delay, std::function<void()> action, bool scaled = true) {
        return ::runAfter(this, delay, std::move(action), scaled);
    }
    Handle<> runNextFrame(std::function<void()> action) { return ::runNextFrame(this, std::move(action)); }

    template <class T>
    T* get() const;  // on the same node
    template <class T>
    T* getInChildren(bool withInactive = false) const;

  protected:
    void onKill() override;

  private:
    friend class SceneNode;
    friend struct ComponentClass;
    friend struct CallLists;
    friend struct Hooks;
    SceneNode* node_ = nullptr;
    const ComponentClass* class_ = nullptr;
    bool enabled_ = true, created_ = false, started_ = false, live_ = false;
    int frameSlot_ = -1, lateSlot_ = -1;
};

template <class T>
const ComponentClass& ComponentClass::of() {
    auto make = []() -> Ref<Component> {
        Ref<T> made = ::make<T>();
        static_cast<Component&>(*made).class_ = &of<T>();
        return made;
    };
    // A hook that nobody overrides is still that of Component.
    using Hook = void (Component::*)();
    constexpr bool framed = !requires {
        { &T::onFrame } -> std::same_as<Hook>;
    };
    constexpr bool late = !requires {
        { &T::onLate } -> std::same_as<Hook>;
    };
    static const ComponentClass c{rec::typeName<T>(), &rec::typeOf<T>(), make, framed, late};
    return c;
}

template <std::derived_from<Component> T>
struct rec::Registered<T> {
    explicit Registered(const char* name) {
        Registry::add({name, &typeOf<T>, []() -> Ref<Object> { return ComponentClass::of<T>().make(); }});
    }
};
