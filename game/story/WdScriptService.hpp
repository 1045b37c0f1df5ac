#pragma once
#include "game/base/BeanContainer.hpp"
#include "game/story/WdScriptProfile.hpp"
#include "game/units/WdQuestService.hpp"
#include "game/world/RuleStoryRows.hpp"

class RuleService;
class WdAreaService;
class WdBuildingService;
class WdHistoryService;
class WdMaterialService;
class WdNpc;
class WdNpcService;
class WdPetService;
class WdUnit;
class WorldService;

/// A script that is played now or may be next.
struct WdScript : Object {
    Ref<RuleScript> rule;
    Ref<WdScriptProfile> profile;  // none when there is no such file
    WdQuestState questState{};     // of a quest that was given: whether it can be finished
};

/// Chooses what somebody tells, and remembers what was told.
class WdScriptService : public Object {
    AutoWired<RuleService> ruleService;
    AutoWired<WorldService> worldService;
    AutoWired<WdHistoryService> historyService;
    AutoWired<WdMaterialService> materialService;
    AutoWired<WdNpcService> npcService;
    AutoWired<WdPetService> petService;
    AutoWired<WdBuildingService> buildingService;
    AutoWired<WdAreaService> areaService;
    AutoWired<WdQuestService> questService;
    AutoWired<WdScriptLogRepository> logRepository;

  public:
    /// `unit`: who is spoken to, none for scenes of the hero.
    using Checker = std::function<bool(WdUnit* unit, const RuleScript& rule, const WdScriptCondition& c)>;
    std::map<ScriptConditionType, Checker> conditionCheckers;

    void PostInitialize();
    /// Announces the scene that begins by itself here and now, if there is one.
    void CheckStartSceneScript();

    /// The first scene of the main hero that may play, or none.
    Ref<RuleScript> GetCurrentHeroScript();
    /// Whether or not its conditions hold.
    Ref<WdScript> GetHeroScript(Ref<RuleScript> rule);
    /// One of the most important ones that may play, drawn anew each time, or none.
    Ref<WdScript> GetScript(WdNpc& npc);
    /// Finds its file.
    void AttachProfile(WdScript& script);
    bool CheckCondition(WdUnit* unit, const RuleScript& rule);

    Ref<WdScriptLogEntity> GetLog(int code) const { return logRepository->Read(code); }
    /// Counts a play. Scripts without a row have the code 0 and aren't counted.
    void DoneScript(int code);

  private:
    void OnBoot();
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { CheckStartSceneScript(); }
    bool holds(WdUnit* unit, const RuleScript& rule, const WdScriptCondition& condition) const;
    void addTalkCheckers();
    void addOwnershipCheckers();
    void addHistoryCheckers();
    void addDeckCheckers();
    int playCount(int code) const;
    int chestAmount(int material) const;
    Ref<WdAreaEntity> village() const;
};
