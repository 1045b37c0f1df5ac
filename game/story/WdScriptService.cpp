/*
 * Picks the script that somebody tells next and keeps count of those played. A rule passes
 * CheckCondition when its one-time and quest limits allow it and all its conditions hold; these
 * are looked up by type in conditionCheckers, which PostInitialize has to fill first. Scenes of
 * the hero go out as a bare rule through an event, after boot and at each area start, while
 * GetScript returns a rule together with its profile. DoneScript writes the log that one-time
 * rules and the play count, Before and After checks read, so they know of a play once it is
 * reported there.
 */
#include "game/story/WdScriptService.hpp"

#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/base/Shuffle.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdNpc.hpp"
#include "game/units/WdNpcService.hpp"
#include "game/units/WdPetService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldService.hpp"

BEAN(Service, WdScriptService);

void WdScriptService::PostInitialize() {
    worldService->eventBus->onBoot.Add(this, &WdScriptService::OnBoot);
    worldService->eventBus->onPostBoot.Add(this, &WdScriptService::CheckStartSceneScript);
    // Emptied before it is filled, so a second call leaves no checkers from before.
    conditionCheckers.clear();
    addTalkCheckers();
    addOwnershipCheckers();
    addHistoryCheckers();
    addDeckCheckers();
}

void WdScriptService::OnBoot() {
    // This bus belongs to the world, not to the service, so it is joined at boot and not already
    // in PostInitialize.
    worldService->world->eventBus->onAreaStart.Add(this, &WdScriptService::OnAreaStart);
}

void WdScriptService::CheckStartSceneScript() {
    // Sends the bare rule: no profile has been looked for yet.
    if (const Ref<RuleScript> rule = GetCurrentHeroScript())
        worldService->world->eventBus->onStartSceneScript.Fire(rule);
}

// --- The choice

Ref<RuleScript> WdScriptService::GetCurrentHeroScript() {
    const auto own = ruleService->scripts.find(worldService->world->hero->key());
    if (!own) return nullptr;
    // The order of the list decides, not the priority as in GetScript: if rules of priority 1 and
    // 5 both hold, the one that stands first wins. Nobody is spoken to, hence the nullptr.
    for (const Ref<RuleScript>& rule : own->scripts)
        if (CheckCondition(nullptr, *rule)) return rule;
    return nullptr;
}

Ref<WdScript> WdScriptService::GetHeroScript(Ref<RuleScript> rule) {
    // Conditions aren't asked here; GetScript has checked them before it calls this. The result
    // may come without a profile.
    auto script = make<WdScript>();
    script->rule = rule;
    AttachProfile(*script);
    return script;
}

Ref<WdScript> WdScriptService::GetScript(WdNpc& npc) {
    const auto own = ruleService->scripts.find(npc.key());
    if (!own) {
        log::error("no script for " + npc.key().ToString());
        return nullptr;
    }
    std::vector<Ref<RuleScript>> best;
    for (const Ref<RuleScript>& rule : own->scripts) {
        if (!CheckCondition(&npc, *rule)) continue;
        // best holds rules of a single priority. If rules of priority 1, 3, 2 and 3 hold, the
        // first 3 throws out the 1, the 2 is passed over and the second 3 joins, so two are left
        // to draw from. The test for empty must come before front().
        if (!best.empty() && rule->priority > best.front()->priority) best.clear();
        if (best.empty() || rule->priority == best.front()->priority) best.push_back(rule);
    }
    if (best.empty()) return nullptr;
    Shuffle(best);
    return GetHeroScript(best.front());
}

void WdScriptService::AttachProfile(WdScript& script) {
    // Code 120 gives Script/Script120. A quest that was given adds its state, as in
    // Script/Script120_InProgress, so a quest has a file of its own for each stage. Before it is
    // given, the plain path stays.
    std::string path = str("Script/Script", script.rule->code);
    script.questState = WdQuestState::None;
    const Ref<WdQuestEntity> quest =
        script.rule->type == ScriptType::Quest ? questService->GetQuest(script.rule->code) : nullptr;
    if (quest) {
        // Asked anew: what was there a second ago may be spent.
        const bool satisfied = questService->IsSatisfied(*quest);
        // Complete means here that the demands are met at this moment. It isn't the state stored
        // in the quest, which CheckCondition looks at.
        script.questState = satisfied ? WdQuestState::Complete : WdQuestState::InProgress;
        path += str('_', rec::enumName(script.questState));
    }
    script.profile = LoadProfile<WdScriptProfile>(path);
    if (!script.profile) log::error(str("no script profile for code ", script.rule->code));
}

bool WdScriptService::CheckCondition(WdUnit* unit, const RuleScript& rule) {
    // One logged play is enough to bar a one-time rule.
    if (rule.fire == ScriptFireType::Onetime && GetLog(rule.code)) return false;
    if (rule.type == ScriptType::Quest) {
        const Ref<WdQuestEntity> quest = questService->GetQuest(rule.code);
        if (quest && quest->state == WdQuestState::Complete) return false;
    }
    // Stops at the first condition that fails. A rule without conditions holds.
    return std::ranges::all_of(rule.conditions,
                               [&](const WdScriptCondition& c) { return holds(unit, rule, c); });
}

bool WdScriptService::holds(WdUnit* unit, const RuleScript& rule, const WdScriptCondition& condition) const {
    const auto checker = conditionCheckers.find(condition.type);
    // A type without a checker doesn't stand in the way. One that must not hold needs an entry
    // that says so, as JobState and Manual have.
    if (checker == conditionCheckers.end()) return true;
    try {
        // A checker that throws a standard exception costs just its own rule: the condition counts
        // as not met and the choice goes on with the others.
        return checker->second(unit, rule, condition);
    } catch (const std::exception& e) {
        log::error(str("script ", rule.code, ", ", rec::enumName(condition.type), ": ", e.what()));
        return false;
    }
}

void WdScriptService::DoneScript(int code) {
    if (code == 0) return;
    // The entry is made at the first play, with a count of 1. That it exists therefore means
    // played at least once, which Before, After and the one-time check rely on.
    if (const Ref<WdScriptLogEntity> log = GetLog(code)) {
        ++log->count;
        return;
    }
    auto log = make<WdScriptLogEntity>();
    log->no = code;
    log->count = 1;
    logRepository->Create(log);
}

// --- The conditions

int WdScriptService::playCount(int code) const {
    const Ref<WdScriptLogEntity> log = GetLog(code);
    return log ? log->count : 0;
}

int WdScriptService::chestAmount(int material) const {
    const Ref<WdMaterialEntity> owned = materialService->GetAtChest(material);
    return owned ? owned->amount : 0;
}

Ref<WdAreaEntity> WdScriptService::village() const { return areaService->GetArea(WdAreaKey::village); }

void WdScriptService::addTalkCheckers() {
    using Type = ScriptConditionType;
    // Rules with these types don't pass CheckCondition; they can still be had through
    // GetHeroScript, which doesn't ask.
    auto never = [](WdUnit*, const RuleScript&, const WdScriptCondition&) { return false; };
    auto& check = conditionCheckers;
    check[Type::JobState] = check[Type::Manual] = never;
    // Equal, not at least: with the value 2 the rule holds at a talk count of 2 and no longer at
    // 3.
    check[Type::TalkCount] = [](WdUnit* unit, const RuleScript&, const WdScriptCondition& c) {
        const Ref<WdNpc> npc = WdUnitUtil::ToNpc(unit);
        return npc && npc->entity->talkCount == c.valueInt();
    };
    check[Type::QuestState] = [](WdUnit* unit, const RuleScript&, const WdScriptCondition& c) {
        const Ref<WdNpc> npc = WdUnitUtil::ToNpc(unit);
        return npc && npc->quest && npc->quest->state == c.GetEnumValue<WdQuestState>();
    };
    // Counts the plays of the rule itself; the value 0 asks that it hasn't been played yet. For
    // Before and After the value is the code of a script instead.
    check[Type::ScriptPlayCount] = [this](WdUnit*, const RuleScript& rule, const WdScriptCondition& c) {
        return playCount(rule.code) == c.valueInt();
    };
    check[Type::Before] = [this](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        return !GetLog(c.valueInt());
    };
    check[Type::After] = [this](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        return bool(GetLog(c.valueInt()));
    };
}

void WdScriptService::addOwnershipCheckers() {
    using Type = ScriptConditionType;
    auto& check = conditionCheckers;
    check[Type::Scroll] = [this](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        // The value 0 asks for a scroll of whatever kind, another value for that one in the chest.
        return c.valueInt() == 0 ? materialService->HasScroll() : chestAmount(c.valueInt()) > 0;
    };
    check[Type::Book] =
        check[Type::HasMaterial] = [this](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
            return chestAmount(c.valueInt()) > 0;
        };
    check[Type::NoMaterial] = [this](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        return !materialService->GetAtChest(c.valueInt());
    };
    check[Type::HasBuilding] = [this](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        return !buildingService->GetBuildingsByCode(c.valueInt()).empty();
    };
    check[Type::NoBuilding] = [this](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        return buildingService->GetBuildingsByCode(c.valueInt()).empty();
    };
    check[Type::HasNpc] = [this](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        return bool(npcService->Get(c.valueInt()));
    };
    check[Type::HasPet] = [this](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        return bool(petService->GetByCode(c.valueInt()));
    };
}

void WdScriptService::addHistoryCheckers() {
    using Type = ScriptConditionType;
    auto& check = conditionCheckers;
    // Reads the area anew at each call, so the checks follow the hero from place to place. The
    // checkers copy this lambda, since the local is gone by the time they run.
    auto here = [this] { return worldService->world->area->key(); };
    check[Type::SceneStart] = [here](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        return here().code() == c.valueInt();
    };
    check[Type::DungeonClear] = [this, here](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        const Ref<World> world = worldService->world;
        // A hero who died gets no such scene, even where the area is cleared.
        return !world->hero->IsDead() && here().code() == c.valueInt() && world->area->IsCleared();
    };
    check[Type::NoAreaFlag] = [this](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        return !worldService->world->area->entity->HasFlag(c.GetEnumValue<WdAreaFlag>());
    };
    check[Type::DayGE] = [this](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        // Both ends count: DayGE 3 together with DayLE 5 holds on days 3, 4 and 5.
        return worldService->world->time.days() >= c.valueInt();
    };
    check[Type::DayLE] = [this](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        return worldService->world->time.days() <= c.valueInt();
    };
    check[Type::ClearCountEq] = [this, here](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        // The clear and play counts are those of the area the hero is in; HasClearLog takes the
        // area from its value.
        return historyService->GetClearedLevel(here()) == c.valueInt();
    };
    check[Type::ClearCountGe] = [this, here](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        return historyService->GetClearedLevel(here()) >= c.valueInt();
    };
    check[Type::PlayCountEq] = [this, here](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        return historyService->GetPlayedLevel(here()) == c.valueInt();
    };
    check[Type::PlayCountGe] = [this, here](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        return historyService->GetPlayedLevel(here()) >= c.valueInt();
    };
    check[Type::HasClearLog] = [this](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        return historyService->GetClearedLevel(WdAreaKey::From(c.valueInt())) > 0;
    };
    check[Type::HasActionHistory] = [this](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        return historyService->HasActionHistory(c.GetEnumValue<WdActionHistoryType>());
    };
    check[Type::NoActionHistory] = [this](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        return !historyService->HasActionHistory(c.GetEnumValue<WdActionHistoryType>());
    };
}

void WdScriptService::addDeckCheckers() {
    using Type = ScriptConditionType;
    // Being constexpr, these can be used in the checker without a capture.
    constexpr int deckStuff = 823, deckStuffNode = 64;
    auto& check = conditionCheckers;
    check[Type::HasLand] = [this](WdUnit*, const RuleScript&, const WdScriptCondition& c) {
        const Ref<WdAreaEntity> home = village();
        // Without a village the answer is no, here as in NoDeckBuilt: a village that isn't found
        // doesn't pass for one without a deck.
        return home && std::ranges::count(home->unlocked, c.valueInt()) > 0;
    };
    check[Type::NoDeckStuff] = [this](WdUnit*, const RuleScript&, const WdScriptCondition&) {
        // Both must be missing: the material in the chest or the unlocked node alone makes this
        // false.
        return !materialService->GetAtChest(deckStuff) &&
               !worldService->world->player()->IsUnlockedInScenario(deckStuffNode);
    };
    check[Type::NoDeckBuilt] = [this](WdUnit*, const RuleScript&, const WdScriptCondition&) {
        const Ref<WdAreaEntity> home = village();
        return home && home->bp->deck.empty();
    };
    check[Type::HasOneDeck] = [this](WdUnit*, const RuleScript&, const WdScriptCondition&) {
        const Ref<WdAreaEntity> home = village();
        // One duckboard in the chest is enough, whatever the village looks like; otherwise its
        // deck must have exactly one entry. Two in the chest and an empty deck fail.
        return chestAmount(WdMaterialService::duckboard) == 1 || (home && home->bp->deck.size() == 1);
    };
}
