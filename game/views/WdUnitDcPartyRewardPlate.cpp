#include "game/views/WdUnitDcPartyRewardPlate.hpp"

#include "engine/animation/Animator.hpp"
#include "engine/draw/SpriteRenderer.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/area/WdArea.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/views/WdPxEffect.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/views/WdUnitActorCore.hpp"
#include "game/views/WdUnitDcPartyGate.hpp"
#include "game/views/WdUnitRadar.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdUnitDcPartyRewardPlate);
REGISTER(WdUnitDcPartyRewardPlateItem);

// --- What floats over the plate

void WdUnitDcPartyRewardPlateItem::fields(rec::Fields& v) {
    v("rd", rd)("whiteOutline", whiteOutline)("yellowOutline", yellowOutline)("anchor", anchor)("fireExp",
                                                                                                fireExp);
}

void WdUnitDcPartyRewardPlateItem::Display(const WdReward& reward) {
    this->reward = reward;
    rd->sprite = spritePooler->GetReward(reward);
    const bool last =
        reward.type == WdRewardType::Skill && WdUnitDcPartyGateRewardItemSkill::IsEvolution(reward.code);
    rd->material.outlineColor = last ? yellowOutline : whiteOutline;
    bounceRoutine.stop();
    bounceRoutine = run(Bounce());
}

Routine<> WdUnitDcPartyRewardPlateItem::Bounce() {
    while (true) {
        co_await TweenExtensions::MoveTo(anchor, EaseType::easeOutSine, 0.25f, {0, 0.25f});
        co_await TweenExtensions::MoveTo(anchor, EaseType::easeInSine, 0.25f, {0, 0});
    }
}

void WdUnitDcPartyRewardPlateItem::Absorb(Ref<WdHero> hero, std::function<void(WdReward)> onDone) {
    if (absorbRoutine.done()) absorbRoutine = run(AbsorbRoutine(hero, std::move(onDone)));
}

Routine<> WdUnitDcPartyRewardPlateItem::AbsorbRoutine(Ref<WdHero> hero,
                                                      std::function<void(WdReward)> onDone) {
    constexpr float speed = 5;
    const Vec2 from = node().position();
    const float duration = (from - Vec2(hero->pos())).length() / speed;
    co_await TweenExtensions::RunEase(EaseType::easeInQuad, duration, [this, hero, from](float v) {
        node().setPosition(lerp(from, Vec2(hero->pos()), std::clamp(v, 0.f, 1.f)));
    });
    const Ref<WdPxEffect> flash = goPooler->Get(fireExp, node().parent());
    if (const auto core = cast<WdUnitActorCore>(hero->core()))
        flash->node().setPosition(core->bodyAnchor->position());
    flash->Play();
    soundService->PlayFx("water");
    onDone(reward);
    goPooler->Return(this);
}

// --- The plate

void WdUnitDcPartyRewardPlate::fields(rec::Fields& v) {
    v("mold", mold)("heroRadar", heroRadar)("animator", animator);
}

void WdUnitDcPartyRewardPlate::onCreate() {
    WdUnitDcThing::onCreate();
    mold->node().setActive(false);
}

void WdUnitDcPartyRewardPlate::OnBoot() {
    rewardItem = nullptr;
    listen(this, unit->ws().eventBus->onEnemyDead, &WdUnitDcPartyRewardPlate::OnEnemyDead);
    listen(this, unit->ws().eventBus->onPartySurvivalDone, &WdUnitDcPartyRewardPlate::OnPartySurvivalDone);
    RefreshState(true);
}

void WdUnitDcPartyRewardPlate::OnReturn() {
    WdUnitDcThing::OnReturn();
    goPooler->Return(Ref<GoItem>(rewardItem.Get()));
    rewardItem = nullptr;
}

void WdUnitDcPartyRewardPlate::RefreshState(bool forceChange) {
    const auto plate = value<WdPartyRewardPlateValue>();
    const State now = !plate || plate->received ? State::Closed
                      : area().IsCleared()      ? State::Open
                                                : State::Ready;
    if (now == state && !forceChange) return;
    state = now;
    OnChangeState();
}

void WdUnitDcPartyRewardPlate::OnChangeState() {
    animator->play(state == State::Ready ? "Off" : "On");
    heroRadar->node().setActive(false);
    if (state != State::Open) return;
    ReadyRewardItem();
    runAfter(0.5, [this] { heroRadar->node().setActive(state == State::Open); });
}

void WdUnitDcPartyRewardPlate::ReadyRewardItem() {
    goPooler->Return(Ref<GoItem>(rewardItem.Get()));
    const auto item = goPooler->Get(mold, &node());
    item->node().setLocalPosition({});
    item->Display(value<WdPartyRewardPlateValue>()->reward);
    rewardItem = item;
}

WdUnitUse WdUnitDcPartyRewardPlate::use() const {
    const auto plate = value<WdPartyRewardPlateValue>();
    return state == State::Open && plate && !plate->received ? WdUnitUse::Work : WdUnitUse::None;
}

void WdUnitDcPartyRewardPlate::OnTouch(WdHero& hero) { walkTo(hero, unit->gatePos(), 0.25f, {}); }

void WdUnitDcPartyRewardPlate::OnHeroEnter(Ref<WdHero> hero) {
    if (rewardItem && hero->main)
        rewardItem->Absorb(hero, [this](WdReward reward) { ReceiveReward(reward); });
}

void WdUnitDcPartyRewardPlate::ReceiveReward(WdReward reward) {
    WdPartyRewardPlateValue plate = *value<WdPartyRewardPlateValue>();
    if (std::exchange(plate.received, true)) return;
    remember(plate);
    if (reward.type == WdRewardType::Skill) {
        learn(reward.code);
    } else {
        log::error("Invalid reward type: " + std::string(rec::enumName(reward.type)));
    }
}

void WdUnitDcPartyRewardPlate::learn(int code) {
    World& world = *worldService->world;
    const Ref<RuleSkill> skill = ruleService->GetSkill({code, 1});
    if (skill && skill->category == WdSkillCategory::Hero) {
        world.AddHelper(code, unit->pos());
    } else {
        const WdSkillKey key = heroService->EquipSkill(world.hero->code(), code);
        world.eventBus->onSkillLevelUp.Fire(key);
        world.eventBus->onSkillUpdated.Fire(key);
    }
    playerService->UnlockInParty(code);
}
