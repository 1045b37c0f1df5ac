// What heroes and players gain: items, materials, skills, levels, purchases, rewards.
#include <gmock/gmock.h>

#include "game/area/WdArea.hpp"
#include "game/area/WdArtifactService.hpp"
#include "game/areagen/WdAreaProfile.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/units/WdItemService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/units/WdRewardService.hpp"
#include "game/units/WdSkillService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// A world that isn't booted, with rows of its own. Hero 1 is the story's, 11 and 12 are the party's.
struct ProgressTest : testing::Test {
    // Members are initialised in the order they are declared, so these rules are in the container
    // before the services below are constructed.
    Ref<RuleService> rules = BeanContainer::Put(make<RuleService>());
    AutoWired<WorldService> worldService;
    AutoWired<WdHeroService> heroes;
    AutoWired<WdItemService> items;
    AutoWired<WdMaterialService> materials;
    AutoWired<WdPlayerService> players;
    AutoWired<WdSkillService> skills;
    std::string errors;

    ProgressTest() {
        // Collects error texts, one per line, so a test can compare both what was reported and in
        // which order. The listener holds this, so the destructor has to take it away.
        log::listener = [this](const LogRecord& r) {
            if (r.type == LogType::Error) errors += r.text + "\n";
        };
        for (int code : {1, 11, 12}) {
            RuleHero& hero = add(rules->hero, code);
            hero.life = 100;
            hero.baseAttack = 10;
            hero.weaponRate = 1.5f;
            hero.startingItem = 101;
            add(rules->heroStatLvUps, code).life = 15;
            skill(code, 3, WdSkillCategory::Hero, WdSkillType::Bow,
                  code > 9 ? WorldType::Party : WorldType::Scenario);
        }
        rules->heroModeStats.add(WdGameMode::Normal, make<RuleHeroModeStat>())->life = 20;
        // Experience is a total, not the step from the level before: level 3 begins at 250.
        for (auto [level, exp] : {std::pair{1, 0}, {2, 100}, {3, 250}})
            add(rules->heroLevels, level).exp = exp;
        rules->maxHeroLevel = 3;
        // The values are text. Purchases counts on the prices that come out of these rows: 300 for
        // the first hero, 350 for the next, 140 for a starting level.
        for (auto [key, value] :
             {std::pair{1, "300"}, {2, "50"}, {3, "100"}, {4, "40"}, {5, "2"}, {6, "1"}}) {
            auto row = make<RuleVariable>();
            row->value = value;
            rules->variables.add(WdVariableKey(key), row);
        }
        // Level 2 gives a boost of 0.2, so base values are multiplied by 1.2. Level 8 is the last
        // row, and higher items are treated like it.
        for (int level = 1; level <= 8; ++level) add(rules->itemLevels, level).boost = float(level) / 10;
        RuleItem& sword = add(rules->items, 101);
        sword.type = WdItemType::Sword;
        // v1 to v2 is the range of the minimum and v3 to v4 that of the maximum; the item's dna,
        // from 0 to 100, picks the point within each.
        sword.v1 = 10;
        sword.v2 = 20;
        sword.v3 = 15;
        sword.v4 = 25;
        // The ring has no base values and is no target of any magic here, which the item tests
        // rely on.
        add(rules->items, 102).type = WdItemType::Ring;
        add(rules->items, 103).type = WdItemType::Pickaxe;
        // A high value of 0 means that the maximum equals the minimum.
        magic(1, WdStatType::ItemAttackBoost, 0.1f, 0);
        magic(2, WdStatType::FireAttack, 0.1f, 0.2f);
        skills->Initialize();
        // Comes last, since the world, its player and its hero are built on the rows above.
        start(WorldType::Scenario, 1);
    }
    ~ProgressTest() override {
        // The listener and the container outlive the fixture, so each test has to clear them for
        // the next one. The world is let go before its objects are ended and the services dropped.
        log::listener = nullptr;
        worldService->world = nullptr;
        WdWorldObject::EndAll();
        BeanContainer::Reset();
    }

    // Adds an empty row and returns it, so that the caller can fill it in place. The key is also
    // written into the row: into code if it has one, otherwise into level. Whatever has neither is
    // only filed under the key.
    template <class Row>
    static Row& add(OrderedMap<int, Ref<Row>>& table, int key) {
        auto row = make<Row>();
        if constexpr (requires { row->code; }) row->code = key;
        if constexpr (requires { row->level; } && !requires { row->code; }) row->level = key;
        return *table.add(key, row);
    }
    // Builds a set with one row for each level from 1 to levels. v1 is ten times the level, so an
    // AttackUp skill gives 0.1 at level 1 and 0.2 at level 2.
    void skill(int code, int levels, WdSkillCategory category, WdSkillType type, WorldType world) {
        auto set = make<RuleSkillSet>(code, world);
        for (int level = 1; level <= levels; ++level) {
            auto row = make<RuleSkill>();
            row->code = code;
            row->level = level;
            row->category = category;
            row->type = type;
            row->world = world;
            row->v1 = float(10 * level);
            row->maxLevel = levels;
            set->AddSkill(row);
        }
        rules->skills.add(code, set);
    }
    // Both ends of each range are the same, so the dna of a magic doesn't change its value and the
    // tests can expect fixed numbers. Only swords can have it.
    void magic(int code, WdStatType type, float low, float high) {
        RuleItemMagic& row = add(rules->itemMagics, code);
        row.statType = type;
        row.v1 = row.v2 = low;
        row.v3 = row.v4 = high;
        row.targets = {WdItemType::Sword};
    }
    /// The hero is in the first dungeon.
    void start(WorldType type, int hero) {
        // The world is made straight from a record, without a boot. It has to be in place before
        // enter(), which puts the area into it, and the old player and heroes are cleared so that
        // a test may call this again.
        auto record = make<WorldEntity>();
        record->type = type;
        record->activeHero = hero;
        worldService->world = make<World>(record);
        players->Clear();
        players->NewPlayer(2);
        heroes->Clear();
        heroes->NewHero(hero, {});
        enter(type == WorldType::Party ? WdAreaKey::Build(101, 1) : WdAreaKey::Build(1, 1));
    }
    // Puts the area in place by assignment. No area change is played, so tests call OnStartArea or
    // OnReadyDungeon themselves where they need them.
    void enter(WdAreaKey key) {
        auto record = make<WdAreaEntity>();
        record->key = key;
        worldService->world->area = make<WdArea>(record, make<WdAreaProfile>());
    }
    WdEventBus& bus() { return *worldService->world->eventBus; }
    WdPlayerEntity& player() { return *players->GetPlayer(); }
    WdHeroEntity& hero(int code = 1) { return *heroes->GetHero(code); }
};

// Rounds to two decimals, so that float noise such as 19.800001 doesn't break the comparison of
// texts.
static std::vector<std::string> describe(const std::vector<WdStat>& stats) {
    std::vector<std::string> lines;
    for (const WdStat& stat : stats)
        lines.push_back(str(rec::enumName(stat.type), ' ', std::round(stat.minV * 100) / 100, ' ',
                            std::round(stat.maxV * 100) / 100));
    return lines;
}

// --- Items

TEST_F(ProgressTest, ItemStats) {
    auto stats = [&](int code, int level, int dna, std::vector<WdItemMagic> magics = {}) {
        WdItemEntity item;
        item.code = code;
        item.level = level;
        item.dna = dna;
        item.magics = magics;
        return describe(items->CalculateStats(item));
    };
    // Dna 50 picks 15 from 10 to 20 and 20 from 15 to 25; level 2 multiplies by 1.2, which gives
    // 18 and 24.
    EXPECT_THAT(stats(101, 2, 50), ElementsAre("PhysicalAttack 18 24"));
    EXPECT_THAT(stats(101, 12, 130), ElementsAre("PhysicalAttack 36 45"));  // as level 8 and dna 100
    // Level 0 counts as level 1: 10 and 15 times 1.1.
    EXPECT_THAT(stats(101, 0, 0), ElementsAre("PhysicalAttack 11 16.5"));
    // The boost of 0.1 raises 18 and 24 to 19.8 and 26.4. Fire is taken from the values before
    // that boost, 0.1 of 18 and 0.2 of 24, whatever the order of the magics.
    EXPECT_THAT(stats(101, 2, 50, {{2, 0}, {1, 0}}),
                ElementsAre("PhysicalAttack 19.8 26.4", "FireAttack 1.8 4.8", "ItemAttackBoost 0.1 0.1"));
    // Fire is a share of the item's own attack, and the ring has none, so that magic is dropped
    // with an error while the boost stays.
    EXPECT_THAT(stats(102, 1, 0, {{2, 0}, {1, 0}}), ElementsAre("ItemAttackBoost 0.1 0.1"));
    EXPECT_THAT(errors, HasSubstr("can not attack magic stat to the no-base-stated item"));
    EXPECT_THAT(stats(101, 2, 50, {{77, 0}}), ElementsAre("PhysicalAttack 18 24"));  // an unknown magic
    // Without a maximum of its own the item uses the minimum for both: 15 times 1.2 is 18.
    rules->items.at(101)->v3 = rules->items.at(101)->v4 = 0;
    EXPECT_THAT(stats(101, 2, 50), ElementsAre("PhysicalAttack 18 18"));
}

TEST_F(ProgressTest, MagicsOfAnItemDiffer) {
    // A second magic for fire makes three magics of two kinds. Were they picked by code alone,
    // magics 2 and 3 could meet on one item, and fifty items give that many chances to show it.
    magic(3, WdStatType::FireAttack, 0.3f, 0.3f);
    for (int i = 0; i < 50; ++i) {
        auto item = items->AddItem(WdItemCategory::Rare, 101, 1, 0);
        ASSERT_EQ(item->magics.size(), 2u);  // of two kinds of stats
        EXPECT_NE(rules->itemMagics.at(item->magics[0].code)->statType,
                  rules->itemMagics.at(item->magics[1].code)->statType);
        EXPECT_LT(item->magics[0].dna, 100);
    }
    // No magic has rings among its targets, so even a rare one stays without; a normal sword gets
    // none because of its category.
    EXPECT_THAT(items->AddItem(WdItemCategory::Rare, 102, 1, 0)->magics, IsEmpty());
    EXPECT_THAT(items->AddItem(WdItemCategory::Normal, 101, 1, 0)->magics, IsEmpty());
}

TEST_F(ProgressTest, TheBagKeepsTheNewestItems) {
    for (int i = 0; i < 13; ++i) items->AddItem(WdItemCategory::Normal, 101, 1, 0);
    // Items 1 and 12 are protected and don't count towards the ten. Of the other eleven the
    // oldest, number 2, has to go, so twelve remain.
    items->RemoveOverflow(10, {1, 12});
    std::vector<int> numbers;
    for (const auto& item : items->GetAll()) numbers.push_back(item->no);
    EXPECT_THAT(numbers, ElementsAre(1, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13));
}

// --- Materials

TEST_F(ProgressTest, MaterialsOfChestAndBag) {
    materials->AddToBag(13, 3, false);
    materials->AddToBag(13, 4, false);
    EXPECT_EQ(materials->GetAtBag(13)->amount, 7);
    materials->AddToChest(21, 5, true);
    materials->AddToChest(31, 1, true);
    WdMaterialService::Materials recipe{WdMaterialEntity::Build(21, 5), WdMaterialEntity::Build(31, 2)};
    // One piece of material 31 is missing, so nothing at all is taken: the 5 of material 21 are
    // still there. This form reports no error, unlike the calls for a single material below.
    EXPECT_FALSE(materials->ReduceMaterialAtChest(recipe));
    EXPECT_EQ(materials->GetAtChest(21)->amount, 5);
    materials->AddToChest(31, 1, true);
    EXPECT_TRUE(materials->ReduceMaterialAtChest(recipe));
    // Both amounts were used up exactly, and an entry that reaches zero disappears.
    EXPECT_THAT(materials->GetChestAll(), IsEmpty());
    EXPECT_FALSE(materials->ReduceMaterialAtChest(21, 1));
    EXPECT_FALSE(materials->ReduceMaterialAtBag(13, 8));
    EXPECT_EQ(errors, "no material 21\nnot enough material 13\n");
    materials->OnReadyDungeon({});
    EXPECT_THAT(materials->GetBagAll(), IsEmpty());
}

// --- Heroes

TEST_F(ProgressTest, HeroStats) {
    // Level and magics are set before the item is equipped, because EquipItem is the call that
    // brings the stats up to date here.
    hero().level = 4;
    auto sword = items->AddItem(WdItemCategory::Normal, 101, 2, 50);
    sword->magics = {{1, 0}, {2, 0}};
    heroes->EquipItem(1, WdEquipSlotType::Weapon, *sword);
    const WdStats& stats = hero().stats;
    // 100 to begin with, 15 for each of the three levels above the first, and 20 from the game
    // mode.
    EXPECT_EQ(stats.totalLife, 165);
    // The sword's 19.8 times the weapon rate of 1.5, plus a base attack of 10; for the maximum,
    // 26.4 * 1.5 + 10 = 49.6. The rate doesn't touch fire, which stays at 1.8 and 4.8.
    EXPECT_NEAR(stats.GetMinSum(WdStatType::PhysicalAttack), 39.7, 0.01);
    EXPECT_NEAR(stats.GetMaxSum(WdStatType::PhysicalAttack), 49.6, 0.01);
    EXPECT_NEAR(stats.GetMinSum(WdStatType::FireAttack), 1.8, 0.01);
    EXPECT_NEAR(stats.GetMaxSum(WdStatType::FireAttack), 4.8, 0.01);
}

// A hero gets his starting item when he enters a dungeon without a weapon, not in the village.
// Equipping what he already wears is refused, and an item that is replaced is removed for good.
TEST_F(ProgressTest, Equipment) {
    heroes->OnStartArea(WdAreaKey::village);
    EXPECT_TRUE(hero().equips.empty());
    heroes->OnStartArea(WdAreaKey::Build(1, 1));  // a weapon to begin with
    auto first = items->GetItem(hero().equips.at(WdEquipSlotType::Weapon));
    EXPECT_EQ(first->dna, 50);
    heroes->EquipItem(1, WdEquipSlotType::Weapon, *first);
    EXPECT_EQ(errors, "Already equipped\n");
    auto second = items->AddItem(WdItemCategory::Normal, 101, 1, 0);
    heroes->EquipItem(1, WdEquipSlotType::Weapon, *second);
    EXPECT_FALSE(items->GetItem(first->no));  // destroyed

    // The fixture leaves out these calls, so they are made here, with a new world in between,
    // before any pickaxe is added.
    worldService->Initialize();
    start(WorldType::Scenario, 1);
    heroes->PostInitialize();
    worldService->eventBus->onBoot.Fire();
    auto pickaxe = items->AddItem(WdItemCategory::Normal, 103, 1, 0);
    items->AddItem(WdItemCategory::Normal, 103, 1, 0);
    // Nobody equipped it: the first pickaxe went into the empty slot by itself, and the second
    // didn't push it out.
    EXPECT_EQ(hero().equips.at(WdEquipSlotType::Pickaxe), pickaxe->no);
}

TEST_F(ProgressTest, ExperienceAndSkillPoints) {
    // A level begins exactly at its experience, and anything beyond the last row stays at level 3.
    for (auto [exp, level] : {std::pair{99, 1}, {100, 2}, {249, 2}, {250, 3}, {9999, 3}})
        EXPECT_EQ(heroes->CalculateLevel(exp), level) << exp;
    // Gives the hero a support skill that can be offered and equipped.
    skill(70, 1, WdSkillCategory::Support, WdSkillType::AttackUp, WorldType::Scenario);
    heroes->AddExp(1, 250);  // two levels at once
    EXPECT_EQ(hero().level, 3);
    EXPECT_EQ(hero().skillPoint, 1);
    EXPECT_FALSE(hero().nextSkills.empty());
    hero().skillPoint = 2;
    EXPECT_EQ(heroes->EquipSkill(1, 70), WdSkillKey::Build(70, 1));
    EXPECT_EQ(heroes->EquipSkill(1, 70), WdSkillKey::Build(70, 1));  // at its last level: the point is lost
    EXPECT_EQ(hero().skillPoint, 0);
    // Skill 70 stays at level 1, where its v1 of 10 adds 0.1 to a boost of 1.
    EXPECT_FLOAT_EQ(hero().stats.atkBoost, 1.1f);
    heroes->AttachSkill({70, 1});
    heroes->EquipSkill(5, 70);
    EXPECT_EQ(errors, "already attached\nCan not found hero: 5\n");
    // Only the area changes, the world is still the story's. Experience gained there is ignored,
    // so the 250 stay.
    enter(WdAreaKey::Build(101, 1));
    heroes->AddExp(1, 100);
    EXPECT_EQ(hero().exp, 250);
}

TEST_F(ProgressTest, PartyHeroesStartAtTheirLevelAndShareSkills) {
    start(WorldType::Party, 11);
    for (int code : {101, 102})
        skill(code, 2, WdSkillCategory::Support, WdSkillType::AttackUp, WorldType::Party);
    // The level is cut to the skill's last one, so the hero starts with skill 11 at level 3.
    player().SetPartyHeroStartingLv(11, 9);  // more than the skill has
    heroes->OnReadyDungeon(WorldType::Party);
    EXPECT_THAT(hero(11).skills, ElementsAre(WdSkillKey{11, 3}));

    auto evolution = make<RuleSkillEvolution>();
    evolution->type = WdStatType::MagicResist;
    evolution->value = 0.25f;
    rules->skillEvolutions.add(11, make<RuleSkillEvolutionSet>(11))->Add(evolution);
    auto target = make<RuleSkillTarget>();
    target->target = 12;
    rules->skillTargets.add(102, make<RuleSkillTargetSet>(102))->Add(target);  // serves hero 12 alone
    heroes->NewHero(12, {});
    // Each of the two has something the other lacks: hero 12 holds skill 101 at a lower level and
    // doesn't hold 102 at all.
    hero(12).skills = {{12, 1}, {101, 1}};
    hero(11).skills = {{11, 3}, {101, 2}, {102, 1}};
    worldService->world->entity->helpers = {12, 13};  // 13 has no record
    // Hero 12 takes over the support skills at the level of the active hero but keeps his own
    // skill 12. The helper without a record is passed over.
    heroes->RefreshHeroStats();
    EXPECT_THAT(hero(12).skills, ElementsAre(WdSkillKey{12, 1}, WdSkillKey{101, 2}, WdSkillKey{102, 1}));
    // Skill 101 at level 2 gives 0.2 to both. Skill 102 adds its 0.1 to hero 12 alone, although
    // hero 11 is the one who brought it.
    EXPECT_FLOAT_EQ(hero(11).stats.atkBoost, 1.2f);
    EXPECT_FLOAT_EQ(hero(12).stats.atkBoost, 1.3f);
    EXPECT_EQ(hero(11).stats.GetMinSum(WdStatType::MagicResist), 0.25f);
    // Lowers the shared skill for the helper too and updates his stats at once: 1 + 0.1 + 0.1.
    heroes->SetSkillLevel(101, 1);
    EXPECT_FLOAT_EQ(hero(12).stats.atkBoost, 1.2f);
}

// --- Skills

TEST_F(ProgressTest, SkillStats) {
    RuleSkill rule;
    auto stats = [&](WdSkillType type, float v1, float v2 = 0) {
        rule.type = type;
        rule.v1 = v1;
        rule.v2 = v2;
        return describe(skills->CalculateStats(rule));
    };
    using enum WdSkillType;
    // Boosts are written in percent in the rules and become fractions, while life and heart drops
    // are taken as they are.
    EXPECT_THAT(stats(AttackUp, 15), ElementsAre("UnitAttackBoost 0.15 0.15"));
    // The count becomes a whole number, and v2 is what the attack loses for it, in percent.
    EXPECT_THAT(stats(Duplicator, 1.6f, 20), ElementsAre("Duplicator 2 2", "UnitAttackBoost -0.2 -0.2"));
    EXPECT_THAT(stats(MaxHp, 30), ElementsAre("Life 30 30"));
    EXPECT_THAT(stats(Carrot, 3), ElementsAre("HeartDrop 3 3"));
    // An attack skill such as the bow adds nothing to the hero's stats.
    EXPECT_THAT(stats(Bow, 3), IsEmpty());
}

// Offers are random and hold three skills at most, so sixty draws are gathered in a set, which
// also sorts them for the comparison.
TEST_F(ProgressTest, SkillOffers) {
    auto offers = [&](std::vector<WdSkillKey> held) {
        std::set<std::string> seen;
        for (int i = 0; i < 60; ++i) {
            auto offered = skills->NewScenarioSkillCandidates(held);
            EXPECT_LE(offered.size(), 3u);
            for (WdSkillKey key : offered) seen.insert(key.ToString());
        }
        return seen;
    };
    for (int code : {2, 3}) skill(code, 2, WdSkillCategory::Hero, WdSkillType::Beads, WorldType::Scenario);
    for (int code : {70, 71})
        skill(code, 1, WdSkillCategory::Support, WdSkillType::MaxHp, WorldType::Scenario);
    // A skill that belongs to an unlock node isn't offered until the player has that node.
    auto node = make<RuleUnlock>();
    node->no = 93;
    node->type = WdResourceType::Skill;
    node->code = 71;
    rules->unlocks.add(93, node);
    // Skill 1 isn't offered again although it has three levels, nor are the skills of heroes 11
    // and 12, which belong to the party's world.
    EXPECT_THAT(offers({{1, 1}}), ElementsAre("2:1", "3:1", "70:1"));
    EXPECT_THAT(offers({{1, 1}, {2, 1}}), ElementsAre("2:2", "70:1"));  // no third attack
    // Skills 2 and 70 are at their last levels, a third attack isn't allowed, and 71 is still
    // locked, so nothing remains.
    EXPECT_THAT(offers({{1, 1}, {2, 2}, {70, 1}}), IsEmpty());
    player().AddUnlockedInScenario(93);
    EXPECT_THAT(offers({{1, 1}, {2, 2}}), ElementsAre("70:1", "71:1"));
}

// --- The player

TEST_F(ProgressTest, NewPlayers) {
    // Clears first, so that each call looks at a player who is really new.
    auto start = [&](int world) {
        players->Clear();
        return players->NewPlayer(world);
    };
    // The language of the system decides the leaves of a new player in this world: 150 here, 50
    // with the plain C locale.
    setenv("LC_ALL", "ru_RU.UTF-8", 1);
    EXPECT_EQ(start(1)->leaves, 150);
    setenv("LC_ALL", "C", 1);
    // Set as well, so that the language of the machine running the test can't decide the result.
    setenv("LANG", "C", 1);
    EXPECT_EQ(start(1)->leaves, 50);
    EXPECT_THAT(start(1)->unlocked, IsEmpty());
    EXPECT_EQ(start(2)->leaves, 0);
    EXPECT_THAT(start(2)->unlocked, ElementsAre(4, 18));
    EXPECT_THAT(start(9999)->unlocked, IsEmpty());
    EXPECT_THAT(start(9999)->partyUnlocked, ElementsAre(11, 101));
}

// An experience of 1000 passes the rows of levels 4 and 5 but only equals that of level 6, which
// isn't enough. Each level gained gives one unlock point.
TEST_F(ProgressTest, PlayerLevels) {
    for (auto [level, exp] : {std::pair{4, 500}, {5, 900}, {6, 1000}, {7, 1500}, {8, 2000}})
        add(rules->playerExp, level).exp = exp;
    rules->maxPlayerLevel = 8;
    player().level = 3;
    player().exp = 1000;
    // Remembered because a new player may already have points.
    int points = player().remainUnlockPoint;
    players->RefreshPlayerExp();
    EXPECT_EQ(player().level, 5);
    EXPECT_EQ(player().remainUnlockPoint, points + 2);
    player().exp = 9999;
    players->RefreshPlayerExp();
    EXPECT_EQ(player().level, 7);  // never the last one
}

// The prices use up the 1000 exactly: 300 for the hero, 140 for his starting level and 560 for the
// upgrade. A refused purchase that still took coins would spoil the final zero.
TEST_F(ProgressTest, Purchases) {
    player().asset.coin = 1000;
    EXPECT_TRUE(players->PurchaseHero(12));  // 300
    EXPECT_FALSE(players->PurchaseHero(12));
    EXPECT_EQ(players->GetHeroPurchaseCost(), 350);
    EXPECT_TRUE(player().IsUnlockedInParty(12));
    EXPECT_TRUE(players->UpgradeHeroStartingLevel(12));  // 140
    EXPECT_EQ(player().GetPartyHeroStartingLv(12), 2);
    // There are 560 coins left, so it isn't the price: hero 13 was never bought.
    EXPECT_FALSE(players->UpgradeHeroStartingLevel(13));
    auto upgrade = make<RulePartyUpgrade>();
    upgrade->code = 101;
    upgrade->level = 1;
    upgrade->cost = 560;
    rules->partyUpgrades.add(101, make<RulePartyUpgradeSet>(101))->AddSkill(upgrade);
    EXPECT_TRUE(players->PartyUpgrade(101));
    EXPECT_FALSE(players->PartyUpgrade(101));
    EXPECT_EQ(player().asset.coin, 0);

    add(rules->pickaxes, 2).recipe = {WdMaterialEntity::Build(21, 2)};
    rules->maxPickaxeLevel = 2;
    EXPECT_FALSE(players->ReqPickaxeLevelUp());
    materials->AddToChest(21, 4, false);
    EXPECT_TRUE(players->ReqPickaxeLevelUp());
    // The 2 pieces left would pay for it again, so it is refused because the pickaxe is at its
    // highest level.
    EXPECT_FALSE(players->ReqPickaxeLevelUp());
    EXPECT_EQ(materials->GetAtChest(21)->amount, 2);
}

// There are five places for runes, so the sixth is turned away, and the full row isn't changed by
// the wrong calls after it. Taking one out closes the gap and keeps the order of the rest.
TEST_F(ProgressTest, Artifacts) {
    AutoWired<WdArtifactService> artifacts;
    for (int code = 201; code <= 206; ++code) {
        add(rules->artifacts, code).category = WdArtifactCategory::Rune;
        artifacts->NewArtifact(code);
        players->EquipArtifact(code);
    }
    players->EquipArtifact(201);
    players->EquipArtifact(207);
    EXPECT_EQ(errors, "no empty place 206\nalready attached 201\nno artifact 207\n");
    EXPECT_EQ(players->GetRemainSlot(WdArtifactCategory::Rune), 0);
    players->DetachArtifact(203);
    EXPECT_THAT(player().artifacts, ElementsAre(201, 202, 204, 205));
}

// Rewards go by type to a handler: materials land in the chest, not in the bag, and leaves go
// straight to the player. A type without a handler gives an error and nothing else.
TEST_F(ProgressTest, Rewards) {
    AutoWired<WdRewardService> rewards;
    rewards->Initialize();
    rewards->ReceiveReward({WdRewardType::Material, 205, 4}, true);
    EXPECT_EQ(materials->GetAtChest(205)->amount, 4);
    int leaves = player().leaves;
    rewards->ReceiveReward({WdRewardType::Leaf, 0, 3}, false);
    EXPECT_EQ(player().leaves, leaves + 3);
    rewards->ReceiveReward({WdRewardType::Coin, 0, 3}, true);
    EXPECT_EQ(errors, "No reward handler for Coin\n");
}

// --- Saved forms

TEST(SavedRecords, KeepTheirMembers) {
    WdPlayerEntity player;
    // The names, their order and the default values are the form in which saves are written, so
    // renaming a member shows up here.
    EXPECT_EQ(
        rec::toJson(player),
        R"({"no":1,"asset":{"coin":300,"gem":0},"exp":0,"level":0,"remainUnlockPoint":1,"leaves":0,)"
        R"("groundLeaves":0,"pickaxeLevel":0,"artifacts":[],"unlocked":[],"battleBook":null,"waypoints":[],)"
        R"("partyUnlocked":[11,101],"partyUpgrades":[],"partyCards":[],"partyHeroes":[11],)"
        R"("partyHeroStartingLv":[]})");
    // Members that the text doesn't mention keep what they had. Hero 11, who is there from the
    // beginning, is added behind the loaded entries if he is missing, while 101 isn't doubled.
    rec::fromJson(R"({"asset":{"coin":7},"partyUnlocked":[101,5],"partyUpgrades":[{"code":101,"level":2}]})",
                  player);
    EXPECT_THAT(player.partyUnlocked, ElementsAre(101, 5, 11));
    EXPECT_EQ(player.asset.coin, 7);
    EXPECT_EQ(player.GetPartyUpgrade(101).level, 2);

    WdHeroEntity hero;
    hero.Equip(WdEquipSlotType::Weapon, 7);
    hero.EquipSkill(1);
    // Of the stats only hpRate and the two cc members are written; totals and boosts don't appear.
    // Slots are saved by name, not by number.
    EXPECT_EQ(rec::toJson(hero),
              R"({"no":0,"code":0,"pos":{"x":0,"y":0},"stats":{"hpRate":1,"ccs":{},"ccImmune":[]},)"
              R"("equips":{"Weapon":7},"skills":[{"code":1,"level":1}],"nextSkills":[],"level":0,"exp":0,)"
              R"("skillPoint":0,"pets":[],"hasNewItem":false,"deadCount":0})");
    WdBattleBook book(3);
    EXPECT_EQ(rec::toJson(book),
              R"({"battleId":3,"keepMats":[],"loseMats":[],"potions":[],"heroStats":[],"getAll":false,)"
              R"("battleTime":0,"killCount":0,"coin":0})");
}
