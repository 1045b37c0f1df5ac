#pragma once
// Scripts, quests, single values, unlocks, credits and the tube puzzle.
#include "game/world/RuleRow.hpp"
#include "game/world/RuleStoryTypes.hpp"
#include "game/world/WdUnitAction.hpp"
#include "game/world/WdVec.hpp"

enum class WdResourceType : int;

/// The value that a text cell holds; throws when it holds something else.
template <class T>
T parseCell(std::string_view cell) {
    T value{};
    if (!rec::readText(cell, &value, rec::typeOf<T>()))
        throw std::runtime_error(str('"', cell, "\" is no ", rec::typeName<T>()));
    return value;
}

struct WdScriptCondition {
    ScriptConditionType type{};
    std::string value;

    int valueInt() const { return parseCell<int>(value); }
    /// Of an enumeration: the name of a member or its number.
    template <class E>
    E GetEnumValue() const {
        return parseCell<E>(value);
    }
};

struct RuleScript : Object {
    int code = 0;
    WdUnitType unitType{};
    int unitCode = 0;
    ScriptType type{};
    ScriptPriority priority{};
    ScriptFireType fire{};
    ScriptConditionType condition1Type{};
    std::string condition1Value;
    ScriptConditionType condition2Type{};
    std::string condition2Value;
    ScriptConditionType condition3Type{};
    std::string condition3Value;
    // derived
    std::vector<WdScriptCondition> conditions;  // always three

    WdUnitKey unitKey() const { return {unitType, unitCode}; }
    void afterRead();
    void fields(rec::Fields& v);
};

struct RuleScriptSet : Object {
    WdUnitKey owner;
    std::vector<Ref<RuleScript>> scripts;
    explicit RuleScriptSet(WdUnitKey owner) : owner(owner) {}
    void Add(Ref<RuleScript> row) { scripts.push_back(row); }
};

/// Material: v2 of material v1. RescuePet: pet v1.
struct RuleQuest : Object {
    int code = 0;
    WdQuestReqType type{};
    std::string v1, v2;

    int v1Int() const { return parseCell<int>(v1); }
    int v2Int() const { return parseCell<int>(v2); }
    void fields(rec::Fields& v);
};

/// One tuning value.
struct RuleVariable : Object {
    WdVariableKey key{};
    std::string value;

    int GetIntValue() const { return parseCell<int>(value); }
    float GetFloatValue() const { return parseCell<float>(value); }
    bool GetBoolValue() const { return parseCell<bool>(value); }
    std::vector<int> GetIntListValue() const;  // "2/5/9"
    void fields(rec::Fields& v);
};

/// One node of an unlock tree.
struct RuleUnlock : Object {
    int no = 0;
    WdResourceType type{};
    int code = 0;
    int x = 0, y = 0;
    int required1 = 0, required2 = 0;  // nodes to unlock first, 0: none
    int page = 0;
    int visible = 0, hidden = 0;
    // derived
    std::vector<int> required;
    WdVecInt pos;

    static int BuildKey(WdResourceType type, int code) { return int(type) * 1000 + code; }
    int key() const { return BuildKey(type, code); }
    void afterRead();
    void fields(rec::Fields& v);
};

struct RuleCredit : Object {
    WdCreditType type{};
    std::string key, value, url;
    void fields(rec::Fields& v);
};

/// One tube of one level of the puzzle.
struct RuleTube : Object {
    int level = 0, no = 0;
    std::string colorKeys;  // a letter per unit of liquid, bottom first
    // derived
    std::vector<int> colors;  // A = 1

    void afterRead();
    void fields(rec::Fields& v);
};

struct RuleTubeSet : Object {
    int level;
    std::vector<Ref<RuleTube>> tubes;
    explicit RuleTubeSet(int level) : level(level) {}
    void Add(Ref<RuleTube> row) { tubes.push_back(row); }
};
