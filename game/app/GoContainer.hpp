#pragma once
#include <functional>

#include "engine/scene/SceneNode.hpp"

/// An empty scene object that others hang their routines and frame callbacks on.
class GoContainer : public Component {
    using Action = std::function<void()>;

  public:
    Action onAwake, onEnabled, onStarted, onUpdate, onDisabled, onDestroyed;

    /// In the active scene, or kept across scene loads.
    static Ref<GoContainer> New(const std::string& name, bool dontDestroyOnLoad);

    void onCreate() override { call(onAwake); }
    void onEnable() override { call(onEnabled); }
    void onStart() override { call(onStarted); }
    void onFrame() override { call(onUpdate); }
    void onDisable() override { call(onDisabled); }
    void onDestroy() override { call(onDestroyed); }

  private:
    static void call(const Action& action) {
        if (action) action();
    }
};
