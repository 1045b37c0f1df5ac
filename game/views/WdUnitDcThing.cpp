/*
 * Shared plumbing for the things of an area. Hero contacts from a child sensor and events of the
 * world come in; walks, area changes, speech and loot go out as unit actions or as calls to the
 * presenters and the area. The sensor is wired once at creation, while subscriptions made through
 * listen() last until OnReturn ends them, so a pooled thing has to call listen() again on each
 * boot.
 */
#include "game/views/WdUnitDcThing.hpp"

#include "game/area/WdArea.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WduUnitGaugePresenter.hpp"
#include "game/units/WdHero.hpp"
#include "game/views/WdUnitRadar.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdIScriptPresenter.hpp"
#include "game/world/WdStats.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduUIPresenter.hpp"

void WdUnitDcThing::onCreate() {
    auto* sensor = getInChildren<WdHeroRadar>(true);
    if (!sensor) return;
    sensor->onHeroEnter.Add(this, &WdUnitDcThing::OnHeroEnter);
    sensor->onHeroExit.Add(this, &WdUnitDcThing::OnHeroExit);
}

void WdUnitDcThing::OnReturn() {
    // The list is emptied before the calls, so each subscription is ended once and the next boot
    // starts with none.
    for (const auto& end : std::exchange(heard, {})) end();
}

IWorldPresenter& WdUnitDcThing::presenters() const { return *worldService->presenters; }
WdArea& WdUnitDcThing::area() const { return *unit->ws().area; }

Ref<WduUnitGaugePresenter> WdUnitDcThing::gauges() const {
    const Ref<WduUIPresenter> ui = worldService->presenters ? worldService->presenters->ui() : nullptr;
    return ui ? ui->gaugePresenter : nullptr;
}

void WdUnitDcThing::walkTo(WdHero& hero, WdVec to, float range, std::function<void()> onDone) {
    const auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->to = to;
    walk->range = range;
    walk->onDone = std::move(onDone);
    hero.actor->PlayActions({walk});
}

Ref<WdUnitAction> WdUnitDcThing::enterArea(WdAreaKey to, int mode) const {
    const auto enter = make<WdUnitAction>(WdUnitActionType::EnterArea);
    enter->target = unit->key();
    enter->param1 = to.code();
    enter->param2 = mode;
    enter->irrevocable = true;
    return enter;
}

void WdUnitDcThing::say(const std::string& key) {
    if (const auto scripts = presenters().scripts()) scripts->PlaySimpleMonolog(sbService->Get(key));
}

void WdUnitDcThing::handOut(WdHero& hero, std::vector<WdUnitRewardValue> rewards) {
    // `rewards` is a copy, so the boost doesn't reach the caller's list. With a goldBoost of 1.2,
    // 50 coins become 60; other materials keep their amount.
    for (WdUnitRewardValue& line : rewards) {
        if (line.type != WdResourceType::Material) continue;
        const auto& material = ruleService->materials.find(line.code);
        if (material && material->category == WdResourceCategory::Coin)
            line.amount = WdUtil::Round(hero.stats()->goldBoost * float(line.amount));
    }
    area().ReceiveReward(*unit, rewards);
}
