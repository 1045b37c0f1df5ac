/*
 * Shows a recipe beside what the chest holds, and makes a material or the next pickaxe from it.
 * OnDisplay stores the target, and the recipe, the labels and the crafting routines all follow its
 * type. A click starts one of two routines: a material becomes work for the building, a pickaxe is
 * requested from the player service. The popup listens for material changes from OnDisplay to
 * OnHide, and uses the handle of the running routine to keep the craft button off meanwhile.
 */
#include "game/progression/WduCraftPopup.hpp"

#include "engine/scene/Action.hpp"
#include "game/app/Bec.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduMaterialRequired);
REGISTER(WduMaterialRequiredList);
REGISTER(WduCraftPopup);
CALLABLE(WduMaterialRequired, OnClickMaterial);
CALLABLE(WduCraftPopup, OnClickCraft);

// --- Recipes

void WduMaterialRequired::Display(Ref<WdMaterialEntity> mat) {
    this->mat = mat;
    icon->sprite = spritePooler->GetMaterial(mat->code);
    countText->text = str('x', mat->amount);
    if (!showInChest) return;
    // The chest may have no entry for this material, which counts as 0.
    const Ref<WdMaterialEntity> stored = materialService->GetAtChest(mat->code);
    const int amount = stored ? stored->amount : 0;
    // For 3 needed and 2 stored the text reads "x3(2)", with the bracket in red. At 3 or more
    // stored it isn't red.
    countText->text +=
        str("<color=", amount < mat->amount ? "red" : "'#00000088'", ">(", amount, ")</color>");
}

void WduMaterialRequired::OnClickMaterial() {
    if (mat && Bec::instance.Can())
        worldService->presenters->popups()->OpenPopup(WduPopupType::MaterialInfo, mat->code);
}

void WduMaterialRequired::fields(rec::Fields& v) {
    v("icon", icon)("countText", countText)("showInChest", showInChest);
}

void WduMaterialRequiredList::Display(const std::vector<Ref<WdMaterialEntity>>& materials) {
    // Rows of the recipe shown before must go first, as Refresh displays the list again and again.
    Clear();
    for (const Ref<WdMaterialEntity>& material : materials) Add().Display(material);
    // As wide as the recipe: it stands in the middle
    content->setSize({extent().x, content->size().y});
}

// --- Making

bool WduCraftPopup::Accepts(const PopupParam& param) const {
    const auto* target = std::any_cast<WduCraftTarget>(&param);
    if (!target) return false;
    if (target->type == WdResourceType::Material)
        return target->building && ruleService->materials.find(target->code);
    return target->type == WdResourceType::Pickaxe && ruleService->pickaxes.find(target->code);
}

void WduCraftPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    target = std::any_cast<WduCraftTarget>(param);
    // Subscribed after target is set, because the handler refreshes from it.
    world()->eventBus->onMaterialUpdate.Add(this, &WduCraftPopup::OnMaterialUpdate);
    Refresh();
}

void WduCraftPopup::OnHide() {
    WduPopup::OnHide();
    world()->eventBus->onMaterialUpdate.Remove(this, &WduCraftPopup::OnMaterialUpdate);
}

/// The hero picks up what is ready while the popup is open, and may need it for the next one.
void WduCraftPopup::OnMaterialUpdate() {
    Refresh();
    // Must follow Refresh, which turns the button on whenever the chest has enough, even in the
    // middle of a craft.
    if (making.running()) craftButton->interactable = false;
}

const std::vector<Ref<WdMaterialEntity>>& WduCraftPopup::recipe() const {
    // at() relies on Accepts having found the code among the rules.
    if (target.type == WdResourceType::Material) return ruleService->materials.at(target.code)->recipe;
    return ruleService->pickaxes.at(target.code)->recipe;
}

void WduCraftPopup::Refresh() {
    target.type == WdResourceType::Material ? RefreshMaterial() : RefreshPickaxe();
    craftButton->interactable = materialService->HasEnough(recipe());
    matList->Display(recipe());
}

void WduCraftPopup::RefreshMaterial() {
    const Ref<WdMaterialEntity> stored = materialService->GetAtChest(target.code);
    icon->sprite = spritePooler->GetMaterial(target.code);
    nameLabel->SetText(sbService->Get(str("mat.name.", target.code)));
    descLabel->text = sbService->Get("p.craft.exist", stored ? stored->amount : 0);
}

void WduCraftPopup::RefreshPickaxe() {
    icon->sprite = spritePooler->GetPickaxe(target.code);
    nameLabel->SetText(sbService->Get(str("px.name.", target.code)));
    descLabel->text = WduPickaxeStatPresenter().GetText(target.code);
}

void WduCraftPopup::OnSelect() {
    if (craftButton->interactable) {
        craftButton->select();
    } else {
        WduPopup::OnSelect();
    }
}

void WduCraftPopup::OnClickCraft() {
    // The handle is kept so that OnMaterialUpdate can tell whether a craft is under way.
    if (MayTake()) making = run(target.type == WdResourceType::Material ? CraftMaterial() : PickaxeLevelUp());
}

Routine<> WduCraftPopup::CraftMaterial() {
    auto work = make<WdBuildingWork>();
    work->type = WdBuildingWorkType::MaterialCrafting;
    work->start = world()->time.timestamp;
    work->duration = 3;
    work->code = target.code;
    work->amount = 1;
    // The result is kept over the frame's wait. If the building refuses the work, the popup is
    // refreshed and stays as it was, with no alert.
    const bool begun = target.building->AddWork(work);
    co_await nextFrame();
    Refresh();
    if (!begun) co_return;
    // Off for the half second after the alert, then set again from what the chest still holds, so
    // the same thing can be made repeatedly.
    craftButton->interactable = false;
    worldService->presenters->alerts()->OpenAlert(WduAlertType::Craft, target.code);
    co_await realSeconds(0.5);
    craftButton->interactable = materialService->HasEnough(recipe());
    if (App::mainUI->IsTopPopup(this)) OnSelect();  // he may have left already
}

Routine<> WduCraftPopup::PickaxeLevelUp() {
    // When the request is refused the popup stays open with fresh amounts.
    if (!playerService->ReqPickaxeLevelUp()) {
        Refresh();
        co_return;
    }
    // Waits until the reward popup is done before hiding this one, whose target is the pickaxe
    // just gained.
    co_await worldService->presenters->popups()->OpenPopupWait(
        WduPopupType::Reward, WdReward::Build(WdRewardType::Pickaxe, target.code, 1));
    Hide();
}

void WduCraftPopup::fields(rec::Fields& v) {
    v("icon", icon)("nameLabel", nameLabel)("descLabel", descLabel);
    v("craftButton", craftButton)("matList", matList);
}
