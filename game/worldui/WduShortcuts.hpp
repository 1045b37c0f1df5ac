#pragma once
#include "engine/ui/Graphic.hpp"
#include "game/app/WdInputService.hpp"
#include "game/world/WdHistory.hpp"

class SettingService;
class WdHistoryService;
class World;
class WorldService;
struct Setting;

/// Shows the key or pad button of what it sits on.
class WduShortcut : public Component {
  public:
    Ref<Image> image;
    Ref<Sprite> keyboard, pad;
    void Display(WdInputType type);
    void fields(rec::Fields& v) override;
};

/// All of them on the HUD and on the panels in its place.
class WduShortcuts : public Component {
  public:
    AutoWired<SettingService> settingService;
    AutoWired<WdInputService> inputService;
    void Boot(World& world);
    void Refresh();

  private:
    void OnSettingUpdate(Ref<Setting> setting) { Refresh(); }
    void OnDeviceChange(WdInputType type) { Refresh(); }
    std::vector<Ref<WduShortcut>> shortcuts;
};

/// Shows its target until the player has done something for the first time.
class WduHistoryActive : public Component {
  public:
    AutoWired<WorldService> worldService;
    AutoWired<WdHistoryService> historyService;
    Ref<SceneNode> target;
    WdActionHistoryType type{};

    void Refresh();
    void onStart() override;
    void onEnable() override;
    void fields(rec::Fields& v) override;

  private:
    void OnPostBoot();
    void OnActionHistory(WdActionHistoryType type) { Refresh(); }
};
