// The world's way from area to area, and what a dungeon run brings home.
#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/area/WdArtifactService.hpp"
#include "game/base/AnalyticsService.hpp"
#include "game/base/OrderedMap.hpp"
#include "game/base/Shuffle.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdNpc.hpp"
#include "game/units/WdPet.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/World.hpp"

static std::string nameOf(WdAreaEntranceMethod method) { return std::string(rec::enumName(method)); }

// Nothing moves yet: the entrance is stored as nextArea with a delay of 0.25. Another call before
// the move replaces the stored one.
void World::ChangeArea(const WdAreaEntrance& entrance) {
    if (!entrance.to) return log::error("can not change area with null");
    if (area && *entrance.to == area->key()) return log::error("can not move to same area");
    log::info(str("Change Room: ", activeArea().ToString(), " -> ", entrance.to->ToString(), " by ",
                  nameOf(entrance.method)));
    // Whoever still holds the world can't resume it while it moves.
    bool wasPaused = state == WorldState::Pause;
    pausedList.clear();
    state = WorldState::Play;
    Time::scale = 1;
    if (wasPaused) eventBus->onChangeState.Fire();

    nextArea = entrance;
    currentAreaReward = entrance.rewards;
    remainToNextArea = 0.25f;
    eventBus->onAreaEnd.Fire(activeArea(), WdAreaKey(*nextArea->to));
}

void World::BringHeroBack() {
    // A living hero is reported but brought back all the same. HeroBack makes PlaceHeroes skip the
    // gates and use the starting position.
    if (!hero->IsDead()) log::error("Hero is still alive");
    ChangeArea({village(), WdAreaEntranceMethod::HeroBack, {}});
}

void World::SafeSetArea(const WdAreaEntrance& entrance) {
    try {
        SetArea(*entrance.to, entrance);
    } catch (const std::exception& e) {
        std::string trouble = e.what();
        log::error(trouble);
        // The village is entered by Boot, for which ReadyArea doesn't evaluate the run, so the
        // ledger has to be filled before. If this second move throws too, the exception goes on to
        // the caller.
        KeepBag();
        SetArea(village(), {village(), WdAreaEntranceMethod::Boot, {}});
        if (showAlert) showAlert("There is some problem, back to village\n" + trouble);
    }
}

/// The way home after an error, which is no fault of the hero's: the bag comes along.
void World::KeepBag() {
    // Once wrappedUp is set the ledger has been handed to WrapUpBattle, and filling it again could
    // pay the same things twice. A dead hero keeps the ledger as it stands.
    if (!wrappedUp && !hero->IsDead()) EvaluateBattle();
}

void World::SetArea(WdAreaKey to, const WdAreaEntrance& entrance) {
    WdAreaEntranceMethod method = entrance.method;
    log::info("move area to " + to.ToString() + " by " + nameOf(method));
    WdAreaKey from = area ? area->key() : WdAreaKey::empty;
    if (!areaService->GetAreaProfile(to)) {
        log::error("can not move to " + to.ToString() + ", force move to village");
        // With no area yet, the unknown one stands in as the origin, so that ReadyArea can still
        // wrap up the run if its key is a dungeon.
        if (!area) from = to;  // the save comes from a version that has this area
        KeepBag();
        to = village();
    }
    // Must be worked out before ReadyArea sets area. A game resumed where it was saved gets no
    // second entry in the play history.
    const bool goesOn = !area && to == activeArea() && historyService->GetPlayHistory(to);  // from a save
    if (area && arrived) LeaveArea(to, method);
    entity->activeArea = to;
    if (method == WdAreaEntranceMethod::Gate && from.IsEmpty()) from = WdAreaKey::village;

    ReadyArea(from, to, entrance);
    PlaceHeroes(from, to, method);
    // Set after both steps have succeeded. If one throws, arrived stays false after LeaveArea and
    // wrappedUp keeps its value, so the retry by SafeSetArea neither leaves the old area nor pays
    // the run again.
    arrived = true;
    wrappedUp = false;
    if (!goesOn) historyService->AddPlayHistory(to);
    eventBus->onAreaStart.Fire(from, to, lastGate);
    analyticsService->LogEvent("Area", std::to_string(to.level), nameOf(method));
}

/// Only once: when the way on fails, the hero leaves no area a second time.
void World::LeaveArea(WdAreaKey to, WdAreaEntranceMethod method) {
    arrived = false;
    WdAreaKey from = area->key();
    if (!hero->IsDead()) area->HandOverRewards();
    area->OnTearDown(from);
    if (from.IsDungeon() && area->IsCleared() && !hero->IsDead()) historyService->AddClearHistory(from);
    // On the way into a party area the pets are killed, unless by Boot. The loop runs over a copy,
    // so it stays valid should a kill change the list.
    if (to.IsParty() && method != WdAreaEntranceMethod::Boot)
        for (const Ref<WdPet>& pet : std::vector(pets)) pet->Kill();
}

void World::ReadyArea(WdAreaKey from, WdAreaKey to, const WdAreaEntrance& entrance) {
    if (from.IsDungeon() && to.IsShelter() && !wrappedUp) {
        // Things may have flown to him since he was shown what he brings home.
        const bool bringsAll = entrance.method == WdAreaEntranceMethod::Waypoint && !hero->IsDead();
        // A shelter other than the village evaluates in any case, dead or alive. On the way to the
        // village only a living hero with a waypoint gets a new ledger. Otherwise, as after
        // HeroBack, the one filled earlier is paid, because a second draw could keep other things.
        if (!to.IsVillage() || bringsAll) EvaluateBattle();
        wrappedUp = true;  // now: when somebody who hears of it fails, the way back must not pay again
        WrapUpBattle();
    }
    if (!from.IsEmpty() && from.act != to.act) {
        for (const Ref<WdDataService>& service : dataServices) service->OnReadyDungeon(type());
    } else if (to.IsParty() && entrance.method == WdAreaEntranceMethod::Gate) {
        areaService->OnReadyDungeon(type());
    }
    for (const Ref<WdDataService>& service : dataServices) service->OnStartArea(to);

    Ref<WdAreaEntity> record = areaService->GetArea(to);
    if (record && to.IsDungeon() && (record->bp->rooms.empty() || record->bp->map->IsEmpty())) {
        log::error("the map of " + to.ToString() + " is damaged: the floor is built anew");
        areaService->Delete(to);
        record = nullptr;
    }
    if (!record) {
        WdAreaBuildOption option;
        if (to.IsParty()) {
            option.rewards = entrance.rewards;
            FillOption(to, option);
        }
        if (to.IsDungeon())
            for (const Ref<WdDataService>& service : dataServices) service->OnBuildFloor(to);
        record = areaService->NewArea(from, to, option);
    }
    // Up to here area is still the one that was left, so if an earlier step throws, the retry
    // still counts the hero as coming from there.
    area = make<WdArea>(record, areaService->GetAreaProfile(to));
    area->Boot(*this);
}

void World::FillOption(WdAreaKey to, WdAreaBuildOption& option) {
    if (to.type == WdPartyAreaType::Battle) {
        if (Ref<RulePartyBattleRoom> room = ruleService->partyBattleRoom.find(to.level)) {
            option.roomCount = room->roomCount;
            option.roomUnitCount = room->unitCount;
            option.enemyKey = room->enemyKey;
        }
        return;
    }
    bool survival = to.type == WdPartyAreaType::Survival;
    bool boss = to.type == WdPartyAreaType::MiddleBoss || to.type == WdPartyAreaType::Boss;
    Ref<RulePartySurvivalRoom> room = ruleService->partySurvivalRoom.find(to.level);
    if ((!survival && !boss) || !room) return;
    if (survival) option.roomCount = room->roomCount;
    // Both boss kinds use the survival table of the same level, but take no room count from it. A
    // rule needs at least one theme, as at throws on an empty list.
    option.theme = room->themes.at(random.NextInt(int(room->themes.size())));
    option.duration = boss ? 9999 : room->duration;
}

void World::PlaceHeroes(WdAreaKey from, WdAreaKey to, WdAreaEntranceMethod method) {
    bool boot = method == WdAreaEntranceMethod::Boot;
    lastGate = nullptr;
    WdVec pos = boot ? WrapHeroPosition() : area->GetStartingPos();
    if (!boot && method != WdAreaEntranceMethod::HeroBack) {
        lastGate = area->GetGate(from, areaService->GetAreaProfile(from), to, method);
        if (lastGate) pos = lastGate->gatePos();
    }
    hero->entity->pos = pos;
    for (const Ref<WdPet>& pet : pets) pet->SetPosition(pos);
    if (to.IsPartyVillage()) {
        ClearHelpers();
    } else if (!boot) {
        for (const Ref<WdHero>& helper : helpers) helper->SetPosition(pos);
    }
}

/// Where the hero was, as long as that still lies on the map.
WdVec World::WrapHeroPosition() {
    WdVec pos = hero->pos();
    WdVecInt cell = pos.Floor();
    WdBluePrint& map = area->bp();
    // Contains comes first and guards At against cells off the map. A hero at 12.7, 3.2 is looked
    // up in cell 12, 3.
    return map.Contains(cell) && map.map->At(cell).type != BpTileType::None ? pos : area->GetStartingPos();
}

// IsTaken doesn't look at pets, so next is what keeps them apart. With the hero at 5, 5 and an
// enemy on 6, 4.9, the first pet goes to 4, 4.9 and the second to 6, 4.2. The fourth place is used
// even when it is taken, and the pet after that begins at the first again.
void World::GatherPets(WdVec hero) {
    constexpr WdVec sides[] = {{1, -0.1f}, {-1, -0.1f}, {1, -0.8f}, {-1, -0.8f}};
    size_t next = 0;
    for (const Ref<WdPet>& pet : std::vector(pets)) {
        if (!pet->actor || pet->IsDead() || pet->rule->type != WdPetType::Permanent) continue;
        while (next + 1 < std::size(sides) && IsTaken(hero + sides[next])) ++next;
        pet->WalkTo(hero + sides[next]);
        next = (next + 1) % std::size(sides);
    }
}

bool World::IsTaken(WdVec place, const Ref<WdUnit>& host) const {
    auto isNear = [&](const auto& unit) {
        // The radius is that of the unit standing there: with 0.5 it blocks places closer than
        // 0.9. The host doesn't block itself.
        return host.get() != unit.get() && (unit->pos() - place).Len() < 2 * unit->radius() - 0.1f;
    };
    auto anyNear = [&](const auto& units) {
        return std::ranges::any_of(units, [&](const auto& entry) { return isNear(entry.second); });
    };
    return anyNear(area->npcs) || anyNear(area->enemies) || std::ranges::any_of(area->deadBodies, isNear);
}

void World::ClearHelpers() {
    for (const Ref<WdHero>& helper : helpers) {
        helper->OnRemoved();
        heroService->Delete(helper->code());
    }
    entity->helpers.clear();
    helpers.clear();
}

// --- The run

bool World::CanLose(int matCode) {
    Ref<RuleMaterial> rule = ruleService->materials.find(matCode);
    switch (rule ? rule->category : WdResourceCategory::None) {
        case WdResourceCategory::Key:
        case WdResourceCategory::Book:
        case WdResourceCategory::Scroll:
        case WdResourceCategory::Tube:
            return false;
        default:
            return true;
    }
}

void World::EvaluateBattle() {
    if (area && !hero->IsDead()) area->HandOverRewards();
    OrderedMap<int, Ref<WdMaterialEntity>> keep, lose;
    std::vector<int> pool;  // one entry for each single thing that may be lost
    for (const Ref<WdMaterialEntity>& material : materialService->GetBagAll()) {
        if (CanLose(material->code)) {
            // A copy, since its amount is counted down below and the bag's own record must not
            // change.
            lose.set(material->code, WdMaterialEntity::Build(material->code, material->amount));
            pool.insert(pool.end(), size_t(std::max(material->amount, 0)), material->code);
        } else {
            keep.set(material->code, material);
        }
    }
    // The same timestamp gives the same seed, so evaluating again at that moment draws alike from
    // an unchanged bag.
    WdRandom seeded(int64_t(float(time.timestamp) * 1000.f));
    Shuffle(pool, seeded);
    // The front of the shuffled pool is kept. A dead hero with 6 of one thing and 4 of another has
    // a pool of 10 and keeps 3. If these are two of the first and one of the second, he loses 4
    // and 3.
    pool.resize(size_t(WdUtil::RoundToEven(float(pool.size()) * (hero->IsDead() ? 0.3f : 1.f))));
    for (int code : pool) {
        Ref<WdMaterialEntity>& kept = keep[code];
        if (!kept) kept = WdMaterialEntity::Build(code, 0);
        ++kept->amount;
        --lose.at(code)->amount;
    }
    WdBattleBook& book = player()->NeedBattleBook();
    // Emptied first, so that a repeated evaluation replaces the old result. The coins stay.
    book.keepMats.clear();
    book.loseMats.clear();
    for (const auto& [code, material] : keep) book.keepMats.push_back(material);
    for (const auto& [code, material] : lose)
        if (material->amount > 0) book.loseMats.push_back(material);
}

void World::WrapUpBattle() {
    Ref<WdBattleBook> book = player()->battleBook;
    std::vector<int> artifacts;
    // In the party world nothing goes from the ledger to the chest, but the coins are paid and the
    // ledger is emptied below.
    if (book && !IsPartyWorld()) {
        auto brought = book->keepMats;
        if (book->getAll) brought.insert(brought.end(), book->loseMats.begin(), book->loseMats.end());
        for (const Ref<WdMaterialEntity>& material : brought) {
            Ref<RuleMaterial> rule = ruleService->materials.find(material->code);
            if (rule && rule->category == WdResourceCategory::Artifact) {
                // Artifacts wait until the ledger is empty, so that one that fails can't leave the
                // other things to be paid again.
                artifacts.push_back(material->code);
            } else {
                materialService->AddToChest(material->code, material->amount, false);
            }
        }
    }
    if (book) {
        player()->asset.coin += std::exchange(book->coin, 0);
        // Who goes sparring still has this ledger when he comes home.
        book->keepMats.clear();
        book->loseMats.clear();
    }
    for (int code : artifacts) {
        try {
            artifactService->NewArtifact(code);
        } catch (const std::exception& e) {
            log::error(e.what());  // of somebody who heard of it: the others are paid, too
        }
    }
    eventBus->onMaterialUpdate.Fire();
    playerService->RefreshPlayerExp();
}
