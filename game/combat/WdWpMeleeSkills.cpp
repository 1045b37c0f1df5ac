// Weapons that strike with the hero's own hands.
#include "game/app/SoundService.hpp"
#include "game/combat/WdWpAttack.hpp"

namespace {
// Counts on from the first look, so the looks of one kind must stay next to each other and in this
// order in the enum.
WdEffectType effect(WdEffectType first, int index) { return WdEffectType(int(first) + index); }

class WdWpSkillCanine : public WdWpMeleeAttack {
  public:
    using WdWpMeleeAttack::WdWpMeleeAttack;
    Routine<> OnFire(Ref<WdEnemy> enemy) override {
        // Shown 0.1 seconds ahead of the blow. evolution() gives 1 or 2, hence the index 0 or 1.
        FireHitEffect(enemy, effect(WdEffectType::Bite1, evolution() - 1), true);
        co_await seconds(0.1);
        strike(*enemy, *MakeDefaultAttack());
        notifyFired();
    }
};
WP_SKILL(WdWpSkillCanine, Canine);

/// A series of punches in its own time. The last one is the hardest.
class WdWpSkillPunch : public WdWpMeleeAttack {
    AutoWired<SoundService> soundService;

  public:
    using WdWpMeleeAttack::WdWpMeleeAttack;
    // Run then calls Fire at once, without waiting for the clip's event; the pauses below set the
    // pace.
    bool waitsForClip() const override { return false; }

    Routine<> OnFire(Ref<WdEnemy> enemy) override {
        for (int i = 0; i < skill->count; ++i) {
            // The fists alternate between looks 0 and 1, at the skill's last level between 2 and
            // 3.
            const int look = 2 * (evolution() - 1) + i % 2;
            FireHitEffect(enemy, effect(WdEffectType::Fist1, look), true);
            co_await seconds(0.1);
            // A new attack for every punch, so the doubled power below stays with the last one. A
            // series that breaks off early never gets there.
            Ref<WdAttack> attack = MakeDefaultAttack();
            if (i + 1 == skill->count) attack->power *= 2;
            hero->actor->LookAt(enemy->pos());
            strike(*enemy, *attack);
            notifyFired();
            FireHitEffect(enemy, effect(WdEffectType::FistHit1, look), false);
            soundService->PlayFx("punch1", true);
            co_await seconds(0.15);
            // While the target lives, the series goes on. Otherwise the hero picks the next one,
            // and the remaining punches go to it if it is in range; if not, the series ends here.
            if (hero->target && !hero->target->IsDead()) continue;
            enemy = WdUnitUtil::ToEnemy(hero->FindNextTarget());
            if (!enemy || !hero->IsInAttackRange(*enemy)) co_return;
        }
    }
};
WP_SKILL(WdWpSkillPunch, Punch);

class WdWpSkillBeads : public WdWpMeleeAttack {
  public:
    using WdWpMeleeAttack::WdWpMeleeAttack;
    Routine<> OnFire(Ref<WdEnemy> enemy) override {
        Ref<RuleSkill> main = hero->mainSkill();
        // Compared by key. The blow is dropped, but the cool-down still restarts.
        if (!main || main->key() != skill->key()) {  // it changed meanwhile
            notifyFired();
            co_return;
        }
        // The counter lives in the hero, not in this weapon, so the two looks go on alternating
        // from one attack to the next. It is raised below, after its use here.
        FireHitEffect(enemy, effect(WdEffectType::FistCombo1, hero->attackCount % 2), true);
        co_await seconds(0.1);
        strike(*enemy, *MakeDefaultAttack());
        notifyFired();
        hero->AddAttackCount();
        FireHitEffect(enemy, WdEffectType::Hit1, false);
    }
};
WP_SKILL(WdWpSkillBeads, Beads);

/// The field around the hero does the rest.
class WdWpSkillCenterField : public WdWpMeleeAttack {
  public:
    using WdWpMeleeAttack::WdWpMeleeAttack;
    Routine<> OnFire(Ref<WdEnemy>) override {
        // The attack only keeps the cool-down going, and Fire gets here only with an enemy in
        // range.
        notifyFired();
        co_return;
    }
};
WP_SKILL(WdWpSkillCenterField, CenterField);
}  // namespace
