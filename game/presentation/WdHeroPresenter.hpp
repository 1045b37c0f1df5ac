#pragma once
#include "game/app/WdInputService.hpp"
#include "game/presentation/WdHeroActor.hpp"
#include "game/presentation/WdInputEvent.hpp"
#include "game/world/WdEventBus.hpp"

class IWorldPresenter;
class RuleService;
class SettingService;
class SoundService;
class StringBundleService;
class UiRect;
class WdCamera;
class WdHeroFactory;
class WdHeroService;

class WdTouchEffectBox;
class WduGamePad;
class WduTouchPad;
class WduUITarget;
class World;
class WorldService;
struct Setting;

/// Shows the heroes and takes what the player wants to the main one.
class WdHeroPresenter : public Component {
    AutoWired<WorldService> worldService;
    AutoWired<GoPooler> goPooler;
    AutoWired<SoundService> soundService;
    AutoWired<SettingService> settingService;
    AutoWired<WdHeroService> heroService;
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sbService;
    AutoWired<WdInputService> inputService;

  public:
    // Authored
    Ref<WduUITarget> uiTarget;
    Ref<WdTouchEffectBox> touchEffectBox;

    Ref<WdHeroActor> heroActor;
    std::vector<Ref<WdHeroActor>> helperActors;
    bool movingArea = false;  // the old area has ended, the new one not begun
    const Ref<WdInputEvent> inputEvent = make<WdInputEvent>();  // every input, whoever acts on it

    void Boot(World& world);
    Ref<WdHero> hero() const { return heroActor ? heroActor->hero : nullptr; }
    /// The helpers, then the main hero.
    std::vector<Ref<WdHeroActor>> GetAllActors() const;
    /// By the hero's code; or none.
    Ref<WdHeroActor> GetActor(int code) const;
    bool IsDungeon() const;

    /// Whether the player may steer the hero now.
    bool CanMove() const;
    /// Whether the last press is for the world, not for a text that has just gone.
    bool IsMeant() const;
    /// Takes the hero out of the player's hands for a moment.
    void SetHold(bool hold) { this->hold = hold; }
    void StopAction(WdHeroActor& actor);
    void PlayLevelUpEffect(WdHeroActor& actor);

    void onStart() override;
    void onFrame() override;
    void onDestroy() override;
    void fields(rec::Fields& v) override;

  private:
    IWorldPresenter& presenters() const;
    WdCamera& mainCam() const;
    WduTouchPad& pad() const;
    World& world() const;
    WdHeroFactory& factory() const;

    void ReadyHero(WdHero& hero);
    void ReadyHelper(const std::vector<Ref<WdHero>>& helpers);
    void ReadyCam();
    void ReadyPad();
    void RefreshAttackRange();
    void RefreshAura();
    void bootPads();
    void listen(WdEventBus& bus);
    void returnHelpers();

    // Input
    void OnTouchPadMove(Vec3 to);
    void OnTouchPadDone();
    /// Who still holds the direction in which he came through a gate doesn't walk back into it.
    bool leadsBack(Vec2 way);
    void OnTouch(Vec2 local, Vec2 place);
    void OnButtonA();
    /// Tells everybody who waits for a press; whether it is left for the hero.
    bool press();
    void touch(Ref<WdUnit> unit);
    void goTo(Ref<WdUnit> unit, float range);
    /// Who taps a talk on ends with a tap too many, even after a pause: it doesn't begin the same talk again.
    /// The next one does.
    bool isOneTooMany(WdUnitKey unit);
    void OnNavigate(Ref<UiRect> rect);
    void OnSettingUpdate(Ref<Setting> setting) { ReadyPad(); }
    void OnDeviceChange(WdInputType) { ReadyPad(); }

    // Areas
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate);
    void OnAreaEnd(WdAreaKey from, WdAreaKey to);
    void WalkIn(Ref<WdUnit> gate);
    Routine<> walkIn(WdVec to);
    void placeHelpers(WdVec middle);

    // Heroes
    void OnHeroBack();
    void OnHeroDead();
    void UseBonusLife();
    void OnChangeHero(Ref<WdHero> old, Ref<WdHero> hero);
    void OnHelperAdd(Ref<WdHero> helper);
    void OnLevelUp();
    void OnSkillLevelUp(WdSkillKey key);
    void evolve(Ref<WdHeroActor> evolving);
    void OnAttack(Ref<WdDamageSet> damageSet);
    void OnPotionDrink(Ref<WdPotion> potion);
    void OnPotionGet(Ref<WdPotion> potion);
    void OnHeal(Ref<WdHero> hero);
    void playHeal(WdHeroActor& actor);
    void OnHeroAuraUpdated() { RefreshAura(); }
    void OnHeroStatUpdated();
    // What buildings grant changes with them.
    void OnBuilding(Ref<WdBuilding> building);
    void OnBuildingLevelUp(Ref<WdBuildingEntity> building);
    void HidePad();
    void ShowPad();
    /// Something lies on the screen to be read.
    bool HasText() const;
    void hidePadFromScenes();
    void OnChangeState(WdUnitState from, WdUnitState to);

    bool NeedLifeAlert() const;
    Routine<> LifeAlertRoutine();

    bool hold = false, padHiddenByScene = false;
    Vec2 wayBack;                    // into the gate he came by, while he is steered as he was then
    double lastText = 0;             // real time at which one was last seen
    WdUnitKey touched;               // last by the player
    bool hasTalked = false;          // the last text was a talk, and nothing was touched since then
    int pickAxeZeroAttackCount = 0;  // hits in a row that a resource didn't feel
    Handle<> lifeAlertRoutine, intervalRoutine, walkInRoutine;
};
