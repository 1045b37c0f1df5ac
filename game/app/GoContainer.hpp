#pragma once
#include <functional>

#include "engine/scene/SceneNode.hpp"

/// An empty scene object that others hang their routines and frame callbacks on.
class GoContainer : public Component {
  public:
    std::function<void()> onUpdate, onDestroyed;

    /// In the active scene, or kept across scene loads.
    static Ref<GoContainer> New(const std::string& name, bool dontDestroyOnLoad);

    void onFrame() override {
        if (onUpdate) onUpdate();
    }
    void onDestroy() override {
        if (onDestroyed) onDestroyed();
    }
};
