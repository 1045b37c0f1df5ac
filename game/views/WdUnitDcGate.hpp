#pragma once
#include "engine/draw/Sprite.hpp"
#include "game/views/WdUnitDcThing.hpp"

enum class WdEnterAreaError : int;

/// Leads the player's own hero away when he is in its sensor, if it has one, and bound for it. Who only comes
/// across it, on an errand or in a story, or stands before it when it opens, may still be steered on from
/// there.
class WdUnitDcPassage : public WdUnitDcThing {
  protected:
    virtual void OnWalkIn(WdHero& hero) = 0;

  private:
    void OnHeroEnter(Ref<WdHero> hero) override;
    void OnHeroExit(Ref<WdHero> hero) override;
    Routine<> whileInside(Ref<WdHero> hero);

    Handle<> inside;
};

/// What all ways to another area have in common.
class WdUnitDcWay : public WdUnitDcPassage {
  public:
    Ref<SpriteRenderer> maskOverlay;  // the wall over it, in the colour behind everything; or none
    WdAreaKey targetArea;
    bool isOpen = false;

    void OnBoot() override;
    WdUnitUse use() const override { return isOpen ? WdUnitUse::Way : WdUnitUse::Closed; }
    void fields(rec::Fields& v) override;

  protected:
    virtual void Refresh(bool force) = 0;
    void OnWalkIn(WdHero& hero) override;
    /// He stands before it and wants to go on.
    virtual void OnWalkDone(WdHero& hero) = 0;
    WdEnterAreaError CanEnter() const;
    /// The code of its key, 0: none.
    int keyRequired() const;
    /// A hero without the key is told which one it is.
    bool hasKey();
    /// Whether it lets the hero through or has something new to say. Who only walks against a closed way is
    /// told why once, until he has been elsewhere.
    bool answers();

  private:
    bool ownsKey() const;
    void OnEnemyDead(Ref<WdEnemy> enemy) { Refresh(false); }
    void OnPartySurvivalDone() { Refresh(false); }
    Routine<> ShowNeedKeyAlert(int required);
    double bumpedAt = -INFINITY;  // when a hero last walked against it while it was closed
};

/// A gate of a dungeon floor or of a building.
class WdUnitDcGate : public WdUnitDcWay {
  public:
    Ref<SceneNode> lockObject, effect;  // shown while closed, while open

    void OnTouch(WdHero& hero) override;
    void fields(rec::Fields& v) override;

  protected:
    void Refresh(bool force) override;
    void OnWalkIn(WdHero& hero) override;
    void OnWalkDone(WdHero& hero) override;

  private:
    int GetParam2() const;
};

/// A gate that opens for who has its key.
class WdUnitDcLockedGate : public WdUnitDcWay {
  public:
    Ref<Animator> animator;  // "Lock", "Unlock"
    bool ignoreEnterCheck = false;

    void OnBoot() override;
    void OnTouch(WdHero& hero) override;
    void fields(rec::Fields& v) override;

  protected:
    void Refresh(bool force) override;
    void OnWalkDone(WdHero& hero) override;
};

/// Leaves the world for the title.
class WdUnitDcGateOut : public WdUnitDcPassage {
  public:
    void OnTouch(WdHero& hero) override;
    WdUnitUse use() const override { return WdUnitUse::Leave; }

  protected:
    void OnWalkIn(WdHero& hero) override { OnWalkDone(); }

  private:
    void OnWalkDone();
    bool doingOpen = false;
};

/// A gate that shows how deep it is.
class WdUnitDcFloorGate : public WdUnitDcThing {
  public:
    std::vector<Ref<Sprite>> floors;  // by the `floor` of the area's profile
    Ref<SpriteRenderer> rd;

    void OnBoot() override;
    void fields(rec::Fields& v) override;
};
