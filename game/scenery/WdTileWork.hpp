#pragma once
#include "engine/ui/Text.hpp"
#include "game/areagen/WdApTypes.hpp"
#include "game/scenery/WdGroundWork.hpp"
#include "game/world/WdMaterialEntity.hpp"

class RuleService;
class WdMaterialService;
class WdSpritePooler;

/// Also shows the tile, and how many there are.
class WdTileWorkInputPanel : public WdArchitectInputPanel {
    AutoWired<WdSpritePooler> spritePooler;

  public:
    Ref<Image> _icon;
    Ref<Text> _count;
    void UpdateMaterial(const WdMaterialEntity& material);
    void fields(rec::Fields& v) override;

  protected:
    // Boards are laid quietly, and as fast as the player likes.
    bool MayConfirm() override { return true; }
    bool MayGiveUp() override { return true; }
};

class WdTileWorkSelector : public WdGroundSelector {
  public:
    Ref<SceneNode> tileTarget;  // the frame around a cell

    void Display(Ref<WdArea> area, Ref<WdMaterialEntity> entity,
                 std::function<void(std::vector<WdVecInt>)> onSelect, std::function<void()> onCancel);
    void RefreshTile() override;
    bool CanBuild(WdVecInt cell) const;
    void fields(rec::Fields& v) override;

  protected:
    void OnHide() override { tileTarget->setActive(false); }
    WdVecInt target() const override { return pos; }
    void MoveTo(WdVecInt cell) override;
    WdVecInt step(Vec2 direction) const override { return WdVecInt::From(Vec3(direction)); }
    WdVecInt cellFor(Vec2 place) const override { return WdVec(place).Floor(); }
    void OnClickOk() override { onSelect({selected.begin(), selected.end()}); }

  private:
    void ReadyTarget();
    void Select(WdVecInt cell);
    std::function<void(std::vector<WdVecInt>)> onSelect;
    Ref<WdMaterialEntity> entity;
    std::set<WdVecInt> deck, selected, candidates;
    WdVecInt pos;
};

/// Lets the player lay tiles of one material in the village, where there is no ground yet.
class WdTileWork : public WdGroundWork {
    AutoWired<RuleService> ruleService;
    AutoWired<WdMaterialService> materialService;

  public:
    void Construct(WdApTilemap tilemap, Ref<WdMaterialEntity> entity);

  protected:
    std::string key() const override { return "TileWork"; }

  private:
    void OnSelect(const std::vector<WdVecInt>& cells);
    WdApTilemap tilemap{};
    Ref<WdMaterialEntity> entity;
};
