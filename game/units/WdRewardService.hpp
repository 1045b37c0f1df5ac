#pragma once
#include <functional>
#include <map>

#include "game/base/BeanContainer.hpp"
#include "game/world/WdReward.hpp"

class WdArtifactService;
class WdMaterialService;
class WdPlayerService;
class WorldService;

/// Hands out rewards of the kinds that need no place in the world.
class WdRewardService : public Object {
    AutoWired<WdArtifactService> artifactService;
    AutoWired<WdMaterialService> materialService;
    AutoWired<WorldService> worldService;
    AutoWired<WdPlayerService> playerService;

  public:
    std::map<WdRewardType, std::function<void(const WdReward&)>> rewardHandlers;

    bool Initialize();
    void ReceiveReward(const WdReward& reward, bool eventFire);
};
