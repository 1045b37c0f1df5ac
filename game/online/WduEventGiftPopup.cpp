#include "game/online/WduEventGiftPopup.hpp"

#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "game/app/Bec.hpp"
#include "game/app/EnvironmentService.hpp"
#include "game/app/TextLocale.hpp"
#include "game/area/WdArtifactService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WdReward.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduEventGiftPopup);
CALLABLE(WduEventGiftPopup, OnClickOpen);

void WduEventGiftPopup::fields(rec::Fields& v) { v("url", url)("playButton", playButton)("desc", desc); }

void WduEventGiftPopup::OnDisplay(const PopupParam& param) {
    playButton->interactable = !historyService->HasActionHistory(WdActionHistoryType::EventGift);
    WduPopup::OnDisplay(param);
    // Nothing is said of a link while there is no page
    desc->key = environmentService->env->site.empty() ? "mat.desc.830" : "ui.parcel.desc";
    desc->Refresh();
}

void WduEventGiftPopup::OnClickOpen() {
    if (MayTake()) run(open());
}

Routine<> WduEventGiftPopup::open() {
    playButton->interactable = false;
    environmentService->OpenPage(url);
    co_await seconds(0.5);
    const WdReward reward = give();
    co_await worldService->presenters->popups()->OpenPopupWait(WduPopupType::Reward, reward);
    Hide();
}

/// An artifact that the player doesn't have yet, or something else where he has them all.
WdReward WduEventGiftPopup::give() {
    WdReward reward{WdRewardType::Artifact, artifactService->GetRandomArtifactCode()};
    if (reward.code != 0) {
        artifactService->NewArtifact(reward.code);
    } else {
        reward = {WdRewardType::Material, 52, 2};
        materialService->AddToChest(reward.code, reward.amount, true);
    }
    historyService->AddActionHistory(WdActionHistoryType::EventGift);
    materialService->ReduceMaterialAtChest(WdMaterialService::parcel, 1);
    return reward;
}
