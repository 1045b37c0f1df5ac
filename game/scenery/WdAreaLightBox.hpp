#pragma once
#include "engine/draw/Light2D.hpp"
#include "game/app/SingletonSceneNode.hpp"
#include "game/areagen/WdPaintProfile.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/world/WdHistory.hpp"

class SettingService;
class WdArea;
class WdAreaProfile;
class WdAreaService;
class WdCamera;
class WdHistoryService;
class WorldService;
struct Setting;

/// The light of the sky: its colour by the hour and the area's paint.
class WdAreaLightBox : public SingletonSceneNode<WdAreaLightBox> {
    AutoWired<WorldService> worldService;
    AutoWired<SettingService> settingService;
    AutoWired<WdAreaService> areaService;
    AutoWired<WdHistoryService> historyService;

  public:
    // Authored
    Ref<Lighting> lm;  // its node is active while the player wants shadows
    Ref<WdCamera> mainCam;
    Ref<SceneNode> drizzle;
    Ref<SceneNode> lantern;  // goes with the hero through the dark first cellar

    /// A new colour, and the seconds until it is reached.
    EventBusTopic<Color, float> onLightColor;
    Color lightColor;  // where the light goes
    Ref<WdArea> area;
    Ref<WdPpLight> litSetting;
    Color camColor{0, 0, 0, 1};      // behind everything
    float exposureCompensation = 0;  // for small lights of units

    void Boot(WdArea& area);
    void RefreshSetting(const WdAreaProfile& profile);
    void RefreshLight();
    /// Easing takes two seconds.
    void ResetLight(int hour, bool easing);
    void SetLightColor(Color to, float easing);
    /// The drizzle lets up and the sun stands high, until somebody leaves.
    void ShowNoon();

    void onDestroy() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    void OnSettingUpdate(Ref<Setting>) { RefreshLight(); }
    void OnActionHistory(WdActionHistoryType) { RefreshDusk(); }
    void RefreshDusk();
    Routine<> ease(Color to, float duration);
    Routine<> endDusk();

    bool listening = false, isDusk = false, noon = false;
    Handle<> colorRoutine, duskRoutine;
};
