#pragma once
// Enemies, pets, world objects and people.
#include "game/world/RuleRow.hpp"
#include "game/world/RuleUnitTypes.hpp"

struct RuleEnemy : RuleWithCc {
    int code = 0;
    int life = 0;
    WdWalkSpeed walkSpeed{};
    float radius = 0, mass = 0;
    WdEnemyAIPattern ai{};
    WdEnemyBodyType body{};
    WdStatType attackType{};
    float attack = 0;
    WdAttackRange attackRange{};
    WdAttackSpeed attackSpeed{};
    int defense = 0;
    float physicalResist = 0, magicResist = 0;
    float itemDropBoost = 0, magicItemDropBoost = 0;
    int exp = 0;
    int s1 = 0, s2 = 0, s3 = 0, s4 = 0;  // skills of the four slots, 0: empty
    float v1 = 0, v2 = 0;
    WdEnemyCategory category{};
    int elite = 0;  // the enemy that may take its place, 0: none

    void afterRead() { BuildCc(); }
    void fields(rec::Fields& v);
};

struct RuleEnemySkill : RuleWithCc {
    int code = 0;
    float coolTime = 0;
    WdAttackRange attackRange{};
    WdStatType attackType{};
    float minV = 0, maxV = 0;
    float v1 = 0;  // by skill
    float v2 = 0;  // unread

    void afterRead() { BuildCc(); }
    void fields(rec::Fields& v);
};

/// Base life, attack and defence are multiplied by 1 + boost.
struct RuleEnemyLevel : Object {
    int level = 0;
    float lifeBoost = 0, attackBoost = 0, defenseBoost = 0;
    void fields(rec::Fields& v);
};

struct RuleEnemyStat : Object {
    int no = 0, code = 0;
    WdStatType statType{};
    float v1 = 0, v2 = 0;  // lowest and highest value
    void fields(rec::Fields& v);
};

struct RuleEnemyStatSet : Object {
    int code;
    std::vector<Ref<RuleEnemyStat>> stats;
    explicit RuleEnemyStatSet(int code) : code(code) {}
    void Add(Ref<RuleEnemyStat> row) { stats.push_back(row); }
};

struct RulePet : RuleWithCc {
    int code = 0;
    WdWalkSpeed walkSpeed{};
    float radius = 0;
    WdStatType attackType{};  // unread: pets strike with PhysicalAttack
    WdPetAIPattern ai{};
    WdPetType type{};
    float attack = 0;
    WdAttackRange attackRange{};
    WdAttackSpeed attackSpeed{};

    void afterRead() { BuildCc(); }
    void fields(rec::Fields& v);
};

/// Read from the enemies' levels.
struct RulePetLevel : Object {
    int level = 0;
    float attackBoost = 0;
    void fields(rec::Fields& v);
};

struct RuleObject : Object {
    int code = 0;
    WdObjectType type{};
    int width = 0, height = 0;  // cells
    int p1 = 0;                 // of a portal: where it leads
    int hpLv1 = 0, p2 = 0;      // unread
    int mostInVillage = 0;      // 0: any number
    void fields(rec::Fields& v);
};

struct RuleObjectAttack : RuleWithCc {
    int code = 0;
    WdObjectAIPattern ai{};
    WdStatType attackType{};
    float attack = 0;
    float cool = 0;
    WdAttackRange attackRange{};  // unread: the template's radar tells the reach
    float v1 = 0, v2 = 0;         // unread

    void afterRead() { BuildCc(); }
    void fields(rec::Fields& v);
};

struct RuleNpc : Object {
    int code = 0;
    WdNpcAIPattern ai{};
    WdWalkSpeed walkSpeed{};
    void fields(rec::Fields& v);
};
