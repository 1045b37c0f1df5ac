// Heroes, their skills, enemies and what rides on attacks.
#include "TableCheck.hpp"

TEST(Tables, Heroes) {
    RuleService& r = rules();
    for (const auto& [code, hero] : r.hero) {
        const auto& own = r.skills.find(code);
        check(r.heroStatLvUps.contains(code), "HeroStatLvUp: no row ", code);
        check(own && own->skills.at(1)->category == WdSkillCategory::Hero &&
                  own->worldType == (hero->IsForParty() ? WorldType::Party : WorldType::Scenario),
              "Hero ", code, ": no hero skill of this code in its world");
        const auto& item = r.items.find(hero->startingItem);
        check(item && item->type == hero->weapon, "Hero ", code,
              ": the starting item is not of the weapon kind");
        // Story heroes end here; what follows is asked of party heroes only. A missing skill set
        // was reported above and must not be read again, since the next check goes straight to its
        // level 1.
        if (!hero->IsForParty() || !own) continue;
        check(int(own->skills.at(1)->type) == code, "Skill ", code,
              ": a party weapon has the type of its code");
        const auto& evolution = r.skills.find(hero->evo);
        check(evolution && evolution->worldType == WorldType::Party &&
                  evolution->skills.at(1)->category == WdSkillCategory::Support,
              "Hero ", code, ": evo is no support skill of the party");
        check(r.skillEvolutions.contains(code), "SkillEvolution: no row ", code);
    }
    // The loop over heroes asks that rows exist; from here on it is the other way round, and no
    // row may name an unknown hero. Starting stats are looked at in this direction only, so a hero
    // without such a row passes.
    for (const auto& [code, set] : r.skillEvolutions)
        check(r.hero.contains(code), "SkillEvolution: no hero ", code);
    for (const auto& [code, set] : r.heroStatingStat)
        check(r.hero.contains(code), "HeroStartingStat: no hero ", code);
    for (const auto& [code, row] : r.heroStatLvUps)
        check(r.hero.contains(code), "HeroStatLvUp: no hero ", code);
    for (const auto& [code, set] : r.skillTargets)
        for (int hero : set->targets)
            check(r.skills.contains(code) && r.hero.contains(hero), "SkillTarget ", code, ' ', hero,
                  ": unknown");
    for (const auto& [code, set] : r.partyUpgrades) {
        const auto& skill = r.skills.find(code);
        check(skill && skill->skills.at(1)->type == set->upgrades.at(1)->type, "PartyUpgrade ", code,
              ": no skill with this code and type");
    }
}

TEST(Tables, PartyHeroesUnlockOneAfterTheOther) {
    // The count starts at 0, so the first row must have at least 1; the experience starts at -1,
    // so that a first requirement of 0 still counts as a rise.
    int cast = 0, count = 0, exp = -1;
    for (const auto& [code, hero] : rules().hero) cast += hero->IsForParty();
    for (const auto& [key, row] : rules().partyHeroUnlocks) {
        // std::exchange gives back the former value while it stores the new one, so each row is
        // compared with the one before. Counts of 1, 3, 3 fail at the third row.
        check(row->count > std::exchange(count, row->count) &&
                  row->requiredExp > std::exchange(exp, row->requiredExp),
              "PartyHeroUnlock ", key, ": counts and experience rise");
    }
    check(count == cast, "PartyHeroUnlock ends with all ", cast, " heroes");
    check(rules().partyHeroUnlocks.begin()->second->requiredExp == 0, "PartyHeroUnlock starts at 0");
}

/// The most that support skills of a kind add.
static int best(WdSkillType type, WorldType world) {
    float most = 0;
    for (const auto& [code, set] : rules().skills)
        for (const auto& [level, skill] : set->skills)
            if (skill->type == type && skill->world == world) most = std::max(most, skill->v1);
    return int(most + 0.5f);
}
/// What all artifacts together add in the story.
static int gift(WdStatType stat, WorldType world) {
    float sum = 0;
    for (const auto& [code, artifact] : rules().artifacts)
        if (artifact->type == stat) sum += artifact->maxV;
    // Artifacts add up first and are rounded once: 0.4 and 0.4 make 0.8, thus 1. The party gets 0
    // whatever the sum is.
    return world == WorldType::Scenario ? int(sum + 0.5f) : 0;
}

TEST(Tables, SkillsWithEveryBonus) {
    using enum WdSkillType;
    for (WorldType world : {WorldType::Scenario, WorldType::Party})
        check(best(Duplicator, world) <= 2 && best(HitRangeUp, world) <= 2,
              "Skill: bonuses of count and reach stop at 2");
    for (const auto& [code, set] : rules().skills) {
        int rows = int(set->skills.size());
        check(set->maxLevel >= 1 && set->maxLevel <= 6, "Skill ", code, ": 1 to 6 levels");
        for (const auto& [level, skill] : set->skills) {
            WorldType world = skill->world;
            int more = best(Duplicator, world), farther = best(HitRangeUp, world);
            if (skill->type == Tornado) more += gift(WdStatType::TornadoCount, world);
            // With a Duplicator bonus of 2, a bomb may have a count of 3, since 3 + 2 is 5; a
            // count of 4 fails. Tornado has had its artifacts added to `more` just above.
            if (skill->type == Bomb || skill->type == Tornado)
                check(skill->count + more <= 5, "Skill ", code, ' ', level, ": more than 5 with all bonuses");
            if (skill->type == ThornWall)
                check(skill->count + farther + gift(WdStatType::ThornWallCount, world) <= 8, "Skill ", code,
                      ' ', level, ": more than 8 with all bonuses");
            // In a set with 4 levels, a HeroData row is allowed from row 5 on. Such rows are part
            // of `rows` but not of maxLevel.
            check(skill->category != WdSkillCategory::HeroData || level > set->maxLevel, "Skill ", code, ' ',
                  level, ": rows of reach lie above the last level");
            if (skill->type == Canine || skill->type == MiniDisk || skill->type == Ghost)
                check(skill->ccType != WdCcType::None, "Skill ", code, ' ', level,
                      " always carries an effect");
        }
        // Bonuses of reach look for a further row.
        const RuleSkill& first = *set->skills.at(1);
        static const std::set<WdSkillType> byRow{PoisonJar, LightningStrike, Beam,
                                                 Tornado,   CenterField,     Candy};
        if (!byRow.count(first.type) || first.category != WdSkillCategory::Hero) continue;
        int reach = best(HitRangeUp, first.world);
        if (first.type == CenterField) reach += gift(WdStatType::CenterFieldHitRangeUp, first.world);
        // A skill at its top level with the full bonus needs a row that many steps higher: 6
        // levels and a reach of 2 make 8 rows. The loop below also needs them numbered from 1
        // without gaps.
        check(rows >= set->maxLevel + reach, "Skill ", code, " lacks rows for bonuses of reach");
        for (int level = 2; level <= rows; ++level)
            check(set->skills.at(level)->hitRange > set->skills.at(level - 1)->hitRange, "Skill ", code, ' ',
                  level, ": a higher level reaches farther");
    }
    // Weapons that change their kind have a set for each.
    for (auto [code, kinds] : {std::pair{23, 3}, {36, 4}})
        for (int kind : range(1, kinds)) {
            // The set of a kind lies at code * 100 + kind, so kind 1 of skill 23 is 2301. It needs
            // at least as many levels as the base skill, or a weapon at a high level would find no
            // row after changing its kind.
            const auto& set = rules().skills.find(code * 100 + kind);
            check(set && set->maxLevel >= rules().skills.at(code)->maxLevel, "Skill ", code * 100 + kind,
                  " lacks levels of skill ", code);
        }
}

/// Enemies whose attack brings others (v2) or reads v1 and v2 for itself.
static const std::set<int> nests{220, 315, 405, 430, 740, 810, 814, 894};
// 105 and 109 keep in v1 the code of an enemy they bring, which broughtBy reads; 510, 635 and 639
// need a v1 above 0, as the test of enemies checks.
static const std::set<int> readers{105, 109, 335, 510, 635, 639, 805, 899};

TEST(Tables, Enemies) {
    RuleService& r = rules();
    std::set<int> elites;
    // All targets are collected before any row is judged, because an elite may come earlier in the
    // table than the enemy that turns into it.
    for (const auto& [code, enemy] : r.enemies) elites.insert(enemy->elite);
    for (const auto& [code, enemy] : r.enemies) {
        auto bad = [&, code = code](bool breach, const char* text) {
            check(!breach, "Enemy ", code, ": ", text);
        };
        const auto& elite = r.enemies.find(enemy->elite);
        bad(enemy->elite && (!elite || elite->category != WdEnemyCategory::Elite),
            "its elite is no elite row");
        bad(enemy->category == WdEnemyCategory::Elite && !elites.count(code),
            "an elite that nobody turns into");
        bad(enemy->life < 1 || enemy->radius <= 0 ||
                (enemy->attack > 0) != (enemy->attackSpeed != WdAttackSpeed::None),
            "life, radius and attack speed must fit a living enemy");

        using enum WdEnemyAIPattern;
        // v1 and v2 have one reader at most, the behaviour or the attack. If both read them, one
        // number would have two meanings; if neither does, a filled value would have no effect.
        bool patternReads = enemy->ai == Dash || enemy->ai == Cannon;
        bool attackReads = nests.count(code) || readers.count(code);
        bad(patternReads && attackReads, "behaviour and attack both read v1 or v2");
        bad(patternReads && (enemy->v1 == 0 || enemy->v2 == 0), "the behaviour needs v1 and v2");
        bad(!patternReads && !attackReads && (enemy->v1 != 0 || enemy->v2 != 0),
            "v1 or v2 that nobody reads");
        bad((enemy->ai == Spawn || enemy->ai == MovingSpawn) != (nests.count(code) != 0),
            "nests have their behaviour");
        bad((code == 510 || code == 635 || code == 639) && enemy->v1 <= 0, "a dash needs v1");

        int slot = 1;
        for (int skill : {enemy->s1, enemy->s2, enemy->s3, enemy->s4}) {
            bad(skill && !r.enemySkills.contains(skill), "an unknown skill");
            // Slots count from 1, so skill 33 passes in s3 and fails in s1, s2 and s4. A 0 is an
            // empty slot.
            bad((skill == 33 && slot != 3) || (skill == 44 && slot != 4) || (skill == 501 && slot != 1),
                "a skill that works only in another slot");
            ++slot;
        }
    }
    for (const auto& [code, set] : r.enemyStats)
        check(r.enemies.contains(code), "EnemyStat: no enemy ", code);
}

// Unites three sources: the row's own v1 or v2, codes fixed for certain enemies, and codes that
// come with a skill. The circle test below sees only what is entered here, so a new way to bring
// enemies must be added.
static std::set<int> broughtBy(const RuleEnemy& enemy) {
    static const std::map<int, std::set<int>> bySkill{
        {26, {335, 420, 430}}, {33, {635, 525}}, {44, {835, 840, 800}}};
    std::set<int> brought;
    if (nests.count(enemy.code)) brought.insert(int(enemy.v2));
    if (enemy.code == 105 || enemy.code == 109) brought.insert(int(enemy.v1));
    if (enemy.code == 600) brought.insert(605);
    if (enemy.code == 815) brought.insert(830);
    for (int skill : {enemy.s1, enemy.s2, enemy.s3, enemy.s4}) {
        // merge moves elements out of its source, so it gets a copy and the static table stays
        // whole for the next enemy.
        if (auto named = bySkill.find(skill); named != bySkill.end())
            brought.merge(std::set<int>(named->second));
        if (skill == 22 || skill == 36) brought.insert(int(rules().enemySkills.at(skill)->v1));
    }
    return brought;
}

TEST(Tables, NoCircleOfEnemiesThatBringEachOther) {
    // A depth-first walk with three states: no entry means not visited, false means on the current
    // path, true means finished. Meeting a false code closes a circle, as when 1 brings 2 and 2
    // brings 1. Meeting a true one is fine, since two enemies may bring the same third. Only codes
    // without an entry are visited, so the walk ends even in a circle.
    std::map<int, bool> done;  // false while its own are looked at
    std::function<void(int)> visit = [&](int code) {
        const auto& enemy = rules().enemies.find(code);
        check(bool(enemy), "Enemy ", code, " is brought by another, but there is none");
        if (!enemy) return;
        done[code] = false;
        for (int next : broughtBy(*enemy)) {
            auto seen = done.find(next);
            check(seen == done.end() || seen->second, "Enemy ", next, " brings itself over ", code);
            if (seen == done.end()) visit(next);
        }
        done[code] = true;
    };
    for (const auto& [code, enemy] : rules().enemies)
        if (!done.count(code)) visit(code);
}

/// An effect that rides on an attack.
static void checkCc(const std::string& row, const RuleWithCc& cc, bool onAttack, bool anyKind = false) {
    using enum WdCcType;
    // anyKind lifts only the limit to these kinds; an effect still needs a duration and a line
    // that is an attack.
    check(anyKind || cc.ccType == None || cc.ccType == Slow || cc.ccType == DotDamage || cc.ccType == Hurt,
          row, ": only slow, damage over time and hurt ride on an attack");
    check(cc.ccType == None || cc.ccDuration > 0, row, ": an effect without duration");
    check(cc.ccType == None || onAttack, row, ": an effect on a line that is no attack");
}

TEST(Tables, Effects) {
    RuleService& r = rules();
    auto attacks = [](const char* name, const auto& table) {
        for (const auto& [code, row] : table) {
            check(isAttack(row->attackType), name, ' ', code, ": no type of attack");
            // Among these four tables, enemy skill 214 alone may carry any kind. The row type is
            // compared as well, so a pet or enemy that happens to have code 214 gets no such
            // exception.
            checkCc(str(name, ' ', code), *row, true,
                    std::is_same_v<std::decay_t<decltype(*row)>, RuleEnemySkill> && code == 214);
        }
    };
    attacks("Enemy", r.enemies);
    attacks("EnemySkill", r.enemySkills);
    attacks("Pet", r.pets);
    attacks("ObjectAttack", r.objetAttacks);
    for (const auto& [code, row] : r.artifacts) checkCc(str("Artifact ", code), *row, isAttack(row->type));
    for (const auto& [code, row] : r.itemMagics)
        checkCc(str("ItemMagic ", code), *row, isAttack(row->statType));
    for (const auto& [code, set] : r.buildingStatSets)
        for (const auto& row : set->stats) checkCc(str("BuildingStat ", row->no), *row, isAttack(row->type));
    for (const auto& [code, set] : r.skills)
        for (const auto& [level, row] : set->skills)
            checkCc(str("Skill ", code, ' ', level), *row, true, row->type == WdSkillType::Ghost);
}
