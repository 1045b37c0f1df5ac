// Special skills that need more than a projectile.
#include "game/app/SoundService.hpp"
#include "game/base/Ease.hpp"
#include "game/units/WdEmAttack.hpp"
#include "game/units/WdEmAttackHelpers.hpp"
#include "game/views/WdProjectile.hpp"
#include "game/views/WdUnitActorCore.hpp"
#include "game/world/RuleUnitRows.hpp"

namespace {
/// Leaps at the hero and slams the ground.
class WdEmSkill12 : public WdEmAttack {
    AutoWired<SoundService> soundService;
    Ref<WdIEmProjectileHelper> helper;

  public:
    explicit WdEmSkill12(WdEnemy& enemy) : WdEmAttack(enemy), helper(WdIEmProjectileHelper::make(enemy)) {}

    // Stands for a quarter of a second, attacks, and stands for another half. The leap and the
    // slam are not started here but by the events "jump" and "down" in OnAnimEvent.
    Routine<> Run(Ref<WdUnitAction> action) override {
        this->action = action;
        enemy->core()->SetAnimation(WdUnitState::Idle, 0);
        co_await seconds(0.25);
        co_await attackHero();
        // Leaves before the next SetAnimation, which would put a dead enemy back into its idle
        // pose.
        if (enemy->IsDead()) co_return;
        enemy->core()->SetAnimation(WdUnitState::Idle, 0);
        co_await seconds(0.5);
        idle();
    }

    void OnAnimEvent(const std::string& key) override {
        if (key == "jump") {
            // The target is the hero's place at take-off, so he can get away during the leap.
            run(&WdShotScene::container(), Jump(hero().pos(), 3, 0.7f));
            soundService->PlayFx("jump1", true);
        } else if (key == "down" && action) {
            // Down reads the skill's row through the action, hence the test for it.
            Down();
        }
    }

    // Death in the air may keep "down" from coming, and Jump has turned the collider off.
    void OnDead() override { enemy->actor->TurnCollider(true); }

  private:
    /// Runs on beside the skill, at most until the view belongs to somebody else.
    Routine<> Jump(WdVec to, float height, float duration) {
        const WdVec from = enemy->pos();
        // However the leap ends, also in the air with the area: the core serves others after him.
        struct Body {
            Ref<SceneNode> node;
            ~Body() {
                if (node) node->setLocalPosition({});
            }
        } const body{cast<WdUnitActorCore>(enemy->core())->mainBody};
        const float half = duration / 2;
        enemy->actor->TurnCollider(false);
        for (float elapsed = 0; elapsed < duration && enemy->actor;) {
            // Rises in the first half and falls in the second, each with its own run from 0 to 1.
            // With height 3 and duration 0.7 the body is 2.25 high both at 0.175 and at 0.525
            // seconds.
            const float lift = elapsed < half
                                   ? Ease::Run(EaseType::easeOutQuad, 0, height, elapsed / half)
                                   : Ease::Run(EaseType::easeInQuad, height, 0, elapsed / half - 1);
            // The enemy itself moves evenly along the ground; only the body's node is lifted, so
            // the height never enters its position.
            enemy->actor->OnSetPosition(WdVec::Lerp(from, to, elapsed / duration));
            body.node->setLocalPosition({0, lift, 0});
            // Faster attacks shorten the leap: a boost of 1.4 brings 0.7 seconds down to 0.5. The
            // loop goes on after death, at plain speed, so that the body still comes down.
            elapsed += Time::dt * (enemy->IsDead() ? 1 : enemy->stats()->atkSpdBoost);
            co_await nextFrame();
        }
    }

    void Down() {
        // The skill's own damage and effect are added to the enemy's attack lines. The shot is
        // aimed at the enemy's own place, so it goes off where he lands.
        const RuleEnemySkill& skill = *enemy->skills.at(action->type);
        helper->Fire(action->type, 1, enemy->pos(), 5,
                     {WdStat(skill.attackType, skill.minV, skill.maxV, {}, skill.cc)});
        notifyFired();
        enemy->actor->TurnCollider(true);
    }
};

/// Protects itself for a while and heals.
class WdEmSkill214 : public WdEmAttack {
    AutoWired<SoundService> soundService;

    // Needs the action, so it may be called only after Run has stored it.
    const RuleEnemySkill& skill() const { return *enemy->skills.at(action->type); }

  public:
    using WdEmAttack::WdEmAttack;
    Routine<> Run(Ref<WdUnitAction> action) override {
        this->action = action;
        // The effect begins before the clip, while the healing waits for the clip's "fire". A new
        // WdCc is filled each time, which leaves the shared row untouched.
        if (Ref<RuleCc> rule = skill().cc) {
            auto cc = make<WdCc>();
            cc->type = rule->type;
            cc->effect = rule->effect;
            cc->remain = rule->duration;
            enemy->AddCc(cc);
        }
        co_await playClip(attackState());
        // Goes back to the animation of the present state, unless that would cover the death.
        if (!enemy->IsDead()) enemy->core()->SetAnimation(enemy->state(), 0);
    }
    void OnAnimEvent(const std::string& key) override {
        if (key != "fire" || !action) return;
        soundService->PlayFx("enter", true);
        // v1 is a percentage of the full life, not of what is left: 15 with a total of 2000 heals
        // 300.
        enemy->Heal(enemy->stats()->totalLife * skill().v1 / 100);
        notifyFired();
    }
};
}  // namespace

EM_SKILL(WdEmSkill12, 12, 212);
EM_SKILL(WdEmSkill214, 214);
