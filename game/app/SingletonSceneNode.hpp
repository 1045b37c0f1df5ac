#pragma once
#include "engine/app/Engine.hpp"
#include "engine/scene/Scenes.hpp"

/// A component that the loaded scenes have once at most. Everybody finds it as `instance`, which is none
/// while there is none.
template <class T>
class SingletonSceneNode : public Component {
  public:
    static inline Ref<T> instance;

    static bool HasInstance() { return bool(instance); }
    /// The instance, made now on a node of its own where no scene has one; none once the game is ending.
    static Ref<T> GetInstance() {
        if (Engine::quitting()) return nullptr;
        if (!instance)
            instance = Scenes::root().addChild("_" + std::string(rec::typeName<T>()))->template add<T>();
        return instance;
    }
    void onCreate() override { instance = static_cast<T*>(this); }
};
