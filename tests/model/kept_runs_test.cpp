// What the hero carries on a run is his until he brings it home, whatever else is played meanwhile.
#include "game/area/WdArea.hpp"
#include "game/area/WdArtifactService.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/units/WdItemService.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/RuleService.hpp"
#include "tests/model/whole_world.hpp"

namespace {
// Plays runs in a booted world, saves, boots again and checks that the run is still the same.
// playOn() fills a run and returns the text that run() makes of it, so two moments can be compared
// as strings. restart() saves, starts anew and boots the world of the given type. The helpers read
// service->world, so a test calls boot() before them.
struct KeptRuns : WholeWorld {
    AutoWired<WdItemService> items;
    AutoWired<WdHeroService> heroes;

    // It is void because ASSERT_EQ needs that, and a failure leaves only this method, not the test
    // that called it.
    void enter(WdAreaKey key) {
        service->world->ChangeArea({key, WdAreaEntranceMethod::Gate, {}});
        play(0.5f);
        ASSERT_EQ(service->world->activeArea().code(), key.code());
    }
    /// All that belongs to the run of the world that is played.
    std::string run() {
        World& world = *service->world;
        std::string all = str(world.activeArea().ToString(), ": ", world.area->enemies.size(), " enemies, ",
                              world.area->objects.size(), " objects, ", world.area->resources.size(), ", ",
                              history->GetTotalPlayLevel(world.type()), " floors entered");
        // A copy, so that clearing the time leaves the player's own book alone. The time has to go
        // because it would make two otherwise equal runs differ.
        WdBattleBook book = world.player()->NeedBattleBook();
        book.battleTime = 0;
        all += rec::toJson(materials->GetBagAll()) + rec::toJson(items->GetAll()) + rec::toJson(book);
        for (const Ref<WdHero>& hero : world.GetAllHeroes())
            all += rec::toJson(hero->entity->equips) + rec::toJson(hero->entity->skills);
        return all;
    }
    World& restart(WorldType type) {
        // Saving comes first, so that the next boot has the run just played to load. The type is
        // changed before boot() is asked for the same one.
        saves->Save();
        start();
        saves->ChangeType(type);
        return boot(type);
    }
    /// Two floors down, with full pockets.
    std::string playOn(WdAreaKey first, WdAreaKey second, int material, int coins) {
        enter(first);
        enter(second);
        World& world = *service->world;
        materials->AddToBag(material, 33, true);
        // These coins go into the battle book and not into asset.coin, which gets them only on the
        // way home.
        world.player()->NeedBattleBook().coin += coins;
        auto found = items->AddItem(WdItemCategory::Rare, 101, 3, 70);
        // With the item worn, the run's text holds it twice: in the item list and by its number in
        // the hero's equips.
        heroes->EquipItem(world.hero->code(), WdEquipSlotType::Weapon, *found);
        return run();
    }
};
}  // namespace

TEST_F(KeptRuns, EachWorldHasItsOwn) {
    boot();
    const std::string story = playOn({1, 1}, {1, 2}, 13, 250);
    restart(WorldType::Party);
    const std::string party =
        playOn({101, 1, WdPartyAreaType::Battle}, {101, 2, WdPartyAreaType::Battle}, 429, 70);
    // The second round shows that a run which was already put aside and taken up once survives it
    // again.
    for (int round = 0; round < 2; ++round) {
        restart(WorldType::Scenario);
        EXPECT_EQ(run(), story);
        restart(WorldType::Party);
        EXPECT_EQ(run(), party);
    }

    const int coins = service->world->player()->asset.coin;
    service->world->ChangeArea({WdAreaKey::partyVillage, WdAreaEntranceMethod::HeroBack, {}});
    play(0.5f);
    // Only the party's 70 have come home. The story's 250 stay in its own book until that hero
    // returns, and then the same purse has 320 more than at first.
    EXPECT_EQ(service->world->player()->asset.coin, coins + 70);
    restart(WorldType::Scenario);
    EXPECT_EQ(run(), story);
    service->world->ChangeArea({WdAreaKey::village, WdAreaEntranceMethod::HeroBack, {}});
    play(0.5f);
    EXPECT_EQ(service->world->player()->asset.coin, coins + 70 + 250);
    EXPECT_TRUE(alerts.empty());
}

TEST_F(KeptRuns, WhatAChestGivesIsHisAlsoWhenHeLeavesAtOnce) {
    World& world = boot();
    enter({1, 1});
    const Ref<WdObject> chest = world.area->objects.begin()->second;
    world.area->ReceiveReward(*chest,
                              {{WdResourceType::Material, 13, 5}, {WdResourceType::RandomItem, 0, 1}});
    // Counted after the reward but before the next floor: the item still lies on the ground, so
    // leaving must add exactly one.
    const size_t owned = items->GetAll().size();
    enter({1, 2});
    EXPECT_EQ(materials->GetAtBag(13)->amount, 5);
    EXPECT_EQ(items->GetAll().size(), owned + 1);
    play(1);
    EXPECT_TRUE(world.area->dropMaterials.empty());

    // Who closes the game finds it on the ground.
    world.area->ReceiveReward(*chest, {{WdResourceType::Material, 13, 3}});
    // Nothing is played after the reward, so nobody has picked it up, and an amount of 3 lies
    // there as three pieces.
    EXPECT_EQ(restart(WorldType::Scenario).area->dropMaterials.size(), 3u);
}

TEST_F(KeptRuns, WhatFliesToHimAtTheDrainComesHomeToo) {
    World& world = boot();
    enter({1, 1});
    materials->AddToBag(13, 2, true);
    // The 5 that follow come after this evaluation and must still count: 2 + 5 = 7.
    world.EvaluateBattle();  // he is asked whether he goes home
    materials->AddToBag(13, 5, true);
    // Null if the chest holds none of it yet, which counts as 0.
    const Ref<WdMaterialEntity> before = materials->GetAtChest(13);
    const int owned = before ? before->amount : 0;
    world.ChangeArea({WdAreaKey::village, WdAreaEntranceMethod::Waypoint, {}});
    play(0.5f);
    EXPECT_EQ(materials->GetAtChest(13)->amount, owned + 7);
}

TEST_F(KeptRuns, ACurioIsFoundOnlyOnce) {
    World& world = boot();
    enter({1, 1});
    AutoWired<WdArtifactService> curios;
    // Stops with three curios left to find.
    while (curios->GetArtifacts().size() + 3 < AutoWired<RuleService>()->artifacts.size())
        curios->NewArtifact(curios->GetRandomArtifactCode());
    for (const int level : {2, 3}) {  // the second chest knows what lies on the ground and what he carries
        const Ref<WdObject> chest = world.area->objects.begin()->second;
        // The amounts are 1 and then 2, together the three that are left. A curio given twice
        // would leave fewer than three entries in the bag, and code 0 at the end means that none
        // remains.
        world.area->ReceiveReward(*chest, {{WdResourceType::RandomArtifact, 0, level - 1}});
        enter({1, level});
    }
    EXPECT_EQ(materials->GetBagAll().size(), 3u);
    EXPECT_EQ(curios->GetRandomArtifactCode(), 0);
}

/// They have one run for both worlds.
TEST_F(KeptRuns, OlderSavesLoseNothing) {
    auto forgetWhoseRunItIs = [&] { saves->GetCurrentSlot().runAside = nullptr; };
    boot();
    const std::string story = playOn({1, 1}, {1, 2}, 13, 250);
    saves->ChangeType(WorldType::Party);  // and only looked at its village
    forgetWhoseRunItIs();
    restart(WorldType::Party);
    EXPECT_TRUE(materials->GetBagAll().empty());
    restart(WorldType::Scenario);
    EXPECT_EQ(run(), story);

    restart(WorldType::Party);
    enter({101, 1, WdPartyAreaType::Battle});
    materials->AddToBag(429, 1, true);
    forgetWhoseRunItIs();
    restart(WorldType::Scenario);
    // With nothing put aside, the single run serves both worlds, so the party's material shows up
    // here as well as in the party.
    EXPECT_TRUE(materials->GetAtBag(429));
    const auto& worn = service->world->hero->entity->equips;
    // The hero keeps only the item's number, so the item itself must still be found under it.
    EXPECT_TRUE(items->GetItem(worn.at(WdEquipSlotType::Weapon)));
    restart(WorldType::Party);
    EXPECT_TRUE(materials->GetAtBag(429));
}
