#include "game/progression/WduGymPopup.hpp"

#include "engine/scene/Action.hpp"
#include "game/app/Bec.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/area/WdArea.hpp"
#include "game/base/SettingService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/base/Utilities.hpp"
#include "game/online/AdsService.hpp"
#include "game/presentation/WorldPresenter.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdEnemyService.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdObjectService.hpp"
#include "game/views/WdEnemyFactory.hpp"
#include "game/views/WdEnemyPresenter.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduGymItem);
REGISTER(WduGymList);
REGISTER(WduGymPopupTab);
REGISTER(WduGymPopup);
CALLABLE(WduGymItem, OnClickItem);
CALLABLE(WduGymPopup, OnClickAct);

// --- An enemy

void WduGymItem::Display(const WduGymUnit& unit) {
    this->unit = unit;
    const bool known = unit.killCount >= 0 || settingService->isDev;
    icon->sprite = known ? spritePooler->GetEnemy(unit.rule->code) : unknown;
    killCount->text = str(StringUtil::Short(std::max(0, unit.killCount)), sb->Get("common.kills"));
    killCount->node().setActive(known);
    adsIcon->setActive(unit.killCount == 0);
}

void WduGymItem::OnClickItem() {
    if (unit.killCount >= 0 && Bec::instance.Can()) unit.onClickEnemy(unit);
}

void WduGymItem::fields(rec::Fields& v) {
    v("icon", icon)("killCount", killCount)("adsIcon", adsIcon)("unknown", unknown);
}

void WduGymPopupTab::onEnable() {
    if (App::ready) text->text = str(sbService->Get("common.act"), key);
}

void WduGymPopupTab::fields(rec::Fields& v) { v("key", key)("text", text); }

// --- All of them

void WduGymPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    world()->SetState(WorldState::Pause, "Gym");
    OnClickAct(act);
}

void WduGymPopup::OnHide() {
    WduPopup::OnHide();
    world()->SetState(WorldState::Play, "Gym");
}

void WduGymPopup::OnSelect() {
    if (!list->Select(0)) WduPopup::OnSelect();
}

void WduGymPopup::OnClickAct(int act) {
    this->act = act;
    const size_t shown = act ? size_t(act - 1) : selected.size() - 1;
    for (size_t i = 0; i < selected.size(); ++i) selected[i]->setActive(i == shown);
    RefreshUI();
}

bool WduGymPopup::IsValidAct(int code) const {
    return (code + 100) / 200 == act || (act == 0 && code >= 2001);
}

std::vector<WduGymUnit> WduGymPopup::ReadyData() {
    constexpr int hidden = 298;
    const std::map<int, int>& kills = accountService->account->killCounts;
    std::vector<WduGymUnit> units;
    for (const auto& [code, rule] : ruleService->enemies) {
        const bool shown =
            rule->category == WdEnemyCategory::Normal || rule->category == WdEnemyCategory::Boss;
        if (!IsValidAct(code) || code == hidden || !shown) continue;
        const auto met = kills.find(code);
        units.push_back({met == kills.end() ? -1 : met->second, rule,
                         [this](const WduGymUnit& unit) { run(OnClickEnemy(unit)); }});
    }
    std::ranges::sort(units, {}, [](const WduGymUnit& unit) { return unit.rule->code; });
    return units;
}

void WduGymPopup::RefreshUI() {
    list->Clear();
    for (const WduGymUnit& unit : ReadyData()) list->Add().Display(unit);
    list->ToStart();
}

Routine<> WduGymPopup::OnClickEnemy(WduGymUnit unit) {
    const int code = unit.rule->code;
    // One that the hero never beat costs a film
    if (unit.killCount == 0 && !co_await adsService->ShowRewardInSilence()) co_return;
    ClearEnemies();
    const Ref<WorldPresenter> presenters = cast<WorldPresenter>(worldService->presenters);
    if (!presenters->unitFactory()->enemyFactory().HasCore(code)) {
        world()->hero->actor->PlaySimpleTalk(str("Not implemented yet ", code));
        co_return;
    }
    presenters->gymPresenter()->NewGymEnemy(code);
    Hide();
}

void WduGymPopup::ClearEnemies() {
    WdArea& area = *world()->area;
    for (const auto& [no, enemy] : WdArea::Units<WdEnemy>(area.enemies)) {
        enemy->Kill();
        enemyService->Delete(no);
    }
    for (const auto& [no, object] : WdArea::Units<WdObject>(area.objects)) {
        const WdObjectType type = object->rule->type;
        if (type != WdObjectType::Chest && type != WdObjectType::Trap) continue;
        object->Kill();
        objectService->Delete(no);
    }
    // Bodies that stay where they fell
    const auto actors = worldService->presenters->enemyPresenter()->actors;
    for (const Ref<WdEnemyActor>& actor : actors) {
        if (!actor || !actor->enemy || actor->enemy->rule->body != WdEnemyBodyType::Incorruptible) continue;
        enemyService->Delete(actor->enemy->no());
        actor->Clear(true);
    }
}

void WduGymPopup::fields(rec::Fields& v) { v("list", list)("selected", selected); }
