/*
 * Fills the tables of the game's rules from text resources and answers lookups in them.
 * Initialize() runs the loaders group by group; they store rows singly, by level or in sets, and
 * all of them read through eachRow(). When the tables are there, ReadyMaterialUsage() adds up the
 * demand for basic materials. A faulty table throws out of Initialize(), except for the credits.
 * The getters read the filled maps, so they need the loading to be done.
 */
#include "game/world/RuleService.hpp"

#include "game/base/BeanContainer.hpp"
#include "game/base/CsvParser.hpp"
#include "game/base/PersistenceUtil.hpp"

BEAN(Service, RuleService);

namespace {
/// Hands out the rows of one table in their order. One that is missing is empty, a wrong one ends the start.
template <class Row, class Store>
void eachRow(const std::string& name, Store store) {
    std::string text = PersistenceUtil::LoadTextResource("Rules/" + name);
    if (text.empty()) {
        log::error("No Rule for " + name);
        return;
    }
    // The handler also covers what store throws, so a fault in filing a row is reported with the
    // name of its table too.
    try {
        for (const Ref<Row>& row : ReadTable<Row>(text)) store(row);
    } catch (const std::exception& e) {
        std::string fault = str(name, ' ', e.what());
        log::error(fault);
        throw std::runtime_error(fault);
    }
}

template <class K, class Row, class Key>
void loadRows(OrderedMap<K, Ref<Row>>& table, const std::string& name, Key key) {
    table.clear();
    // With std::invoke the key may be a data member, a member function or a lambda.
    eachRow<Row>(name, [&](const Ref<Row>& row) { table.add(std::invoke(key, *row), row); });
}

/// The same for tables with one row a level. Answers the highest level.
template <class Row>
int loadLevels(OrderedMap<int, Ref<Row>>& table, const std::string& name) {
    loadRows(table, name, &Row::level);
    // An empty table answers 0. The rows need not be sorted by level.
    int highest = 0;
    for (const auto& [level, row] : table) highest = std::max(highest, level);
    return highest;
}

/// Rows of one key share a set, which the first of them makes.
template <class Row, class K, class Set, class Key, class MakeSet>
void loadSets(OrderedMap<K, Ref<Set>>& table, const std::string& name, Key key, MakeSet makeSet) {
    table.clear();
    eachRow<Row>(name, [&](const Ref<Row>& row) {
        // A new key gets an empty reference here, which is how the next line knows the first row
        // of a set. The reference goes into the table itself, so assigning to it stores the set.
        Ref<Set>& set = table[K(std::invoke(key, *row))];
        if (!set) set = makeSet(*row);
        // Sets differ in the name of their adding method; the compiler picks the one that exists.
        if constexpr (requires { set->AddSkill(row); }) {
            set->AddSkill(row);
        } else {
            set->Add(row);
        }
    });
}
template <class Row, class K, class Set, class Key>
void loadSets(OrderedMap<K, Ref<Set>>& table, const std::string& name, Key key) {
    // The short form suits sets whose constructor takes the key alone.
    loadSets<Row>(table, name, key, [&](const Row& first) { return make<Set>(K(std::invoke(key, first))); });
}
}  // namespace

bool RuleService::Initialize() {
    // The flag is set only after the loading has returned. If a table throws, isReady stays false
    // and a further call loads everything again, which works because the loaders clear their
    // tables first.
    if (!isReady) LoadLocalRules();
    isReady = true;
    return true;
}

void RuleService::LoadLocalRules() {
    LoadHeroRules();
    LoadUnitRules();
    LoadThingRules();
    LoadAreaRules();
    LoadStoryRules();
    // Has to come last: it reads the materials, buildings, level-ups and pickaxes that
    // LoadThingRules() fills.
    ReadyMaterialUsage();
}

void RuleService::LoadHeroRules() {
    // The set also wants the world, which is taken from the first row of each skill.
    loadSets<RuleSkill>(skills, "Skill", &RuleSkill::code,
                        [](const RuleSkill& first) { return make<RuleSkillSet>(first.code, first.world); });
    // The highest level of a skill is known only when all its rows are in the set, so it is copied
    // to the rows in a second pass.
    for (const auto& [code, set] : skills)
        for (const auto& [level, skill] : set->skills) skill->maxLevel = set->maxLevel;
    loadSets<RuleSkillTarget>(skillTargets, "SkillTarget", &RuleSkillTarget::code);
    loadSets<RuleSkillEvolution>(skillEvolutions, "SkillEvolution", &RuleSkillEvolution::code);
    loadSets<RulePartyUpgrade>(partyUpgrades, "PartyUpgrade", &RulePartyUpgrade::code);
    loadRows(hero, "Hero", &RuleHero::code);
    loadSets<RuleHeroStatingStat>(heroStatingStat, "HeroStartingStat", &RuleHeroStatingStat::code);
    loadRows(heroModeStats, "HeroModeStat", &RuleHeroModeStat::mode);
    loadRows(heroStatLvUps, "HeroStatLvUp", &RuleHeroLvUp::code);
    maxHeroLevel = loadLevels(heroLevels, "HeroLevel");
    loadRows(players, "Player", &RulePlayer::code);
    maxPlayerLevel = loadLevels(playerExp, "PlayerExp");
}

void RuleService::LoadUnitRules() {
    loadRows(enemies, "Enemy", &RuleEnemy::code);
    loadRows(enemySkills, "EnemySkill", &RuleEnemySkill::code);
    loadSets<RuleEnemyStat>(enemyStats, "EnemyStat", &RuleEnemyStat::code);
    loadLevels(enemyLevels, "EnemyLevel");
    loadLevels(partyEnemyLevels, "PartyEnemyLevel");
    loadRows(pets, "Pet", &RulePet::code);
    // Pets grow by the table of the enemies, read a second time into rows of their own type.
    loadLevels(petLevels, "EnemyLevel");
    loadRows(objets, "Object", &RuleObject::code);
    loadRows(objetAttacks, "ObjectAttack", &RuleObjectAttack::code);
    loadRows(npc, "Npc", &RuleNpc::code);
}

void RuleService::LoadThingRules() {
    loadRows(resources, "Resource", &RuleResource::code);
    loadSets<RuleResourceMaterial>(resourceMaterials, "ResourceMaterial", &RuleResourceMaterial::resource);
    loadRows(materials, "Material", &RuleMaterial::code);
    loadRows(items, "Item", &RuleItem::code);
    loadRows(itemMagics, "ItemMagic", &RuleItemMagic::code);
    loadLevels(itemLevels, "ItemLevel");
    loadRows(itemDrops, "ItemDrop", &RuleItemDrop::code);
    loadRows(buildings, "Building", &RuleBuilding::code);
    loadSets<RuleBuildingStat>(buildingStatSets, "BuildingStat", &RuleBuildingStat::building);
    loadSets<RuleBuildingLevelUp>(buildingLevelUps, "BuildingLevelUp", &RuleBuildingLevelUp::code);
    loadRows(artifacts, "Artifact", &RuleArtifact::code);
    maxPickaxeLevel = loadLevels(pickaxes, "Pickaxe");
    loadRows(potions, "Potion", &RulePotion::code);
}

void RuleService::LoadAreaRules() {
    loadRows(acts, "Act", &RuleAct::act);
    // The area key is turned into its number, since this table is looked up by int.
    loadRows(waypoints, "Waypoint", [](const RuleWaypoint& row) { return row.key().code(); });
    loadSets<RuleAreaEnemy>(areaEnemies, "AreaEnemy", &RuleAreaEnemy::key);
    loadSets<RuleWeatherStat>(weatherStats, "WeatherStat", &RuleWeatherStat::type);

    loadRows(parties, "Party", &RuleParty::type);
    loadRows(partyHeroUnlocks, "PartyHeroUnlock", &RulePartyHeroUnlock::count);
    loadSets<RulePartyArea>(partyAreas, "PartyArea", &RulePartyArea::floor, [](const RulePartyArea& first) {
        return make<RulePartyAreaSet>(first.floor, first.theme);
    });
    loadRows(partyBattleRoom, "PartyBattleRoom", &RulePartyBattleRoom::floor);
    // The rows have the same type as those of areaEnemies but are grouped by area instead of key.
    loadSets<RuleAreaEnemy>(partyBattleEnemies, "PartyBattleEnemy", &RuleAreaEnemy::area);
    loadRows(partySurvivalRoom, "PartySurvivalRoom", &RulePartySurvivalRoom::floor);
    // Themes have plain lists instead of sets, so the rows are filed here by hand; the first row
    // of a theme creates its list.
    partySurvivalTheme.clear();
    eachRow<RulePartySurvivalTheme>("PartySurvivalTheme", [&](const Ref<RulePartySurvivalTheme>& row) {
        partySurvivalTheme[row->theme].push_back(row);
    });
}

void RuleService::LoadStoryRules() {
    loadSets<RuleScript>(scripts, "Script", &RuleScript::unitKey);
    loadRows(quests, "Quest", &RuleQuest::code);
    loadRows(variables, "Variable", &RuleVariable::key);
    loadRows(unlocks, "Unlock", &RuleUnlock::no);
    loadSets<RuleTube>(tubeSet, "Tube", &RuleTube::level);
    credits.clear();
    try {
        eachRow<RuleCredit>("Credit", [&](const Ref<RuleCredit>& row) { credits.push_back(row); });
    } catch (const std::exception&) {
        // The game can be played without its credits; the fault is in the log.
    }
}

Ref<RuleVariable> RuleService::GetVariable(WdVariableKey key) const {
    Ref<RuleVariable> row = variables.find(key);
    if (!row) log::error(str("Can not found variable for ", rec::enumName(key)));
    return row;
}

Ref<RuleSkill> RuleService::GetSkill(WdSkillKey key) const {
    try {
        // Both at() calls throw, so an unknown code and an unknown level end in the same handler,
        // which logs the key and answers none.
        return skills.at(key.code)->skills.at(key.level);
    } catch (const std::exception& e) {
        log::error(key.ToString());
        log::error(e.what());
        return {};
    }
}

Ref<RulePartyUpgrade> RuleService::GetPartyUpgrade(WdSkillKey key) const {
    const auto& set = partyUpgrades.find(key.code);
    // With a maxLevel of 5, level 7 is looked up as 5. Only the upper end is limited: a level
    // below the first row finds none.
    return set ? set->upgrades.find(std::min(key.level, set->maxLevel)) : Ref<RulePartyUpgrade>{};
}

Ref<RuleEnemyLevel> RuleService::GetEnemyLevelRule(const WdAreaKey& key, int level) const {
    return (key.IsParty() ? partyEnemyLevels : enemyLevels).at(level);
}

Ref<RuleUnlock> RuleService::GetUnlockRule(WdResourceType type, int code) const {
    // The table is keyed by number, so this walks through it and takes the first row that matches
    // both type and code.
    for (const auto& [no, row] : unlocks)
        if (row->type == type && row->code == code) return row;
    return {};
}

Ref<RuleBuildingLevelUp> RuleService::GetBuildingLevelUpRule(int code, int level) const {
    const auto& set = buildingLevelUps.find(code);
    return set ? set->levelUps.find(level) : Ref<RuleBuildingLevelUp>{};
}

// --- Materials

/// A recipe's pairs, the empty ones included.
static std::array<std::pair<int, int>, 3> recipeOf(const RuleWithRecipe& row) {
    return {{{row.mat1, row.mat1Count}, {row.mat2, row.mat2Count}, {row.mat3, row.mat3Count}}};
}

// Follows a recipe down to materials that are not broken up further and adds their amounts to sum.
// Throws for a code that the materials do not have.
void RuleService::addRawMat(std::map<int, int>& sum, int code, int count, size_t depth) const {
    // Code 0 is an unused slot of a recipe.
    if (code == 0) return;
    // A chain without repetition cannot be longer than the number of materials, so a greater depth
    // means that a recipe leads back to itself. Without this check the recursion would not end.
    if (depth > materials.size()) throw std::runtime_error(str("material ", code, " needs itself"));
    const RuleMaterial& row = *materials.at(code);
    // A material without a first ingredient is raw. Code 13 is counted as raw whatever its recipe
    // says.
    if (row.mat1 == 0 || code == 13) {
        sum[code] += count;
        return;
    }
    // Amounts multiply on the way down: 3 units of something that takes 2 of a raw material add 6
    // of it.
    for (auto [mat, matCount] : recipeOf(row)) addRawMat(sum, mat, count * matCount, depth + 1);
}

std::map<int, int> RuleService::GetRawMat(int code, int count) const {
    std::map<int, int> sum;
    addRawMat(sum, code, count, 0);
    return sum;
}

// Works in two steps: first the direct demand of buildings, pickaxes and level-ups, then the
// crafted materials among it broken down into raw ones. The results go to matUsage for the basic
// codes only.
void RuleService::ReadyMaterialUsage() {
    std::map<int, int> demand;  // of everything that recipes name
    for (const auto& [code, row] : materials)
        if (code < 60) demand[code] = 0;
    // Only codes below 60 were entered above, so a recipe that names another material, or one that
    // does not exist, ends the start here.
    auto demandOf = [&](int code) -> int& {
        auto found = demand.find(code);
        if (found == demand.end()) throw std::runtime_error(str("no crafting material ", code));
        return found->second;
    };
    auto add = [&](const RuleWithRecipe& row) {
        for (auto [code, count] : recipeOf(row))
            if (code > 0) demandOf(code) += count;
    };
    // Each row counts once, whatever a building's maxBuild is. Recipes of materials are left out,
    // because GetRawMat() expands them below and they would count twice.
    for (const auto& [code, row] : buildings) add(*row);
    for (const auto& [level, row] : pickaxes) add(*row);
    for (const auto& [code, set] : buildingLevelUps)
        for (const auto& [level, row] : set->levelUps) add(*row);

    matUsage.clear();
    // All five must exist as materials. So a missing Material table, although eachRow() lets it
    // pass as empty, still stops the start in this method.
    for (int code : {13, 21, 31, 41, 51}) matUsage[code] = demandOf(code);
    for (const auto& [code, row] : materials) {
        // A material without ingredients has nothing to break down, and its direct demand is
        // already entered if it is a basic one.
        if (code >= 60 || row->mat1 == 0) continue;
        // A demand of 4 for a material made from 2 of code 21 adds 8 to code 21. Raw materials
        // outside the basic codes are dropped.
        for (auto [raw, count] : GetRawMat(code, demand[code]))
            if (auto basic = matUsage.find(raw); basic != matUsage.end()) basic->second += count;
    }

    std::string text;
    int sum = 0;
    for (auto [code, count] : matUsage) {
        text += str(code, '\t', count, '\n');
        sum += count;
    }
    log::debug(str(text, sum));
}
