#pragma once
#include "game/app/GoPooler.hpp"

ENUM(WdUnitColliderType, None, HeroCore, EnemyCore, NpcCore, ObjectCore, ResourceCore, Wall, Building,
     PetCore)

/// Says what a collider belongs to. What is tagged Wall stops dashes and projectiles.
class WdColliderTag : public GoItem {
  public:
    WdUnitColliderType colliderType{};
    void fields(rec::Fields& v) override;
};
