// What the parts of a room profile put into the room.
#include "game/area/WdPartyAreaHelper.hpp"
#include "game/areagen/WdAreaBuilder.hpp"
#include "game/base/Shuffle.hpp"
#include "game/units/WdEnemyEntity.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdPetService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"

/// The middle of the cell that a position in a profile names.
static WdVec PointIn(const BpRoom& room, WdVec pos) { return room.rect.leftBottom() + pos + WdVec::half; }

static WdUnitRewardValue MaterialReward(int code, int amount) {
    return {WdResourceType::Material, code, amount};
}

// Fills the table that leads from the type of a part to its handler; Part is deduced from the
// handler's signature. The cast is unchecked, so a lookup has to use the typeid of the actual
// object. A new kind of part needs a line here, and a second handler for the same kind would
// replace the first. The entries hold this, so they belong to this one builder and must not be
// copied to another.
void WdAreaBuilder::ReadyHandlers() {
    auto handle = [this]<class Part>(void (WdAreaBuilder::*handler)(const BpRoom&, const Part&)) {
        rpHandlers[typeid(Part)] = [this, handler](const BpRoom& room, const WdRpBlock& part) {
            (this->*handler)(room, static_cast<const Part&>(part));
        };
    };
    handle(&WdAreaBuilder::OnRpTilemap);
    handle(&WdAreaBuilder::OnRpEdgeTile);
    handle(&WdAreaBuilder::OnRpObjects);
    handle(&WdAreaBuilder::OnRpPackObjects);
    handle(&WdAreaBuilder::OnRpDiceObject);
    handle(&WdAreaBuilder::OnRpRandomObject);
    handle(&WdAreaBuilder::OnRpTraps);
    handle(&WdAreaBuilder::OnRpSwitch);
    handle(&WdAreaBuilder::OnRpDropMaterial);
    handle(&WdAreaBuilder::OnRpGate);
    handle(&WdAreaBuilder::OnRpBossGateInside);
    handle(&WdAreaBuilder::OnRpBossGateOutside);
    handle(&WdAreaBuilder::OnRpDownStair);
    handle(&WdAreaBuilder::OnRpPortal);
    handle(&WdAreaBuilder::OnRpUpStair);
    handle(&WdAreaBuilder::OnRpWaypoint);
    handle(&WdAreaBuilder::OnRpSurvivalGates);
    handle(&WdAreaBuilder::OnRpSurvivalRewardsPlate);
    handle(&WdAreaBuilder::OnRpPartyFinalChest);
    handle(&WdAreaBuilder::OnRpChests);
    handle(&WdAreaBuilder::OnRpGoldChest);
    handle(&WdAreaBuilder::OnRpResources);
    handle(&WdAreaBuilder::OnRpResourceCtReward);
    handle(&WdAreaBuilder::OnRpRegenResources);
    handle(&WdAreaBuilder::OnRpEnemies);
    handle(&WdAreaBuilder::OnRpBoss);
    handle(&WdAreaBuilder::OnRpEnemyFormation);
    handle(&WdAreaBuilder::OnRpEnemyFormationSet);
    handle(&WdAreaBuilder::OnRpRandomEnemyFormation);
    handle(&WdAreaBuilder::OnRpNpcs);
    handle(&WdAreaBuilder::OnRpBuildings);
}

// --- Tiles

/// What stands in the way takes its cells; the painter draws it.
void WdAreaBuilder::OnRpTilemap(const BpRoom& room, const WdRpTilemap& part) {
    // Solid parts block both placing and walking. Parts with keepsFree only reserve their cells:
    // they count as occupied, but stay out of solid because people can still walk there. Parts
    // that are neither leave no mark.
    if (!part.IsSolid() && !part.keepsFree) return;
    for (WdVecInt cell : part.GetCellsIn(room)) {
        res->MarkOccupied(cell);
        if (part.IsSolid()) solid.insert(cell);
    }
}

void WdAreaBuilder::OnRpEdgeTile(const BpRoom& room, const WdRpEdgeTile& part) {
    // The upper bound of Range is exclusive, hence the + 1: a minimum of 2 and a maximum of 4 give
    // 2, 3 or 4 tiles. There may be fewer if the border has too few free cells.
    const int count = res->random.Range(part.minCount, part.maxCount + 1);
    for (WdVecInt cell : ChooseEdges(room, count)) {
        // Marked at once, so that parts handled later do not choose the same border cells.
        res->MarkOccupied(cell);
        res->bp->overlayWalls.push_back({cell, part.tile.code});
    }
}

// --- Objects

void WdAreaBuilder::OnRpObjects(const BpRoom& room, const WdRpObjects& part) {
    for (const WdRpObject& object : part.objects)
        if (AreSatisfied(object.conditions)) helper->AddObject(*res, object.code, PointIn(room, object.pos));
}

void WdAreaBuilder::OnRpPackObjects(const BpRoom& room, const WdRpPackObjects& part) {
    // An object's record carries its value as a string, so the typed value is serialized here.
    for (const WdRpPackObject& object : part.objects)
        helper->AddObject(*res, object.code, PointIn(room, object.pos), object.value.Serialize());
}

void WdAreaBuilder::OnRpDiceObject(const BpRoom& room, const WdRpDiceObject& part) {
    if (res->random.NextInt(100) <= part.rate)
        helper->AddObject(*res, part.target.code, PointIn(room, part.target.pos));
}

void WdAreaBuilder::OnRpRandomObject(const BpRoom& room, const WdRpRandomObject& part) {
    std::vector<WdRpObject> candidates;
    for (const WdRpObject& object : part.objects)
        if (AreSatisfied(object.conditions)) candidates.push_back(object);
    // Conditions are sorted out before the draw, so an object that does not qualify cannot be
    // chosen and leave the place empty. With no candidates nothing is drawn.
    if (candidates.empty()) return;
    const WdRpObject& chosen = WdRandomUtil::Next(candidates, &res->random);
    helper->AddObject(*res, chosen.code, PointIn(room, chosen.pos));
}

void WdAreaBuilder::OnRpTraps(const BpRoom& room, const WdRpTraps& part) {
    for (const WdRpTrap& trap : part.traps)
        helper->AddObject(*res, trap.code, PointIn(room, trap.pos), trap.value.Serialize());
}

void WdAreaBuilder::OnRpSwitch(const BpRoom& room, const WdRpSwitch& part) {
    helper->AddSwitch(*res, part.code, PointIn(room, part.pos), part.switchValue);
}

void WdAreaBuilder::OnRpDropMaterial(const BpRoom& room, const WdRpDropMaterial& part) {
    helper->AddDropMaterial(*res, part.code, PointIn(room, part.pos));
}

// --- Ways to other areas

WdAreaKey WdAreaBuilder::GetTargetArea(WdAreaKey area, WdGateTarget target) const {
    // Next and Prev are counted from the area being built and ignore the given one; other targets
    // use the given area, or the village if it is empty.
    if (target == WdGateTarget::Next) return {key.act, key.level + 1};
    if (target != WdGateTarget::Prev) return area.IsEmpty() ? WdAreaKey::village : area;
    // A way back that the profile names goes before counting levels.
    if (!profile->fromKey.IsEmpty()) return profile->fromKey;
    WdAreaKey previous{key.act, key.level - 1};
    // Party floors lead back one by one, and floor 1 leads to the party village. Elsewhere levels
    // run in tens: level 12 leads back to 11, but levels 11 and 1 would reach 10 and 0, and so
    // lead to the village.
    if (previous.IsParty()) return previous.level == 0 ? WdAreaKey::partyVillage : previous;
    return previous.level % 10 == 0 ? WdAreaKey::village : previous;
}

void WdAreaBuilder::OnRpGate(const BpRoom& room, const WdRpGate& part) {
    helper->AddGate(*res, room, part.gate, part.direction, part.hasWings,
                    GetTargetArea(part.area, part.target), part.ignoreEnterCheck);
}

void WdAreaBuilder::OnRpBossGateInside(const BpRoom& room, const WdRpBossGateInside& part) {
    // Has its own rule instead of GetTargetArea: level 1 leads to the village and other levels go
    // back by one, without asking profile->fromKey.
    WdAreaKey target = key.level == 1 ? WdAreaKey::village : WdAreaKey{key.act, key.level - 1};
    helper->AddBossGateInside(*res, part.gate, PointIn(room, part.pos), target);
}

void WdAreaBuilder::OnRpBossGateOutside(const BpRoom& room, const WdRpBossGateOutside& part) {
    // Acts 1 to 4 have their keys at the consecutive codes 424 to 427, so act 3 asks for 426. In
    // other acts the door gets 0, no key, even if the profile wants one.
    const bool hasKey = part.keyRequired && key.act >= 1 && key.act <= 4;
    helper->AddBossGateOutside(*res, room, part.gate, {key.act, key.level + 1}, hasKey ? 423 + key.act : 0);
}

void WdAreaBuilder::OnRpDownStair(const BpRoom& room, const WdRpGateDownStair& part) {
    helper->AddGate(*res, part.gate, PointIn(room, part.pos), GetTargetArea(part.area, part.target),
                    part.keyRequired, part.ignoreEnterCheck);
}

void WdAreaBuilder::OnRpPortal(const BpRoom& room, const WdRpGatePortal& part) {
    if (AreSatisfied(part.conditions))
        helper->AddPortal(*res, part.gate, PointIn(room, part.pos), part.value);
}

void WdAreaBuilder::OnRpUpStair(const BpRoom& room, const WdRpGateUpStair& part) {
    WdAreaKey target = GetTargetArea(part.area, part.target);
    // Either the helper looks for a spot at the room's edge, or the profile names a cell counted
    // from the room's lower left corner. That is a whole cell, so unlike PointIn no half is added.
    if (part.autoPosition) {
        helper->AddUpStair(*res, room, part.gate, target, part.isLocked);
    } else {
        WdVecInt cell = room.rect.leftBottom().Floor() + part.position;
        helper->AddUpStair(*res, part.gate, target, cell, part.isLocked);
    }
}

void WdAreaBuilder::OnRpWaypoint(const BpRoom& room, const WdRpGateWaypoint& part) {
    helper->AddWaypoint(*res, part.gate, PointIn(room, part.pos),
                        part.area.IsEmpty() ? WdAreaKey::village : part.area);
}

// --- Party floors

void WdAreaBuilder::OnRpSurvivalGates(const BpRoom& room, const WdRpPartyGates& part) {
    auto gates = WdPartyAreaHelper().MakeGates(key);
    Shuffle(gates);  // not from the seed: the order is a surprise
    helper->AddSurvivalGate(*res, room, gates, {key.act, key.level + 1}, part.hasWall);
    for (const WdAreaGate& gate : gates) {
        // One key is enough however many boss doors there are, so the search ends at the first.
        // Without a boss door there is no chest.
        if (gate.type != WdPartyAreaType::Boss) continue;
        // The key that the boss's door asks for
        helper->AddChest(*res, 62, room.rect.center() + WdVec(-2, 3), {MaterialReward(429, 1)}, 0);
        break;
    }
}

void WdAreaBuilder::OnRpSurvivalRewardsPlate(const BpRoom& room, const WdRpPartyRewardsPlate& part) {
    WdVec slot = room.rect.center();
    // Centres a row with steps of 3: three rewards stand at -3, 0 and 3 from the middle, two at
    // -1.5 and 1.5. The size is cast before the subtraction because an unsigned 0 - 1 would wrap
    // round.
    slot.x -= float(int(option.rewards.size()) - 1) * 1.5f;
    for (const WdReward& reward : option.rewards) {
        if (reward.type == WdRewardType::Coin) {
            // 35 to 44 coins before the boost; a base of 40 with a boost of 1.5 gives 60. The base
            // is drawn whether or not there is a hero, so the draws after it do not depend on one.
            const int base = res->random.Range(35, 45);
            const Ref<World>& world = worldService->world;
            const float boost = world && world->hero ? world->hero->stats()->goldBoost : 1;
            AddGoldChest(WdUtil::Round(boost * float(base)), 55, slot);
        } else if (reward.type == WdRewardType::Skill) {
            helper->AddSurvivalRewardsPlate(*res, slot, part.code, reward);
        } else if (reward.type == WdRewardType::Potion) {
            helper->AddDropMaterial(*res, 62, slot);
        }
        // Moves on for each reward, so one of a type not handled above leaves a gap and the others
        // keep their places.
        slot.x += 3;
    }
}

/// Coins, and the cards of heroes who have learned all they can.
void WdAreaBuilder::OnRpPartyFinalChest(const BpRoom& room, const WdRpPartyFinalChest& part) {
    WdVec pos = room.rect.center();
    std::vector<WdUnitRewardValue> cards;
    const Ref<World>& world = worldService->world;
    Ref<WdPlayerEntity> player = world ? world->player() : nullptr;
    if (player && world->hero) {
        for (const Ref<WdHero>& hero : world->GetAllHeroes()) {
            auto skill = hero->mainSkill();
            // A card is offered once the main skill is at its highest level and the player does
            // not have that card yet. Its material code follows from the hero's: hero 3 has card
            // 473.
            if (skill && skill->IsMaxLevel() && !player->HasPartyCard(hero->code()))
                cards.push_back(MaterialReward(470 + hero->code(), 1));
        }
    }
    // With cards there are two chests side by side, cards on the right and gold on the left.
    // Without them the gold chest stands alone in the middle.
    if (!cards.empty()) {
        helper->AddChest(*res, 56, pos + WdVec::right, cards, 0);
        pos = pos + WdVec::left;
    }
    AddGoldChest(res->random.Range(part.gold.from, part.gold.to), 55, pos);
}

// --- Chests

void WdAreaBuilder::AddGoldChest(int amount, int code, WdVec pos) {
    // Gold is given as material 61, so it goes through the same chest rewards as other materials.
    // The last argument leaves the chest unlocked.
    helper->AddChest(*res, code, pos, {MaterialReward(61, amount)}, 0);
}

void WdAreaBuilder::OnRpGoldChest(const BpRoom& room, const WdRpGoldChest& part) {
    int amount = res->random.Range(part.reward.from, part.reward.to);
    AddGoldChest(amount, part.code, PointIn(room, part.pos));
}

void WdAreaBuilder::OnRpChests(const BpRoom& room, const WdRpChests& part) {
    for (const WdRpChest& chest : part.chests) {
        if (!AreSatisfied(chest.conditions)) continue;
        // Drawn even if receiveAll makes no use of it. Moving it into the branch below would
        // change what the same seed gives from here on.
        const int count = res->random.Range(chest.rewardMin, chest.rewardMax + 1);
        std::vector<WdUnitRewardValue> rewards;
        if (chest.receiveAll) {
            rewards.assign(chest.rewards.begin(), chest.rewards.end());
        } else {
            // Each draw is made from the full list, so the same reward can come up more than once.
            for (int i = 0; i < count; ++i)
                rewards.push_back(WdRandomUtil::Next(chest.rewards, &res->random));
        }
        helper->AddChest(*res, chest.code, PointIn(room, chest.pos), rewards, chest.locked);
        // With selectOne the order in the profile is the order of preference: the first chest
        // whose conditions hold is placed and the rest are skipped.
        if (part.selectOne) return;
    }
}

// --- Resources

void WdAreaBuilder::OnRpResources(const BpRoom& room, const WdRpResources& part) {
    AddResources(room, part.resourceSet);
}

void WdAreaBuilder::OnRpResourceCtReward(const BpRoom& room, const WdRpResourceCtReward& part) {
    WdResourceValue value;
    value.rewards = part.rewards;
    helper->AddResource(*res, part.code, PointIn(room, part.pos), value);
}

void WdAreaBuilder::OnRpRegenResources(const BpRoom& room, const WdRpRegenResources& part) {
    // Taken by value, because the centre and the codes are changed below and the profile must stay
    // as it is.
    for (WdBpResource resource : part.resources) {
        // From a place within the room to a place on the map, since the blueprint's list holds
        // resources without their rooms.
        resource.center = resource.center + room.rect.leftBottom().Floor();
        std::vector<int> codes;
        // Drops repeated codes and keeps the order of first appearance: 5, 7, 5 becomes 5, 7.
        for (int code : resource.targetCode)
            if (std::find(codes.begin(), codes.end(), code) == codes.end()) codes.push_back(code);
        resource.targetCode = codes;
        res->bp->resources.push_back(resource);
    }
    // Gets the profile's own list, with centres still counted from the room, and therefore the
    // room as well.
    helper->ReadyRegenResources(*res, room, part.resources);
}

// --- Enemies

int WdAreaBuilder::GetEnemyLevel(int level) const {
    const Ref<World>& world = worldService->world;
    const int hard = world && world->mode() == WdGameMode::Hard ? 2 : 0;
    // Level 0 means the area's own level. Hard mode adds 2 and each act after the first adds 1,
    // where the act counts without its hundreds. Level 12 of act 3 in hard mode gives 12 + 2 + 3 -
    // 1 = 16; in act 103 it would be the same.
    return (level != 0 ? level : key.level) + hard + key.act % 100 - 1;
}

float WdAreaBuilder::GetEliteRate() const {
    // An act without a rule has no elites.
    const auto& act = ruleService->acts.find(key.act);
    return act ? act->eliteRate / 100 : 0;
}

Ref<WdEnemyEntity> WdAreaBuilder::AddEnemy(int code, WdVec pos, bool boss) {
    return helper->AddEnemy(*res, code, GetEnemyLevel(profile->enemyLevel), pos, boss, GetEliteRate());
}

void WdAreaBuilder::OnRpEnemies(const BpRoom& room, const WdRpEnemies& part) {
    for (const WdRpEnemy& enemy : part.enemies) AddEnemy(enemy.code, PointIn(room, enemy.pos), false);
}

void WdAreaBuilder::OnRpBoss(const BpRoom& room, const WdRpBoss& part) {
    // AddEnemy can come back with nothing, so the boost is set only on a boss that was really
    // made. It goes straight into the record that the result already holds.
    for (const WdRpEnemy& boss : part.bosses)
        if (auto enemy = AddEnemy(boss.code, PointIn(room, boss.pos), true))
            enemy->lifeBoost = boss.lifeBoost;
}

void WdAreaBuilder::OnRpEnemyFormation(const BpRoom& room, const WdRpEnemyFormation& part) {
    // An area without an enemy set passes null here; ApplyFormation logs that and leaves the room
    // without these enemies.
    ApplyFormation(room, ruleService->areaEnemies.find(key).get(), part);
}

const WdRpEnemyFormation& WdAreaBuilder::ChooseFormation(const std::vector<Ref<WdRoomProfile>>& profiles) {
    if (profiles.empty()) throw std::invalid_argument("no formations to choose from");
    const auto& chosen = profiles[size_t(res->random.NextInt(int(profiles.size())))];
    // The profile keeps it alive.
    return need(chosen->GetBlock<WdRpEnemyFormation>().get(),
                "a formation's profile needs WdRpEnemyFormation");
}

void WdAreaBuilder::OnRpEnemyFormationSet(const BpRoom& room, const WdRpEnemyFormationSet& part) {
    const auto* formations = part.GetFormation(option.roomUnitCount);
    if (!formations) {
        log::error(str("can not found formation for ", option.roomUnitCount));
        return;
    }
    // The formation comes from the number of units in the room, the enemies from the floor's
    // enemyKey. Both are in the build option, so they have to be set before Build.
    const WdRpEnemyFormation& formation = ChooseFormation(*formations);
    ApplyFormation(room, ruleService->partyBattleEnemies.find(option.enemyKey).get(), formation);
}

void WdAreaBuilder::OnRpRandomEnemyFormation(const BpRoom& room, const WdRpRandomEnemyFormation& part) {
    const WdRpEnemyFormation& formation = ChooseFormation(part.formations);
    std::vector<int> codes;
    // Takes the theme's rows that begin at 0, each code once and in the order of the table. A
    // repeated code would otherwise fill two places in the list handed to the formation.
    for (const auto& row : ruleService->partySurvivalTheme.find(option.theme))
        if (row->start == 0 && std::find(codes.begin(), codes.end(), row->code) == codes.end())
            codes.push_back(row->code);
    ApplyFormation(room, codes, 1, formation);
}

void WdAreaBuilder::ApplyFormation(const BpRoom& room, const IRuleAreaEnemies* set,
                                   const WdRpEnemyFormation& formation) {
    if (!set) {
        log::error("can not found enemy set");
        return;
    }
    // The number of different marks in the formation decides which groups fit, as each group must
    // bring codes for that many. A missing set is only logged above, but a set without a fitting
    // group throws.
    const int kinds = formation.GetUnitCount();
    const auto* groups = set->GetEnemies(kinds);
    if (!groups)
        throw std::invalid_argument(str("no enemies for a formation with ", kinds, " kinds of marks"));
    const auto& group = WdRandomUtil::Next(*groups, &res->random);
    ApplyFormation(room, group->codes, group->maxMainCount, formation);
}

void WdAreaBuilder::ApplyFormation(const BpRoom& room, const std::vector<int>& codes, int maxMainCount,
                                   const WdRpEnemyFormation& formation) {
    for (const auto& enemy : formation.GetEnemies(codes, maxMainCount, res->random)) {
        // Both are drawn for every enemy, even if it ends up in the middle of its cell, so a
        // change of its AI pattern does not shift later draws. As separate declarators x is surely
        // drawn before y; as two arguments of one call their order would be open.
        float x = res->random.NextFloat(1), y = res->random.NextFloat(1);
        const bool isFree = ruleService->enemies.at(enemy.code)->ai == WdEnemyAIPattern::Default;
        // Enemies with the default pattern stand anywhere in their cell, others exactly in its
        // middle. For a mark at 3, 2 with draws of 0.25 and 0.75 that is 3.25, 2.75 or else 3.5,
        // 2.5 from the room's corner. PointIn would add the half in both cases.
        WdVec offset = isFree ? WdVec(x, y) : WdVec::half;
        AddEnemy(enemy.code, room.rect.leftBottom() + enemy.pos + offset, false);
    }
}

// --- People and buildings

void WdAreaBuilder::OnRpNpcs(const BpRoom& room, const WdRpNpcs& part) {
    for (const WdRpNpc& npc : part.npcs)
        if (npc.condition == WdNpcCondition::Always || !petService->Get(1))
            helper->AddNpc(*res, npc.code, PointIn(room, npc.pos));
}

void WdAreaBuilder::OnRpBuildings(const BpRoom& room, const WdRpBuildings& part) {
    for (const WdRpBuilding& building : part.buildings)
        if (IsSatisfy(building.condition))
            helper->AddBuilding(*res, building.code, PointIn(room, building.pos));
}
