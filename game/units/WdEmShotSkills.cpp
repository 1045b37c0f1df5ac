// Skills that shoot.
#include "game/area/WdArea.hpp"
#include "game/base/Ease.hpp"
#include "game/units/WdEmAttack.hpp"
#include "game/units/WdEmProjectileAttack.hpp"
#include "game/world/RuleService.hpp"

namespace {
/// Takes its time, and shoots as hard as its row says.
class WdEmSkill31 : public WdEmProjectileAttack {
  public:
    using WdEmProjectileAttack::WdEmProjectileAttack;
    // Run waits for this before it turns to the hero, so the enemy first stands idle for half a
    // second.
    Routine<> OnBeforeRun() override {
        enemy->core()->SetAnimation(WdUnitState::Idle, 0);
        co_await seconds(0.5);
    }
    // OnFire asks for this at each shot; without an action it stays at the base's 1.
    float FireRate() override { return action ? enemy->skills.at(action->type)->minV : 1; }
};

// Base of skills that fire through a helper of their own; subclasses decide in OnAnimEvent when to
// shoot.
class WdEmShotSkill : public WdEmAttack {
  protected:
    Ref<WdIEmProjectileHelper> helper;

    void fireAtHero(int anchor) {
        if (!action || !heroLives()) return;
        // Has to be set before Fire, as the shot leaves from the anchor chosen here.
        helper->prjIndex = anchor;
        helper->Fire(action->type, 1, hero().pos());
    }

  public:
    explicit WdEmShotSkill(WdEnemy& enemy) : WdEmAttack(enemy), helper(WdIEmProjectileHelper::make(enemy)) {}
};

/// One shot of each element.
class WdEmSkill37 : public WdEmShotSkill {
  public:
    using WdEmShotSkill::WdEmShotSkill;
    // The shots fall while the clip plays, through OnAnimEvent, and are reported once, together,
    // after it has ended. An enemy that died by then reports nothing.
    Routine<> Run(Ref<WdUnitAction> action) override {
        this->action = action;
        enemy->actor->AttackTo(hero(), attackState());
        co_await playClip(attackState());
        co_await nextFrame();
        if (enemy->IsDead()) co_return;
        idle();
        notifyFired();
    }
    void OnAnimEvent(const std::string& key) override {
        for (int shot = 1; shot <= 4; ++shot)
            if (key == str("fire", shot)) fire(shot);
    }

  private:
    // The number picks both element and projectile: "fire3" gives the lightning line and
    // projectile 100373, "fire1" no extra line and 100371.
    void fire(int shot) {
        if (action && heroLives())
            helper->Fire(action->type, 1, hero().pos(), 2, WdEmElementLine(shot), 100370 + shot);
    }
};

/// Gets ready, attacks and recovers, each with its own clip.
class WdEmThreeStageSkill : public WdEmShotSkill {
    WdUnitState closing;

  public:
    WdEmThreeStageSkill(WdEnemy& enemy, WdUnitState closing) : WdEmShotSkill(enemy), closing(closing) {}
    // Death is checked after each of the first two clips, so a dead enemy doesn't begin the next
    // one. The report follows the attack clip, before the recovery, even if the enemy died during
    // that clip.
    Routine<> Run(Ref<WdUnitAction> action) override {
        this->action = action;
        co_await playClip(WdUnitState::Sp1);
        if (enemy->IsDead()) co_return;
        enemy->actor->AttackTo(hero(), attackState());
        OnAttack();
        co_await waitForClip(attackState());
        notifyFired();
        if (enemy->IsDead()) co_return;
        co_await playClip(closing);
        idle();
    }
    // Called right after the attack clip has begun and not awaited; longer work has to start a
    // routine of its own.
    virtual void OnAttack() {}
};

class WdEmSkill41 : public WdEmThreeStageSkill {
  public:
    explicit WdEmSkill41(WdEnemy& enemy) : WdEmThreeStageSkill(enemy, WdUnitState::Sp3) {}
    void OnAnimEvent(const std::string& key) override {
        if (key == "fire") fireAtHero(0);
    }
};

class WdEmSkill43 : public WdEmThreeStageSkill {
  public:
    explicit WdEmSkill43(WdEnemy& enemy) : WdEmThreeStageSkill(enemy, WdUnitState::Sp2) {}
    void OnAnimEvent(const std::string& key) override {
        if (key == "fire") fireAtHero(5);
    }
};

/// Slides to the middle of the room and shoots straight down from both sides.
class WdEmSkill42 : public WdEmThreeStageSkill {
    // Kept so that OnDead can stop a slide that is still going.
    Handle<> moveRoutine;

  public:
    explicit WdEmSkill42(WdEnemy& enemy) : WdEmThreeStageSkill(enemy, WdUnitState::Sp2) {}
    void OnAttack() override { moveRoutine = enemy->core()->Run(Slide()); }
    void OnAnimEvent(const std::string& key) override {
        if (key == "fire" && action && heroLives()) enemy->core()->Run(Volleys());
    }
    void OnDead() override { moveRoutine.stop(); }

  private:
    // Finds the room by the number of the enemy's cell, 0 when it is off the map. Without a match
    // the first room counts, without rooms the enemy's own x.
    float roomCenter() const {
        const WdBluePrint& bp = enemy->ws().area->bp();
        WdVecInt cell = enemy->pos().Round();
        int no = bp.map->Contains(cell) ? bp.map->At(cell).no : 0;
        for (const Ref<BpRoom>& room : bp.rooms)
            if (room->no == no) return room->rect.cx();
        return bp.rooms.empty() ? enemy->pos().x : bp.rooms[0]->rect.cx();
    }
    Routine<> Slide() {
        co_await seconds(1.05);
        // The room's middle only picks the side, left if its x is smaller, else right. How far the
        // slide goes follows from speed, easing and time.
        float speed = roomCenter() < enemy->pos().x ? -6.f : 6.f;
        EaseRunner ease(EaseType::easeInOutQuad, 0.65f);
        while (ease.process < 1) {
            float step = ease.Run(true) * speed * Time::dt;
            enemy->actor->OnSetPosition(enemy->actor->GetPosition() + WdVec(step, 0));
            co_await nextFrame();
        }
    }
    Routine<> Volleys() {
        // Four volleys from two anchors make eight shots, the last pair about 0.45 seconds after
        // the first.
        for (int volley = 0; volley < 4; ++volley) {
            if (volley > 0) co_await seconds(0.15);
            for (int anchor : {3, 4}) {
                helper->prjIndex = anchor;
                // The target lies just below the anchor itself, so the hero's place doesn't
                // matter.
                helper->Fire(action->type, 1, WdVec(enemy->core()->projAnchor(anchor)) + WdVec::down);
            }
        }
    }
};
}  // namespace

EM_SKILL(WdEmProjectileAttack, 11, 13, 16, 17, 21, 27, 32, 211, 213);
EM_SKILL(WdEmSkill31, 31);
EM_SKILL(WdEmSkill37, 37);
EM_SKILL(WdEmSkill41, 41);
EM_SKILL(WdEmSkill42, 42);
EM_SKILL(WdEmSkill43, 43);
