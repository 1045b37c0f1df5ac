/*
 * Ties the columns of the item, material, building and related tables to the members of their
 * rows, and derives what the columns only imply. Each fields() pairs a column name with a member;
 * where a row has an afterRead(), it works on the values filled in that way and so has to come
 * second. Columns for crowd control and recipes are added through ccFields() and recipeFields() of
 * the base rows.
 */
#include "game/world/RuleItemRows.hpp"

#include "game/world/RuleAreaTypes.hpp"
#include "game/world/WdUnitAction.hpp"

void RuleItem::fields(rec::Fields& v) {
    v("code", code)("type", type)("dropLvFrom", dropLvFrom)("dropLvTo", dropLvTo);
    v("v1", v1)("v2", v2)("v3", v3)("v4", v4)("power", power);
}

void RuleItemLevel::fields(rec::Fields& v) { v("level", level)("boost", boost); }

void RuleItemDrop::fields(rec::Fields& v) {
    v("code", code)("itemDropRate", itemDropRate)("magicRate", magicRate);
    v("rareRate", rareRate)("uniqueRate", uniqueRate);
}

void RuleItemMagic::fields(rec::Fields& v) {
    v("code", code)("statType", statType)("v1", v1)("v2", v2)("v3", v3)("v4", v4)("v5", v5);
    v("target1", target1)("target2", target2)("target3", target3)("target4", target4);
    ccFields(v);
}

// Merges the four target columns into one set, so that a lookup by item type also succeeds where
// the row names a group: Weapons and Ring give Weapons, Bow and Ring. Clearing first keeps a
// repeated call from piling up targets.
void RuleItemMagic::afterRead() {
    using enum WdItemType;
    targets.clear();
    for (WdItemType target : {target1, target2, target3, target4}) {
        if (target == None) continue;
        targets.insert(target);
        if (target == Weapons) targets.insert(Bow);
        // The group brings in just the types listed here; another one, such as Shield, needs a
        // target column of its own.
        if (target == Armors) targets.insert({Armor, Boots, Gloves, Helmet});
    }
    // RuleWithCc has no afterRead() of its own, so cc stays empty without this call.
    BuildCc();
}

void RuleMaterial::fields(rec::Fields& v) {
    v("code", code)("craftDuration", craftDuration)("category", category)("deco", deco)("v1", v1)("v2", v2);
    recipeFields(v);
}

void RuleResource::fields(rec::Fields& v) {
    v("code", code)("life", life)("minPickaxe", minPickaxe)("v1", v1)("v2", v2);
}

void RuleResourceMaterial::fields(rec::Fields& v) {
    v("no", no)("resource", resource)("material", material)("rate", rate);
}

void RuleBuilding::fields(rec::Fields& v) {
    v("code", code)("area", area)("width", width)("height", height)("maxBuild", maxBuild)("page", page);
    v("gateX", gateX)("gateY", gateY);
    recipeFields(v);
}

// Takes the place of the afterRead() in RuleWithRecipe, so it must build the recipe itself, or the
// recipe would stay empty.
void RuleBuilding::afterRead() {
    BuildRecipe();
    gatePos = {gateX, gateY};
}

void RuleBuildingLevelUp::fields(rec::Fields& v) {
    v("code", code)("level", level);
    recipeFields(v);
}

void RuleBuildingStat::fields(rec::Fields& v) {
    v("no", no)("building", building)("target", target)("level", level)("type", type)("minV", minV)("maxV",
                                                                                                    maxV);
    ccFields(v);
}

// Hands on the cc that afterRead() built, which is empty when ccType is None.
WdStat RuleBuildingStat::GetStat() const { return {type, minV, maxV, WdStatMagicType::None, cc}; }

void RuleArtifact::fields(rec::Fields& v) {
    v("code", code)("category", category)("type", type)("minV", minV)("maxV", maxV);
    ccFields(v);
}

void RulePickaxe::fields(rec::Fields& v) {
    v("level", level)("attack", attack)("moreDrop", moreDrop)("moreDropRate", moreDropRate);
    recipeFields(v);
}

void RulePotion::fields(rec::Fields& v) { v("code", code)("hpRate", hpRate); }

void RuleWeatherStat::fields(rec::Fields& v) {
    v("type", type)("statType", statType)("minV", minV)("maxV", maxV);
}

WdStat RuleWeatherStat::ToStat() const { return {statType, minV, maxV, WdStatMagicType::Magic}; }
