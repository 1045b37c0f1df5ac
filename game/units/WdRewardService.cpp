/*
 * Gives out a reward by looking up its type in a table of handlers, each of which passes it to the
 * service that owns such goods. Initialize fills the table and has to run before the first reward.
 */
#include "game/units/WdRewardService.hpp"

#include "game/area/WdArtifactService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/world/WdEventBus.hpp"

BEAN(Service, WdRewardService);

bool WdRewardService::Initialize() {
    rewardHandlers = {
        {WdRewardType::Material,
         [this](const WdReward& reward) { materialService->AddToChest(reward.code, reward.amount, true); }},
        {WdRewardType::Artifact,
         [this](const WdReward& reward) { artifactService->NewArtifact(reward.code); }},
        {WdRewardType::Leaf,
         [this](const WdReward& reward) { playerService->GetPlayer()->leaves += reward.amount; }},
    };
    return true;
}

void WdRewardService::ReceiveReward(const WdReward& reward, bool eventFire) {
    auto handler = rewardHandlers.find(reward.type);
    // A type without a handler is logged and dropped, and no event tells of it.
    if (handler == rewardHandlers.end()) {
        log::error(str("No reward handler for ", rec::enumName(reward.type)));
        return;
    }
    handler->second(reward);
    // Comes after the handler, so listeners find the reward already handed over.
    if (eventFire) worldService->world->eventBus->onRewardReceived.Fire(reward);
}
