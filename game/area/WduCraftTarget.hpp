#pragma once
#include "game/area/WdBuilding.hpp"

enum class WdResourceType : int;

/// What is made, and where: the popup Craft opens with it.
struct WduCraftTarget {
    Ref<WdBuilding> building;
    WdResourceType type{};  // Material or Pickaxe
    int code = 0;           // of the material, or the pickaxe's next level
};
