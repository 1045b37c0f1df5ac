#pragma once
#include "game/app/BuildingMenu.hpp"
#include "game/views/WdUnitDcThing.hpp"

class WdAreaService;
class WdSpritePooler;

/// Leads to one other area. Some portals close once they were used, or once the player knows a waypoint.
class WdUnitDcPortal : public WdUnitDcThing {
  public:
    float range = 0.05f;  // of the hero's walk to it
    bool isLocked = false;
    Ref<Light2D> light2D;  // or none

    void OnBoot() override;
    void OnTouch(WdHero& hero) override;
    WdUnitUse use() const override { return isLocked ? WdUnitUse::Closed : WdUnitUse::Way; }
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    void CheckDeath();
    bool mustClose() const;
    Routine<> PlayDeath();
    void shine(float from, float to);
    void OnNewWaypoint(WdAreaKey key) { CheckDeath(); }

    Color baseColor{1, 1, 1, 1};
    bool needDeath = false;  // is closing
};

/// Village levers that open its lands.
struct WdLands {
    /// Whether a land of the village is open.
    static bool IsUnlocked(int act);
};

/// Ends a run. Opens once no enemy is left and all levers of the floor are turned.
class WdUnitDcWaypointD : public WdUnitDcThing {
  public:
    Ref<SceneNode> effect;  // shown while open
    Ref<Collider> collider;
    bool isOpen = false;

    void OnBoot() override;
    void OnReturn() override;
    void OnTouch(WdHero& hero) override;
    WdUnitUse use() const override;
    void fields(rec::Fields& v) override;

  private:
    void RefreshPortal();
    bool CheckSwitch() const;
    void OnEnter();
    void OnEnemyDead(Ref<WdEnemy> enemy);
};

/// Remembers that the player was here, and brings him to all such places.
class WdUnitDcWaypointV : public WdUnitDcThing, public BuildingMenuProvider {
    AutoWired<WdSpritePooler> spritePooler;

  public:
    Ref<SceneNode> effect;  // shown once it was visited

    void OnBoot() override { Refresh(); }
    void OnTouch(WdHero& hero) override;
    BuildingMenuSet GetBuildingMenu() override;
    void fields(rec::Fields& v) override;

  private:
    void Refresh();
    bool IsVisited(WdAreaKey key) const;
    /// The pictures stand in the order of the table.
    BuildingMenu NewMenu(WdAreaKey key, int picture);
    void OnEnter();
};
