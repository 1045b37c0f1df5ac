// The life of an area: what comes, grows, is made, dies and is picked up.
#include <gmock/gmock.h>

#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/area/WdBuilding.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/area/WdDropItem.hpp"
#include "game/area/WdDropItemService.hpp"
#include "game/units/WdDropMaterial.hpp"
#include "game/units/WdDropMaterialService.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdEnemyService.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdItemService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdNpc.hpp"
#include "game/units/WdNpcService.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdObjectService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/units/WdResource.hpp"
#include "game/units/WdResourceService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldService.hpp"

using testing::ElementsAre;

namespace {

// Counts what the event bus tells. Tests look at how a count changes, so they also catch an event
// that comes twice.
struct Listener : Object {
    int floorsDone = 0, worksStarted = 0, worksDone = 0, landUpdates = 0, expansions = 0;
    void onFloorDone() { ++floorsDone; }
    void onWorkStart(Ref<WdBuilding>, Ref<WdBuildingWork>) { ++worksStarted; }
    void onWorkDone(Ref<WdBuilding>, Ref<WdBuildingWork>) { ++worksDone; }
    void onLandUpdate() { ++landUpdates; }
    void onExpand(WdAreaKey) { ++expansions; }
};

// A small world made by hand: one player, one hero at 2, 2 and the rules that the area code asks
// for. A test adds its own rule rows and records, calls enter, then moves time on with tick.
// Records made through the services become units of the area at the next enter, so they usually
// come first.
struct AreaTest : testing::Test {
    // Stands before the wired services, because members are set up in this order and the rules
    // should be in place first.
    Ref<RuleService> rules = BeanContainer::Put(make<RuleService>());
    AutoWired<WdMaterialService> materials;
    Ref<World> world;
    Ref<WdArea> area;
    Ref<WdAreaProfile> profile = make<WdAreaProfile>();
    Ref<Listener> heard = make<Listener>();

    void SetUp() override {
        rules->hero.add(1, make<RuleHero>());
        rules->heroModeStats.add(WdGameMode::Normal, make<RuleHeroModeStat>());
        rules->matUsage = {{13, 50}, {21, 30}, {31, 20}, {41, 10}, {51, 5}};
        for (int code : {10, 20, 30}) enemyRow(code);
        // Levels 0 to 19 get a row in both tables, so enemies of the ordinary and the party floors
        // find theirs.
        for (int level = 0; level < 20; ++level) {
            rules->enemyLevels.add(level, make<RuleEnemyLevel>());
            rules->partyEnemyLevels.add(level, make<RuleEnemyLevel>());
        }
        auto record = make<WorldEntity>();
        record->activeHero = 1;
        // Goes into WorldService as well as the fixture, since that is where services look for the
        // current world.
        world = AutoWired<WorldService>()->world = make<World>(record);
        auto player = make<WdPlayerEntity>();
        player->battleBook = make<WdBattleBook>(1);
        AutoWired<WdPlayerRepository>()->Create(player);
        auto hero = make<WdHeroEntity>();
        hero->no = hero->code = 1;
        hero->pos = {2, 2};
        // A life of 1000 gives the hero something to be hurt and healed by.
        hero->stats.Refresh({WdStat(WdStatType::Life, 1000)});
        AutoWired<WdHeroRepository>()->Create(hero);
        world->hero = make<WdHero>(hero);
        world->hero->Boot(*world);
        auto machine = make<WdMachine>();
        machine->container = make<Host>();
        world->tickHelper = machine;

        WdEventBus& bus = *world->eventBus;
        // The bus gets a bare pointer; the fixture's Ref keeps the listener alive for as long as
        // the world is used.
        bus.onPartySurvivalDone.Add(heard.get(), &Listener::onFloorDone);
        bus.onBuildingWorkStart.Add(heard.get(), &Listener::onWorkStart);
        bus.onBuildingWorkComplete.Add(heard.get(), &Listener::onWorkDone);
        bus.onAreaLandUpdate.Add(heard.get(), &Listener::onLandUpdate);
        bus.onAreaExpand.Add(heard.get(), &Listener::onExpand);
    }
    void TearDown() override {
        // The world's objects end first, while the services they may still call are in the
        // container.
        WdWorldObject::EndAll();
        BeanContainer::Reset();
    }

    // Returns the row, so a test can change more than the life, such as the kind of body.
    RuleEnemy& enemyRow(int code) {
        auto row = rules->enemies.add(code, make<RuleEnemy>());
        row->code = code;
        row->life = 100;
        return *row;
    }
    void objectRow(int code, WdObjectType type) {
        auto row = rules->objets.add(code, make<RuleObject>());
        row->type = type;
        row->width = row->height = 1;
    }
    RuleMaterial& materialRow(int code, WdResourceCategory category, float v1 = 0) {
        auto row = rules->materials.add(code, make<RuleMaterial>());
        row->code = code;
        row->category = category;
        row->v1 = v1;
        return *row;
    }

    /// One room of 12 x 12 tiles.
    Ref<WdAreaEntity> newRecord(WdAreaKey key) {
        auto record = make<WdAreaEntity>();
        record->key = key;
        record->bp = make<WdBluePrint>();
        record->bp->width = record->bp->height = 12;
        // The whole map is one room without walls, so places near the middle are limited by
        // nothing but what stands there.
        record->bp->map = make<BpMap>(12, 12, BpTile{BpTileType::Room, 1, 1, 0});
        record->bp->rooms = {make<BpRoom>(1, RectInt{0, 0, 12, 12})};
        return record;
    }
    void enter(Ref<WdAreaEntity> record) {
        // The world gets the area before it boots, as units may ask the world for it. Calling
        // enter again with the same key is a later visit: a new area over the same stored units.
        world->area = area = make<WdArea>(record, profile);
        area->Boot(*world);
    }
    void enter(WdAreaKey key) { enter(newRecord(key)); }
    // Moves the world's clock, then the area, then the waiting routines, so a routine begun by the
    // area already gets this step's time. A quarter second is exact in binary, which lets tests
    // compare sums of it with ==.
    void tick(float dt = 0.25f) {
        world->time.OnTick(dt);
        area->OnTick(world->time);
        Scheduler::stepFrame(dt);
    }
    // Adds up amounts, not pieces: one pile of three counts as 3.
    int lying(int code) const {
        int amount = 0;
        for (const auto& [no, material] : area->dropMaterials)
            if (material->code() == code) amount += material->entity->amount;
        return amount;
    }
    // Killing a material on the ground is what picks it up; the tick after it lets the area finish
    // and clear it away.
    void pickUpAll() {
        for (const auto& [no, material] : area->dropMaterials) material->Kill();
        tick();
    }
};

}  // namespace

// --- What comes and grows

TEST_F(AreaTest, BattleFloorsSendPacksUntilEnoughCame) {
    const WdAreaKey key{101, 3, WdPartyAreaType::Battle};
    auto room = rules->partyBattleRoom.add(3, make<RulePartyBattleRoom>());
    room->roomCount = 5;
    // Three packs of four units make the 12 enemies at which the floor stops sending.
    room->unitCount = 4;
    room->packCount = 3;
    auto group = make<RuleAreaEnemy>();
    group->code1 = 10;
    group->codes = {10, 20, 30};
    group->maxMainCount = 2;
    group->rate = 1;
    // Enters the same group as a copy for each formation, so a change to one row wouldn't touch
    // the other.
    for (int formation : {1, 2}) {
        auto copy = make<RuleAreaEnemy>(*group);
        copy->formation = formation;
        auto& set = rules->partyBattleEnemies[0];
        if (!set) set = make<RulePartyBattleEnemies>(0);
        set->Add(copy);
    }
    objectRow(421, WdObjectType::Crack);
    AutoWired<WdObjectService>()->NewObject(key, 421, {6, 6});
    // The world's clock starts at 100 and the floor's own at 0; the times below are the floor's.
    world->time.SetPlayTime(100);
    enter(key);

    std::map<float, int> alive;  // by the play time that a tick sees
    for (int i = 0; i < 40; ++i) {
        // Read before the tick, since the tick moves the floor's play time on.
        const float seen = area->entity->playTime;
        const int done = heard->floorsDone;
        tick();
        alive[seen] = area->AliveEnemyCount();
        // The twelfth enemy stands at 3.75, and the next tick reports the floor done. Nobody has
        // been killed by then: it is enough that all have come.
        EXPECT_EQ(heard->floorsDone > done, seen == 4.f) << seen;
    }
    EXPECT_THAT((std::vector{alive[1], alive[2], alive[3], alive[3.5], alive[3.75], alive[9]}),
                ElementsAre(4, 7, 10, 11, 12, 12));
    EXPECT_EQ(heard->floorsDone, 1);
}

TEST_F(AreaTest, AskingWhetherAFloorIsClearedChangesNothing) {
    rules->variables.add(WdVariableKey::MaximumUnitCount, make<RuleVariable>())->value = "30";
    auto record = newRecord({101, 3, WdPartyAreaType::Survival});
    // One second is four ticks, after which the time is up but the floor hasn't reported it yet.
    record->duration = 1;
    enter(record);
    EXPECT_FALSE(area->IsCleared());
    for (int i = 0; i < 4; ++i) tick();
    EXPECT_TRUE(area->IsCleared());  // asked before the floor itself notices
    // Asking gives the right answer without sending the event; the floor's own tick does that.
    EXPECT_EQ(heard->floorsDone, 0);
    tick();
    // A second tick shows that the event isn't sent again.
    tick();
    EXPECT_EQ(heard->floorsDone, 1);
}

TEST_F(AreaTest, SurvivalTimetablesGoOnAfterALoad) {
    rules->variables.add(WdVariableKey::MaximumUnitCount, make<RuleVariable>())->value = "30";
    rules->partySurvivalRoom.add(3, make<RulePartySurvivalRoom>())->duration = 40;
    auto row = make<RulePartySurvivalTheme>();
    row->code = 10;
    row->start = 10;
    row->end = 40;
    row->interval = 10;
    rules->partySurvivalTheme[WdPartyThemeType::Rat] = {row};
    objectRow(411, WdObjectType::Grave);
    const WdAreaKey key{101, 3, WdPartyAreaType::Survival};
    AutoWired<WdObjectService>()->NewObject(key, 411, {6, 6});
    // The row runs from 10 to 40 in steps of 10; 40 is also the end of the floor and is left out.
    // A boost of 2 halves the times to 5, 20 and 5, giving 5, 10, 15 and 20. After 20 seconds
    // played, the entry at 10 is past and the one at 20 is still to come.
    for (auto [boost, played, times] : {std::tuple{1.f, 0.f, std::vector{10.f, 20.f, 30.f}},
                                        {2.f, 0.f, {5, 10, 15, 20}},
                                        {1.f, 20.f, {20, 30}}}) {
        auto record = newRecord(key);
        record->theme = WdPartyThemeType::Rat;
        record->duration = 40;
        // Sets the floor's clock and the pulsar's last turn together, as a save made at that
        // moment would hold them.
        record->playTime = record->PulsarValue(1)->lastRegenTime = played;
        enter(record);
        // A pulsar built by hand over the record's own value, so that its plan can be read
        // directly.
        WdPartySurvivalPulsar pulsar(world, record->PulsarValue(1), boost);
        pulsar.Boot(*area);
        std::vector<float> planned;
        for (const auto& entry : pulsar.schedules) {
            planned.push_back(entry.time);
            const float distance = (entry.pos - WdVec(6, 6)).Len();
            // Enemies come between 1 and 2.5 tiles from the grave; the slack is for rounding.
            EXPECT_TRUE(distance >= 0.999f && distance <= 2.501f);
        }
        EXPECT_EQ(planned, times);
    }
}

TEST_F(AreaTest, ResourcesGrowAgain) {
    rules->resources.add(3, make<RuleResource>())->life = 1;
    const WdAreaKey village{0, 2};
    auto record = newRecord(village);
    WdBpResource meta{3, 2, 3, 60, {6, 6}, {1}};
    record->bp->resources = {meta};
    // The source last gave something at 1000 and needs 60 seconds. At 1030 it is too early and the
    // two stored ones remain.
    record->PulsarValue(meta.key())->lastRegenTime = 1000;
    AutoWired<WdResourceService> resources;
    resources->NewResource(village, 3, {5.5f, 6.5f});
    resources->NewResource(village, 3, {6.5f, 6.5f});
    world->time.SetPlayTime(1030);
    enter(record);
    tick();
    EXPECT_EQ(area->resources.size(), 2u);
    world->time.SetPlayTime(1300);
    // After 300 seconds one more has grown, not five, and the last time becomes 1300 rather than
    // 1060: waiting long isn't paid out afterwards.
    tick();
    EXPECT_EQ(area->resources.size(), 3u);
    EXPECT_EQ(record->PulsarValue(meta.key())->lastRegenTime, 1300);
    // A village never counts as cleared here, although no enemy is in it.
    EXPECT_FALSE(area->IsCleared());
}

// --- Buildings

TEST_F(AreaTest, BuildingsMakeOneThingAfterTheOther) {
    auto rule = rules->buildings.add(2, make<RuleBuilding>());
    rule->width = rule->height = 2;
    // One piece of 33 costs two of 21. The chest holds five, enough for two pieces, with one left
    // over.
    materialRow(33, WdResourceCategory::Nature).recipe = {WdMaterialEntity::Build(21, 2)};
    materials->AddToChest(21, 5, false);
    const WdAreaKey village{0, 2};
    AutoWired<WdBuildingService>()->NewBuilding(village, 2, {6, 6});
    world->time.SetPlayTime(100);
    enter(village);
    WdBuilding& anvil = *area->GetBuildingByCode(2);
    // Orders one piece starting now and lasting 3 seconds; the result tells whether the building
    // took it.
    auto craft = [&] {
        auto work = make<WdBuildingWork>();
        work->type = WdBuildingWorkType::MaterialCrafting;
        work->code = 33;
        work->amount = 1;
        work->start = world->time.timestamp;
        work->duration = 3;
        return anvil.AddWork(work);
    };
    std::vector<double> drops;
    EXPECT_TRUE(craft());
    for (int i = 0; i < 12; ++i) {
        const int before = lying(33);
        tick(0.5f);
        // Notes the world's time when a new piece lies on the ground.
        if (lying(33) > before) drops.push_back(world->time.timestamp);
        // After the second step it is 101. The second order is taken, while the third needs two of
        // 21 and finds one.
        if (i == 1) {
            EXPECT_TRUE(craft());
            EXPECT_FALSE(craft());  // the chest can't pay for a third
        }
    }
    // Each piece is timed from its own start: 100 plus 3 and 101 plus 3. The second doesn't wait
    // three seconds more for the first.
    EXPECT_THAT(drops, ElementsAre(103, 104));
    // The start is told three times for two accepted works, so a listener can't count works by it;
    // the end comes once for each.
    EXPECT_EQ(heard->worksStarted, 3);
    EXPECT_EQ(heard->worksDone, 2);
    EXPECT_EQ(materials->GetAtChest(21)->amount, 1);
}

TEST_F(AreaTest, DemolishedBuildingsGiveBackWhatTheyCost) {
    auto rule = rules->buildings.add(2, make<RuleBuilding>());
    rule->width = 3;
    rule->height = 2;
    // Built for four of 21, then raised to level 2 for seven of 31. Both are to come back.
    rule->recipe = {WdMaterialEntity::Build(21, 4)};
    auto levels = rules->buildingLevelUps.add(2, make<RuleBuildingLevelUpSet>(2));
    levels->levelUps.add(2, make<RuleBuildingLevelUp>())->recipe = {WdMaterialEntity::Build(31, 7)};
    for (int code : {21, 31, 33}) materialRow(code, WdResourceCategory::Nature);
    const WdAreaKey village{0, 2};
    AutoWired<WdBuildingService> buildings;
    // Three tiles wide, so its middle lies on a half; two high, so it lies on a whole number.
    buildings->NewBuilding(village, 2, {6.5f, 6})->level = 2;
    buildings->NewBuilding(village, 2, {2, 2});  // a second one of a kind is a fault of the save
    enter(village);
    // Entering drops the second building of the same code from the records as well, and its tiles
    // stay free: 3 times 2 are taken.
    EXPECT_EQ(buildings->GetAllBuildings().size(), 1u);
    EXPECT_EQ(area->occupied.size(), 6u);
    auto work = make<WdBuildingWork>();
    work->type = WdBuildingWorkType::MaterialCrafting;
    work->code = 33;
    work->amount = 1;
    // No recipe is set for 33, so the work starts with an empty chest.
    EXPECT_TRUE(area->GetBuildingByCode(2)->AddWork(work));
    // Killing the building frees its tiles at once, removes the record and throws the refund on
    // the ground, the unfinished piece included.
    area->GetBuildingByCode(2)->Kill();
    EXPECT_TRUE(area->occupied.empty());
    EXPECT_TRUE(buildings->GetAllBuildings().empty());
    pickUpAll();
    // In a village, things picked up go to the chest; the dungeon tests find them in the bag.
    EXPECT_EQ(materials->GetAtChest(21)->amount, 4);
    EXPECT_EQ(materials->GetAtChest(31)->amount, 7);
    ASSERT_TRUE(materials->GetAtChest(33)) << "what it was making is paid";
    EXPECT_EQ(materials->GetAtChest(33)->amount, 1);
}

// --- Deaths and drops

TEST_F(AreaTest, TheDeadLeaveTheArea) {
    // This kind of enemy leaves a body that stays; the plain 10 doesn't.
    enemyRow(11).body = WdEnemyBodyType::Incorruptible;
    rules->itemDrops.add(1, make<RuleItemDrop>());
    const WdAreaKey key{2, 3};
    AutoWired<WdEnemyService> enemies;
    enemies->NewEnemy(key, 10, 1, 1, {3, 3}, false);
    enemies->NewEnemy(key, 11, 1, 1, {4, 4}, true);
    // Already at zero life when the area is entered, so it comes as a body and counts neither as a
    // boss nor as a kill.
    enemies->NewEnemy(key, 11, 1, 1, {5, 5}, true)->stats.hpRate = 0;  // fell on an earlier visit
    enter(key);
    EXPECT_EQ(area->bossCount, 1);
    EXPECT_EQ(area->deadBodies.size(), 1u);
    // While enemies live, the next floor asks for them to be cleared, and the way back and the
    // village are locked. The floor one is on is allowed.
    EXPECT_EQ(area->CanEnterArea({2, 4}), WdEnterAreaError::ClearEnemyFirst);
    EXPECT_EQ(area->CanEnterArea({2, 3}), WdEnterAreaError::None);
    EXPECT_EQ(area->CanEnterArea({2, 2}), WdEnterAreaError::Locked);
    EXPECT_EQ(area->CanEnterArea(WdAreaKey::village), WdEnterAreaError::Locked);

    // Takes the life from the record alone, so the area has to notice the deaths itself in its
    // next tick.
    for (const auto& [no, enemy] : area->enemies) enemy->entity->stats.Kill();
    tick();
    EXPECT_TRUE(area->IsCleared());
    EXPECT_EQ(area->bossCount, 0);
    // The living boss joins the body from the earlier visit; enemy 10 is gone from the records
    // too.
    EXPECT_EQ(area->deadBodies.size(), 2u);
    EXPECT_EQ(enemies->GetEnemies(key).size(), 2u);  // bodies stay on record
    // Enemy 10 and the living boss; the one that fell before isn't counted again.
    EXPECT_EQ(world->player()->battleBook->killCount, 2);
    EXPECT_EQ(area->CanEnterArea({2, 4}), WdEnterAreaError::None);
}

TEST_F(AreaTest, ChestsDropTheirLinesOneAfterTheOther) {
    materialRow(3, WdResourceCategory::Nature);
    objectRow(51, WdObjectType::Chest);
    const WdAreaKey key{2, 3};
    AutoWired<WdObjectService>()->NewObject(key, 51, {6, 6});
    enter(key);
    // Three of the same material fall as three single pieces, the first at once.
    area->ReceiveReward(*area->objects.begin()->second, {{WdResourceType::Material, 3, 3}});
    EXPECT_EQ(lying(3), 1);
    // Moves the routines alone, without a tick of the area: the later pieces come from a waiting
    // routine, and 0.11 is just enough for one of them.
    Scheduler::stepFrame(0.11f);
    EXPECT_EQ(lying(3), 2);
    Scheduler::stepFrame(0.11f);
    EXPECT_EQ(lying(3), 3);
    pickUpAll();
    EXPECT_EQ(materials->GetAtBag(3)->amount, 3);
}

TEST_F(AreaTest, PickUpsDoWhatTheyAreFor) {
    // Only 451 has a potion rule. 455 has the same category but no row, so it doesn't join the
    // potions.
    rules->potions.add(451, make<RulePotion>())->code = 451;
    struct Case {
        int code;
        WdResourceCategory category;
        float v1;
    };
    for (const Case& c : {Case{61, WdResourceCategory::Coin, 0},
                          {451, WdResourceCategory::Potion, 0},
                          {455, WdResourceCategory::Potion, 0},
                          {471, WdResourceCategory::Heart, 50},
                          {62, WdResourceCategory::Heal, 20},
                          {481, WdResourceCategory::PartyCard, 0},
                          {21, WdResourceCategory::Nature, 0}})
        materialRow(c.code, c.category, c.v1);
    enter({2, 3});
    WdHeroEntity& hero = *world->hero->entity;
    hero.stats.hpRate = 0.1f;
    // Two of each are dropped, though not every effect is doubled by the amount, as the checks
    // show.
    for (int code : {61, 451, 455, 471, 62, 481, 21}) area->DropMaterial(code, 2, {3, 3}, {3, 3});
    pickUpAll();
    const WdPlayerEntity& player = *world->player();
    EXPECT_EQ(player.battleBook->coin, 2);
    // Two of 451 make one entry in the book.
    EXPECT_EQ(player.battleBook->potions.size(), 1u);
    EXPECT_EQ(hero.skillPoint, 1);
    // The heart adds 50 points of life, the heal 20 percent, and neither counts twice for the
    // amount of 2. With a total life of 1000 that would be 0.1 plus 0.05 plus 0.2, or 0.35.
    EXPECT_NEAR(hero.stats.hpRate, 0.1f + 50.f / hero.stats.totalLife + 0.2f, 0.001f);
    // Material 481 stands for card 11.
    EXPECT_TRUE(player.HasPartyCard(11));
    EXPECT_EQ(materials->GetAtBag(21)->amount, 2);
    EXPECT_TRUE(AutoWired<WdDropMaterialService>()->GetDropMaterials(area->key()).empty());
}

TEST_F(AreaTest, ResourcesBreakIntoWhatTheyHold) {
    auto pickaxe = rules->pickaxes.add(0, make<RulePickaxe>());
    pickaxe->moreDrop = 2;
    materialRow(21, WdResourceCategory::Nature);
    for (int code : {31, 201}) rules->resources.add(code, make<RuleResource>())->life = 1;
    auto stone = make<RuleResourceMaterial>();
    stone->material = 21;
    stone->rate = 1;
    // Resource 31 draws from this table, with a rate of 1 for its single line, while 201 carries
    // its contents in its own value.
    rules->resourceMaterials.add(31, make<RuleResourceMaterialSet>(31))->Add(stone);
    const WdAreaKey key{2, 3};
    AutoWired<WdResourceService> resources;
    resources->NewResource(key, 31, {3.5f, 3.5f});
    WdResourceValue value;
    value.rewards = {{WdResourceType::Material, 21, 4}};
    resources->NewResource(key, 201, {5.5f, 5.5f})->value = value.Serialize();
    enter(key);
    // The life is taken from the records; the tick finds them broken, drops what they hold and
    // frees their tiles.
    for (const auto& [no, resource] : area->resources) resource->entity->hp = 0;
    tick();
    // One from the table of 31 and four from the rewards stored in 201.
    EXPECT_EQ(lying(21), 1 + 4);
    EXPECT_TRUE(area->occupied.empty());
}

TEST_F(AreaTest, ItemsOnTheGroundBecomeTheHeros) {
    auto drops = rules->itemDrops.add(1, make<RuleItemDrop>());
    // A rate of 1 makes the ring rare for certain.
    drops->rareRate = 1;
    for (auto [code, type] : {std::pair{1, WdItemType::Bow}, {2, WdItemType::Armor}, {3, WdItemType::Ring}}) {
        auto row = rules->items.add(code, make<RuleItem>());
        row->code = code;
        row->type = type;
        row->dropLvFrom = 1;
        row->dropLvTo = 7;
    }
    for (int code : {1, 2, 3}) {
        auto row = rules->itemMagics.add(code, make<RuleItemMagic>());
        row->code = code;
        // Two rows are for Defense and one for Life. A ring takes one magic per stat, so three
        // rows give two magics.
        row->statType = code == 3 ? WdStatType::Life : WdStatType::Defense;
        row->targets = {WdItemType::Ring};
    }
    enter({2, 3});
    AutoWired<WdDropItemService> items;
    // The ring is the only accessory among the items, so the random draw can only give code 3. Its
    // level may lie one beside the 3 asked for.
    auto ring = items->NewRewardItem(area->key(), 3, {WdResourceType::RandomAccessories, 0, 1}, {3, 3});
    EXPECT_EQ(ring->code, 3);
    EXPECT_EQ(ring->category, WdItemCategory::Rare);
    EXPECT_EQ(ring->magics.size(), 2u);  // one for each stat
    EXPECT_TRUE(ring->level >= 2 && ring->level <= 4);
    // A bow is the only weapon there is, and the hero can't use it, so nothing is made.
    EXPECT_FALSE(
        items->NewRewardItem(area->key(), 3, {WdResourceType::RandomWeapons, 0, 1}, {3, 3}));  // no bowman

    // A fresh area record with the same key: the item comes back from its own stored record.
    enter({2, 3});  // the ring still lies there
    ASSERT_EQ(area->dropItems.size(), 1u);
    // As with materials, killing it on the ground is picking it up; it moves to the hero's items
    // and leaves the records.
    area->dropItems.begin()->second->Kill();
    tick();
    EXPECT_EQ(AutoWired<WdItemService>()->GetAll().size(), 1u);
    EXPECT_TRUE(world->hero->entity->hasNewItem);
    EXPECT_TRUE(items->GetDropItems(area->key()).empty());
}

// --- Villages and records

struct VillageTest : AreaTest {
    AutoWired<WdAreaService> areas;

    // Makes a piece of land, enters it by the name Land and its id, and switches off what rooms
    // get by themselves, so the map holds nothing but these cells.
    Ref<WdRoomProfile> land(int id, const std::string& cells) {
        auto room = make<WdRoomProfile>();
        room->name = str("Land", id);
        room->id = id;
        room->hasTorch = room->hasBaseObstacle = room->hasBaseResource = room->hasBaseBarrel = false;
        auto ground = make<WdRpRoom>();
        ground->cells.lines = cells;
        // Only the first land has the start marker. It counts from the lower left of the filled
        // cells: these begin at 3, 3 on the map, so 1, 0 becomes 4, 3.
        if (id == 0) ground->markers = {{"S", {1, 0}}};
        room->blocks.push_back(ground);
        areas->roomProfiles[room->name] = room;
        return room;
    }
    void SetUp() override {
        AreaTest::SetUp();
        auto sketch = make<WdApBpSketchStatic>();
        // The 4 by 4 grids lie in the middle of an 8 by 8 map, so their cell 0, 0 is tile 2, 2.
        sketch->option->width = sketch->option->height = 8;
        sketch->option->seed = 1;
        sketch->option->profiles = {land(0, "0 0 0 0\n0 1 1 0\n0 1 1 0\n0 0 0 0"),
                                    land(2, "0 0 0 0\n0 0 5 5\n0 0 5 5\n0 0 0 0")};
        profile->blocks.push_back(sketch);
        areas->areaProfiles[WdAreaKey::village.code()] = profile;
        // The village is built from the profile, so it has to be entered under the code before
        // this.
        areas->NewArea(WdAreaKey::empty, WdAreaKey::village);
    }
    /// As after a save and a load.
    void enterAgain() {
        auto loaded = make<WdAreaEntity>();
        rec::fromJson(rec::toJson(*areas->GetArea(WdAreaKey::village)), *loaded);
        // The packed text of the map is emptied once it has been read into tiles.
        EXPECT_EQ(loaded->bp->serializedMap, "");
        // The old record has the same key, so it goes before the loaded one takes its place.
        areas->Delete(WdAreaKey::village);
        AutoWired<WdAreaRepository>()->Create(loaded);
        enter(loaded);
    }
    int codeAt(int x, int y) { return area->bp().map->At(x, y).code; }
};

TEST_F(VillageTest, KeepsOpenedLandAndLaidFloor) {
    enterAgain();
    EXPECT_EQ(area->GetStartingPos(), WdVec(4, 3));
    EXPECT_EQ(codeAt(4, 3), 1);
    areas->ExpandArea(WdAreaKey::village, 2);
    // Opening the same land a second time changes nothing and sends no event.
    areas->ExpandArea(WdAreaKey::village, 2);
    EXPECT_EQ(heard->expansions, 1);
    // The place 99, 99 is outside the map and is passed over without stopping the rest.
    area->FillArea(WdApTilemap::Floor, 22, {{3, 3}, {99, 99}});
    // Only the floor layer changes a tile's code, so 3, 4 keeps its 1 below, though this fill also
    // reports an update.
    area->FillArea(WdApTilemap::Bluff, 23, {{3, 4}});
    EXPECT_EQ(heard->landUpdates, 2);
    enterAgain();
    // After the load, 3, 3 has the laid floor and the second land covers 4, 3 and 5, 3, where the
    // first land's tile 4, 3 held 1 before.
    EXPECT_THAT((std::vector{codeAt(3, 3), codeAt(3, 4), codeAt(4, 3), codeAt(5, 3)}),
                ElementsAre(22, 1, 5, 5));
}

TEST_F(VillageTest, FindsPlacesAndWays) {
    objectRow(226, WdObjectType::Gate);
    objectRow(223, WdObjectType::Waypoint);
    AutoWired<WdObjectService> objects;
    auto gate = objects->NewObject(WdAreaKey::village, 226, {3.5f, 3.5f});
    WdGateValue value;
    value.to = {3, 1};
    gate->value = value.Serialize();
    objects->NewObject(WdAreaKey::village, 223, {4.5f, 4.5f});
    enterAgain();
    // Tells the code of the object at which one arrives, or 0 when there is none.
    auto arrival = [&](WdAreaKey from, WdAreaEntranceMethod method) {
        auto unit = area->GetGate(from, nullptr, WdAreaKey::village, method);
        return unit ? unit->code() : 0;
    };
    EXPECT_EQ(arrival({3, 5}, WdAreaEntranceMethod::Gate), 226);  // the way into that dungeon
    // The gate leads to 3, 1 and serves arrivals from all of act 3 tested here, but not from act
    // 4.
    EXPECT_EQ(arrival({4, 5}, WdAreaEntranceMethod::Gate), 0);
    // By waypoint, the waypoint is chosen without asking where one comes from.
    EXPECT_EQ(arrival({0, 2}, WdAreaEntranceMethod::Waypoint), 223);

    world->hero->entity->pos = {6.5f, 3.5f};
    // Of the four land tiles, the gate and the waypoint take two. From 6.5, 3.5 the free 4.5, 3.5
    // is 2 away, and 3.5, 4.5 about 3.2.
    EXPECT_EQ(area->GetEmptyPlace(), WdVec(4.5f, 3.5f));  // the nearest that is free
}

TEST_F(VillageTest, NothingNewStandsInATree) {
    auto trees = make<WdRpTilemap>();
    trees->tilemap = WdApTilemap::Billboard;
    trees->cells.lines = "0 1\n0 1";
    // Added after the village was built, so it can only take effect when the area is entered
    // again.
    areas->roomProfiles["Land0"]->blocks.push_back(trees);
    rules->resources.add(3, make<RuleResource>())->life = 1;
    // A code without a rule row: its source must be passed over and not stop the other one.
    constexpr int unknown = 13000;
    areas->GetArea(WdAreaKey::village)->bp->resources = {{3, 2, 4, 60, {3, 3}, {1}},
                                                         {unknown, 2, 4, 60, {3, 3}, {1}}};
    // Long past the 60 seconds, so the sources are due at the first tick.
    world->time.SetPlayTime(1000);
    enterAgain();
    tick();
    // The trees cover one column of the 2 by 2 land, which leaves two tiles, fewer than the source
    // would fill.
    EXPECT_EQ(area->resources.size(), 2u) << "on the other half of the green";
}

TEST_F(VillageTest, RecordsComeBackAsTheyWere) {
    auto record = newRecord({3, 2});
    record->AddFlag(WdAreaFlag::BossEndTalk);
    record->PulsarValue(1)->genCount = 4;
    record->duration = 9;
    record->playTime = 4;
    const std::string json = rec::toJson(*record);
    // Written as what is left: duration 9 less the 4 already played.
    EXPECT_THAT(json, testing::HasSubstr("\"remainTime\":5"));
    WdAreaEntity read;
    rec::fromJson(json, read);
    EXPECT_TRUE(read.HasFlag(WdAreaFlag::BossEndTalk));
    EXPECT_EQ(read.PulsarValue(1)->genCount, 4);
    EXPECT_EQ(read.bp->map->At(3, 3), record->bp->map->At(3, 3));

    // A name that leads out of the room folder finds no room.
    EXPECT_FALSE(areas->GetRoomProfile("../Area/Act0_1"));
    EXPECT_EQ(areas->GetProfileKey(WdPartyAreaType::Gold, WdPartyTheme::Desert), "Gold");
    // Survival has a profile for each theme, while Gold uses one name whatever the theme.
    EXPECT_EQ(areas->GetProfileKey(WdPartyAreaType::Survival, WdPartyTheme::Desert), "Survival_Desert");
}

TEST_F(VillageTest, NewRunsBeginNewLedgers) {
    // 301 is act 3, floor 1, and 9901 is 99, 1; both can use the fixture's profile.
    areas->areaProfiles[301] = areas->areaProfiles[9901] = profile;
    AutoWired<WdHistoryService> history;
    // Tells whether building the area gave the player a new battle book. The old one is held by a
    // Ref meanwhile, so a new book can't turn up at the same address and look like the old.
    auto ledger = [&](WdAreaKey from, WdAreaKey to) {
        auto book = world->player()->battleBook;
        areas->Build(from, to);
        return book != world->player()->battleBook;
    };
    // Going from a floor to itself starts a book as long as no play of it is on record.
    EXPECT_TRUE(ledger({3, 1}, {3, 1}));  // the first run of all
    history->AddPlayHistory({3, 1});
    EXPECT_TRUE(ledger(WdAreaKey::village, {3, 1}));
    // With the floor in the history, entering it from itself goes on with the same run; coming
    // from the village just before began a new one.
    EXPECT_FALSE(ledger({3, 1}, {3, 1}));
    EXPECT_FALSE(ledger(WdAreaKey::village, {99, 1}));  // the gym is no run
    // Going home keeps the book, so the run can still be looked at there.
    EXPECT_FALSE(ledger({3, 1}, WdAreaKey::village));
}
