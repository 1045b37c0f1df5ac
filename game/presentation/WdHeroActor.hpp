#pragma once
#include "engine/draw/Material.hpp"
#include "game/presentation/WdHaHandler.hpp"
#include "game/units/WdHero.hpp"
#include "game/views/WdWalkerActor.hpp"

class Light2D;
class RuleScript;
class StringBundleService;
class WdHeroCarry;
class WdHeroCenterField;
class WdHeroCircle;
class WdHeroGroundFire;
class WdHeroLevelUp;
class WdHeroPickaxe;
class WdHeroRip;
class WdHeroTargetMarker;
class WorldService;

/// On the core of every hero: its body changes its looks once its weapon is complete.
class WdHeroActorCore : public Component {
  public:
    Ref<SpriteRenderer> mainRenderer;
    Material evoMaterial;
    Ref<WdHero> hero;

    void Boot(WdHero& hero);
    void Refresh();
    void fields(rec::Fields& v) override;
};

/// View of a hero, the main one or a helper.
class WdHeroActor : public WdFighterActorOf<WdIHeroActor, WdHero> {
    AutoWired<WorldService> worldService;
    AutoWired<StringBundleService> sb;

  public:
    // Authored
    Ref<Light2D> light;
    Ref<WdHeroTargetMarker> targetMarker;
    Ref<WdHeroRip> rip;
    Ref<WdHeroLevelUp> levelUp;
    Ref<SceneNode> aura;
    Ref<WdHeroCarry> carryIcon;

    Ref<WdHero> hero;
    EventBusTopic<WdUnitState, WdUnitState> onChangeState;  // from, to
    Ref<WdHaHandler> actionHandler;

    void Boot(WdHero& hero, Ref<WdUnitActorCore> core);
    /// Glides onto a point at walking speed.
    void Slip(WdVec to);
    /// Never less than 6.
    void SetRadarRange(float range);
    void ShowAura(bool show);
    /// The darker the area, the brighter the hero's own light.
    void SetLightColor(Color color, float easing);
    void PlayLevelUp();
    void PlayPickaxeLevelUpBalloon();
    void PlayTalk(std::string text);
    void RefreshCore();
    const std::vector<Ref<WdUnitAction>>& actions() const { return orders->actions(); }

    Ref<WdUnit> unit() const override { return hero; }
    Ref<Object> carry() const override;
    Ref<WdUnitAction> currentAction() const override { return orders->currentAction(); }
    void PlayParallelAction(Ref<WdUnitAction> action) override;
    void PlaySimpleTalk(std::string text) override;
    bool HasAction(WdUnitActionType type) const override { return orders->HasAction(type); }
    bool CanReach(WdVec place) const override;
    void OnChangeState(WdUnitState from, WdUnitState to) override;
    void OnHit(WdDamageSet& damages) override;
    void OnDead() override;
    void OnBack() override;
    void OnSetTarget(Ref<WdUnit> target) override;
    void Refresh() override;
    Handle<> Run(Routine<> routine) override { return run(std::move(routine)); }
    void OnSkillUpdated(WdSkillKey key) override {}
    void SetBaseTint(Color color) override { WdUnitActor::SetBaseTint(color); }
    void SetBaseColor(Color color) override { WdUnitActor::SetBaseColor(color); }

    void OnGoingIntoPool() override;
    void onCreate() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  protected:
    void updateSpeed() override;

  private:
    Routine<> playParallel(Ref<WdUnitAction> action);
    void bootRadar();
    void bootLight();
    Routine<> PlayDead();

    void OnAnimStart(WdUnitAnimInfo info);
    void OnAnimEvent(std::string key) { actionHandler->OnAnimEvent(key); }
    void OnUnitEnter(Ref<WdUnit> unit);
    void OnScriptPlayStart(Ref<RuleScript> script) { StopAction(); }
    void OnLightColor(Color color, float easing) { SetLightColor(color, easing); }

    Ref<WdHeroCircle> circle;
    Ref<WdHeroCenterField> centerField;
    Ref<WdHeroGroundFire> groundFire;
    Ref<WdHeroPickaxe> pickaxe;
    Ref<WdHeroActorCore> heroCore;
    Handle<> lightColorRoutine, ripRoutine, slipRoutine;
};
