#pragma once
#include "game/units/WdPet.hpp"
#include "game/views/WdWalkerActor.hpp"

class Light2D;
class PxLineDrawer;
class WdIWpAttack;
class WdPetActor;
class WorldService;

/// The leash between a pet and the main hero.
class WdPetHarness : public Component {
  public:
    Ref<PxLineDrawer> line;  // authored
    float height = 0.25f;    // above the pet's feet
    Ref<WdPet> pet;
    Ref<WdHero> hero;

    void Display(WdPet& pet, Ref<WdHero> hero);
    void onFrame() override;
    void fields(rec::Fields& v) override;
};

/// On the core of every pet.
class WdPetActorCore : public Component {
  public:
    bool needHarness = true;
    void fields(rec::Fields& v) override;
};

/// View of a pet, with a light of its own for dark places.
class WdPetActor : public WdFighterActorOf<WdIPetActor, WdPet> {
    AutoWired<WorldService> worldService;

  public:
    Ref<WdPet> pet;
    Ref<Light2D> light;
    Ref<WdPetHarness> harness;

    void Boot(WdPet& pet, WdUnitActorCore& core);
    /// Colour of the sky: the darker, the brighter the pet. `easing`: seconds, 0: at once.
    void SetLightColor(Color sky, float easing);

    Ref<WdUnit> unit() const override { return pet; }
    void OnHit(WdDamageSet& damages) override;
    void OnDead() override;
    void AttackTo(WdEnemy& enemy) override;

    void OnGoingIntoPool() override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  protected:
    void updateSpeed() override;

  private:
    Routine<> play(Ref<WdUnitAction> action);
    void OnAnimEvent(std::string key);
    void OnLightColor(Color sky, float easing);

    Ref<WdIWpAttack> attack;
    Handle<> lightColorRoutine;
};
