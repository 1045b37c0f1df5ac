// Pets, people, things, resources and drops.
#include <gmock/gmock.h>

#include "game/units/WdDropMaterial.hpp"
#include "game/units/WdDropMaterialService.hpp"
#include "game/units/WdEnemyService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdNpcAI.hpp"
#include "game/units/WdNpcService.hpp"
#include "game/units/WdObjectService.hpp"
#include "game/units/WdPetAI.hpp"
#include "game/units/WdPetService.hpp"
#include "game/units/WdResourceService.hpp"
#include "tests/model/units_world.hpp"

using testing::ElementsAre;

namespace {
// Logs the calls that the tests compare, as words that take() hands out. The calls left empty
// leave no trace, so the expected texts hold however often they come.
struct StubPetActor : StubActionActor<WdIPetActor> {
    void StopAction() override { told += "stop "; }
    void SetFaceSide(WdUnitFaceSide) override {}
    void LookAt(WdVec) override {}
    void OnHit(WdDamageSet&) override {}
    void AttackTo(WdEnemy&) override {}
    void WalkTo(WdVec) override {}
    void OnCcAttached(WdCc& cc) override { told += str("+", rec::enumName(cc.type), ' '); }
    void OnCcRemoved(const std::vector<Ref<WdCc>>& removed) override { told += "-cc "; }
    void OnUpdateSpeed() override {}
    void TurnCollider(bool) override {}
};
struct StubNpcActor : StubActionActor<WdINpcActor> {
    // What hasAction() answers; while it is true, the wandering NPC must start nothing new.
    bool busy = false;
    bool hasAction() const override { return busy; }
    void OnHit(WdDamageSet&) override {}
    void OnQuestUpdate() override { told += "quest "; }
    void SetFaceSide(WdUnitFaceSide) override {}
    void WalkTo(WdVec) override {}
    void LookAt(WdVec) override {}
    void ReturnActor() override {}
    void TurnCollider(bool) override {}
};
struct StubObjectActor : StubActionActor<WdIObjectActor> {
    void OnHit(WdDamageSet&) override {}
    void OnTouch(WdHero&) override { told += "touch "; }
};
struct StubResourceActor : StubActor<WdIResourceActor> {
    void OnChangeState(WdUnitState, WdUnitState to) override { told += str("->", rec::enumName(to), ' '); }
    void OnHit(WdDamageSet&) override { told += "hit "; }
};

// Counts the announcements on the event bus, so that a death told twice shows up as 2.
struct DeathCounter : Object {
    int deaths = 0;
    void OnPetDead(Ref<WdPet>) { ++deaths; }
};
}  // namespace

// --- Pets

struct PetTest : testing::Test, UnitsWorld {
    Ref<StubHeroActor> heroView = make<StubHeroActor>();
    Ref<StubPetActor> view = make<StubPetActor>();

    // Makes a pet that stands on the same point as its hero, with a rule row for its code. The row
    // and the hero's actor are in place before Boot, and the pet's own actor is attached last.
    Ref<WdPet> newPet(int code, WdPetType type = {}) {
        // A test that has already entered an area keeps it.
        if (!area) enterArea();
        auto row = make<RulePet>();
        row->attackRange = WdAttackRange::Short;
        row->attackSpeed = WdAttackSpeed::Normal;
        row->type = type;
        rules->pets.add(code, row);
        auto record = make<WdPetEntity>();
        record->no = 5;
        record->code = code;
        record->owner = 1;
        record->stats.Refresh({WdStat(WdStatType::Life, 100)});
        record->pos = hero->entity->pos = {6, 6};
        world->time.SetPlayTime(1000);
        hero->actor = heroView;
        auto pet = make<WdPet>(record);
        pet->Boot(*world);
        pet->SetActor(view);
        return pet;
    }
};

TEST_F(PetTest, followsItsOwnerAndStrollsAhead) {
    auto pet = newPet(1);
    hero->WalkTo({11, 6});  // looks to the right
    tick(*pet, 0.2f);
    ASSERT_EQ(view->take(), "Walk ");
    // The stroll leads ahead of the hero, who looks to the right: the goal lies beyond x = 7 and
    // two to four units from (6.5, 6.5), the middle of the cell he stands on.
    WdVec to = view->actions[0]->to;
    float distance = (to - WdVec(6.5f, 6.5f)).Len();
    EXPECT_TRUE(to.x > 7 && distance >= 2 && distance <= 4) << to.ToString();

    tick(*pet, 0.2f);
    EXPECT_EQ(view->take(), "") << "patrols every two seconds";
    // That is 4.5 away from the hero at (6, 6), beyond the leash of 4, so the pet walks at once
    // instead of waiting for its next patrol.
    pet->entity->pos = {6, 10.5f};
    tick(*pet, 0.2f);
    EXPECT_EQ(view->take(), "Walk ") << "its leash is four long";
}

TEST_F(PetTest, fightsWhatTheHeroSees) {
    auto pet = newPet(1);
    enemyRow(1);
    auto enemy = newEnemy(1, {7.5f, 6});
    // The pet takes its target from the radar of the hero's actor, so the enemy has to be listed
    // there and not with the pet.
    heroView->core_->radar_->units.push_back(enemy);
    // The first tick picks the target and the second one starts the attack.
    tick(*pet);
    EXPECT_EQ(pet->target(), enemy);
    tick(*pet);
    EXPECT_EQ(view->take(), "Attack1 ");
    EXPECT_EQ(view->actions[0]->target, enemy->key());
    // The test reports the blow itself, then ticks on until the next attack is the last thing in
    // the log.
    pet->NotifyAttackFired(*view->actions[0]);
    for (int n = 0; n < 18; ++n) tick(*pet);
    EXPECT_THAT(view->take(), testing::EndsWith("Walk Attack1 "));

    // In a party run the damage dealt by a pet is also booked in the player's battle book.
    world->worldType = WorldType::Party;
    pet->Attack(*enemy, *damage(10));
    EXPECT_FLOAT_EQ(world->player_->battleBook->GetOrCreateStats(1, 3)->damage, 10);
}

TEST_F(PetTest, cannotBeHurtButStunned) {
    auto pet = newPet(1);
    EXPECT_EQ(pet->Hit(*damage(50)), 0);
    pet->AddCc(effect(WdCcType::Hurt, 0.1f));
    // This would take far more than the 100 points of life; the full hp at the end shows that
    // damage over time is kept off as well as hits.
    pet->AddCc(effect(WdCcType::DotDamage, 0.1f, 1000));
    // The tick is much shorter than the 0.1 s of the effect, so the stun can be seen; the three
    // ticks that follow, 0.6 s in all, outlast it.
    tick(*pet, 0.01f);
    EXPECT_EQ(pet->state(), WdUnitState::Hurt);
    for (int n = 0; n < 3; ++n) tick(*pet, 0.2f);
    EXPECT_EQ(pet->state(), WdUnitState::Idle);
    EXPECT_EQ(pet->hp(), 100);
}

TEST_F(PetTest, endsOnceWhenItsTimeIsUp) {
    auto counter = make<DeathCounter>();
    world->eventBus->onPetDead.Add(counter.get(), &DeathCounter::OnPetDead);
    auto pet = newPet(9, WdPetType::TimeLimit);
    pet->entity->ttl = 0.1f;
    // Ticks on well after the time is up: a pet that is dead already must not be announced again.
    for (int n = 0; n < 6; ++n) tick(*pet);
    EXPECT_EQ(counter->deaths, 1);
    EXPECT_THAT(view->take(), testing::EndsWith("->Death dead "));
}

// --- People

struct NpcTest : testing::Test, UnitsWorld {
    Ref<StubNpcActor> view = make<StubNpcActor>();
    // Makes the NPC with code 4, which the quest tests rely on: a quest with owner 4 belongs to
    // it.
    Ref<WdNpc> newNpc(WdNpcAIPattern ai, WdVec pos) {
        auto row = make<RuleNpc>();
        row->ai = ai;
        rules->npc.add(4, row);
        auto npc = make<WdNpc>(BeanContainer::GetBean<WdNpcService>()->NewNpc(key, 4, pos));
        npc->Boot(*world);
        npc->SetActor(view);
        return npc;
    }
};

TEST_F(NpcTest, strollsInItsRoom) {
    enterArea();
    auto npc = newNpc(WdNpcAIPattern::RandomWalk, {5, 5});
    // One cell along the walls is kept free. The room from 4 with size 4 allows 5 to 6 in both
    // directions, and the one from 0 with size 3 allows just (1, 1).
    area->bp().rooms = {make<BpRoom>(1, RectInt::Build(0, 0, 3, 3)),
                        make<BpRoom>(7, RectInt::Build(4, 4, 4, 4))};
    // The position is drawn at random, so it is checked several times.
    for (int n = 0; n < 20; ++n) {
        WdVec to = WdNpcAIRandomWalk::GetRandomPosition(*npc);
        EXPECT_TRUE(to.x >= 5 && to.x <= 6 && to.y >= 5 && to.y <= 6) << to.ToString();
    }
    npc->entity->pos = {-3, 0};  // outside of the map: the nearest room
    EXPECT_EQ(WdNpcAIRandomWalk::GetRandomPosition(*npc), WdVec(1, 1));
    // A width of 2 leaves no cell between the walls, and then the NPC's own position is returned.
    area->bp().rooms = {make<BpRoom>(1, RectInt::Build(0, 0, 2, 5))};
    EXPECT_EQ(WdNpcAIRandomWalk::GetRandomPosition(*npc), npc->pos());

    view->busy = true;
    // Ten seconds are time enough for a walk, as the same loop shows below once the actor isn't
    // busy.
    for (int n = 0; n < 40; ++n) tick(*npc, 0.25f);
    EXPECT_EQ(view->take(), "");
    view->busy = false;
    for (int n = 0; n < 40; ++n) tick(*npc, 0.25f);
    EXPECT_THAT(view->take(), testing::StartsWith("Walk Wait "));
}

TEST_F(NpcTest, followsTheHeroAndTalks) {
    auto npc = newNpc(WdNpcAIPattern::Follow, {0, 0});
    hero->entity->pos = {10, 0};
    tick(*npc, 0.25f);
    // The NPC stops one unit short of the hero, at 9 of 10.
    EXPECT_EQ(view->actions[0]->to, WdVec(9, 0));
    // With no distance between them there is no direction to stop short in, and the goal is the
    // point itself.
    hero->entity->pos = {0, 0};
    tick(*npc, 0.25f);
    EXPECT_EQ(view->actions[0]->to, WdVec(0, 0));

    auto heroView = make<StubHeroActor>();
    hero->actor = heroView;
    npc->OnTarget(*hero);
    // The hero's first action has to finish before he talks: its onDone starts the Talk action,
    // which is then the one at the front.
    heroView->actions[0]->onDone();
    EXPECT_EQ(heroView->actions[0]->type, WdUnitActionType::Talk);
    EXPECT_EQ(heroView->actions[0]->target, npc->key());
}

TEST_F(NpcTest, tellsOnceOfItsQuest) {
    auto npc = newNpc(WdNpcAIPattern::None, {});
    auto row = make<RuleQuest>();
    row->type = WdQuestReqType::RescuePet;
    row->v1 = "1";
    rules->quests.add(30, row);
    auto quest = make<WdQuestEntity>();
    quest->code = 30;
    // The owner is the code of the NPC, and that is how it finds its quest among those in the
    // repository.
    quest->owner = 4;
    quest->state = WdQuestState::InProgress;
    BeanContainer::GetBean<WdQuestRepository>()->Create(quest);
    world->time.SetPlayTime(10);
    // The quest is noticed while ticking, and the actor is told once, not at each of the five
    // ticks.
    for (int n = 0; n < 5; ++n) tick(*npc, 0.5f);
    EXPECT_EQ(view->take(), "quest ");
    EXPECT_FALSE(npc->questSatisfied);

    // The quest asks for a pet of code 1. With that pet in the world the answer changes, which is
    // worth a second notice.
    BeanContainer::GetBean<WdPetService>()->NewPet(1, 1, 1, {});
    for (int n = 0; n < 5; ++n) tick(*npc, 0.5f);
    EXPECT_EQ(view->take(), "quest ");
    EXPECT_TRUE(npc->questSatisfied);

    // A completed quest is let go, with a last notice to the actor.
    quest->state = WdQuestState::Complete;
    for (int n = 0; n < 5; ++n) tick(*npc, 0.5f);
    EXPECT_EQ(view->take(), "quest ");
    EXPECT_FALSE(npc->quest || npc->questSatisfied);
}

TEST_F(NpcTest, existsOnceAndMovesBetweenAreas) {
    auto service = make<WdNpcService>();
    auto npc = service->NewNpc(WdAreaKey::village, 2, {});
    // An NPC code is taken in all areas at once, so a second one with code 2 is refused even
    // elsewhere; ChangeArea is the way to move it.
    EXPECT_ANY_THROW(service->NewNpc(key, 2, {}));
    service->ChangeArea(*npc, key);
    EXPECT_EQ(service->GetNpcs(key).size(), 1u);
    EXPECT_TRUE(service->GetNpcs(WdAreaKey::village).empty());
}

// --- Things

struct ObjectTest : testing::Test, UnitsWorld {
    Ref<StubObjectActor> view = make<StubObjectActor>();
    Ref<WdObject> newTrap(WdObjectAIPattern ai) {
        auto row = make<RuleObjectAttack>();
        row->ai = ai;
        // Seconds between two attacks, which is 16 ticks of 0.125 in trapsAttackInIntervals.
        row->cool = 2;
        rules->objets.add(700, make<RuleObject>());
        rules->objetAttacks.add(700, row);
        auto trap = make<WdObject>(BeanContainer::GetBean<WdObjectService>()->NewObject(key, 700, {1, 1}));
        trap->Boot(*world);
        // Without an actor the gate position is that of the object itself; once there is one, the
        // answer comes from the actor.
        EXPECT_EQ(trap->gatePos(), WdVec(1, 1));
        trap->SetActor(view);
        EXPECT_EQ(trap->gatePos(), WdVec(3, 4));
        return trap;
    }
};

TEST_F(ObjectTest, trapsAttackInIntervals) {
    auto trap = newTrap(WdObjectAIPattern::Interval);
    world->time.SetPlayTime(100);
    std::vector<int> attacks;
    for (int n = 0; n < 80; ++n) {
        // In state Sp1 the trap holds its attacks. Those due at 32, 48 and 64 are dropped, not
        // saved up, and it attacks again as soon as it is idle at 70.
        trap->SetState(n >= 30 && n < 70 ? WdUnitState::Sp1 : WdUnitState::Idle);
        // Clears what the change of state has logged, so that the comparison below sees the tick
        // alone.
        view->take();
        tick(*trap, 0.125f);
        if (view->take() == "Attack1 ") attacks.push_back(n);
    }
    EXPECT_THAT(attacks, ElementsAre(0, 16, 70));
    trap->Kill();
    EXPECT_EQ(view->take(), "->Death dead ");
    // Death is final: no later state replaces it.
    trap->SetState(WdUnitState::Idle);
    EXPECT_EQ(trap->state(), WdUnitState::Death);
}

TEST_F(ObjectTest, disksHaveNoMindOfTheirOwn) {
    auto disk = newTrap(WdObjectAIPattern::Disk);
    // The disk gets the core that can attack but no AI to decide when.
    EXPECT_TRUE(disk->attackCore && !disk->ai);
}

TEST(ObjectValues, keepTheirTextForm) {
    WdChestValue chest;
    chest.rewards = {{WdResourceType::Material, 61, 5}, {WdResourceType::RandomItem, 0, 1}};
    std::string text = chest.Serialize();
    EXPECT_EQ(text, R"({"locked":0,"opened":false,"rewards":[{"type":1,"code":61,"amount":5},)"
                    R"({"type":100,"code":0,"amount":1}]})");
    EXPECT_EQ(WdChestValue::From(text).rewards, chest.rewards);
    WdGateValue gate;
    gate.to = WdAreaKey::Build(103, 2, WdPartyAreaType::Boss);
    gate.keyRequired = 429;
    gate.type = WdPartyAreaType::Boss;
    text = gate.Serialize();
    EXPECT_EQ(text, R"({"to":{"act":103,"level":2,"type":6},"keyRequired":429,"isLocked":false,)"
                    R"("ignoreEnterCheck":false,"rewards":[],"hasWall":false,"type":6})");
    // Forty characters end within the name "keyRequired", just after the complete "to" object.
    // From() must keep what came before the cut instead of throwing all of it away.
    EXPECT_EQ(WdGateValue::From(text.substr(0, 40)).to, gate.to) << "of a damaged one what can be read";
}

// --- Resources and drops

struct ResourceTest : testing::Test, UnitsWorld {
    Ref<StubResourceActor> view = make<StubResourceActor>();
    Ref<WdResource> newResource(int code) {
        rules->resources.add(code, make<RuleResource>())->life = 10;
        auto service = BeanContainer::GetBean<WdResourceService>();
        auto resource = make<WdResource>(service->NewResource(key, code, {4, 4}));
        resource->Boot(*world);
        resource->SetActor(view);
        return resource;
    }
};

TEST_F(ResourceTest, breaksUnderHits) {
    auto tree = newResource(1);
    // Damage is rounded up to whole points: 2.2 takes 3 of the 10 and leaves 7. The last hit takes
    // those 7 and no more.
    EXPECT_EQ(tree->Hit(*damage(2.2f)), -3);
    // A hit without damage takes nothing but still counts as a hit, so it is in the log below with
    // its ->Hurt.
    EXPECT_EQ(tree->Hit(*damage(0)), 0);
    EXPECT_FLOAT_EQ(tree->hpRate(), 0.7f);
    EXPECT_EQ(tree->Hit(*damage(99)), -7);
    EXPECT_EQ(view->take(), "hit ->Hurt hit ->Hurt hit ->Death dead ");
    EXPECT_TRUE(tree->IsDead());
}

TEST_F(ResourceTest, bombsHideAnEnemy) {
    struct Case {
        WdGameMode mode;
        int profileLevel, level;
    };
    enemyRow(200);
    key = WdAreaKey::Build(103, 2);
    // The levels fit a base plus 2, and 1 more in Hard: 2 + 2, 2 + 3 and 7 + 2. The base is the
    // profile's enemy level or, where that is 0, the level 2 of the area key.
    for (const Case& c :
         {Case{WdGameMode::Normal, 0, 4}, Case{WdGameMode::Hard, 0, 5}, Case{WdGameMode::Normal, 7, 9}}) {
        BeanContainer::GetBean<WdEnemyService>()->Clear();
        enterArea();
        area->enemies[99] = newEnemy(200);  // the area isn't cleared yet
        area->profile->enemyLevel = c.profileLevel;
        world->gameMode = c.mode;
        // newResource adds the row for 202 in each pass, so the old one has to go first.
        rules->resources.clear();
        const Ref<WdResource> keg = newResource(202);
        rules->resources.at(202)->v1 = 200;
        // The row was made within newResource, so the keg was first booted without v1; it boots
        // again now that the row names the enemy.
        keg->Boot(*world);
        keg->Hit(*damage(10));
        // The enemy comes with a delay: not yet after 0.3 s, but after 0.4 s.
        world->time.OnTick(0.3f);
        helper->runDue();
        EXPECT_EQ(area->enemies.size(), 1u);
        world->time.OnTick(0.1f);
        helper->runDue();
        ASSERT_EQ(area->enemies.size(), 2u);
        // The new enemy must have a number below 99 to be the first one here.
        const WdEnemy& enemy = *area->enemies.begin()->second;
        EXPECT_EQ(enemy.level(), c.level);
        EXPECT_TRUE(enemy.foundHero && enemy.pos() == WdVec(4, 4));
    }
}

TEST_F(ResourceTest, dropsByWeight) {
    for (int code : {31, 50}) rules->materials.add(code, make<RuleMaterial>())->code = code;
    auto set = make<RuleResourceMaterialSet>(1);
    for (int rate : {1, 3}) {
        auto row = make<RuleResourceMaterial>();
        // The material has the same number as its weight, so drawn[3] counts the draws of the row
        // with weight 3.
        row->material = rate;
        row->rate = rate;
        set->Add(row);
    }
    rules->resourceMaterials.add(1, set);
    auto tree = newResource(1);
    auto service = BeanContainer::GetBean<WdDropMaterialService>();
    std::map<int, int> drawn;
    for (int n = 0; n < 4000; ++n) ++drawn[service->NewMaterial(key, *tree, 1, {})->code];
    // Three quarters of 4000 draws are 3000. The standard deviation is about 27, so a margin of
    // 150 is more than five times as wide and chance hardly breaks it.
    EXPECT_NEAR(drawn[3], 3000, 150);

    // The test adds no material row for 12345; the drop becomes 31, one of the two that it does
    // add.
    auto drop = make<WdDropMaterial>(service->NewMaterial(key, 12345, 2, {}));
    drop->Boot(*world);
    EXPECT_EQ(drop->entity->code, 31);
    EXPECT_EQ(drop->hpRate(), 1);
    // A drop has no points of life to count: its rate is 1 until it is killed and 0 afterwards.
    drop->Kill();
    EXPECT_TRUE(drop->IsDead() && drop->hpRate() == 0);
}

// --- Quests

struct QuestTest : testing::Test, UnitsWorld {};

TEST_F(QuestTest, takesItsMaterialsOnce) {
    struct Listener : Object {
        int completed = 0;
        void OnComplete(Ref<WdQuestEntity>) { ++completed; }
    };
    auto playing = make<World>(make<WorldEntity>());
    // The quest service announces a completed quest on the event bus of this service's world, so
    // the listener must hang on the same one.
    BeanContainer::GetBean<WorldService>()->world = playing;
    auto listener = make<Listener>();
    playing->eventBus->onNpcQuestComplete.Add(listener.get(), &Listener::OnComplete);
    auto row = make<RuleQuest>();
    row->type = WdQuestReqType::Material;
    // The code of the material and the amount asked for, both as text: five of 21.
    row->v1 = "21";
    row->v2 = "5";
    rules->quests.add(30, row);
    rules->npc.add(4, make<RuleNpc>());
    auto npc = make<WdNpc>(BeanContainer::GetBean<WdNpcService>()->NewNpc(key, 4, {}));
    auto quests = BeanContainer::GetBean<WdQuestService>();
    auto materials = BeanContainer::GetBean<WdMaterialService>();

    quests->AddNewQuest(*npc, 30);
    EXPECT_EQ(quests->GetInProgressNpcQuest(4), quests->GetQuest(30));
    // Four of five aren't enough, so CompleteQuest must change nothing and tell nobody.
    materials->AddToChest(21, 4, false);
    quests->CompleteQuest(30);
    EXPECT_FALSE(quests->IsSatisfied(*quests->GetQuest(30)));
    EXPECT_EQ(listener->completed, 0);

    materials->AddToChest(21, 1, false);
    EXPECT_TRUE(quests->IsSatisfied(*quests->GetQuest(30)));
    quests->CompleteQuest(30);
    // The second call finds the quest completed already: there is no second event, and the five
    // pieces were taken once, which empties the chest of them.
    quests->CompleteQuest(30);
    EXPECT_EQ(listener->completed, 1);
    EXPECT_FALSE(materials->GetAtChest(21));
    EXPECT_FALSE(quests->GetInProgressNpcQuest(4));
}
