#pragma once
// What the buildings of the village do.
#include "engine/scene/SceneNode.hpp"
#include "game/app/BuildingMenu.hpp"
#include "game/views/WdUnitDcThing.hpp"

class WdBuildingEntity;
class WdSpritePooler;
enum class WdResourceType : int;

/// Something can be made here: a touch opens the menu of it.
class WdUnitDcBuildingMenu : public WdUnitDcThing, public BuildingMenuProvider {
    AutoWired<WdSpritePooler> spritePooler;

  public:
    std::vector<int> materials;  // that are made here

    void OnTouch(WdHero& hero) override;
    BuildingMenuSet GetBuildingMenu() override;
    void fields(rec::Fields& v) override;

  protected:
    bool working() const;
    BuildingMenu NewMatMenu(int code);
    BuildingMenu NewPickaxeMenu(int level);

  private:
    std::function<void(IPopupPanel&)> craft(WdResourceType type, int code);
};

/// Moves while it works: "Play", else "Idle".
class WdUnitDcTableSaw : public WdUnitDcBuildingMenu {
  public:
    void OnBoot() override { show(working()); }
    void OnWorkStart(WdBuildingWork& work) override { show(true); }
    void OnWorkDone(WdBuildingWork& work) override { show(false); }

  private:
    void show(bool working);
};

/// Makes the next pickaxe, too.
class WdUnitDcAnvil : public WdUnitDcTableSaw {
  public:
    BuildingMenuSet GetBuildingMenu() override;
};

class WdUnitDcFurnace : public WdUnitDcBuildingMenu {
  public:
    Ref<SceneNode> working;  // shown while it works

    void OnBoot() override { burn(WdUnitDcBuildingMenu::working()); }
    void OnWorkStart(WdBuildingWork& work) override { burn(true); }
    void OnWorkDone(WdBuildingWork& work) override { burn(false); }
    void fields(rec::Fields& v) override;

  private:
    void burn(bool on);
};

/// Each level of a building has a look of its own: "Lv1", "Lv2" …
class WdUnitDcBuildingSkin : public WdUnitDcThing {
  public:
    Ref<Animator> animator;
    Ref<SceneNode> levelUpEffectAnchor;
    bool useSeasonalEvent = true;

    void OnBoot() override;
    void RefreshSkin();
    void fields(rec::Fields& v) override;

  private:
    void OnBuildingLevelUp(Ref<WdBuildingEntity> record);
    void PlayLevelUp();
};

struct SeasonalEventData {
    WdSeasonalEventType type{};
    std::string anim;
    void fields(rec::Fields& v) { v("type", type)("anim", anim); }
};

/// Dresses up for the season.
class WdUnitDcEventAnim : public WdUnitCoreDecorator {
  public:
    Ref<Animator> animator;
    std::vector<SeasonalEventData> data;
    void OnBoot() override;
    void fields(rec::Fields& v) override;
};

/// Leads to the area that its row names.
class WdUnitDcBuildingGate : public WdUnitDcThing {
  public:
    void OnTouch(WdHero& hero) override;
    WdUnitUse use() const override { return WdUnitUse::Way; }
};
