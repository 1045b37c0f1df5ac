#pragma once
#include <optional>

#include "game/app/UIPresenterBase.hpp"
#include "game/scenery/WdTrial.hpp"
#include "game/world/WdReward.hpp"

class NavSurface;
class RuleService;
class WdArea;
class WdAreaBuildResult;
class WdAreaLightBox;
class WdAreaPainter;
class WdAreaProfile;
class WdAreaService;
class WdCamera;
class WdSpritePooler;
class WdUnitActorCore;
class WdUnitFactory;
class WdWeatherPresenter;
class WorldService;
struct WdAreaBuildOption;

/// Moves the camera with pad, arrow keys and drags; the wheel brings it closer.
class WdFreeView : public Component {
  public:
    Ref<WdCamera> cam;  // authored
    float zoom = 1;

    void Zoom(float to, float duration);
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    Vec2 lastPointer;
};

/// Any area as it is built, without a world that runs: its units stand where they were put while the hours of
/// a day pass.
class WdActRoomEditor : public UIPresenterBase {
    AutoWired<WdAreaService> areaService;
    AutoWired<SettingService> settingService;
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<RuleService> ruleService;
    AutoWired<WorldService> worldService;

  public:
    /// What the scene opens with instead of what stands in its file.
    static inline std::optional<WdTrial::Place> wish;

    // Authored
    int act = 0, level = 1;
    WdPartyAreaType type{};
    int center = 0;  // room that the camera looks at
    int hour = -1;   // that it always is; -1: the hours pass
    int seed = 0;    // of the map; 0: another one each time
    float zoomBase = 1;
    bool autoCam = false;  // flies from room to room
    std::vector<WdReward> rewards;
    Ref<SceneNode> objectBucket, npcBucket, resourceBucket, buildingBucket, enemyBucket;
    Ref<WdAreaPainter> painter;
    Ref<WdAreaLightBox> lightBox;
    Ref<WdWeatherPresenter> weatherPresenter;
    Ref<WdCamera> cam;
    Ref<WdFreeView> view;
    std::vector<Ref<NavSurface>> navMeshes;

    Ref<WdAreaBuildResult> buildResult;
    std::vector<Ref<WdUnitActorCore>> cores;
    Ref<WdArea> area;
    size_t camTarget = 0;  // room that the camera flies to

    SceneType sceneType() const override { return SceneType::Intro; }
    static Ref<WdUnitFactory> factory();

    /// Builds the area and shows it.
    void Refresh();
    void OnClickRefresh() { Refresh(); }
    /// The game begins.
    void OnClickPlay();
    void FillOption(WdAreaKey to, WdAreaBuildOption& option);
    float GetCurrentZoom(const WdAreaProfile& profile) const;

    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    static constexpr int firstHour = 9;
    Routine<> start();
    void takeWish();
    bool Build(WdAreaKey key, const WdAreaProfile& profile);
    void ReadyWorld(WorldType type);
    void ReadyActors();
    template <class Unit, class Record, class Factory>
    void ReadyActors(const std::vector<Ref<Record>>& records, Factory& factory, const Ref<SceneNode>& bucket);
    Vec2 middleOf(size_t room) const;
    Routine<> HourRoutine();
    Routine<> AutoCam();

    Handle<> hourRoutine, autoCamRoutine;
};
