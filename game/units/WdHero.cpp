#include "game/units/WdHero.hpp"

#include "game/area/WdArea.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHelperDefaultAI.hpp"
#include "game/units/WdHeroChoice.hpp"
#include "game/units/WdHeroPickaxeCore.hpp"
#include "game/units/WdHeroSkillHandlers.hpp"
#include "game/units/WdResource.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdUtil.hpp"

// What happens to the hero's life is in WdHeroLife.cpp.

WdHero::WdHero(Ref<WdHeroEntity> entity) : WdFightingUnit(entity), rule(ruleService->hero.at(entity->code)) {
    pickaxeCore = make<WdHeroPickaxeCore>(this);
}
WdHero::~WdHero() { clearHandlers(); }  // they listen to the view

void WdHero::Boot(WdISharedRes& ws) {
    modeRule = ruleService->heroModeStats.at(ws.mode());
    ws_ = &ws;
    state_ = IsDead() ? WdUnitState::Death : WdUnitState::Idle;
    attached.clear();
    main = ws.hero == this;
    ws.eventBus->onAreaStart.Add(this, &WdHero::OnAreaStart);
    ws.eventBus->onSkillUpdated.Add(this, &WdHero::OnSkillUpdated);
    RefreshSkills();
}

void WdHero::OnRemoved() {
    ws_->eventBus->onAreaStart.Remove(this, &WdHero::OnAreaStart);
    ws_->eventBus->onSkillUpdated.Remove(this, &WdHero::OnSkillUpdated);
}

void WdHero::SetActor(Ref<WdIHeroActor> actor) {
    this->actor = actor;
    eachHandler([](WdIHsHandler& handler) { handler.OnReadyActor(); });
    if (ws_->hero != this) TurnOnAI();
}

void WdHero::TurnOnAI() {
    if (rule->ai == WdHeroAI::Default) ai = make<WdHelperDefaultAI>();
    if (ai) ai->Boot(*this);
}

void WdHero::RemoveActor() {
    eachHandler([](WdIHsHandler& handler) { handler.OnRemoveActor(); });
    actor = nullptr;
    ai = nullptr;
}

Vec3 WdHero::camFocusPos() const {
    return {pos().x + camFocusOffset.x, pos().y + camFocusOffset.y, camFocusOffset.z};
}
std::string WdHero::GetName() const { return sbService->Get("hero.name"); }

// --- Orders

void WdHero::WalkTo(WdVec to) {
    auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->to = to;
    PlayAction(walk);
    WdVec way = to - pos();
    direction_ = WdUtil::Approximately(way.Len2(), 0) ? WdVec::zero : way.Normalize();
    pickaxeCore->ClearAttackTarget();
    chosen = nullptr;
}

void WdHero::Steer(WdVec to) {
    WalkTo(to);
    steered = hasSetOut = true;
}

// --- Skills

void WdHero::clearHandlers() {
    eachHandler([](WdIHsHandler& handler) { handler.OnRemoveActor(); });
    skillHandlers.clear();
}

void WdHero::RefreshSkills() {
    clearHandlers();
    for (WdSkillKey key : std::vector(entity->skills)) EquipSkill(key);
}

void WdHero::EquipSkill(WdSkillKey key) {
    Ref<RuleSkill> skill = ruleService->GetSkill(key);
    if (!skill) return;
    // In a party everybody has one weapon.
    if (ws_->type() == WorldType::Party && skill->category == WdSkillCategory::Hero && skill->code != code())
        return;
    Ref<WdIHsHandler> handler = WdHeroSkillFactory::NewSkill(*this, *skill);
    if (!handler) return;
    if (const auto& old = skillHandlers.find(skill->code)) old->OnRemoveActor();
    skillHandlers.set(skill->code, handler);
    handler->OnBoot(*this);
}

void WdHero::OnSkillUpdated(WdSkillKey key) {
    EquipSkill(key);
    if (actor) actor->OnSkillUpdated(key);
}

Ref<RuleSkill> WdHero::GetMainAttackSkill() const {
    return entity->skills.empty() ? nullptr : ruleService->GetSkill(entity->skills.front());
}

Ref<WdIHsHandler> WdHero::GetMainSkillHandler() const {
    return entity->skills.empty() ? nullptr : skillHandlers.find(entity->skills.front().code);
}

// --- Targets

void WdHero::SetTarget(Ref<WdUnit> unit) {
    if (unit == target) return;
    Ref<WdUnit> before = std::exchange(target, unit);
    if (actor) actor->OnSetTarget(unit);
    if (main) ws_->eventBus->onHeroTarget.Fire(before, unit);
}

void WdHero::ClearTarget() {
    goneAt = ws_->time.timestamp;
    chosen = nullptr;
    eachHandler([](WdIHsHandler& handler) { handler.ClearTarget(); });
    pickaxeCore->ClearTarget();
    SetTarget(nullptr);
}

Ref<WdUnit> WdHero::FindNextTarget() {
    Ref<WdIHsHandler> handler = GetMainSkillHandler();
    SetTarget(handler ? Ref<WdUnit>(handler->UpdateTarget()) : nullptr);
    return target;
}

void WdHero::StartMining() {
    if (const Ref<WdResource> rock = WdUnitUtil::ToResource(target)) pickaxeCore->SetAttackTarget(rock);
}
Ref<WdResource> WdHero::GetMineTarget() const { return pickaxeCore->target(); }

bool WdHero::FireMainAttack() {
    Ref<WdIHsHandler> handler = GetMainSkillHandler();
    return handler && handler->Fire(ws_->time);
}

bool WdHero::IsInAttackRange(const WdUnit& unit) const {
    return WdUnitUtil::GetDistance(*this, unit) < rule->attackRange;
}

bool WdHero::CanHit(const WdUnit& unit) const {
    const Ref<WdIUnitRadar> eyes = actor ? actor->radar() : nullptr;
    return IsInAttackRange(unit) && (!eyes || eyes->Sees(unit.pos()));
}

bool WdHero::IsBossAbout() const {
    return std::ranges::any_of(ws_->area->enemies, [](const auto& e) { return e.second->entity->boss; });
}

/// A cup, a chest, an enemy.
static bool isGone(const WdUnit& marked) { return marked.IsDead() || !marked.IsUseful(); }

void WdHero::AttackCoreTick(const WdTime& time) {
    if (!ws_->area) return;
    if (ws_->area->key().IsDungeon()) eachHandler([&](WdIHsHandler& handler) { handler.OnTick(time); });
    // What the player chose stays marked until the hero is there, a rock until it breaks.
    const bool onTheWay = chosen && IsWalking();
    if (chosen && (chosen->IsDead() || !(onTheWay || pickaxeCore->lastTarget == chosen))) chosen = nullptr;

    constexpr int types = int(WdUnitType::Npc) | int(WdUnitType::Object) | int(WdUnitType::Resource) |
                          int(WdUnitType::Building);
    const bool boss = IsBossAbout();  // nobody chats then
    if (target && isGone(*target)) goneAt = time.timestamp;
    const Ref<WdUnit> thing =
        chosen ? chosen : WdHeroChoice::ToUse(*this, boss ? int(WdUnitType::Resource) : types);
    const bool atHand = chosen || (thing && thing->use() != WdUnitUse::Closed &&
                                   (thing->gatePos() - pos()).Len2() < 1.5f * 1.5f);
    Ref<WdIHsHandler> handler = GetMainSkillHandler();
    // Who is out of reach or behind a wall keeps nobody from what lies before him.
    if (Ref<WdEnemy> enemy = handler ? handler->target() : nullptr;
        enemy && !onTheWay && (!atHand || CanHit(*enemy)))
        return SetTarget(enemy);
    pickaxeCore->FindNearestTarget(time);
    pickaxeCore->MakeAttack(time);
    if (thing || !boss) SetTarget(thing);
}

void WdHero::OnPress() { pressedAt = ws_->time.timestamp; }

/// The next press may still be meant for what has just gone, and so may those that follow it: they lead
/// nobody away. But who presses on for two pauses means the way at last, and who steers soon sees it.
bool WdHero::MayMark(WdUnitUse use) const {
    if (use == WdUnitUse::Leave) return steered;
    if (use != WdUnitUse::Way) return use != WdUnitUse::None;
    if (!hasSetOut) return false;
    constexpr double pause = 2;
    const double now = ws_->time.timestamp, gone = now - goneAt;
    if (steered) return gone >= pause / 3;
    return gone >= pause && (now - pressedAt >= pause || gone >= 2 * pause);
}

bool WdHero::IsWalking() const { return actor && actor->HasAction(WdUnitActionType::Walk); }

bool WdHero::IsBoundFor(const WdUnit& unit) const {
    if (!IsWalking()) return false;
    if (chosen) return chosen.get() == &unit;
    constexpr float aside = 0.7f;  // who walks along before it passes by, too
    const WdVec way = unit.gatePos() - pos();
    const float ahead = WdVec::Dot(way, direction_);
    return steered && ahead > 0 && (way - direction_ * ahead).Len() < aside;
}

void WdHero::Choose(Ref<WdUnit> unit) {
    chosen = unit;
    steered = false;
    hasSetOut = true;
    SetTarget(unit);
    unit->OnTarget(*this);
}

// --- What the view and attacks report

void WdHero::NotifyAttackFired(WdUnitAction& action, float duration) {
    if (action.type != WdUnitActionType::Attack1) return;
    eachHandler([&](WdIHsHandler& handler) { handler.OnAttackFired(action, duration); });
}
void WdHero::OnActionStart(WdUnitAction& action) {
    eachHandler([&](WdIHsHandler& handler) { handler.OnActionStart(action); });
    pickaxeCore->OnActionStart(action);
}
void WdHero::OnActionDone(WdUnitAction& action) {
    eachHandler([&](WdIHsHandler& handler) { handler.OnActionDone(action); });
}

// --- Life

void WdHero::OnTick(const WdTime& time) {
    if (ws_->isScriptPlaying) steered = false;  // wherever the story leaves him
    if (IsDead() || ws_->isScriptPlaying || (!main && ws_->hero && ws_->hero->IsDead())) return;
    if (actor) AttackCoreTick(time);
    if (actor && ai) ai->OnTick(time);
    entity->stats.OnTick(time);
    ShowCcs();
    if (!entity->stats.dotDamages.empty()) CcHit(entity->stats.dotDamages);
    hitOnThisFrame.clear();
}
