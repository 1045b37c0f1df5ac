/*
 * Runs the popups for a village's buildings, from the catalogue to construction, removal, stats
 * and improvement. A click in the catalogue passes a building code to the build popup, which hands
 * it to the architect or kills the building that stands. The info popup passes the building entity
 * itself to the level-up popup, and redraws when the level-up event arrives. WduBuildingItem draws
 * the building in all of them, with an empty callback where a click should do nothing. The shared
 * base counts buildings in the active area, makes the stat text and holds demand rendering while a
 * popup with a key is open.
 */
#include "game/progression/WduBuildingPopups.hpp"

#include "engine/scene/Action.hpp"
#include "game/app/Bec.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/scenery/WdArchitect.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WduBuildingItem);
REGISTER(WduBuildingList);
REGISTER(WduBuildingPopup);
REGISTER(WduBuildPopup);
REGISTER(WduBuildingInfoPopup);
REGISTER(WduBuildingLevelUpPopup);
CALLABLE(WduBuildingItem, OnClickItem);
CALLABLE(WduBuildPopup, OnClickBuild);
CALLABLE(WduBuildPopup, OnClickDestroy);
CALLABLE(WduBuildingInfoPopup, OnClickLevelUp);
CALLABLE(WduBuildingLevelUpPopup, OnClickLevelUp);

// --- One building

void WduBuildingItem::Display(int code, int level, std::function<void(int code)> onClick) {
    // Stored first, because RefreshAlert reads code and hasBlueprint from the members.
    this->code = code;
    this->onClick = std::move(onClick);
    const Ref<RuleUnlock> unlock = ruleService->GetUnlockRule(WdResourceType::Building, code);
    hasBlueprint = unlock && worldService->world->player()->IsUnlockedInScenario(unlock->no);
    const RuleBuilding& rule = *ruleService->buildings.at(code);
    // Without a blueprint the sprite is asked for with code 0 and level 1, so the picture doesn't
    // give away which building it is.
    icon->sprite = spritePooler->GetBuilding(hasBlueprint ? code : 0, hasBlueprint ? level : 1);
    const bool stands = !buildingService->GetBuildings(worldService->world->activeArea(), code).empty();
    // One that already stands keeps its normal look even when there is no material for another.
    // Both outcomes assign a material, so an item that is displayed again loses an earlier bpMat.
    const bool isReal = hasBlueprint && (stands || materialService->HasEnough(rule.recipe));
    icon->material = isReal ? Material{} : bpMat;
    nameLabel->text = hasBlueprint ? sbService->Get(str("bd.name.", code)) : "???";
    // The Button is optional on this node.
    if (Button* button = get<Button>()) button->interactable = hasBlueprint;
    RefreshAlert(rule);
}

void WduBuildingItem::RefreshAlert(const RuleBuilding& rule) {
    const int built = int(buildingService->GetBuildings(worldService->world->activeArea(), code).size());
    // With maxBuild 2 and one built, the first icon shows if the recipe can be paid and the second
    // if it can't. With two built, or no blueprint, neither shows.
    const bool room = hasBlueprint && built < rule.maxBuild, paid = materialService->HasEnough(rule.recipe);
    if (alertIcon) alertIcon->setActive(room && paid);
    if (alert2Icon) alert2Icon->setActive(room && !paid);
}

void WduBuildingItem::OnClickItem() {
    // onClick is empty when the item is just a picture inside another popup. Bec is asked last, so
    // only a click that would do something gets that far.
    if (hasBlueprint && onClick && Bec::instance.Can()) onClick(code);
}

void WduBuildingItem::fields(rec::Fields& v) {
    v("icon", icon)("nameLabel", nameLabel)("bpMat", bpMat)("alertIcon", alertIcon)("alert2Icon", alert2Icon);
}

void WduBuildingPopupBase::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    // OnHide removes the same key, so the two calls must stay paired. A popup built with the
    // default empty key adds and removes nothing.
    if (!renderingKey.empty()) App::mainUI->AddDemandRendering(renderingKey);
}

void WduBuildingPopupBase::OnHide() {
    WduPopup::OnHide();
    if (!renderingKey.empty()) App::mainUI->RemoveDemandRendering(renderingKey);
}

// Counts in the active area only, so the answer changes when the player is in another area.
int WduBuildingPopupBase::countHere(int code) const {
    return int(buildingService->GetBuildings(world()->activeArea(), code).size());
}

// The cooldown is looked up by code alone, while the other stats depend on the level. The text
// also follows the settings of statPresenter, which a derived popup may change.
std::string WduBuildingPopupBase::stats(int code, int level) {
    return statPresenter.GetText(buildingService->GetBuildingStats(code, level),
                                 buildingService->GetAttackCoolFor(code));
}

// --- All buildings

void WduBuildingPopup::OnDisplay(const PopupParam& param) {
    WduBuildingPopupBase::OnDisplay(param);
    Refresh();
    // Goes last, once the rows exist. Refresh alone doesn't ask for the start of the list.
    list->ToStart();
}

std::vector<Ref<RuleBuilding>> WduBuildingPopup::catalogue() const {
    const Ref<WdPlayerEntity> player = world()->player();
    std::vector<std::pair<std::array<int, 4>, Ref<RuleBuilding>>> sorted;
    for (const auto& [code, rule] : ruleService->buildings) {
        // A page of zero or less keeps a building out of the catalogue.
        if (rule->page <= 0) continue;
        const int built = countHere(code);
        const bool buildable = built < rule->maxBuild && materialService->HasEnough(rule->recipe);
        // The array is compared from left to right and false sorts before true. Between two
        // buildings with the same first key, one that can be built and stands once, {0, 0, 1, 5},
        // precedes one that can't, {0, 1, 0, 2}: the second key decides before the count and page
        // are looked at.
        sorted.push_back({{!player->IsUnlockedInScenario(code), !buildable, built, rule->page}, rule});
    }
    // Being stable, the sort leaves buildings with equal keys in the order of the rules.
    std::stable_sort(sorted.begin(), sorted.end(),
                     [](const auto& a, const auto& b) { return a.first < b.first; });
    std::vector<Ref<RuleBuilding>> rules;
    for (const auto& [keys, rule] : sorted) rules.push_back(rule);
    return rules;
}

void WduBuildingPopup::Refresh() {
    // Rows are made anew each time, since a changed count or chest can alter their order as well
    // as their look. Their callbacks capture this popup.
    list->Clear();
    for (const Ref<RuleBuilding>& rule : catalogue())
        list->Add().Display(rule->code, 1, [this](int code) {
            worldService->presenters->popups()->OpenPopup(WduPopupType::Build, code);
        });
}

void WduBuildingPopup::OnSelect() {
    // With no row to select, the base decides where the focus goes.
    if (!list->Select(0)) WduPopup::OnSelect();
}

void WduBuildingPopup::fields(rec::Fields& v) { v("list", list); }

// --- Building and removing

bool WduBuildPopup::Accepts(const PopupParam& param) const {
    // The pointer form of any_cast gives null for another type. The value form in OnDisplay would
    // throw instead, so a wrong parameter has to be turned down here.
    const int* code = std::any_cast<int>(&param);
    return code && ruleService->buildings.find(*code);
}

Ref<PopupPanelEaser> WduBuildPopup::GetPopupEaser() {
    return make<PopupPanelEaserBottomUp>(this, rt(), covered());
}

void WduBuildPopup::OnDisplay(const PopupParam& param) {
    WduBuildingPopupBase::OnDisplay(param);
    code = std::any_cast<int>(param);
    const RuleBuilding& rule = *ruleService->buildings.at(code);
    bdItem->Display(code, 1, {});
    matList->Display(rule.recipe);
    desc->text = sbService->Get(str("bd.desc.", code));
    // One button takes the other's place: once a building of this code stands here, it can only be
    // destroyed from this popup.
    const bool built = countHere(code) > 0;
    btnBuild->node().setActive(!built);
    btnDestroy->node().setActive(built);
    // The button is visible only while none stands, so maxBuild > 0 says the same as "built is
    // below maxBuild".
    btnBuild->interactable = materialService->HasEnough(rule.recipe) && rule.maxBuild > 0;
}

// Being interactable isn't enough, because that flag is also set while the button is hidden behind
// btnDestroy. The focus then goes to btnClose, not to the button that destroys.
void WduBuildPopup::OnSelect() {
    (btnBuild->node().active() && btnBuild->interactable ? btnBuild : btnClose)->select();
}

void WduBuildPopup::OnClickBuild() {
    if (!MayTake()) return;
    const Ref<IWorldPresenter> presenters = worldService->presenters;
    presenters->ui()->popups->HideAll();
    presenters->areaPresenter()->architect->Construct(code);
}

void WduBuildPopup::OnClickDestroy() {
    if (!MayTake()) return;
    // If no building of this code is found there is nothing to kill, but the popups close all the
    // same.
    if (const Ref<WdBuilding> building = world()->area->GetBuildingByCode(code)) building->Kill();
    worldService->presenters->ui()->popups->HideAll();
}

void WduBuildPopup::fields(rec::Fields& v) {
    v("bdItem", bdItem)("matList", matList)("desc", desc);
    v("btnClose", btnClose)("btnBuild", btnBuild)("btnDestroy", btnDestroy);
}

// --- What it gives

void WduBuildingInfoPopup::onCreate() {
    // The presenter is a member, so setting this once covers each later stats() call of this
    // popup: a bonus reads as "+5".
    statPresenter.valuePrefix = "+";
    WduPopup::onCreate();
}

bool WduBuildingInfoPopup::Accepts(const PopupParam& param) const {
    const auto* key = std::any_cast<WdUnitKey>(&param);
    // The key is good only if a building with that number is found, as OnDisplay keeps the result
    // and Refresh dereferences it.
    return key && buildingService->GetBuilding(key->no);
}

void WduBuildingInfoPopup::OnDisplay(const PopupParam& param) {
    WduBuildingPopupBase::OnDisplay(param);
    building = buildingService->GetBuilding(std::any_cast<WdUnitKey>(param).no);
    Refresh();
    // Added once building is set, because the handler refreshes from it. The handler doesn't look
    // at which building rose, so any level-up redraws the popup. OnHide must remove it again.
    world()->eventBus->onBuildingLevelUp.Add(this, &WduBuildingInfoPopup::OnLevelUp);
}

void WduBuildingInfoPopup::OnHide() {
    WduBuildingPopupBase::OnHide();
    world()->eventBus->onBuildingLevelUp.Remove(this, &WduBuildingInfoPopup::OnLevelUp);
}

void WduBuildingInfoPopup::Refresh() {
    const int code = building->code;
    // At the highest level there is no rule for the next one, and the footer with its space goes
    // away.
    const bool more = bool(ruleService->GetBuildingLevelUpRule(code, building->level + 1));
    bdItem->Display(code, building->level, {});
    descText->text = sbService->Get(str("bd.desc.", code));
    statBox->Display(stats(code, building->level));
    footer->setActive(more);
    // The popup grows with the stats. For a stat box 200 high, the bottom box is 224 high; the
    // popup is 820 high with the footer (520 + 200 + 100) and 720 without it.
    constexpr float above = 520, foot = 100, below = 24;
    const float height = statBox->GetHeight();
    bottomBox->setAnchoredPosition({0, more ? foot : -5.f});
    bottomBox->setSize({bottomBox->size().x, height + below});
    rt()->setSize({rt()->size().x, above + height + (more ? foot : 0.f)});
}

void WduBuildingInfoPopup::OnClickLevelUp() {
    if (Bec::instance.Can())
        worldService->presenters->popups()->OpenPopup(WduPopupType::BuildingLevelUp, building);
}

void WduBuildingInfoPopup::fields(rec::Fields& v) {
    v("bdItem", bdItem)("descText", descText)("statBox", statBox)("bottomBox", bottomBox)("footer", footer);
}

// --- Improving it

bool WduBuildingLevelUpPopup::Accepts(const PopupParam& param) const {
    const auto* building = std::any_cast<Ref<WdBuildingEntity>>(&param);
    // The Ref itself may be null, so it is tested before its fields are read. A building at its
    // highest level is refused, which lets OnDisplay use the rule without a test.
    return building && *building &&
           ruleService->GetBuildingLevelUpRule((*building)->code, (*building)->level + 1);
}

Ref<PopupPanelEaser> WduBuildingLevelUpPopup::GetPopupEaser() {
    return make<PopupPanelEaserBottomUp>(this, rt(), covered());
}

void WduBuildingLevelUpPopup::OnDisplay(const PopupParam& param) {
    WduBuildingPopupBase::OnDisplay(param);
    building = std::any_cast<Ref<WdBuildingEntity>>(param);
    // For a building at level 2, the picture, the second stat box and the recipe are those of
    // level 3; the first stat box shows level 2.
    const int code = building->code, next = building->level + 1;
    const auto& recipe = ruleService->GetBuildingLevelUpRule(code, next)->recipe;
    bdItem->Display(code, next, {});
    statFromBox->Display(stats(code, building->level));
    statToBox->Display(stats(code, next));
    matList->Display(recipe);
    levelUpButton->interactable = materialService->HasEnough(recipe);
}

void WduBuildingLevelUpPopup::OnSelect() {
    if (levelUpButton->interactable) {
        levelUpButton->select();
    } else {
        WduPopup::OnSelect();
    }
}

void WduBuildingLevelUpPopup::OnClickLevelUp() {
    if (!MayTake("poyo")) return;
    buildingService->ReqLevelUpBuilding(*building);
    worldService->presenters->ui()->popups->HideAll();
}

void WduBuildingLevelUpPopup::fields(rec::Fields& v) {
    v("bdItem", bdItem)("statFromBox", statFromBox)("statToBox", statToBox);
    v("matList", matList)("levelUpButton", levelUpButton);
}
