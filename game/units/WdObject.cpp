/*
 * Runs the things of an area, traps among them. Boot reads the rules and gives a thing with an
 * attack pattern its attackCore; SetActor must follow it, as it reads the attack rule to decide on
 * an AI. The interval AI asks for an attack again and again through FireAttack, and the core
 * grants it only when the thing is idle and its cooldown is over.
 */
#include "game/units/WdObject.hpp"

#include "game/base/StringBundleService.hpp"
#include "game/units/WdAttackRhythm.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdUtil.hpp"

// --- Attacks of traps

float WdObjectAttackCore::cool() const { return me.ruleAttack->cool; }

bool WdObjectAttackCore::IsReadyToAttack(const WdTime& time) const {
    // A cooldown of 0 means it never attacks. With a cooldown of 2 and the last attack at 10 it is
    // ready from 12 on, where epsilon forgives rounding.
    return me.state() == WdUnitState::Idle && cool() > WdUtil::epsilon &&
           time.timestamp - lastAttack >= cool() - WdUtil::epsilon;
}

bool WdObjectAttackCore::FireAttack() {
    const WdTime& time = me.ws().time;
    if (me.IsDead() || !IsReadyToAttack(time)) return false;
    me.PlayAction(make<WdUnitAction>(WdUnitActionType::Attack1));
    lastAttack = NextAttackTime(lastAttack, cool(), time);
    return true;
}

namespace {
class WdObjectAIInterval : public WdIObjectAI {
  public:
    Ref<BehaviorTree> tree;
    Ref<WdObject> obj;

    void Boot(WdObject& obj) override {
        this->obj = &obj;
        tree = BehaviorTreeBuilder()
                   .selector()
                   .pause(0.1f)
                   .action("Attack", [this] { return Attack(); })
                   .end()
                   .build(obj.actor->body());
        obj.actor->AssignDebugBT(tree);
    }
    void OnTick(const WdTime&) override { tree->Tick(); }

  private:
    BTStatus Attack() {
        // An attack still running keeps this action going; a refused one counts as a failure, and
        // a later tick asks again.
        if (obj->state() == WdUnitState::Attack1) return BTStatus::Continue;
        return obj->FireAttack(WdUnitActionType::Attack1) ? BTStatus::Success : BTStatus::Failure;
    }
};
}  // namespace

// --- The object

WdObject::WdObject(Ref<WdObjectEntity> entity) : WdActingUnit(entity) {}
WdObject::~WdObject() = default;

void WdObject::Boot(WdISharedRes& ws) {
    ws_ = &ws;
    state_ = WdUnitState::Idle;
    rule = ruleService->objets.at(code());
    ruleAttack = ruleService->objetAttacks.find(code());
    // The core keeps a reference to this object and reads ruleAttack for its cooldown, so the rule
    // is set first.
    if (ruleAttack && ruleAttack->ai != WdObjectAIPattern::None) attackCore.emplace(*this);
}

void WdObject::SetActor(Ref<WdIObjectActor> actor) {
    this->actor = actor;
    // Drops the AI of an earlier actor, also when this thing gets no new one.
    ai = nullptr;
    if (!ruleAttack || ruleAttack->ai != WdObjectAIPattern::Interval) return;
    ai = make<WdObjectAIInterval>();
    ai->Boot(*this);
}

void WdObject::RemoveActor() {
    actor = nullptr;
    ai = nullptr;
}

// Takes the view's anchor without its z; with no view or no anchor the thing's own place serves.
WdVec WdObject::gatePos() const {
    Ref<WdIUnitActorCore> view = core();
    std::optional<Vec3> gate = view ? view->gateAnchor() : std::nullopt;
    return gate ? WdVec(gate->x, gate->y) : pos();
}

std::string WdObject::GetName() const { return sb->Get(str("object.", code(), ".name")); }

// The requested type is ignored, as the core plays Attack1; without a core the answer is false.
bool WdObject::FireAttack(WdUnitActionType) { return attackCore && attackCore->FireAttack(); }
void WdObject::Attack(WdHero& hero, WdDamageSet& damages) { hero.Hit(damages); }
void WdObject::Attack(WdEnemy& enemy, WdDamageSet& damages) { enemy.Hit(damages); }

void WdObject::OnTick(const WdTime& time) {
    if (!IsDead() && ai) ai->OnTick(time);
}
void WdObject::OnTarget(WdHero& hero) {
    if (actor) actor->OnTouch(hero);
}

void WdObject::Kill() {
    // IsDead reads hp, so it already holds when the state changes and the actor is told.
    entity->hp = 0;
    SetState(WdUnitState::Death);
    if (actor) actor->OnDead();
}
