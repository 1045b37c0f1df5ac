#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/units/WdIWpAttack.hpp"
#include "game/units/WdPet.hpp"
#include "game/world/WdAttack.hpp"

class WdProjectileAgency;
class WorldService;
struct RuleSkill;

/// Bites: every event of the clip is one strike.
class WdPetMeleeAttack : public WdIWpAttack {
    AutoWired<WorldService> worldService;

  public:
    explicit WdPetMeleeAttack(WdPet& pet) : pet(&pet), calculator(pet) {}
    Routine<> Run(Ref<WdUnitAction> action) override;
    void OnAnimEvent(const std::string& key) override;

  private:
    void MeleeAttack(WdUnitKey to, float rate);
    void FireHitEffect(WdEnemy& enemy);

    Ref<WdPet> pet;
    WdAttackCalculator calculator;
    Ref<WdUnitAction> action;
};

/// Shoots a volley with the main skill of its owner.
class WdPetProjectileAttack : public WdIWpAttack {
    AutoWired<WorldService> worldService;

  public:
    explicit WdPetProjectileAttack(WdPet& pet);
    Routine<> Run(Ref<WdUnitAction> action) override;
    void OnAnimEvent(const std::string& key) override { fired = fired || key == "fire"; }

  private:
    void OnFire(WdEnemy& enemy, Ref<WdUnitAction> action);
    Ref<WdAttack> MakeAttack() const;
    /// Goes on without the pet's order, but not in a village.
    Routine<> Fire(Ref<WdUnitAction> action, Ref<WdAttack> attack, WdVec from, WdVec to);
    void FireProjectile(Ref<WdAttack> attack, WdVec from, WdVec to);

    Ref<WdPet> pet;
    Ref<WdProjectileAgency> prjAgency;
    Ref<RuleSkill> skill;
    bool fired = false;
};

struct WdPetAttackFactory {
    /// None, and a line in the log, for a pet that can't fight.
    static Ref<WdIWpAttack> NewAttack(WdPet& pet);
};
