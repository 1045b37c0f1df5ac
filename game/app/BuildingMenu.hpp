#pragma once
// What can be chosen in a menu of things: the popup BuildingMenu opens with a Ref<BuildingMenuProvider>.
#include <functional>
#include <string>
#include <vector>

#include "engine/core/Object.hpp"

class IPopupPanel;
class Sprite;

struct BuildingMenu {
    std::string title;
    Ref<Sprite> sprite;
    bool enabled = true;
    std::function<void(IPopupPanel& popup)> onClick;
};

struct BuildingMenuSet {
    int code = 0;  // of the building that names the menu
    std::vector<BuildingMenu> menus;
};

class BuildingMenuProvider {
  public:
    virtual ~BuildingMenuProvider() = default;
    virtual BuildingMenuSet GetBuildingMenu() = 0;
};
