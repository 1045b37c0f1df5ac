// Orders that move the hero or show it in one way for a while.
#include "engine/motion/Agent.hpp"
#include "engine/motion/NavGrid.hpp"
#include "game/area/WdArea.hpp"
#include "game/presentation/WdHeroActor.hpp"
#include "game/presentation/WdHeroAttachments.hpp"

namespace {
/// Goes to a point, or to a unit's gate wherever that goes.
class WdHaWalkHandler : public WdIHaHandler {
    Ref<WdHeroActor> actor;
    Ref<WdUnitAction> action;

  public:
    Routine<> Run(Ref<WdHeroActor> actor, Ref<WdUnitAction> action) override {
        this->actor = actor;
        this->action = action;
        const float range = std::max(action->range, 0.1f);
        const bool isThere = IsArrived(GetTargetPos(), range);
        double latest = Time::now + patience;
        for (bool round = false; !IsArrived(GetTargetPos(), range);) {
            const Vec2 to(GetTargetPos());
            actor->WalkTo(round ? NavGrid::nearestFree(to, actor->nav->walker(), Agent::wallDistance) : to);
            co_await seconds(0.03);
            const bool walks = actor->nav->walking() || !actor->nav->enabled();
            if (walks) latest = Time::now + patience;
            if (!walks) round = true;  // something stands between them: there may be a way from another side
            // No way leads there. Who goes on trying wouldn't even defend himself; what was to follow
            // doesn't.
            if (Time::now > latest) co_return actor->StopAction();
        }
        if (!isThere && action->range == 0) actor->Slip(GetTargetPos());
        actor->hero->SetState(WdUnitState::Idle);
    }

  private:
    static constexpr double patience = 1;

    static bool isFree(WdVec pos) { return !NavGrid::exists() || NavGrid::canStand(Cell::at(pos), {}); }

    WdVec GetTargetPos() const {
        const WdHero& hero = *actor->hero;
        if (action->target.IsEmpty() || !hero.ws().area) return action->to;
        Ref<WdUnit> unit = hero.ws().area->GetUnit(action->target);
        if (!unit) return action->to;
        const WdVec gate = unit->gatePos(), near = gate + WdUnitUtil::GetDirection(gate, hero.pos()) * 0.5f;
        // Who comes from behind walks round to the door; a rock has none.
        return isFree(near) || !isFree(gate) ? near : gate + WdVec::down * 0.5f;
    }
    /// Where a wall stands between him and an enemy, the hero goes on.
    bool IsArrived(WdVec to, float range) const {
        if ((actor->hero->pos() - to).Len2() >= range * range) return false;
        const Ref<WdIUnitRadar> eyes = actor->radar();
        return action->target.type != WdUnitType::Enemy || !eyes || eyes->Sees(to);
    }
};
HERO_ACTION(WdHaWalkHandler, Walk);

class WdHaStopHandler : public WdIHaHandler {
  public:
    Routine<> Run(Ref<WdHeroActor> actor, Ref<WdUnitAction>) override {
        actor->hero->SetState(WdUnitState::Idle);
        co_return;
    }
};
HERO_ACTION(WdHaStopHandler, Stop);

class WdHaWaitHandler : public WdIHaHandler {
  public:
    Routine<> Run(Ref<WdHeroActor>, Ref<WdUnitAction> action) override {
        co_await seconds(action->param1 / 1000.0);
    }
};
HERO_ACTION(WdHaWaitHandler, Wait);

/// One clip, or the greater part of it.
template <WdUnitState State>
class WdHaClipHandler : public WdIHaHandler {
  public:
    Routine<> Run(Ref<WdHeroActor> actor, Ref<WdUnitAction>) override {
        constexpr double part = State == WdUnitState::Hurt ? 0.8 : 1;
        actor->hero->SetState(State);
        co_await seconds(part * actor->unitCore->GetAnimLen(State));
        actor->hero->SetState(WdUnitState::Idle);
    }
};
using WdHaJumpHandler = WdHaClipHandler<WdUnitState::Jump>;
using WdHaDoingHandler = WdHaClipHandler<WdUnitState::Doing>;
using WdHaHurtHandler = WdHaClipHandler<WdUnitState::Hurt>;
HERO_ACTION(WdHaJumpHandler, Jump);
HERO_ACTION(WdHaDoingHandler, Doing);
HERO_ACTION(WdHaHurtHandler, Hurt);

/// Holds up a material.
class WdHaCarryIdleHandler : public WdIHaHandler {
  public:
    Routine<> Run(Ref<WdHeroActor> actor, Ref<WdUnitAction> action) override {
        actor->hero->SetState(WdUnitState::CarryIdle);
        actor->carryIcon->Show(action->param1);
        // Also when something else is ordered meanwhile
        actor->runAfter(1, [actor] {
            actor->carryIcon->Hide();
            if (actor->hero) actor->hero->SetState(WdUnitState::Idle);
        });
        co_await seconds(1);
    }
};
HERO_ACTION(WdHaCarryIdleHandler, CarryIdle);
}  // namespace
