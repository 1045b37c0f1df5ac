#pragma once
#include "game/app/GoPooler.hpp"
#include "game/scenery/WdGroundWork.hpp"

class RuleService;
class StringBundleService;
class WdArtifactService;
class WdBuildingService;
class WdMaterialService;
class WdUnitActorCore;
struct RuleBuilding;

/// A building that isn't there yet.
class WdArchtectBd : public Component {
    AutoWired<GoPooler> goPooler;
    AutoWired<WorldService> worldService;
    AutoWired<RuleService> ruleService;

  public:
    Ref<WdUnitActorCore> core;
    Ref<RuleBuilding> rule;
    WdVecInt pos;  // its lower left cell

    void Display(int code);
    void SetPosition(WdVecInt cell);
    std::set<WdVecInt> GetFloors() const;
    Vec2 size() const;
    void Hide();
};

class WdArchitectSelector : public WdGroundSelector {
  public:
    Ref<TileLayer> taken;              // lies over the building
    Ref<RuleTile> selTileG, selTileR;  // where it stands: free, taken
    Ref<WdArchtectBd> building;
    std::vector<int> floorTileList;  // what buildings may stand on

    /// `onSelect` gets the middle of the place.
    void Display(Ref<WdArea> area, int code, std::function<void(WdVec)> onSelect,
                 std::function<void()> onCancel);
    void RefreshTile() override;
    bool CanBuildAt(WdVecInt cell) const;
    void fields(rec::Fields& v) override;

  protected:
    void OnHide() override;
    WdVecInt target() const override { return building->pos; }
    void MoveTo(WdVecInt cell) override;
    WdVecInt step(Vec2 direction) const override;
    bool takesDrag(Vec3 from) const override;
    WdVecInt cellFor(Vec2 place) const override;
    void OnClickOk() override;

  private:
    int GetAvailableCount(WdVecInt cell) const;
    void SetStartPosition();
    std::function<void(WdVec)> onSelect;
};

/// Lets the player choose where in the village a building goes, and puts it there.
class WdArchitect : public WdGroundWork {
    AutoWired<WdBuildingService> buildingService;
    AutoWired<WdMaterialService> materialService;
    AutoWired<WdArtifactService> artifactService;
    AutoWired<StringBundleService> sbService;
    AutoWired<RuleService> ruleService;

  public:
    void Construct(int code);

  protected:
    std::string key() const override { return "Architect"; }

  private:
    void OnSelect(WdVec pos);
    /// Whether he gets from where he stands to where everybody starts.
    bool isHeroFree() const;
    int code = 0;
};
