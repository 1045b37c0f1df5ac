#pragma once
#include "game/app/GoPooler.hpp"
#include "game/views/WdUnitDcThing.hpp"
#include "game/world/WdReward.hpp"

class WdHeroRadar;
class WdHeroService;
class WdPxEffect;
class WdSpritePooler;

/// What floats over a plate until the hero takes it.
class WdUnitDcPartyRewardPlateItem : public GoItem {
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<GoPooler> goPooler;
    AutoWired<SoundService> soundService;

  public:
    Ref<SpriteRenderer> rd;
    Color whiteOutline, yellowOutline;  // yellow: it brings a hero to the last level
    Ref<SceneNode> anchor;              // bobs
    Ref<WdPxEffect> fireExp;

    void Display(const WdReward& reward);
    /// Flies into the hero, then tells so.
    void Absorb(Ref<WdHero> hero, std::function<void(WdReward)> onDone);
    void fields(rec::Fields& v) override;

  private:
    Routine<> Bounce();
    Routine<> AbsorbRoutine(Ref<WdHero> hero, std::function<void(WdReward)> onDone);

    WdReward reward;
    Handle<> bounceRoutine, absorbRoutine;
};

/// Offers a skill or a companion once the stage is cleared.
class WdUnitDcPartyRewardPlate : public WdUnitDcThing {
    AutoWired<WdHeroService> heroService;
    AutoWired<GoPooler> goPooler;

  public:
    enum class State { Ready, Open, Closed };

    Ref<WdUnitDcPartyRewardPlateItem> mold;
    Ref<WdHeroRadar> heroRadar;
    Ref<Animator> animator;  // "On", "Off"
    State state{};
    GoItemRef<WdUnitDcPartyRewardPlateItem> rewardItem;

    void OnBoot() override;
    void OnReturn() override;
    void OnTouch(WdHero& hero) override;
    WdUnitUse use() const override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  protected:
    void OnHeroEnter(Ref<WdHero> hero) override;

  private:
    void RefreshState(bool forceChange);
    void OnChangeState();
    void ReadyRewardItem();
    void ReceiveReward(WdReward reward);
    void learn(int code);
    void OnEnemyDead(Ref<WdEnemy> enemy) { RefreshState(false); }
    void OnPartySurvivalDone() { RefreshState(false); }
};
