/*
 * Ties the columns of the story tables to their rows and turns packed or numbered columns into
 * lists: script conditions, required unlocks, tube colours and slash-separated numbers. The first
 * three are built once by afterRead(), the last is parsed anew at each call.
 */
#include "game/world/RuleStoryRows.hpp"

#include "game/world/RuleItemTypes.hpp"

void RuleScript::fields(rec::Fields& v) {
    v("code", code)("unitType", unitType)("unitCode", unitCode);
    v("type", type)("priority", priority)("fire", fire);
    v("condition1Type", condition1Type)("condition1Value", condition1Value);
    v("condition2Type", condition2Type)("condition2Value", condition2Value);
    v("condition3Type", condition3Type)("condition3Value", condition3Value);
}

void RuleScript::afterRead() {
    // Unused conditions stay in the list, so an index always matches the number of its columns.
    conditions = {{condition1Type, condition1Value},
                  {condition2Type, condition2Value},
                  {condition3Type, condition3Value}};
}

void RuleQuest::fields(rec::Fields& v) { v("code", code)("type", type)("v1", v1)("v2", v2); }

void RuleVariable::fields(rec::Fields& v) { v("key", key)("value", value); }

std::vector<int> RuleVariable::GetIntListValue() const {
    std::vector<int> values;
    for (std::string_view rest = value;;) {
        size_t slash = rest.find('/');
        // For "2/5/9" this takes 2, then 5, and then 9, where no slash is left and the whole rest
        // is the last number. A part that is no int makes parseCell() throw.
        values.push_back(parseCell<int>(rest.substr(0, slash)));
        if (slash == rest.npos) return values;
        rest.remove_prefix(slash + 1);
    }
}

void RuleUnlock::fields(rec::Fields& v) {
    v("no", no)("type", type)("code", code)("x", x)("y", y);
    v("required1", required1)("required2", required2)("page", page)("visible", visible)("hidden", hidden);
}

void RuleUnlock::afterRead() {
    pos = {x, y};
    required.clear();
    for (int node : {required1, required2})
        if (node > 0) required.push_back(node);
}

void RuleCredit::fields(rec::Fields& v) { v("type", type)("key", key)("value", value)("url", url); }

void RuleTube::fields(rec::Fields& v) { v("level", level)("no", no)("colorKeys", colorKeys); }

void RuleTube::afterRead() {
    colors.clear();
    // A blank cell is an empty tube. Without this check its spaces would become colours of -32.
    if (colorKeys.find_first_not_of(" \t") == std::string::npos) return;
    // The letter A has the code 65, so "ABA" becomes 1, 2, 1.
    for (char letter : colorKeys) colors.push_back(letter - 64);
}
