/*
 * Keeps the requests made to the player, from giving to completion. A quest is stored under its
 * code and can be found by who gave it; what it asks for is read from its rule when needed, not
 * copied into the record. IsSatisfied only looks, while CompleteQuest takes the materials and
 * closes the quest.
 */
#include "game/units/WdQuestService.hpp"

#include "game/units/WdMaterialService.hpp"
#include "game/units/WdNpc.hpp"
#include "game/units/WdPetService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"

BEAN(Repository, WdQuestRepository);
BEAN(Service, WdQuestService);

void WdQuestEntity::fields(rec::Fields& v) {
    v("code", code)("owner", owner)("state", state)("openAt", openAt)("doneAt", doneAt);
}

void WdQuestService::AddNewQuest(WdNpc& npc, int code) {
    auto quest = make<WdQuestEntity>();
    quest->code = code;
    quest->owner = npc.code();
    quest->state = WdQuestState::InProgress;
    // Cut down to whole seconds: 12.9 is kept as 12.
    quest->openAt = int(worldService->world->time.timestamp);
    repository->Create(quest);
}

Ref<WdQuestEntity> WdQuestService::GetInProgressNpcQuest(int npc) const {
    // Completed quests keep their giver, so the state has to be tested as well.
    for (const Ref<WdQuestEntity>& quest : repository->ReadAllIndex1(npc))
        if (quest->state == WdQuestState::InProgress) return quest;
    return nullptr;
}

bool WdQuestService::IsSatisfied(const WdQuestEntity& quest) const {
    Ref<RuleQuest> rule = ruleService->quests.at(quest.code);
    switch (rule->type) {
        case WdQuestReqType::Material: {
            Ref<WdMaterialEntity> owned = materialService->GetAtChest(rule->v1Int());
            // v1 names the material and v2 the amount: with 7 and 10, the chest needs at least 10
            // of material 7. No record at the chest counts as not enough.
            return owned && owned->amount >= rule->v2Int();
        }
        case WdQuestReqType::RescuePet:
            // Asks with the default owner, 1, so a pet of another hero doesn't count.
            return bool(petService->GetByCode(rule->v1Int()));
        default:
            log::error(str("Need request type check logic:", rec::enumName(rule->type)));
            return false;
    }
}

void WdQuestService::CompleteQuest(int code) {
    Ref<WdQuestEntity> quest = GetQuest(code);
    // A second call for the same quest ends here, so its materials aren't taken twice.
    if (!quest || quest->state != WdQuestState::InProgress) return;
    Ref<RuleQuest> rule = ruleService->quests.at(code);
    // The materials are taken before the state changes, so a shortage leaves the quest in
    // progress. Other kinds aren't tested here; that is up to IsSatisfied.
    if (rule->type == WdQuestReqType::Material &&
        !materialService->ReduceMaterialAtChest(rule->v1Int(), rule->v2Int()))
        return;
    quest->state = WdQuestState::Complete;
    quest->doneAt = int(worldService->world->time.timestamp);
    worldService->world->eventBus->onNpcQuestComplete.Fire(quest);
}
