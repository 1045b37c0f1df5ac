// Enemies that do more than shoot once at the hero.
#include "game/combat/WdEmMeleeAttack.hpp"
#include "game/units/WdEmProjectileAttack.hpp"
#include "game/views/WdProjectile.hpp"
#include "game/world/RuleUnitRows.hpp"
#include "game/world/WdUtil.hpp"

namespace {
// Sixty degrees in radians; six such steps close the circle.
constexpr float sixty = 1.0471976f;

class WdEmAttack410 : public WdEmProjectileAttack {
  public:
    using WdEmProjectileAttack::WdEmProjectileAttack;
    // Three shots in a fan. With no living hero nothing is fired, and notifyFired is not reached
    // either.
    void OnFire() override {
        if (!heroLives()) return;
        const WdVec from = WdEmBlow::SpawnPlace(*enemy);
        const WdVec ahead = WdUnitUtil::GetDirection(from, WdShotScene::bodyOf(hero()));
        // The turned vector is added to the one ahead, so the outer shots aim 30 degrees aside,
        // not 60. With ahead at (1, 0), the turned one is (0.5, 0.87) and the sum (1.5, 0.87),
        // which points 30 degrees off.
        for (WdVec aside : {WdVec(), ahead.Rotate(sixty), ahead.Rotate(-sixty)})
            FireProjectile(1, from + ahead + aside);
        notifyFired();
    }
};

/// Bursts into shots all around when it dies.
class WdEmAttack115 : public WdEmAttack410 {
  public:
    using WdEmAttack410::WdEmAttack410;
    void OnDead() override {
        const WdVec from = WdEmBlow::SpawnPlace(*enemy);
        // Targets at 0, 60, 120 and so on up to 300 degrees around the muzzle, starting at the
        // right. Needs no hero, unlike OnFire.
        for (int i = 0; i < 6; ++i) FireProjectile(1, from + WdVec::right.Rotate(float(i) * sixty));
    }
};

/// Harmless until it falls.
class WdEmAttack135 : public WdEmAttack {
    Ref<WdIEmProjectileHelper> helper;

  public:
    explicit WdEmAttack135(WdEnemy& enemy) : WdEmAttack(enemy), helper(WdIEmProjectileHelper::make(enemy)) {}
    Routine<> Run(Ref<WdUnitAction>) override { co_return; }
    // A single shot, aimed straight below its own place.
    void OnDead() override { helper->Fire(WdUnitActionType::Attack1, 1, enemy->pos() + WdVec::down); }
};

/// Is somewhere else after each shot.
class WdEmAttack330 : public WdEmProjectileAttack {
  public:
    using WdEmProjectileAttack::WdEmProjectileAttack;
    // Goes down with Sp1, is away for a second, then comes up elsewhere with Sp2. staysDown,
    // nearest and Land are the steps that a derived class may change.
    Routine<> OnAfterRun() override {
        co_await seconds(0.25);
        enemy->SetState(WdUnitState::Sp1);
        co_await waitForClip(WdUnitState::Sp1, 0.2f);
        // Off from here until the landing is over, so that nothing collides with it while it is
        // away.
        enemy->core()->TurnCollider(false);
        // Asked before and after the second's wait, since the answer may change in between.
        // Leaving here keeps the collider off and the enemy in its old place.
        if (staysDown()) co_return;
        co_await seconds(1);
        if (staysDown()) co_return;
        // Rounded down to a whole number: 4.7 gives 4.
        const int range = WdUtil::Floor(WdUtil::ValueFor(enemy->rule->attackRange));
        enemy->actor->OnSetPosition(WdEmJumpHelper().GetMovePos(*enemy, range, nearest()));
        enemy->SetState(WdUnitState::Sp2);
        co_await Land();
        enemy->core()->TurnCollider(true);
    }

  protected:
    virtual bool staysDown() const { return false; }
    virtual int nearest() const { return 2; }
    virtual Routine<> Land() { co_await waitForClip(WdUnitState::Sp2, 0.5f); }
};

/// Its cool-down runs from the landing.
class WdEmAttack498 : public WdEmAttack330 {
  public:
    using WdEmAttack330::WdEmAttack330;
    // Belongs to Land below, which calls notifyFired itself.
    bool CustomNotifyAttackFired() override { return true; }

  protected:
    bool staysDown() const override { return enemy->IsDead(); }
    int nearest() const override { return 0; }
    Routine<> Land() override {
        // Before the wait, so the count starts when the landing clip begins and not when it is
        // done.
        notifyFired();
        co_await waitForClip(WdUnitState::Sp2, 0.25f);
    }
};

/// Four muzzles, four clips, four elements, one after the other.
class WdEmAttack698 : public WdEmAttack {
    Ref<WdIEmProjectileHelper> helper;
    // Counts runs. It picks the clip and the shot alike, so the two stay in step.
    int fireIndex = 0;

  public:
    explicit WdEmAttack698(WdEnemy& enemy) : WdEmAttack(enemy), helper(WdIEmProjectileHelper::make(enemy)) {}
    Routine<> Run(Ref<WdUnitAction> action) override {
        this->action = action;
        // Needs four attack states in a row in the enum, from Attack1 on. A fireIndex of 5 gives 5
        // % 4 = 1, the state after Attack1.
        const auto state = WdUnitState(int(WdUnitState::Attack1) + fireIndex % 4);
        enemy->actor->AttackTo(hero(), state);
        co_await playClip(state);
        co_await nextFrame();
        idle();
        // Not before the clip is over: the fire event in it still has to read the old value.
        ++fireIndex;
    }
    void OnAnimEvent(const std::string& key) override {
        if (key != "fire" || !action || !heroLives()) return;
        // From 1 to 4. A fireIndex of 5 gives shot 2, thus muzzle 2, the second element line and
        // number 6982.
        const int shot = fireIndex % 4 + 1;
        helper->prjIndex = shot;
        helper->Fire(action->type, 1, hero().pos(), 2, WdEmElementLine(shot), 6980 + shot);
        notifyFired();
    }
};

/// Two barrels, and a third for whoever hits it.
class WdEmAttack899 : public WdEmAttack {
    Ref<WdIEmProjectileHelper> helper;
    double lastFire = 0;

    void FireFrom(int anchor) {
        // Has to be set before Fire, which is not told the muzzle in its arguments.
        helper->prjIndex = anchor;
        helper->Fire(action->type, 1, hero().pos());
    }

  public:
    explicit WdEmAttack899(WdEnemy& enemy) : WdEmAttack(enemy), helper(WdIEmProjectileHelper::make(enemy)) {}
    Routine<> Run(Ref<WdUnitAction> action) override {
        this->action = action;
        co_await playClip(WdUnitState::Sp1);
        // It can die during any clip; then neither the next clip nor idle may follow.
        if (enemy->IsDead()) co_return;
        co_await attackHero();
        if (enemy->IsDead()) co_return;
        co_await playClip(WdUnitState::Sp2);
        idle();
    }
    // Both barrels fire at one event, but notifyFired is called once for the pair.
    void OnAnimEvent(const std::string& key) override {
        if (key != "fire" || !action || !heroLives()) return;
        FireFrom(1);
        FireFrom(2);
        notifyFired();
    }
    void OnDamage(WdDamageSet&) override {
        const double now = enemy->ws().time.timestamp;
        // Holds for the shot back alone: the two barrels neither read nor move lastFire. With v1
        // at 3, a hit at 20 is answered and the next answer comes at 23 or later.
        if (now - lastFire < enemy->rule->v1) return;
        lastFire = now;
        auto cc = make<RuleCc>();
        cc->type = WdCcType::Hurt;
        cc->fireRate = cc->duration = 0.25f;
        // Left at 0 afterwards, which does no harm to the barrels, as FireFrom sets its own index
        // each time.
        helper->prjIndex = 0;
        helper->Fire(WdUnitActionType::Attack1, 0.1f, hero().pos(), 0,
                     {WdStat(WdStatType::LightningAttack, 4, 4, {}, cc)}, 10040);
    }
};
}  // namespace

EM_ATTACK(WdEmAttack115, 115);
EM_ATTACK(WdEmAttack410, 410);
EM_ATTACK(WdEmAttack135, 135);
EM_ATTACK(WdEmAttack330, 330, 705);
EM_ATTACK(WdEmAttack498, 498);
EM_ATTACK(WdEmAttack698, 698);
EM_ATTACK(WdEmAttack899, 899);
