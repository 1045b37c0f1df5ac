// Enemies to keep away from: they burst, or pay back what they get.
#include "game/app/SoundService.hpp"
#include "game/combat/WdEmMeleeAttack.hpp"
#include "game/units/WdEmAttackHelpers.hpp"
#include "game/views/WdEffectFactory.hpp"
#include "game/views/WdProjectile.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleUnitRows.hpp"
#include "game/world/WorldService.hpp"

namespace {
/// Staggers at every hit.
class WdEmAttack190 : public WdEmAttack {
  public:
    using WdEmAttack::WdEmAttack;
    // Ends at once, so the action itself does nothing; what this enemy shows comes from OnDamage.
    Routine<> Run(Ref<WdUnitAction>) override { co_return; }
    void OnDamage(WdDamageSet&) override {
        auto cc = make<WdCc>();
        cc->type = WdCcType::Hurt;
        // A fresh 0.45 seconds with every hit, in a WdCc of its own.
        cc->remain = 0.45f;
        enemy->AddCc(cc);
    }
};

/// Leaves a cloud of poison.
class WdEmAttack215 : public WdEmMeleeAttack {
  public:
    using WdEmMeleeAttack::WdEmMeleeAttack;
    void OnDead() override {
        BeanContainer::GetBean<WorldService>()->presenters->unitFactory()->effectFactory().PlayEffect(
            WdEffectType::PoisonExp1, Vec2(enemy->pos() + WdVec(0, 0.01f)));
        // Its range counts from middle to middle; whoever felled it by hand stands in the cloud anyway.
        constexpr float atHand = 1;
        // Both must fail before the hero is spared. With a range of 1.5, a distance of 2 and a gap
        // of 0.8 he is still struck, for the gap is within 1.
        if ((hero().pos() - enemy->pos()).Len() > attackRange() && gap() > atHand) return;
        auto attack = make<WdAttack>();
        // Just the poison lines go into the cloud; other attack lines of the enemy stay out of it.
        attack->attacks = enemy->stats()->GetAll(WdStatType::PoisonAttack);
        attack->attackBoost = attack->cool = attack->attackRate = attack->power = 1;
        Strike(*attack);
    }
};

/// Shoots back. Only these shots inflict what its row says.
class WdEmAttack335 : public WdEmMeleeAttack {
    Ref<WdIEmProjectileHelper> helper;
    double lastFire = 0;

  public:
    explicit WdEmAttack335(WdEnemy& enemy)
        : WdEmMeleeAttack(enemy), helper(WdIEmProjectileHelper::make(enemy)) {}
    // The blow loses its effects in both places: in the lines of this attack and, for good, in the
    // enemy's own stats. The row's cc is left alone, so OnDamage can still hand it to the shot.
    void OnReadyAttack(WdAttack& attack) override {
        for (WdStat& line : attack.attacks) line.cc = nullptr;
        for (WdStat& line : enemy->stats()->all)
            if (WdStats::IsAttack(line)) line.cc = nullptr;
    }
    void OnDamage(WdDamageSet&) override {
        const double now = enemy->ws().time.timestamp;
        // At least v1 seconds lie between two shots back. With v1 at 2, a hit at 10 is answered,
        // one at 11.5 is not, one at 12 is again. A hit without an answer does not move lastFire.
        if (now - lastFire < enemy->rule->v1) return;
        lastFire = now;
        helper->Fire(WdUnitActionType::Attack1, enemy->rule->v2, hero().pos(), 0,
                     {WdStat(WdStatType::LightningAttack, 1, 1, {}, enemy->rule->cc)});
    }
};

// --- Explosions

/// Shots above, beside and below.
void FireAround(WdEnemy& enemy, WdIEmProjectileHelper& helper) {
    // The targets are counted from the enemy's own place, so it makes no difference where the hero
    // is.
    for (WdVec side : WdVec::news) helper.Fire(WdUnitActionType::Attack1, 1, enemy.pos() + side);
}

/// Walks up and blows itself up. It bursts as well when it is killed before.
class WdEmAttack225 : public WdEmBlow {
  public:
    using WdEmBlow::WdEmBlow;
    Routine<> Run(Ref<WdUnitAction> action) final {
        // Kept in the member, as the parameter of the same name hides it.
        this->action = action;
        enemy->actor->AttackTo(hero(), WdUnitState::Attack1);
        co_await waitForClip(WdUnitState::Attack1);
        notifyFired();
        // It may have been killed while the clip ran, and a second Kill must not follow. The burst
        // is in OnDead, so that both ways to die share it.
        if (!enemy->IsDead()) enemy->Kill();
    }
    void OnDead() override { Explode(attackRange(), 5, 0.25f, WdCamShake::Higher); }
};

// Walks up like its base, but its death sends out one projectile at its own place instead of
// calling Explode.
class WdEmAttack620 : public WdEmAttack225 {
  protected:
    // Protected, because the class derived from this one fires with it too.
    Ref<WdIEmProjectileHelper> helper;

  public:
    explicit WdEmAttack620(WdEnemy& enemy)
        : WdEmAttack225(enemy), helper(WdIEmProjectileHelper::make(enemy)) {}
    void OnDead() override {
        helper->Fire(WdUnitActionType::Attack1, 1, enemy->pos());
        soundService->PlayFx("exp3", true);
    }
};

class WdEmAttack401 : public WdEmAttack620 {
  public:
    using WdEmAttack620::WdEmAttack620;
    // Replaces the base's single shot: the ring of shots comes on top of an explosion with a fixed
    // range of 1, not attackRange().
    void OnDead() override {
        FireAround(*enemy, *helper);
        Explode(1, 4, 0.2f, WdCamShake::Higher);
        soundService->PlayFx("exp3", true);
    }
};

/// Bursts a moment after its death.
class WdEmAttack805 : public WdEmPoisonAttack {
    Ref<WdIEmProjectileHelper> helper;

  public:
    explicit WdEmAttack805(WdEnemy& enemy)
        : WdEmPoisonAttack(enemy), helper(WdIEmProjectileHelper::make(enemy)) {}
    void OnAttack() override { soundService->PlayFx("hit1", true); }
    void OnDead() override {
        later(0.75f, [this] {
            // Looked up when the time is over, since the core may be gone 0.75 seconds after the
            // death. Without it the shots are dropped, but the explosion and its sound still come.
            if (enemy->core()) FireAround(*enemy, *helper);
            Explode(enemy->rule->v2, 4, 0.2f, WdCamShake::High);
            soundService->PlayFx("exp3", true);
        });
    }
};
}  // namespace

EM_ATTACK(WdEmAttack190, 190);
// One class serves both numbers.
EM_ATTACK(WdEmAttack215, 215, 219);
EM_ATTACK(WdEmAttack335, 335);
EM_ATTACK(WdEmAttack225, 225);
EM_ATTACK(WdEmAttack401, 401);
EM_ATTACK(WdEmAttack620, 620);
EM_ATTACK(WdEmAttack805, 805);
