/*
 * Ties the members of the unit rows to the column names under which a record visitor finds them.
 * Each fields method passes name and member pairs to the visitor in chained calls. Rows built on
 * RuleWithCc end with ccFields, which adds the columns of the base, and their afterRead then calls
 * BuildCc. The strings are the contract with the tables: a member can be renamed freely, its
 * string can't.
 */
#include "game/world/RuleUnitRows.hpp"

#include "game/world/WdStats.hpp"

void RuleEnemy::fields(rec::Fields& v) {
    v("code", code)("life", life)("walkSpeed", walkSpeed)("radius", radius)("mass", mass)("ai", ai)("body",
                                                                                                    body);
    v("attackType", attackType)("attack", attack)("attackRange", attackRange)("attackSpeed", attackSpeed);
    v("defense", defense)("physicalResist", physicalResist)("magicResist", magicResist);
    v("itemDropBoost", itemDropBoost)("magicItemDropBoost", magicItemDropBoost)("exp", exp);
    v("s1", s1)("s2", s2)("s3", s3)("s4", s4)("v1", v1)("v2", v2)("category", category)("elite", elite);
    ccFields(v);
}

void RuleEnemySkill::fields(rec::Fields& v) {
    v("code", code)("coolTime", coolTime)("attackRange", attackRange)("attackType", attackType);
    v("minV", minV)("maxV", maxV)("v1", v1)("v2", v2);
    ccFields(v);
}

void RuleEnemyLevel::fields(rec::Fields& v) {
    // A lifeBoost of 0.5 turns a base life of 100 into 150, and 0 leaves it at 100.
    v("level", level)("lifeBoost", lifeBoost)("attackBoost", attackBoost)("defenseBoost", defenseBoost);
}

void RuleEnemyStat::fields(rec::Fields& v) {
    // Rows that share a code can be gathered in one RuleEnemyStatSet.
    v("no", no)("code", code)("statType", statType)("v1", v1)("v2", v2);
}

void RulePet::fields(rec::Fields& v) {
    v("code", code)("walkSpeed", walkSpeed)("radius", radius)("attackType", attackType)("ai", ai)("type",
                                                                                                  type);
    v("attack", attack)("attackRange", attackRange)("attackSpeed", attackSpeed);
    ccFields(v);
}

// The names must match those in RuleEnemyLevel, since pets read the same level rows; the life and
// defence boosts there have no member here.
void RulePetLevel::fields(rec::Fields& v) { v("level", level)("attackBoost", attackBoost); }

void RuleObject::fields(rec::Fields& v) {
    v("code", code)("type", type)("width", width)("height", height)("hpLv1", hpLv1)("p1", p1)("p2", p2);
    v("mostInVillage", mostInVillage);
}

void RuleObjectAttack::fields(rec::Fields& v) {
    v("code", code)("ai", ai)("attackType", attackType)("attack", attack)("attackRange", attackRange);
    v("cool", cool)("v1", v1)("v2", v2);
    ccFields(v);
}

void RuleNpc::fields(rec::Fields& v) { v("code", code)("ai", ai)("walkSpeed", walkSpeed); }
