/*
 * Works out each hero's stats and looks after equipment, skills, skill points and levels. Stats
 * are not patched: RefreshHeroStat gathers them anew from base values, worn items, the player's
 * progress, the area and the skills, and the record takes the finished list. Most changes to gear
 * or skills therefore end in RefreshHeroStats, which also covers the helpers of a party world.
 * Changes go into the record first and are then fired on the world's event bus, so listeners read
 * the new state. Nearly everything here needs a current world, since activeHero and eventBus go
 * through it.
 */
#include "game/units/WdHeroService.hpp"

#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/area/WdArtifactService.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdItemService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/units/WdSkillService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"

BEAN(Repository, WdHeroRepository);
BEAN(Service, WdHeroService);

static void append(std::vector<WdStat>& stats, const std::vector<WdStat>& more) {
    stats.insert(stats.end(), more.begin(), more.end());
}

int WdHeroService::activeHero() const { return worldService->world->entity->activeHero; }
WdEventBus& WdHeroService::eventBus() const { return *worldService->world->eventBus; }
// A hero without a record counts as one without a bonus.
float WdHeroService::GetDropBonus(int code) const {
    const Ref<WdHeroEntity> hero = GetHero(code);
    return hero ? hero->stats.GetAvgSum(WdStatType::DropBonus) : 0;
}

Ref<WdHeroEntity> WdHeroService::NewHero(int code, WdVec pos) {
    auto hero = make<WdHeroEntity>();
    hero->no = hero->code = code;
    hero->pos = pos;
    hero->level = 1;
    // The record has to be stored before the refresh, which looks the hero up by code, and the
    // level has to be set by then because base life depends on it.
    repository->Create(hero);
    RefreshHeroStat(code);
    return hero;
}

// --- Runs

void WdHeroService::OnReadyDungeon(WorldType) {
    Ref<WdHeroEntity> hero = GetHero(activeHero());
    hero->ClearDungeon();
    int level = playerService->GetPlayer()->GetPartyHeroStartingLv(hero->code);
    // A hero's own skill has the same code as the hero. Each starting level is one call of learn;
    // calls beyond the skill's last level leave it as it is.
    for (int i = 0; i < level; ++i) learn(*hero, hero->code);
    RefreshHeroStats();
    // Read after the refresh, as the bonus comes out of the new stats. The points are set, not
    // added, so none are carried over from an earlier run.
    hero->skillPoint = WdUtil::Round(hero->stats.GetAvgSum(WdStatType::BonusSkill));
}

void WdHeroService::OnStartArea(WdAreaKey key) {
    Ref<WdHeroEntity> hero = GetHero(activeHero());
    if (!key.IsDungeon()) return;
    // Every dungeon area checks this, so a hero whose weapon slot is empty gets his starting
    // weapon again.
    if (!hero->equips.contains(WdEquipSlotType::Weapon)) EquipStartingItem(*hero);
    // Outside the party world, or when he has his own skill already, nothing is left to do.
    // Otherwise each new area would raise that skill by another step.
    if (!key.IsParty() || hero->GetSkill(hero->code)) return;
    learn(*hero, hero->code);  // he begins in the middle of a run
    RefreshHeroStats();
}

// --- Stats

std::vector<WdStat> WdHeroService::GetBaseHeroStats(int code, int level) const {
    const RuleHero& rule = *ruleService->hero.at(code);
    // Level 1 adds nothing. With 100 from the hero's row, 20 from the mode and 5 per level, level
    // 4 gives 100 + 20 + 5 * 3 = 135.
    float life = rule.life + ruleService->heroModeStats.at(worldService->world->mode())->life +
                 ruleService->heroStatLvUps.at(code)->life * (level - 1);
    std::vector<WdStat> stats{{WdStatType::Life, life}};
    if (rule.baseAttack > 0) stats.emplace_back(WdStatType::PhysicalAttack, rule.baseAttack);
    if (const auto& starting = ruleService->heroStatingStat.find(code))
        for (const auto& row : starting->stats) stats.emplace_back(row->type, row->minV, row->maxV);
    return stats;
}

void WdHeroService::addItemStats(WdHeroEntity& hero, std::vector<WdStat>& stats) const {
    float weaponRate = ruleService->hero.at(hero.code)->weaponRate;
    for (int no : hero.GetEquippedItems()) {
        // The try stands inside the loop, so an item that fails costs only its own stats and the
        // others still count.
        try {
            for (WdStat stat : itemService->CalculateStats(*itemService->GetItem(no))) {
                // Only the physical attack is scaled by the hero's rate: 10 to 20 at a rate of 1.5
                // becomes 15 to 30. Magic attacks were worked out from the unscaled weapon and
                // stay as they are.
                if (stat.type == WdStatType::PhysicalAttack) {
                    stat.minV *= weaponRate;
                    stat.maxV *= weaponRate;
                }
                stats.push_back(stat);
            }
        } catch (const std::exception& e) {
            log::error(e.what());
        }
    }
}

/// What the player has built, found or bought.
void WdHeroService::addProgressStats(WdHeroEntity& hero, std::vector<WdStat>& stats) const {
    // Party heroes draw on the party upgrades alone, the others on buildings and artifacts.
    // Without a player record a party hero gets nothing here, while the others still get the
    // building stats.
    if (!ruleService->hero.at(hero.code)->IsForParty()) {
        append(stats, buildingService->GetAllBuildingStats(WdUnitType::Hero));
        if (auto player = playerService->GetPlayer())
            append(stats, artifactService->GetAllStats(player->artifacts));
    } else if (auto player = playerService->GetPlayer()) {
        for (WdSkillKey upgrade : player->partyUpgrades)
            if (const auto& rule = ruleService->GetPartyUpgrade(upgrade))
                append(stats, skillService->CalculateStats(*rule->ToSkill()));
    }
}

void WdHeroService::addSkillStats(WdHeroEntity& hero, std::vector<WdStat>& stats) const {
    for (WdSkillKey key : hero.skills) {
        // A skill without a row of targets works for everyone; one with a row works only for the
        // heroes listed. This matters for helpers, which are handed the active hero's skills.
        const auto& targets = ruleService->skillTargets.find(key.code);
        if (targets && !targets->targetSet.count(hero.code)) {
            log::debug(str("continue: ", hero.code, ", ", key.code));
            continue;
        }
        Ref<RuleSkill> skill = ruleService->GetSkill(key);
        if (!skill) continue;
        append(stats, skillService->CalculateStats(*skill));
        // The evolution comes on top of the skill's own stats, and only for an attack skill of the
        // party world at its last level.
        if (skill->category == WdSkillCategory::Hero && skill->world == WorldType::Party &&
            skill->IsMaxLevel())
            append(stats, skillService->CalculateEvolution(key.code));
    }
}

// The hero must have a record. The event names no hero, so listeners have to read whichever stats
// they show.
void WdHeroService::RefreshHeroStat(int code) {
    Ref<WdHeroEntity> hero = GetHero(code);
    std::vector<WdStat> stats = GetBaseHeroStats(code, hero->level);
    addItemStats(*hero, stats);
    addProgressStats(*hero, stats);
    // There may be no area yet, for example while a hero is created outside of one.
    if (worldService->world->area) append(stats, areaService->GetAreaStats(worldService->world->area->key()));
    addSkillStats(*hero, stats);
    hero->stats.Refresh(std::move(stats));
    eventBus().onHeroStatUpdated.Fire();
}

void WdHeroService::RefreshHeroStats() {
    RefreshHeroStat(activeHero());
    const WorldEntity& world = *worldService->world->entity;
    if (world.type != WorldType::Party) return;
    const std::vector<WdSkillKey>& skills = GetHero(activeHero())->skills;
    for (int code : world.helpers) {
        Ref<WdHeroEntity> helper = GetHero(code);
        if (!helper) continue;
        // A helper keeps its first skill and takes the active hero's from the second on: with A, x
        // here and B, y, z there it ends with A, y, z. Cutting the list first makes repeated
        // refreshes give the same result instead of a growing list.
        helper->skills.resize(std::min(helper->skills.size(), size_t(1)));
        if (skills.size() > 1) helper->skills.insert(helper->skills.end(), skills.begin() + 1, skills.end());
        RefreshHeroStat(code);
    }
}

void WdHeroService::WakeUp() { GetHero(activeHero())->stats.RecoverAll(); }

// --- Equipment

void WdHeroService::PostInitialize() {
    // New items are announced on the world's own bus, so the subscription to them waits until a
    // world boots.
    worldService->eventBus->onBoot.Add(this, &WdHeroService::OnWorldBoot);
}
void WdHeroService::OnWorldBoot() { eventBus().onItemNew.Add(this, &WdHeroService::OnNewItem); }

void WdHeroService::EquipItem(int heroCode, WdEquipSlotType slot, WdItemEntity& item) {
    Ref<WdHeroEntity> hero = GetHero(heroCode);
    // This must come before the slot is emptied: if the item sat in that very slot, the next step
    // would delete what is about to be put on.
    if (hero->IsEquipped(item)) {
        log::error("Already equipped");
        return;
    }
    if (auto worn = hero->equips.find(slot); worn != hero->equips.end())
        itemService->DeleteItem(worn->second);
    hero->Equip(slot, item.no);
    RefreshHeroStats();
    eventBus().onItemEquip.Fire(&item);
}

void WdHeroService::EquipStartingItem(WdHeroEntity& hero) {
    int code = ruleService->hero.at(hero.code)->startingItem;
    // A roll of 50 puts the values halfway between the row's bounds, so 10 to 20 gives 15. Every
    // starting weapon of a kind is thus equal. AddItem stores and announces it before it is worn.
    auto item = itemService->AddItem(WdItemCategory::Normal, code, 1, 50);
    EquipItem(hero.code, WdEquipSlotType::Weapon, *item);
}

void WdHeroService::PutInOrder(WdHeroEntity& hero) const {
    hero.stats.hpRate = std::clamp(hero.stats.hpRate, 0.f, 1.f);
    // The inner max keeps the upper bound from falling below 1, because std::clamp requires
    // ordered bounds. With a maximum of 0 the level becomes 1.
    hero.level = std::clamp(hero.level, 1, std::max(1, ruleService->maxHeroLevel));
    std::erase_if(hero.equips, [&](const auto& worn) {
        const bool isMissing = !itemService->GetItem(worn.second);
        if (isMissing) log::error(str("hero ", hero.code, " wears an item that is gone: ", worn.second));
        return isMissing;
    });
}

// Puts a pickaxe on the active hero as soon as it is stored, but only into an empty slot: a second
// one does not replace the first.
void WdHeroService::OnNewItem(Ref<WdItemEntity> item) {
    Ref<WdHeroEntity> hero = GetHero(activeHero());
    if (ruleService->items.at(item->code)->type != WdItemType::Pickaxe) return;
    if (hero->equips.count(WdEquipSlotType::Pickaxe)) return;
    hero->Equip(WdEquipSlotType::Pickaxe, item->no);
    eventBus().onItemEquip.Fire(item);
}

// --- Skills

bool WdHeroService::isMaxLevel(WdSkillKey key) const {
    return key.level >= ruleService->skills.at(key.code)->maxLevel;
}

WdSkillKey WdHeroService::learn(WdHeroEntity& hero, int code) const {
    const WdSkillKey* held = hero.GetSkill(code);
    return held && isMaxLevel(*held) ? *held : hero.EquipSkill(code);
}

WdSkillKey WdHeroService::EquipSkill(WdHero& hero, int code) { return learn(*hero.entity, code); }

// Gives the skill at the level in the key and spends no point. A skill held at any level is
// refused, so this can't be used to raise one.
void WdHeroService::AttachSkill(WdSkillKey key) {
    Ref<WdHeroEntity> hero = GetHero(activeHero());
    if (hero->GetSkill(key.code)) {
        log::error("already attached");
        return;
    }
    hero->AddSkill(key);
    RefreshHeroStats();
    eventBus().onSkillEquip.Fire(key);
    eventBus().onSkillUpdated.Fire(key);
}

WdSkillKey WdHeroService::EquipSkill(int heroCode, int code) {
    Ref<WdHeroEntity> hero = GetHero(heroCode);
    if (!hero) {
        log::error(str("Can not found hero: ", heroCode));
        return {};
    }
    --hero->skillPoint;  // spent in any case
    const WdSkillKey* held = hero->GetSkill(code);
    // At the last level the held key goes back without a refresh or an event, though the point is
    // gone.
    if (held && isMaxLevel(*held)) return *held;
    WdSkillKey key = hero->EquipSkill(code);
    RefreshHeroStats();
    // Comes after the skill was added, so that candidates for a further point are drawn from the
    // new list.
    ReadyNewSkill();
    eventBus().onSkillEquip.Fire(key);
    eventBus().onSkillUpdated.Fire(key);
    return key;
}

void WdHeroService::ReadyNewSkill() {
    const auto& world = worldService->world;
    if (!world || !world->area || world->area->key().IsParty()) return;
    Ref<WdHeroEntity> hero = GetHero(activeHero());
    // Choices that are still open are kept, so calling this again does not reroll them.
    if (hero->nextSkills.empty() && hero->skillPoint > 0)
        hero->nextSkills = skillService->NewScenarioSkillCandidates(hero->skills);
}

void WdHeroService::SetSkillLevel(int code, int level) {
    // A copy, because the active hero is appended and must not end up among the world's helpers.
    std::vector<int> heroes = worldService->world->entity->helpers;
    heroes.push_back(activeHero());
    for (int heroCode : heroes)
        if (auto hero = GetHero(heroCode))
            for (WdSkillKey& key : hero->skills)
                if (key.code == code) key.level = level;
    RefreshHeroStats();
    eventBus().onSkillUpdated.Fire({code, level});
}

// --- Experience

int WdHeroService::CalculateLevel(int exp) const {
    // A row holds the total experience at which its level begins, and rows have to come in rising
    // order. With 0, 100 and 250 for levels 1 to 3, 120 first falls short at level 3 and gives 2;
    // exactly 100 gives 2 as well. Past the last row the maximum applies.
    for (const auto& [level, row] : ruleService->heroLevels)
        if (row->exp > exp) return level - 1;
    return ruleService->maxHeroLevel;
}

void WdHeroService::AddExp(int code, int exp) {
    if (worldService->world->area->key().IsParty()) return;
    Ref<WdHeroEntity> hero = GetHero(code);
    hero->exp += exp;
    // The level follows from the total, so one large gain can skip levels. It is stored before the
    // first event goes out.
    int before = std::exchange(hero->level, CalculateLevel(hero->exp));
    eventBus().onHeroExpUp.Fire();
    if (hero->level == before) return;
    ++hero->skillPoint;  // one, however many levels
    // Drawn before the level-up is announced, so that listeners can already find the active hero's
    // choices.
    ReadyNewSkill();
    eventBus().onHeroLevelUp.Fire();
}
