// Scripts, quests and the tubes of the puzzle.
#include "TableCheck.hpp"
#include "game/world/WdHistory.hpp"

// Digits only: an empty text, a sign, a blank or a decimal point all make it false.
static bool isNumber(const std::string& text) {
    return !text.empty() && text.find_first_not_of("0123456789") == text.npos;
}

/// Empty when a condition can pass, else what is wrong with it.
static std::string faultOf(const WdScriptCondition& condition, bool ofHero) {
    using enum ScriptConditionType;
    // The order in which faultOf tests matters little across types, since each case returns at
    // once; the text it returns is joined to the type and value by the Scripts test.
    RuleService& r = rules();
    const std::string& value = condition.value;
    // valueInt is asked only for plain digits. Anything else becomes -1, which the number < 0
    // tests below report as a missing number.
    int number = isNumber(value) ? condition.valueInt() : -1;
    // Only receives what enumValue writes. The case below uses the returned bool and never reads
    // the step.
    WdActionHistoryType step;
    switch (condition.type) {
        // A fault whatever its value, so no script may carry this type.
        case JobState:
            return "never passes";
        case None:
        case Manual:
        case NoDeckStuff:
        case NoDeckBuilt:
        case HasOneDeck:
            return value.empty() ? "" : "takes no value";
        case NoAreaFlag:
            return value == "BossStartTalk" || value == "BossEndTalk" ? "" : "no such flag";
        case NoActionHistory:
        case HasActionHistory:
            return rec::enumValue(value, step) ? "" : "no such milestone";
        case TalkCount:
            // The owner is tested first, so a hero fails here even with a proper number.
            return ofHero ? "heroes count no talks" : number < 0 ? "needs a number" : "";
        case QuestState:
            return ofHero ? "heroes hold no quests" : "";
        case Before:
        case After: {
            // Searches the scripts of every owner, so a script may wait for one that belongs to
            // somebody else.
            for (const auto& [owner, set] : r.scripts)
                for (const auto& script : set->scripts)
                    if (script->code == number) return "";
            return "no such script";
        }
        case Scroll: {
            const auto& scroll = r.materials.find(number);
            // 0 passes without a row in the table. Any other number must be a material, and one of
            // category Scroll.
            return number == 0 || (scroll && scroll->category == WdResourceCategory::Scroll)
                       ? ""
                       : "no such scroll";
        }
        case Book:
        case HasMaterial:
        case NoMaterial:
            return r.materials.contains(number) ? "" : "no such material";
        case NoBuilding:
        case HasBuilding:
            return r.buildings.contains(number) ? "" : "no such building";
        case HasNpc:
            return r.npc.contains(number) ? "" : "no such person";
        case HasPet:
            return r.pets.contains(number) ? "" : "no such pet";
        case HasLand:
            return number >= 2 && number <= 4 ? "" : "no such land";
        default:
            // Catches each type not named above, a newly added one too. Such a value must be a
            // number, but it is looked up in no table.
            return number < 0 ? "needs a number" : "";
    }
}

TEST(Tables, Scripts) {
    RuleService& r = rules();
    // Lives outside the loop over the owners, so a code must be unique among all scripts and not
    // just within one set.
    std::set<int> seen;
    for (const auto& [owner, set] : r.scripts) {
        bool alwaysTalks = false;
        for (const auto& script : set->scripts) {
            int code = script->code;
            // Takes the breach, not the rule: pass true when something is wrong. The check gets
            // the opposite.
            auto bad = [&](bool breach, const std::string& text) {
                check(!breach, "Script ", code, ": ", text);
            };
            // The insert does two jobs: it records the code and tells by its second value whether
            // the code was new.
            bad(!seen.insert(code).second, "stands there twice");
            bool hero = owner.type == WdUnitType::Hero, npc = owner.type == WdUnitType::Npc;
            // Only heroes and persons are looked up. Owners of another type pass unchecked.
            bad((hero && !r.hero.contains(owner.no)) || (npc && !r.npc.contains(owner.no)),
                "an owner that does not exist");
            // Whole-number division: person 12 owns 12000 to 12999, as 12999 / 1000 is still 12.
            bad(npc && code / 1000 != owner.no, "a person owns the thousand of its number");
            // Compares two bools, so it fails both for a quest script without a Quest row and for
            // a Quest row whose script has another type.
            bad((script->type == ScriptType::Quest) != r.quests.contains(code),
                "quest scripts and Quest rows go together");
            for (const WdScriptCondition& condition : script->conditions) {
                std::string fault = faultOf(condition, hero);
                bad(!fault.empty(), str(rec::enumName(condition.type), ' ', condition.value, ": ", fault));
            }
            // all_of is true for an empty list, so a script with no conditions counts as well as
            // one whose conditions are all None. One such script is enough for the whole set.
            alwaysTalks |= script->fire == ScriptFireType::Normal && script->type != ScriptType::Quest &&
                           std::all_of(script->conditions.begin(), script->conditions.end(),
                                       [](const auto& c) { return c.type == ScriptConditionType::None; });
        }
        check(owner.type != WdUnitType::Npc || alwaysTalks, "Script: ", owner.ToString(),
              " may fall silent: one talk without conditions is needed");
    }
    constexpr int overcast = 10;  // is there only while his scene plays
    for (const auto& [code, npc] : r.npc)
        check(code == overcast || r.scripts.contains({WdUnitType::Npc, code}), "Script: nothing for NPC ",
              code);
    // Talk of an arrival that was missed must not hide the talk of the victory.
    std::vector<int> order;
    // Keeps the order of the set, because the checks below compare positions and not codes.
    for (const auto& script : r.scripts.at({WdUnitType::Hero, 1})->scripts) order.push_back(script->code);
    // Gives end() for a code that is not there. A missing victory therefore fails the comparison,
    // while a missing arrival passes, as every found place lies before end().
    auto place = [&](int code) { return std::find(order.begin(), order.end(), code); };
    for (auto [victory, arrival] : {std::pair{114, 113}, {117, 116}, {120, 119}, {123, 122}, {125, 124}})
        check(place(victory) < place(arrival), "Script ", victory, " stands before ", arrival);
    // Started by hand when a run begins.
    for (int code : {101, 102}) {
        // Both codes must be in the set of hero 1, and only the first condition is compared with
        // Manual.
        const auto& own = r.scripts.at({WdUnitType::Hero, 1})->scripts;
        check(std::any_of(own.begin(), own.end(),
                          [&](const auto& s) {
                              return s->code == code && s->condition1Type == ScriptConditionType::Manual;
                          }),
              "Script ", code, " belongs to hero 1 and is started by hand");
    }
}

TEST(Tables, Quests) {
    RuleService& r = rules();
    // Priorities already taken by quests, kept by the number of the owner.
    std::map<int, std::set<ScriptPriority>> open;
    for (const auto& [code, quest] : r.quests) {
        // The amount in v2 must be positive as well; a known material with 0 pieces fails.
        if (quest->type == WdQuestReqType::Material)
            check(r.materials.contains(quest->v1Int()) && quest->v2Int() > 0, "Quest ", code,
                  " asks for an unknown thing");
        if (quest->type == WdQuestReqType::RescuePet)
            check(r.pets.contains(quest->v1Int()), "Quest ", code, " looks for an unknown pet");
        for (const auto& [owner, set] : r.scripts)
            for (const auto& script : set->scripts)
                if (script->code == code)
                    check(open[owner.no].insert(script->priority).second, "Quest ", code,
                          ": another quest of the same priority could be open at the same person");
    }
}

using Tubes = std::vector<std::string>;

// A tube is done when it is empty or holds four equal units. "AAAA" passes; "AAA" does not, though
// it has one colour, because its fourth unit lies elsewhere.
static bool isSorted(const Tubes& tubes) {
    return std::all_of(tubes.begin(), tubes.end(), [](const std::string& tube) {
        return tube.empty() || (tube.size() == 4 && tube.find_first_not_of(tube[0]) == tube.npos);
    });
}
/// Pours what lies on top of one tube into another. False when that can't be or helps nobody.
static bool pour(std::string& from, std::string& to) {
    // The end of the string is the top of the tube. The empty test must come first, since back()
    // needs at least one unit.
    if (from.empty() || to.size() == 4 || (!to.empty() && to.back() != from.back())) return false;
    // Counts the equal units on top. In "ABB" the last other colour is at 0, so run is 3 - 1 = 2.
    // With a single colour the search gives npos, npos + 1 wraps to 0 and run is the whole size.
    size_t run = from.size() - (from.find_last_not_of(from.back()) + 1);
    // Moving a tube of one colour into an empty one would only swap the two tubes.
    if (to.empty() && run == from.size()) return false;
    // Pours as much as fits: a run of 3 onto 2 units moves 2 and leaves 1 behind.
    size_t amount = std::min(run, 4 - to.size());
    // Must happen before the resize, which may remove the very unit whose colour is read here.
    to.append(amount, from.back());
    from.resize(from.size() - amount);
    return true;
}
// Searches depth first: takes the newest state, tries each pour from it and puts the results back
// on the pile. False means that no solution was found, either because the states ran out or
// because the limit was reached.
static bool canBeSorted(const Tubes& start) {
    std::set<Tubes> seen;
    std::vector<Tubes> todo{start};
    // The limit on distinct states bounds time and memory. A level that needs more is reported as
    // unsortable.
    while (!todo.empty() && seen.size() < 200000) {
        Tubes now = todo.back();
        todo.pop_back();
        if (isSorted(now)) return true;
        // Sorting the copy makes states equal that differ only in the order of their tubes, which
        // keeps the search from visiting them again.
        Tubes key = now;
        std::sort(key.begin(), key.end());
        if (!seen.insert(key).second) continue;
        for (size_t i = 0; i < now.size(); ++i)
            for (size_t k = 0; k < now.size(); ++k) {
                // pour changes both strings, so each attempt needs its own copy of the state.
                Tubes next = now;
                // Without i != k, pour would get the same string as source and target.
                if (i != k && pour(next[i], next[k])) todo.push_back(next);
            }
    }
    return false;
}

TEST(Tables, TubesCanBeSorted) {
    for (const auto& [level, set] : rules().tubeSet) {
        Tubes tubes;
        std::map<char, int> units;
        for (const auto& tube : set->tubes) {
            // Runs before the tube is added, so the size of tubes is the position that the number
            // must match.
            check(tube->no == int(tubes.size()) && tube->colorKeys.size() <= 4, "Tube ", level, ' ', tube->no,
                  ": counted from 0, 4 units at most");
            tubes.push_back(tube->colorKeys);
            for (char color : tube->colorKeys) ++units[color];
        }
        // Only colours that occur are in the map, so a level may use fewer than the seven letters,
        // but each one used must fill exactly one tube.
        for (auto [color, count] : units)
            check(color >= 'A' && color <= 'G' && count == 4, "Tube ", level,
                  ": 4 units of each colour, not of ", color);
        check(canBeSorted(tubes), "Tube ", level, " can't be sorted");
    }
}
