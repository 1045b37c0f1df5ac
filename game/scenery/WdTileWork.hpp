#pragma once
#include "engine/scene/Component.hpp"
#include "game/areagen/WdApTypes.hpp"
#include "game/world/WdMaterialEntity.hpp"

/// Lets the player lay tiles of one material in the village.
class WdTileWork : public Component {
  public:
    virtual void Construct(WdApTilemap tilemap, Ref<WdMaterialEntity> entity) = 0;
};
