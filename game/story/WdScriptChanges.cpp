// The player of scripts: what changes the world, and what is played at all.
#include "game/app/ReviewPresenter.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdArtifactService.hpp"
#include "game/story/WdScriptPresenter.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdNpc.hpp"
#include "game/units/WdNpcService.hpp"
#include "game/units/WdPet.hpp"
#include "game/units/WdPetService.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldSaveService.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduUIPresenter.hpp"

// Fills the table in which playBlocks looks up the type of a block, so the order of these lines
// doesn't matter. A block type without a line here, or in handleTalks or handleStaging, is logged
// and passed over.
void WdScriptPresenter::handleChanges() {
    handle(&WdScriptPresenter::PlayChangeArea);
    handle(&WdScriptPresenter::PlayMoveNpc);
    handle(&WdScriptPresenter::PlayNewNpc);
    handle(&WdScriptPresenter::PlayRemoveNpc);
    handle(&WdScriptPresenter::PlayNewPet);
    handle(&WdScriptPresenter::PlayRemoveMaterial);
    handle(&WdScriptPresenter::PlayHistory);
    handle(&WdScriptPresenter::PlayAreaFlag);
    handle(&WdScriptPresenter::PlayPopup);
    handle(&WdScriptPresenter::PlayReadScroll);
    handle(&WdScriptPresenter::PlayBackUp);
    handle(&WdScriptPresenter::PlayReward);
    handle(&WdScriptPresenter::PlayQuest);
    handle(&WdScriptPresenter::PlayQuestComplete);
    handle(&WdScriptPresenter::PlayRecoverHero);
    handle(&WdScriptPresenter::PlayOpenPortal);
    handle(&WdScriptPresenter::PlayNewGame);
    handle(&WdScriptPresenter::PlayReview);
    handle(&WdScriptPresenter::PlayIf);
    handle(&WdScriptPresenter::PlayIfAll);
    handle(&WdScriptPresenter::PlayEndIf);
    handle(&WdScriptPresenter::PlayStop);
    handle(&WdScriptPresenter::PlaySubScript);
}

// --- Places and people

Routine<> WdScriptPresenter::PlayChangeArea(Ref<WdScChangeArea> block) {
    WdAreaEntrance entrance;
    entrance.method = WdAreaEntranceMethod::Gate;
    entrance.to = WdAreaKey::From(block->area);
    // Has to be set before the area changes: OnAreaStart breaks off a script whose playedIn
    // differs from the new area, and this one is meant to go on there.
    playedIn = *entrance.to;
    world->ChangeArea(entrance);
    co_return;
}

void WdScriptPresenter::bring(Ref<WdNpcEntity> record) {
    auto npc = make<WdNpc>(record);
    npc->Boot(*world);
    world->area->AddNpc(npc, true);
}

Routine<> WdScriptPresenter::PlayMoveNpc(Ref<WdScMoveNpc> block) {
    const Ref<WdNpcEntity> record = npcService->Get(block->target.no);
    const WdAreaKey to = WdAreaKey::From(block->area);
    // The exception ends this block only: playBlocks catches it, logs it and plays the next one.
    if (!record) throw std::runtime_error("nobody has the number " + str(block->target.no));
    if (record->area == to) co_return;
    record->pos = GetPos(block->marker, block->offset);
    npcService->ChangeArea(*record, to);
    // Only the current area needs its bodies put right: a newcomer gets one, and who left loses
    // his. A move between two other areas changes the record alone.
    if (to == world->area->key()) {
        bring(record);
    } else if (world->area->GetNpc(record->no)) {
        world->area->RemoveNpc(record->no);
    }
    co_await seconds(0.1);
}

// The code is looked up first, so a script that was broken off and is told again doesn't make a
// second one.
Routine<> WdScriptPresenter::PlayNewNpc(Ref<WdScNewNpc> block) {
    if (!npcService->Get(block->code))
        bring(npcService->NewNpc(world->area->key(), block->code, GetPos(block->marker, block->offset)));
    co_return;
}

Routine<> WdScriptPresenter::PlayRemoveNpc(Ref<WdScRemoveNpc> block) {
    const Ref<WdNpc> npc = world->area->GetNpc(block->code);
    if (!npc) {
        log::error(str("can not found npc ", block->code));
        co_return;
    }
    npc->Kill();
    if (npc->actor) npc->actor->ReturnActor();
    npcService->Delete(block->code);
    world->area->RemoveNpc(block->code);
}

Routine<> WdScriptPresenter::PlayNewPet(Ref<WdScNewPet> block) {
    WdHero& hero = *world->hero;
    // One pet of a code per hero: told again, the block does nothing.
    if (petService->GetByCode(block->code, hero.code())) co_return;
    auto pet =
        make<WdPet>(petService->NewPet(block->code, hero.code(), 1, GetPos(block->marker, block->offset)));
    pet->Boot(*world);
    hero.entity->AddPet(pet->no());
    world->AddPet(pet);
}

// --- Possessions and records

Routine<> WdScriptPresenter::PlayRemoveMaterial(Ref<WdScRemoveMaterial> block) {
    // All that is owned goes, whatever the amount; with none in the chest nothing happens.
    if (const auto owned = materialService->GetAtChest(block->code))
        materialService->ReduceMaterialAtChest(block->code, owned->amount);
    co_return;
}

Routine<> WdScriptPresenter::PlayHistory(Ref<WdScHistory> block) {
    historyService->AddActionHistory(block->history);
    co_return;
}

Routine<> WdScriptPresenter::PlayAreaFlag(Ref<WdScAddAreaFlag> block) {
    world->area->entity->AddFlag(block->flag);
    co_return;
}

// Settles what a reward is before it enters both lists, so that the popup shows what
// grantEarnedRewards hands out. An artifact with code 0 stands for a random one; if the draw gives
// 0 as well, a material takes its place.
void WdScriptPresenter::collect(WdReward reward) {
    constexpr int consolation = 52;
    if (reward.type == WdRewardType::Artifact && reward.code == 0) {
        reward.code = artifactService->GetRandomArtifactCode();
        if (reward.code == 0) reward = WdReward::Build(WdRewardType::Material, consolation, 3);
    }
    rewards.push_back(reward);
    unshown.push_back(reward);
}

/// It isn't told again: whatever is still given for it belongs to the player from now on, too. What a quest
/// pays stands under no condition.
void WdScriptPresenter::finishQuest(const Ref<WdScReward>& first) {
    // The caller has collected `first` already. With the blocks reward A, talk, reward B, reward C
    // and A as `first`, the flag turns true only after A was looked at, so B and C are added and
    // both lists hold A, B, C.
    bool isLater = false;
    for (const Ref<WdScBlock>& block : script->profile->blocks) {
        const auto gift = cast<WdScReward>(block);
        if (gift && isLater) collect(gift->reward);
        isLater = isLater || gift == first;
    }
    questService->CompleteQuest(script->rule->code);
    // Marks everything in the list as earned, so that breaking off the rest of the scene no longer
    // costs the player a reward.
    earnRewards();
}

Routine<> WdScriptPresenter::PlayReward(Ref<WdScReward> block) {
    // Empty means that nothing was collected ahead, and the block brings its own reward. Otherwise
    // finishQuest has collected it, and only its turn to be shown has come: collecting it again
    // would pay twice.
    if (unshown.empty()) {
        collect(block->reward);
        if (completesQuest()) finishQuest(block);
    }
    const WdReward reward = unshown.front();
    unshown.erase(unshown.begin());
    world->eventBus->onRewardReceived.Fire(reward);
    co_await ui().popups->OpenPopupWait(WduPopupType::Reward, reward);
}

Routine<> WdScriptPresenter::PlayQuest(Ref<WdScQuest> block) {
    const Ref<WdNpc> npc =
        block->target.type == WdUnitType::Npc ? world->area->GetNpc(block->target.no) : nullptr;
    // The giver must be an npc in the current area; a missing one costs a line in the log, and the
    // script goes on.
    if (npc) {
        questService->AddNewQuest(*npc, script->rule->code);
    } else {
        log::error("can not found npc " + block->target.ToString());
    }
    co_return;
}

Routine<> WdScriptPresenter::PlayQuestComplete(Ref<WdScQuestComplete> block) {
    questService->CompleteQuest(block->code);
    co_return;
}

Routine<> WdScriptPresenter::PlayRecoverHero(Ref<WdScRecoverHero>) {
    world->hero->stats()->RecoverAll();
    co_return;
}

Routine<> WdScriptPresenter::PlayOpenPortal(Ref<WdScOpenPortal> block) {
    world->area->OpenPortal(block->code, block->value);
    co_return;
}

// --- Popups, and what lies outside of the world

Routine<> WdScriptPresenter::PlayPopup(Ref<WdScPopup> block) {
    co_await ui().popups->OpenPopupWait(block->type, {});
}

Routine<> WdScriptPresenter::PlayReadScroll(Ref<WdScReadScroll> block) {
    co_await ui().popups->OpenPopupWait(WduPopupType::Blueprint, block->code);
    co_await seconds(0.25);
}

Routine<> WdScriptPresenter::PlayBackUp(Ref<WdScBackUp>) {
    // Not awaited, so the script goes on while the backup runs.
    if (const auto server = ui().dashboard->_authPresenter) ::run(nullptr, server->Backup());
    co_return;
}

Routine<> WdScriptPresenter::PlayReview(Ref<WdScReview>) { co_await ReviewPresenter::ShowReviewPopup(); }

/// The game begins anew with the intro, which reads what was saved here.
Routine<> WdScriptPresenter::PlayNewGame(Ref<WdScNewGame>) {
    accountService->account->partyOpen = true;
    accountService->Save();
    WdSharedData& shared = settingService->value->shared;
    // SetNextGame must have chosen the type before this block, and for a scenario the mode too.
    // With any other type only the account is saved before the intro.
    if (nextGameType == WorldType::Party) {
        worldSaveService->ChangeType(WorldType::Party);
        shared.nextGameMode = WdGameMode::Normal;
        shared.nextMethod = WdAreaEntranceMethod::Boot;
        App::mainUI->SwitchScene(SceneType::World);
    } else if (nextGameType == WorldType::Scenario) {
        worldSaveService->NewScenario();
        shared.nextGameMode = nextGameMode;
        settingService->Sync(true);
    }
    App::mainUI->SwitchScene(SceneType::Intro);
    co_return;
}

// --- Branches

Routine<> WdScriptPresenter::PlayIf(Ref<WdScIf> block) {
    skipFlag = true;  // also when the condition can't be read
    // One flag serves all conditions, so branches don't nest: the first EndIf ends the skipping,
    // whichever If it was written for.
    skipFlag = !IsSatisfied(*block);
    co_return;
}

Routine<> WdScriptPresenter::PlayIfAll(Ref<WdScIfAll> block) {
    skipFlag = true;
    // Stops at the first condition that fails. An empty list counts as satisfied, and the branch
    // is played.
    skipFlag = !std::ranges::all_of(block->conditions, [this](const auto& c) { return IsSatisfied(c); });
    co_return;
}

Routine<> WdScriptPresenter::PlayEndIf(Ref<WdScEndIf>) {
    skipFlag = false;
    co_return;
}

// Ends a part and the script around it alike, since playBlocks tests the flag before each block at
// every depth. It isn't a break-off: brokenOff stays as it is, so OnScriptDone still pays the
// rewards and records the script.
Routine<> WdScriptPresenter::PlayStop(Ref<WdScStop>) {
    stopFlag = true;
    co_return;
}

Routine<> WdScriptPresenter::PlaySubScript(Ref<WdScSubScript> block) {
    if (block->subScript) {
        co_await playBlocks(block->subScript);
    } else {
        log::error("a part without a script");
    }
    // A part that was broken off must not be recorded as told, and code 0 leaves no record. Once a
    // part is recorded, the rewards collected so far are earned at once, even if the rest of the
    // script is broken off.
    if (brokenOff || block->code == 0) co_return;
    scriptService->DoneScript(block->code);
    earnRewards();
}
