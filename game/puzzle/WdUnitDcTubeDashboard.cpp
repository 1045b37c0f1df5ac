#include "game/puzzle/WdUnitDcTubeDashboard.hpp"

#include "game/puzzle/PzTubeService.hpp"
#include "game/puzzle/PzuTubePopup.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WdIScriptPresenter.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdUnitDcTubeDashboard);

void WdUnitDcTubeDashboard::OnTouch(WdHero& hero) {
    walkHere(hero, 0.25f, [this, hero = Ref<WdHero>(&hero)] { OnWalkDone(hero); });
}

void WdUnitDcTubeDashboard::OnWalkDone(Ref<WdHero> hero) {
    hero->SetState(WdUnitState::Idle);
    if (historyService->HasActionHistory(WdActionHistoryType::Ending)) return;
    if (IsSortDone()) {
        playScript(clearScript);
    } else if (HasAllTube()) {
        run(OpenSortPuzzle());
    } else {
        playScript(incompleteScript);
    }
}

bool WdUnitDcTubeDashboard::IsSortDone() const {
    return bool(materialService->GetAtChest(PzuTubePopup::sortDone));
}

bool WdUnitDcTubeDashboard::HasAllTube() const {
    for (int code = PzuTubePopup::firstVial; code <= PzuTubePopup::lastVial; ++code) {
        const Ref<WdMaterialEntity> vial = materialService->GetAtChest(code);
        if (!vial || vial->amount == 0) return false;
    }
    return true;
}

void WdUnitDcTubeDashboard::playScript(int code) {
    const auto scripts = presenters().scripts();
    if (!scripts) return;
    for (const Ref<RuleScript>& rule : ruleService->scripts.at(unit->ws().hero->key())->scripts)
        if (rule->code == code) return scripts->PlayHeroScript(rule);
}

Routine<> WdUnitDcTubeDashboard::OpenSortPuzzle() {
    tubeService->NewBoard(1);
    co_await presenters().popups()->OpenPopupWait(WduPopupType::Tube);
    if (IsSortDone()) playScript(clearScript);
}
