/*
 * Carries a breakable object from the rule found at Boot to what follows its breaking. Hit takes
 * damage off the stored entity, tells the event bus and the view, and then changes the state
 * through SetState. At 0 hp it also calls the core that Boot chose, so Boot has to come before
 * Hit.
 */
#include "game/units/WdResource.hpp"

#include "game/area/WdArea.hpp"
#include "game/areagen/WdAreaProfile.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdEmAttackHelpers.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdUtil.hpp"

namespace {
class WdResourceCoreCommon : public WdIResourceCore {
  public:
    void OnDead() override {}
};

/// An enemy jumps out of it.
class WdResourceCoreBomb : public WdIResourceCore {
  public:
    Ref<WdResource> resource;

    explicit WdResourceCoreBomb(WdResource& resource) : resource(&resource) {}
    void OnDead() override {
        // The callback holds its own copy of the reference and nothing of the core, so it does not
        // depend on the core outliving the delay.
        resource->ws().tickHelper->RunAfter(0.35f, [resource = resource] {
            if (!resource) return;
            WdISharedRes& ws = resource->ws();
            if (ws.area->key() != resource->entity->area) return;  // the hero has left it behind
            WdEmAttackWombHelper(ws).Spawn(resource->rule->v1, GetEnemyLevel(ws), 1, resource->pos(), true);
        });
    }

  private:
    // A missing profile or a profile level of 0 falls back to the key's level. Level 5 in act 102
    // gives 5 + 2 = 7 in Hard mode and 6 otherwise.
    static int GetEnemyLevel(WdISharedRes& ws) {
        WdAreaKey key = ws.area->key();
        int level = ws.area->profile ? ws.area->profile->enemyLevel : 0;
        return (level == 0 ? key.level : level) + key.act % 100 - (ws.mode() == WdGameMode::Hard ? 0 : 1);
    }
};
}  // namespace

WdResource::WdResource(Ref<WdResourceEntity> entity) : WdRecordUnit(entity) {}
WdResource::~WdResource() = default;

void WdResource::Boot(WdISharedRes& ws) {
    ws_ = &ws;
    rule = ruleService->resources.at(code());
    if (rule->v1) {
        resourceCore = make<WdResourceCoreBomb>(*this);
    } else {
        resourceCore = make<WdResourceCoreCommon>();
    }
    state_ = WdUnitState::Idle;
}

int WdResource::totalLife() const { return rule->life; }
std::string WdResource::GetName() const { return sb->Get(str("resource.", code(), ".name")); }

void WdResource::SetState(WdUnitState state) {
    bool same = state == state_ && state != WdUnitState::Hurt;  // every hit shows again
    // Hit lowers hp before it asks for Death, so the object already counts as dead here and Death
    // has to be let through.
    if (same || (IsDead() && state != WdUnitState::Death)) return;
    WdUnitState from = std::exchange(state_, state);
    if (actor) actor->OnChangeState(from, state);
}

void WdResource::OnTarget(WdHero& hero) { hero.StartMining(); }

// Damages are rounded up one by one: from 5 hp, 2.2 and 4 leave 2 and then 0, and the result is
// -5, the change in hp.
float WdResource::Hit(WdDamageSet& damages) {
    int before = entity->hp;
    for (const WdDamage& damage : damages.damages)
        entity->hp = std::max(0, entity->hp - WdUtil::Ceil(damage.amount));
    ws_->eventBus->onAttack.Fire(&damages);
    if (actor) actor->OnHit(damages);
    if (IsDead()) {
        SetState(WdUnitState::Death);
        resourceCore->OnDead();
        if (actor) actor->OnDead();
    } else {
        SetState(WdUnitState::Hurt);
    }
    return float(entity->hp - before);
}
