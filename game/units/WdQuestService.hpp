#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/base/Repository.hpp"

class RuleService;
class WdMaterialService;
class WdNpc;
class WdPetService;
class WorldService;

ENUM(WdQuestState, None, InProgress, Complete)

/// A request that somebody has made to the player.
struct WdQuestEntity : Object {
    int code = 0;   // of the script that gave it and of its row
    int owner = 0;  // code of who gave it
    WdQuestState state{};
    int openAt = 0, doneAt = 0;  // seconds of game time

    int pk() const { return code; }
    int index1() const { return owner; }
    void fields(rec::Fields& v);
};

class WdQuestRepository : public Repository2<WdQuestEntity> {};

class WdQuestService : public Object {
    AutoWired<WdQuestRepository> repository;
    AutoWired<WorldService> worldService;
    AutoWired<RuleService> ruleService;
    AutoWired<WdMaterialService> materialService;
    AutoWired<WdPetService> petService;

  public:
    void AddNewQuest(WdNpc& npc, int code);
    /// None when it was never given.
    Ref<WdQuestEntity> GetQuest(int code) const { return repository->Read(code); }
    Ref<WdQuestEntity> GetInProgressNpcQuest(int npc) const;
    /// Whether what it asks for is there now.
    bool IsSatisfied(const WdQuestEntity& quest) const;
    /// Takes the materials; without them the quest goes on.
    void CompleteQuest(int code);
    void Delete(int code) { repository->Delete(code); }
};
