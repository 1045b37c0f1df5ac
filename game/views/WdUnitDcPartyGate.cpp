#include "game/views/WdUnitDcPartyGate.hpp"

#include "engine/animation/Animator.hpp"
#include "engine/draw/SpriteRenderer.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/area/WdArea.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WduUnitGaugePresenter.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdUnitDcPartyGate);
REGISTER(WdUnitDcPartyGateRewardBox);
REGISTER(WdUnitDcPartyGateRewardItemClip);
REGISTER(WdUnitDcPartyGateRewardItemSkill);

// --- Promises

void WdUnitDcPartyGateRewardItemClip::fields(rec::Fields& v) { v("reward", reward)("anim", anim); }

void WdUnitDcPartyGateRewardItemClip::Open(bool showAnim) {
    node().setActive(true);
    anim->play(showAnim ? "Birth" : "Idle");
    if (showAnim) runAfter(0.825, [this] { anim->play("Idle"); });
}

void WdUnitDcPartyGateRewardItemSkill::fields(rec::Fields& v) { v("rd", rd)("animator", animator); }

void WdUnitDcPartyGateRewardItemSkill::Boot(const WdReward& reward) {
    const Ref<RuleSkill> skill = ruleService->GetSkill({reward.code, 1});
    const bool isHero = skill && skill->category == WdSkillCategory::Hero;
    rd->sprite = isHero ? spritePooler->GetHeroFace(reward.code) : spritePooler->GetSkill(reward.code, false);
    evo = IsEvolution(reward.code);
    Close();
}

bool WdUnitDcPartyGateRewardItemSkill::IsEvolution(int skill) {
    const Ref<WdHero> hero = BeanContainer::GetBean<WorldService>()->world->GetHero(skill);
    const Ref<RuleSkill> known = hero ? hero->mainSkill() : nullptr;
    return known && known->maxLevel == known->level + 1;
}

void WdUnitDcPartyGateRewardItemSkill::Open(bool showAnim) {
    node().setActive(true);
    const char* look = evo ? "2" : "1";
    animator->play((showAnim ? "Birth" : "Idle") + std::string(look));
    rd->color = {1, 1, 1, showAnim ? 0.f : 1.f};
    if (showAnim)
        runAfter(0.6, [this] { run(TweenExtensions::AlphaTo(rd, EaseType::easeOutQuad, 0.25f, 1)); });
}

// --- All of them

void WdUnitDcPartyGateRewardBox::fields(rec::Fields& v) { v("molds", molds); }

void WdUnitDcPartyGateRewardBox::onCreate() {
    for (const auto& mold : molds) mold->node().setActive(false);
}

void WdUnitDcPartyGateRewardBox::Boot(const std::vector<WdReward>& rewards) {
    for (const auto& old : std::exchange(info, {})) goPooler->Return(old.target);
    float height = 1.6875f;
    for (const WdReward& reward : rewards) {
        const Ref<WdUnitDcPartyGateRewardItem> item = GetItem(reward.type);
        if (item) {
            item->node().setLocalPosition({0, height});
            item->Boot(reward);
            info.push_back({item, reward});
        }
        height += 1.3125f;
    }
}

Ref<WdUnitDcPartyGateRewardItem> WdUnitDcPartyGateRewardBox::GetItem(WdRewardType type) {
    for (const auto& mold : molds)
        if (mold->type() == type) return goPooler->Get(mold, &node());
    log::error(str("Gate reward item is null ", rec::enumName(type)));
    return nullptr;
}

void WdUnitDcPartyGateRewardBox::Open(bool showAnim) {
    for (const auto& shown : info) shown.target->Open(showAnim);
}

// --- The gate

void WdUnitDcPartyGate::fields(rec::Fields& v) {
    WdUnitDcWay::fields(v);
    v("animator", animator)("rewardBox", rewardBox);
}

void WdUnitDcPartyGate::OnBoot() {
    const auto gate = value<WdGateValue>();
    if (!gate) return log::error("Invalid deco target");
    isOpen = false;
    if (maskOverlay) maskOverlay->node().setActive(gate->hasWall);
    if (rewardBox) rewardBox->Boot(gate->rewards);
    animator->play("Lock");
    WdUnitDcWay::OnBoot();
    listen(this, unit->ws().eventBus->onHeroTarget, &WdUnitDcPartyGate::OnHeroTarget);
}

void WdUnitDcPartyGate::OnReturn() {
    WdUnitDcWay::OnReturn();
    OnHeroTarget(unit, nullptr);
}

void WdUnitDcPartyGate::Refresh(bool force) {
    const bool wasOpen = std::exchange(isOpen, CanEnter() == WdEnterAreaError::None && area().IsCleared());
    if (!isOpen || wasOpen) return;
    animator->play("Unlock");
    if (rewardBox) rewardBox->Open(true);
    if (force) return;
    soundService->PlayFx("gate", true);
    OnHeroTarget(nullptr, unit->ws().hero->target);  // he may stand before it already
}

void WdUnitDcPartyGate::OnTouch(WdHero& hero) {
    constexpr float halfway = 1.05f;  // to the next door: who leans there and steers on wouldn't walk nearer
    walkTo(hero, unit->gatePos(), halfway, [this, hero = Ref<WdHero>(&hero)] { OnWalkDone(*hero); });
}

void WdUnitDcPartyGate::OnWalkDone(WdHero& hero) {
    const auto gate = value<WdGateValue>();
    if (!gate || !hasKey()) return;
    if (const WdEnterAreaError error = CanEnter(); error != WdEnterAreaError::None)
        return say("enter.area.error." + std::string(rec::enumName(error)));
    const auto enter = enterArea(targetArea, 0);
    enter->rewards = gate->rewards;
    enter->onDone = [this, required = gate->keyRequired] {
        if (required > 0 && materialService->GetAtBag(required))
            materialService->ReduceMaterialAtBag(required, 1);
    };
    hero.actor->PlayActions({enter});
}

// --- Names of the rewards

void WdUnitDcPartyGate::OnHeroTarget(Ref<WdUnit> from, Ref<WdUnit> to) {
    const auto labels = gauges();
    if (!labels) return;
    if (to == unit && rewardBox) labels->AddPartyGateRewardLabel(*obj(), rewardBox->info);
    if (from == unit) labels->RemovePartyGateRewardLabel(*obj(), false);
}
