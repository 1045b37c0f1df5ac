// A whole world without a picture: it boots, lives, changes areas, is saved and goes on.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/areagen/WdAreaBuilder.hpp"
#include "game/base/SettingService.hpp"
#include "game/units/WdHeroEntity.hpp"
#include "game/units/WdObjectEntity.hpp"
#include "game/units/WdPetService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/world/RuleService.hpp"
#include "tests/model/units_world.hpp"
#include "tests/model/whole_world.hpp"

using testing::ElementsAre;

namespace {
/// Makes the next entries into an area fail.
struct Tripwire : Object, WdDataService {
    static inline int trips = 0;
    void OnReadyDungeon(WorldType) override {}
    void OnStartArea(WdAreaKey) override {
        if (trips > 0) throw std::runtime_error(str("trip ", trips--));
    }
};
BEAN(Service, Tripwire);
}  // namespace

TEST_F(WholeWorld, BeginsInTheEveningAndGoesToTheCellars) {
    World& world = boot();
    EXPECT_THAT(listener->take(), ElementsAre(testing::StartsWith("start 1 1")));
    EXPECT_EQ(world.time.hour, 22);
    EXPECT_EQ(world.hero->code(), 1);
    play(1);
    EXPECT_NEAR(world.playTime(), 1, 0.001);

    world.ChangeArea({WdAreaKey(1, 1), WdAreaEntranceMethod::Gate, {}});
    EXPECT_THAT(listener->take(), ElementsAre("end 1 101"));
    world.SetState(WorldState::Pause, "Bag");  // too late
    for (int i = 0; i < 3; ++i) Scheduler::stepFrame(frame);
    EXPECT_TRUE(listener->take().empty());
    Scheduler::stepFrame(frame);
    EXPECT_THAT(listener->take(), ElementsAre("down 1", "start 1 101 gate"));
    EXPECT_FALSE(world.IsMovingArea());
    EXPECT_EQ(world.hero->entity->skills, std::vector<WdSkillKey>{WdSkillKey(1, 1)});
    EXPECT_FALSE(world.hero->entity->equips.empty());
    EXPECT_TRUE(materials->GetBagAll().empty());
    EXPECT_EQ(history->GetPlayedLevel({1, 1}), 1);
    EXPECT_GT(world.area->enemies.size(), 0u);

    world.ChangeArea({WdAreaKey(1, 1), WdAreaEntranceMethod::Gate, {}});
    world.ChangeArea({});
    EXPECT_FALSE(world.IsMovingArea());
    EXPECT_TRUE(alerts.empty());
}

TEST_F(WholeWorld, EnemiesSeeTheHeroAndDieForExperience) {
    World& world = boot();
    world.ChangeArea({WdAreaKey(1, 1), WdAreaEntranceMethod::Gate, {}});
    play(0.5f);
    std::vector<Ref<StubEnemyActor>> views;
    for (const auto& [no, enemy] : world.area->enemies) {
        views.push_back(make<StubEnemyActor>());
        views.back()->enemy = enemy;
        enemy->SetActor(views.back());
    }
    ASSERT_FALSE(views.empty());
    Ref<WdEnemy> enemy = views[0]->enemy;
    world.hero->SetPosition(enemy->pos() + WdVec(1, 0));
    enemy->SetFoundHero(true);
    play(3);
    EXPECT_THAT(views[0]->take(), testing::HasSubstr("Attack1"));

    int exp = world.player()->exp;
    size_t alive = world.area->enemies.size();
    enemy->Kill();
    play(1);
    EXPECT_EQ(world.area->enemies.size(), alive - 1);
    EXPECT_EQ(world.player()->exp, exp + 1);
    EXPECT_EQ(history->GetPlayHistory({1, 1})->kill, 1);
    EXPECT_GT(world.hero->entity->exp, 0);
}

TEST_F(WholeWorld, GoesOnAfterARestart) {
    boot();
    saves->Save();
    start();  // it ended before its first moment
    World& world = boot();
    EXPECT_EQ(history->GetPlayedLevel(WdAreaKey::village), 1);
    world.ChangeArea({WdAreaKey(1, 1), WdAreaEntranceMethod::Gate, {}});
    play(60);
    materials->AddToBag(13, 5, true);
    world.hero->SetPosition(world.hero->pos() + WdVec(0.25f, 0));
    WdVec pos = world.hero->pos();
    size_t enemies = world.area->enemies.size();
    double playTime = world.playTime();
    accounts->Save();
    std::string saved = saves->Save();

    start();
    World& again = boot();
    EXPECT_EQ(again.activeArea(), WdAreaKey(1, 1));
    EXPECT_EQ(again.hero->pos(), pos);
    EXPECT_EQ(again.area->enemies.size(), enemies);
    EXPECT_EQ(again.playTime(), playTime);
    EXPECT_EQ(materials->GetAtBag(13)->amount, 5);
    EXPECT_EQ(accounts->account->GetScenarioCount(), 1);
    play(600);
    EXPECT_NEAR(again.playTime(), playTime + 600, 1);
    EXPECT_TRUE(alerts.empty());
}

TEST_F(WholeWorld, ANewStoryLeavesTheSummaryOfTheLast) {
    World& world = boot();
    world.player()->exp = 70;
    accounts->Save();
    saves->NewScenario();
    saves->Save();  // as when the game leaves the world for its intro
    accounts->Save();
    start();
    EXPECT_EQ(accounts->account->GetSummary(WorldType::Scenario)->killCount, 70);
    EXPECT_EQ(boot().entity->no, 2);
}

/// A save may know heroes, pets and things that this version of the game doesn't.
TEST_F(WholeWorld, WhatIsUnknownIsLeftOutAndKept) {
    World& world = boot(WorldType::Party);
    WdVec pos = world.hero->pos();
    world.AddHelper(12, pos);
    AutoWired<WdPetService> pets;
    AutoWired<WdObjectRepository> objects;
    constexpr int unknown = 9999;
    world.hero->entity->pets = {pets->NewPet(unknown, 11, 1, pos)->no, unknown};
    const size_t known = world.area->objects.size();
    auto object = make<WdObjectEntity>();
    object->no = objects->GetMaxPk() + 1;
    object->code = unknown;
    object->area = WdAreaKey::partyVillage;
    objects->Create(object);
    materials->AddToChest(unknown, 2, false);
    world.entity->helpers.push_back(unknown);
    world.entity->activeHero = unknown;
    saves->Save();

    start();
    World& again = boot(WorldType::Party);
    play(1);
    EXPECT_EQ(again.hero->code(), 11);
    EXPECT_EQ(again.area->objects.size(), known);
    EXPECT_TRUE(again.pets.empty());
    EXPECT_TRUE(alerts.empty());
    EXPECT_EQ(pets->ReadAll().size(), 1u);
    EXPECT_TRUE(objects->Read(object->no));
    EXPECT_TRUE(materials->GetChestAll().empty());
    EXPECT_EQ(materials->GetAtChest(unknown)->amount, 2);
}

TEST_F(WholeWorld, ARunBringsHomeWhatTheHeroKeeps) {
    World& world = boot();
    world.ChangeArea({WdAreaKey(1, 1), WdAreaEntranceMethod::Gate, {}});
    play(0.5f);
    auto amounts = [](const auto& list) {
        std::map<int, int> all;
        for (const auto& material : list) all[material->code] = material->amount;
        return all;
    };
    using Amounts = std::map<int, int>;
    for (auto [code, amount] : Amounts{{13, 4}, {21, 3}, {31, 3}, {429, 1}})
        materials->AddToBag(code, amount, false);
    world.time.SetPlayTime(1234.5);
    WdBattleBook& book = world.player()->NeedBattleBook();
    world.EvaluateBattle();
    EXPECT_EQ(amounts(book.keepMats).size(), 4u);
    world.hero->entity->stats.Kill();
    world.EvaluateBattle();
    EXPECT_EQ(amounts(book.keepMats), (Amounts{{429, 1}, {13, 2}, {21, 1}}));
    EXPECT_EQ(amounts(book.loseMats), (Amounts{{13, 2}, {21, 2}, {31, 3}}));

    // The village can't be built at first: home all the same, and paid once.
    book.coin = 50;
    int coins = world.player()->asset.coin;
    Tripwire::trips = 1;
    world.BringHeroBack();
    play(0.5f);
    EXPECT_THAT(alerts, ElementsAre("There is some problem, back to village\ntrip 1"));
    EXPECT_EQ(world.activeArea(), WdAreaKey::village);
    EXPECT_EQ(world.player()->asset.coin, coins + 50);
    EXPECT_EQ(materials->GetAtChest(13)->amount, 2);
    EXPECT_TRUE(materials->GetBagAll().empty());

    // Nor does a round of sparring pay it again, or anything else.
    const int exp = world.player()->exp;
    world.ChangeArea({WdAreaKey(99, 1), WdAreaEntranceMethod::Gate, {}});
    play(0.5f);
    const auto partners = WdArea::Units<WdEnemy>(world.area->enemies);
    ASSERT_FALSE(partners.empty());
    for (const auto& [no, partner] : partners) partner->Kill();
    play(0.5f);
    EXPECT_TRUE(world.area->enemies.empty());
    world.ChangeArea({WdAreaKey::village, WdAreaEntranceMethod::Gate, {}});
    play(0.5f);
    EXPECT_EQ(world.activeArea(), WdAreaKey::village);
    EXPECT_EQ(world.player()->exp, exp);
    EXPECT_EQ(world.player()->asset.coin, coins + 50);
    EXPECT_EQ(materials->GetAtChest(13)->amount, 2);
}

TEST_F(WholeWorld, LandThatOpensTakesThePlaceOfWhatWasLaidOnTheWater) {
    AutoWired<WdAreaService> areas;
    const auto sketch = areas->GetAreaProfile(WdAreaKey::village)->GetBlock<WdApBpSketchStatic>();
    const Ref<BpMap> land = WdAreaBuilder::BuildStaticRoomMap(*sketch, 2);
    World* world = &boot();
    std::vector<WdVecInt> covered, open;
    for (int y = 0; y < land->height(); ++y)
        for (int x = 0; x < land->width(); ++x)
            if (world->area->bp().map->At(x, y).code == 0)
                (land->At(x, y).code > 0 ? covered : open).push_back({x, y});
    constexpr int duckboard = 14, cobbles = 245;
    const auto ground = [](int material) {
        return int(AutoWired<RuleService>()->materials.at(material)->v1);
    };
    world->area->FillArea(WdApTilemap::Deck, ground(duckboard), {covered[0], open[0]});
    world->area->FillArea(WdApTilemap::Floor, ground(cobbles), {covered[1], open[1]});
    ASSERT_FALSE(materials->GetAtChest(duckboard));
    areas->ExpandArea(WdAreaKey::village, 2);
    for (int round = 0; round < 2; ++round) {
        const WdBluePrint& map = world->area->bp();
        ASSERT_EQ(map.deck.size(), 1u);
        EXPECT_EQ(map.deck[0].pos, open[0]);
        EXPECT_EQ(map.map->At(covered[1]).code, land->At(covered[1]).code);
        EXPECT_EQ(map.map->At(open[1]).code, ground(cobbles));
        for (int laid : {duckboard, cobbles}) {
            ASSERT_TRUE(materials->GetAtChest(laid));
            EXPECT_EQ(materials->GetAtChest(laid)->amount, 1) << "what was covered is his again, once";
        }
        saves->Save();
        start();
        world = &boot();
    }
}

TEST_F(WholeWorld, AreasOfOlderSavesHaveWhatTodaysHave) {
    constexpr int bell = 823, overcast = 2999;
    AutoWired<WdObjectRepository> objects;
    AutoWired<WdEnemyRepository> enemies;
    boot();
    objects->DeleteIf([](const auto& row) { return row.code == bell; });
    saves->Save();
    start();
    World* world = &boot();
    const auto isBell = [](const auto& entry) { return entry.second->code() == bell; };
    EXPECT_EQ(std::ranges::count_if(world->area->objects, isBell), 1);

    world->ChangeArea({WdAreaKey(4, 8), WdAreaEntranceMethod::Gate, {}});
    play(0.5f);
    ASSERT_EQ(world->area->enemies.size(), 1u);
    EXPECT_TRUE(world->area->deadBodies.empty());
    enemies->DeleteIf([](const auto& row) { return row.code == overcast; });  // beaten, when he vanished
    saves->Save();
    start();
    world = &boot();
    EXPECT_TRUE(world->area->IsCleared());
    ASSERT_EQ(world->area->deadBodies.size(), 1u) << "he has his say in the scene to come";
    EXPECT_EQ(world->area->deadBodies[0]->code(), overcast);
}

TEST_F(WholeWorld, HomeHasWhatTheStoryNeeds) {
    constexpr int feverfew = 3, gate = 226, stageDoor = 856;
    const int cellars = WdAreaKey(1, 1).code();
    AutoWired<WdObjectRepository> objects;
    AutoWired<WdNpcRepository> people;
    boot(WorldType::Party);
    boot();
    const size_t ways = service->world->area->GetGates().size();
    for (const std::string damage : {"no gate", "a gate to nowhere", "a room without a name"}) {
        for (const auto& object : objects->ReadAll())
            if (object->code == gate) object->value = "";
        if (damage == "no gate") {
            objects->DeleteIf([](const auto& row) { return row.code == gate || row.code == stageDoor; });
            people->Delete(feverfew);
        } else {
            people->Read(feverfew)->area = WdAreaKey(77, 1);
        }
        if (damage == "a room without a name")
            AutoWired<WdAreaService>()->GetArea(WdAreaKey::village)->bp->rooms.front()->deco = "";
        saves->Save();
        start();
        const WdArea& village = *boot().area;
        EXPECT_TRUE(village.GetNpc(feverfew)) << damage;
        EXPECT_EQ(village.GetGates().size(), ways) << damage;
        EXPECT_EQ(village.GetGates().find(cellars).size(), 1u) << damage;
    }
    const auto isDoor = [](const auto& entry) { return entry.second->code() == stageDoor; };
    EXPECT_EQ(std::ranges::count_if(boot(WorldType::Party).area->objects, isDoor), 1);
}

TEST_F(WholeWorld, ARunIsPaidOnceWhoeverStumblesOverTheNews) {
    struct Stumbler : Object {
        bool stumbled = false;
        void OnNews() {
            if (!std::exchange(stumbled, true)) throw std::runtime_error("ouch");
        }
    };
    World& world = boot();
    world.ChangeArea({WdAreaKey(1, 1), WdAreaEntranceMethod::Gate, {}});
    play(0.5f);
    const int coins = world.player()->asset.coin;
    materials->AddToBag(13, 4, false);
    world.player()->NeedBattleBook().coin = 50;
    world.EvaluateBattle();
    world.eventBus->onMaterialUpdate.Add(make<Stumbler>().get(), &Stumbler::OnNews);
    world.ChangeArea({WdAreaKey::village, WdAreaEntranceMethod::HeroBack, {}});
    play(0.5f);
    EXPECT_EQ(alerts.size(), 1u);
    EXPECT_EQ(world.activeArea(), WdAreaKey::village);
    EXPECT_EQ(world.player()->asset.coin, coins + 50);
    EXPECT_EQ(materials->GetAtChest(13)->amount, 4);
}

TEST_F(WholeWorld, AFloorThatFailsCostsNothing) {
    World& world = boot();
    world.ChangeArea({WdAreaKey(1, 1), WdAreaEntranceMethod::Gate, {}});
    play(0.5f);
    materials->AddToBag(13, 4, false);
    Tripwire::trips = 1;
    world.ChangeArea({WdAreaKey(1, 2), WdAreaEntranceMethod::Gate, {}});
    play(0.5f);
    EXPECT_EQ(world.activeArea(), WdAreaKey::village);
    EXPECT_EQ(alerts.size(), 1u);
    EXPECT_EQ(materials->GetAtChest(13)->amount, 4);
}

TEST_F(WholeWorld, OutOfAnUnknownAreaTheBagComesHome) {
    boot().entity->activeArea = {9, 1};
    play(1);
    materials->AddToBag(13, 4, false);
    saves->Save();
    start();
    EXPECT_EQ(boot().activeArea(), WdAreaKey::village);
    EXPECT_EQ(materials->GetAtChest(13)->amount, 4);
    EXPECT_TRUE(materials->GetBagAll().empty());
}

TEST_F(WholeWorld, StandsStillUntilEverybodyResumes) {
    World& world = boot();
    world.SetState(WorldState::Pause, "Bag");
    world.SetState(WorldState::Pause, "Setting");
    play(1);
    EXPECT_EQ(world.playTime(), 0);
    world.SetState(WorldState::Play, "Bag");
    play(1);
    EXPECT_NEAR(world.playTime(), 0.001, 0.0001);
    world.SetState(WorldState::Play, "Setting");
    EXPECT_EQ(Time::scale, 1);
    // A change of area frees the world from whoever forgot it.
    world.SetState(WorldState::Pause, "Bag");
    world.ChangeArea({WdAreaKey(1, 1), WdAreaEntranceMethod::Gate, {}});
    play(0.5f);
    EXPECT_EQ(world.activeArea(), WdAreaKey(1, 1));
}

TEST_F(WholeWorld, AnErrorOfOneStopsNobodyElse) {
    World& world = boot();
    world.helpers.push_back(nullptr);
    play(1);
    EXPECT_NEAR(world.playTime(), 1, 0.001);
}

TEST_F(WholeWorld, AnArrivalMayLeadOn) {
    struct Guide : Object {
        World* world = nullptr;
        void onStart(WdAreaKey, WdAreaKey to, Ref<WdUnit>) {
            if (to.level == 1) world->ChangeArea({WdAreaKey(1, 2), WdAreaEntranceMethod::Gate, {}});
        }
    };
    auto guide = make<Guide>();
    guide->world = &boot();
    guide->world->eventBus->onAreaStart.Add(guide.get(), &Guide::onStart);
    guide->world->ChangeArea({WdAreaKey(1, 1), WdAreaEntranceMethod::Gate, {}});
    play(1);
    EXPECT_EQ(guide->world->activeArea(), WdAreaKey(1, 2));
    EXPECT_FALSE(guide->world->IsMovingArea());
}

TEST_F(WholeWorld, ThePartyWorldIsOneOfItsOwn) {
    World& world = boot(WorldType::Party);
    EXPECT_EQ(world.entity->no, 9999);
    EXPECT_EQ(world.hero->code(), 11);
    EXPECT_EQ(world.activeArea(), WdAreaKey::partyVillage);
    world.ChangeArea({WdAreaKey(101, 1, WdPartyAreaType::Battle), WdAreaEntranceMethod::Gate, {}});
    play(0.5f);
    EXPECT_EQ(world.activeArea().act, 101);
    world.AddHelper(12, world.hero->pos());
    EXPECT_EQ(world.GetAllHeroes().size(), 2u);
    play(30);
    world.ChangeArea({WdAreaKey::partyVillage, WdAreaEntranceMethod::HeroBack, {}});
    play(0.5f);
    EXPECT_TRUE(world.helpers.empty());
    EXPECT_TRUE(alerts.empty());
}

TEST_F(WholeWorld, EveryAreaCanBeEntered) {
    AutoWired<WdAreaService> areas;
    AutoWired<RuleService> rules;
    auto enter = [&](World& world, WdAreaKey key) {
        world.ChangeArea({key, WdAreaEntranceMethod::Gate, {}});
        play(2);
        EXPECT_EQ(world.activeArea().code(), key.code());
        EXPECT_TRUE(alerts.empty()) << key.ToString() << alerts.front();
        alerts.clear();
    };
    World& story = boot();
    int entered = 0;
    for (int act : {1, 2, 3, 4, 99})
        for (int level = 0; level < 10; ++level)
            if (areas->GetAreaProfile({act, level})) {
                enter(story, {act, level});
                ++entered;
            }
    EXPECT_GT(entered, 25);
    saves->Save();
    start();
    World& party = boot(WorldType::Party);
    for (const auto& [floor, set] : rules->partyAreas) {  // gates lead one floor on
        std::set<WdPartyAreaType> types;
        for (const auto& row : set->gates) types.insert(row->gates.begin(), row->gates.end());
        for (WdPartyAreaType type : types)
            if (rules->partyAreas.contains(floor + 1)) enter(party, {101, floor + 1, type});
    }
    saves->Save();
}
