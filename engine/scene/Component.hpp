#pragma once
#include "engine/core/Record.hpp"
#include "engine/core/Routine.hpp"

class SceneNode;

/// A part of a scene node: behaviour, picture, sound, trigger. Authored fields are described by `fields`; the
/// class is made known to data files with REGISTER(Class) in its source file.
///
/// Hooks run in this order. All created-hooks of a scene run before any started-hook; a hook may switch its
/// own node off.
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
    /// A disabled component gets no onFrame and isn't drawn; its routines run on.
    bool enabled() const { return enabled_; }
    void setEnabled(bool enabled);
    bool activeInScene() const;
    /// Routines start only where the node is active in the scene.
    bool canRun() const override;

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
    SceneNode* node_ = nullptr;
    bool enabled_ = true, created_ = false, started_ = false, live_ = false;
};
