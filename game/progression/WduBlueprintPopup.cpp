/*
 * Turns the code of a scroll into a building, shows that building with its recipe, and unlocks it
 * when the popup closes. Accepts refuses a scroll that leads to no building, so OnDisplay and Hide
 * can look it up without testing. Hide does the lasting work and starts a message, which
 * WaitForClose waits for.
 */
#include "game/progression/WduBlueprintPopup.hpp"

#include "game/app/UIPresenterBase.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/story/WduBookPopups.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduBlueprintPopup);

// The building's code is kept in the rule's v1 and rounded to a whole number. An unknown scroll
// gives 0.
int WduBlueprintPopup::building(int scroll) const {
    const Ref<RuleMaterial> rule = ruleService->materials.find(scroll);
    return rule ? WdUtil::Round(rule->v1) : 0;
}

bool WduBlueprintPopup::Accepts(const PopupParam& param) const {
    const int* scroll = std::any_cast<int>(&param);
    return scroll && ruleService->buildings.find(building(*scroll));
}

void WduBlueprintPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    scrollCode = std::any_cast<int>(param);
    const int code = building(scrollCode);
    bgIcon->sprite = spritePooler->GetBuilding(code, 1);
    // Starts with no width, so the plan isn't seen at full size before it unrolls.
    plan->node().setLocalScale({0, 1, 1});
    plan->Rewind();
    bdName->text = sbService->Get(str("bd.name.", code));
    bdDesc->text = sbService->Get(str("bd.desc.", code));
    matList->Display(ruleService->buildings.at(code)->recipe);
}

bool WduBlueprintPopup::Hide() {
    // A refused close must leave scroll and building untouched, so this test comes before any
    // change.
    if (!WduPopup::Hide()) return false;
    // Takes the whole amount, not one: of 3 equal scrolls at the chest none remains. The chest may
    // also hold none.
    if (const Ref<WdMaterialEntity> scroll = materialService->GetAtChest(scrollCode))
        materialService->ReduceMaterialAtChest(scrollCode, scroll->amount);
    const int code = building(scrollCode);
    playerService->UnlockInScenarioFree(code);
    // Runs on mainUI because this popup is already closing.
    tellRoutine = App::mainUI->Run(tell(sbService->Get("w.bd.done", sbService->Get(str("bd.name.", code)))));
    return true;
}

Routine<> WduBlueprintPopup::tell(std::string text) {
    co_await seconds(0.5);
    co_await worldService->presenters->alerts()->OpenAlertWait(WduAlertType::System, text);
}

Routine<> WduBlueprintPopup::WaitForClose() {
    co_await WduPopup::WaitForClose();
    // The handle is set in Hide, so it can be awaited only after the close.
    co_await tellRoutine;
}

void WduBlueprintPopup::fields(rec::Fields& v) {
    v("plan", plan)("bgIcon", bgIcon)("bdName", bdName)("bdDesc", bdDesc)("matList", matList);
}
