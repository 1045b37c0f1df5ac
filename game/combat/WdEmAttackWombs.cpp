// Enemies that bring others: when their animation says "fire", when they die, or both.
#include "game/app/SoundService.hpp"
#include "game/area/WdArea.hpp"
#include "game/combat/WdEmMeleeAttack.hpp"
#include "game/units/WdEmAttackHelpers.hpp"
#include "game/world/RuleUnitRows.hpp"
#include "game/world/WdUtil.hpp"

namespace {
constexpr float degrees = 0.017453293f;

/// The ones of the row's v2. The first brings its whole reward, the second half of it, all later ones none.
class WdEmAttackWomb : public WdEmAttack {
    // Never reset, so the falling reward runs over the whole life of this attack, births at death
    // included.
    int spawnCount = 0;
    Ref<WdEmAttackWombHelper> helper;

  public:
    explicit WdEmAttackWomb(WdEnemy& enemy)
        : WdEmAttack(enemy), helper(make<WdEmAttackWombHelper>(enemy.ws())) {}

    // Only plays the clip and waits for its end; the births come from OnAnimEvent while it waits.
    Routine<> Run(Ref<WdUnitAction> action) final {
        this->action = action;
        enemy->SetState(WdUnitState::Attack1);
        co_await waitForClip(WdUnitState::Attack1);
        idle();
    }
    void OnAnimEvent(const std::string& key) final {
        if (key == "fire") OnFire();
    }
    virtual void OnFire() {
        Spawn({0, -0.01f});
        notifyFired();
    }
    virtual void OnSpawn() {}

  protected:
    void Spawn(WdVec offset, bool playBirth = true) {
        // Births are often delayed, so the area may have been cleared by now. Such a birth is
        // dropped and not counted either.
        if (enemy->ws().area->IsCleared()) return;
        const float reward = spawnCount == 0 ? 1 : spawnCount == 1 ? 0.5f : 0;
        // The row keeps the code of the newcomer as a fractional number, hence the rounding.
        helper->Spawn(WdUtil::RoundToEven(enemy->rule->v2), enemy->level(), reward,
                      WdEmBlow::SpawnPlace(*enemy) + offset, playBirth);
        ++spawnCount;
        OnSpawn();
    }
    void SpawnRing() {
        // Places at 120, 240 and 360 degrees, 0.7 from the spawn place. If one was born before,
        // these three bring 0.5, 0 and 0 of the reward.
        for (int i = 1; i <= 3; ++i) Spawn(WdVec(0.7f, 0).Rotate(float(i) * 120 * degrees));
    }
};

/// Lays what hatches a little later.
class WdEmAttack220 : public WdEmAttackWomb {
  public:
    using WdEmAttackWomb::WdEmAttackWomb;
    // Reports the shot only once the newcomer is there, and has it appear without its birth being
    // played.
    void OnFire() override {
        later(0.75f, [this] {
            Spawn({}, false);
            notifyFired();
        });
    }
};

class WdEmAttack315 : public WdEmAttackWomb {
  public:
    using WdEmAttackWomb::WdEmAttackWomb;
    // One on each side of the line to the hero. The line is taken when the delay is over, so it
    // follows where the hero stands then.
    void OnDead() override {
        later(0.1f, [this] {
            const WdVec side = WdUnitUtil::GetDirection(*enemy, hero()).Rotate(90 * degrees) * 0.5f;
            Spawn(side);
            Spawn(side * -1);
        });
    }
};

class WdEmAttack430 : public WdEmAttackWomb {
  public:
    using WdEmAttackWomb::WdEmAttackWomb;
    void OnDead() override {
        later(0.1f, [this] { SpawnRing(); });
    }
};

/// Two at a time.
class WdEmAttack740 : public WdEmAttack430 {
  public:
    using WdEmAttack430::WdEmAttack430;
    // The first pair uses up the rewards, 1 and 0.5, so later pairs and the inherited ring at
    // death bring none.
    void OnFire() override {
        Spawn({-0.375f, 0});
        Spawn({0.375f, 0});
        notifyFired();
    }
};

class WdEmAttack810 : public WdEmAttackWomb {
    AutoWired<SoundService> soundService;

  public:
    using WdEmAttackWomb::WdEmAttackWomb;
    // Runs after each birth, the one at death too, so the sound follows every newcomer by the same
    // delay.
    void OnSpawn() override {
        later(0.225f, [this] { soundService->PlayFx("pyo", true); });
    }
    void OnDead() override {
        later(0.4f, [this] { Spawn({}); });
    }
};

// --- Those that strike, and leave others behind

class WdEmSplitAttack : public WdEmMeleeAttack {
    Ref<WdEmAttackWombHelper> helper;

  public:
    explicit WdEmSplitAttack(WdEnemy& enemy)
        : WdEmMeleeAttack(enemy), helper(make<WdEmAttackWombHelper>(enemy.ws())) {}

  protected:
    // Unlike the Spawn of WdEmAttackWomb it counts nothing: each caller decides on the reward, and
    // over all its births together.
    void Spawn(int code, float rewardRate, WdVec place, bool foundHero = true) {
        helper->Spawn(code, enemy->level(), rewardRate, place, true, foundHero);
    }
    /// Across the line to the hero.
    WdVec aside() const { return WdUnitUtil::GetDirection(*enemy, hero()).Rotate(90 * degrees); }
};

class WdEmAttack105 : public WdEmSplitAttack {
  public:
    using WdEmSplitAttack::WdEmSplitAttack;
    void OnDead() override {
        // The side is worked out now, at death, and kept in the lambda, so the hero's steps during
        // the delay don't turn the line. The two halves bring 0.5 each, together one whole reward.
        later(0.1f, [this, side = aside()] {
            const int code = WdUtil::RoundToEven(enemy->rule->v1);
            Spawn(code, 0.5f, SpawnPlace(*enemy) + side, false);
            Spawn(code, 0.5f, SpawnPlace(*enemy) - side, false);
        });
    }
};

/// Another one gets up as soon as it has fallen.
class WdEmAttack600 : public WdEmSplitAttack {
  public:
    using WdEmSplitAttack::WdEmSplitAttack;
    void OnDead() override {
        enemy->actor->SetReturnEasingDuration(0);
        // Waits for the whole death clip, so that the next one appears where the body has come to
        // lie. Code 605 fights with the plain WdEmMeleeAttack.
        later(enemy->core()->GetAnimLen(WdUnitState::Death), [this] { Spawn(605, 1, enemy->pos()); });
    }
};

class WdEmAttack815 : public WdEmSplitAttack {
  public:
    using WdEmSplitAttack::WdEmSplitAttack;
    void OnDead() override {
        // Here the side is worked out after the delay. Both newcomers bring the full reward, and
        // their code 830 fights with WdEmPoisonAttack.
        later(0.5f, [this] {
            const WdVec side = aside() * 0.5f;
            Spawn(830, 1, enemy->pos() + side);
            Spawn(830, 1, enemy->pos() - side);
        });
    }
};
}  // namespace

// The base class serves as it is: one birth for each "fire", none at death.
EM_ATTACK(WdEmAttackWomb, 894);
EM_ATTACK(WdEmAttack220, 220, 405);
EM_ATTACK(WdEmAttack315, 315);
EM_ATTACK(WdEmAttack430, 430);
EM_ATTACK(WdEmAttack740, 740);
EM_ATTACK(WdEmAttack810, 810, 814);
EM_ATTACK(WdEmAttack105, 105, 109);
EM_ATTACK(WdEmAttack600, 600);
EM_ATTACK(WdEmAttack815, 815);
