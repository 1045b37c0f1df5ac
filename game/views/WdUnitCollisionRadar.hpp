#pragma once
#include "engine/motion/Body.hpp"
#include "engine/motion/Collider.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/world/WdUnit.hpp"

class WorldService;

/// Tells an attack what its enemy's body bumps into. On the enemy's view; one listener at a time.
class WdUnitCollisionRadar : public Component, public TouchHandler {
    AutoWired<WorldService> worldService;

  public:
    std::function<void(Vec2 point, Vec2 normal)> onHitWall;
    std::function<void(Ref<WdUnit> unit, Vec2 point, Vec2 normal)> onUnitEnter;

    void Boot();
    void onTouch(SceneNode& other, Vec2 point, Vec2 normal) override;
    void onCreate() override;
    void onDisable() override;

  private:
    Ref<Collider> col;
    int eventRefCount = 0;
};
