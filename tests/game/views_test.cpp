// Enemies on the screen, and what all views of units share.
#include <gmock/gmock.h>

#include "engine/animation/Animator.hpp"
#include "engine/draw/SpriteRenderer.hpp"
#include "engine/motion/Motion.hpp"
#include "game/presentation/WduUnitGaugePresenter.hpp"
#include "game/units/WdResource.hpp"
#include "game/views/WdBuildingFactory.hpp"
#include "game/views/WdEffectFactory.hpp"
#include "game/views/WdEnemyFactory.hpp"
#include "game/views/WdNpcFactory.hpp"
#include "game/views/WdObjectFactory.hpp"
#include "game/views/WdPetFactory.hpp"
#include "game/views/WdResourceFactory.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/views/WdUnitDcBomb.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdStats.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/Ring.hpp"

using testing::ElementsAre;

// Enemies without a will of their own, placed around `middle`, with the hero out of the way. The
// tests give an order or a blow, let frames pass and compare the enemy with its view, which
// catches up with it only when frames run.
class EnemyViewTest : public Ring {
  protected:
    AutoWired<AccountService> accounts;

    // Set in the constructor because gtest runs that before SetUp, so the base class finds the
    // place when it sets up.
    EnemyViewTest() { place = WdAreaKey::Build(1, 3); }
    void SetUp() override {
        Ring::SetUp();
        hero->entity->skills.clear();  // it only watches
        // About 7.2 units from the middle. An enemy standing there doesn't have him in its radar,
        // which RadarsKnowWhoIsNear relies on when it sends him back here.
        hero->SetPosition(middle + WdVec(-6, 4));
    }
    /// One that does only what it is told.
    Ref<WdEnemy> tamed(int code, WdVec pos, bool boss = false) {
        // `pos` counts from `middle`, unlike the target of walk, to which callers add `middle`
        // themselves.
        Ref<WdEnemy> enemy = newEnemy(code, pos, boss);
        enemy->ai = nullptr;
        return enemy;
    }
    static Ref<WdUnitAction> walk(WdVec to) {
        auto order = make<WdUnitAction>(WdUnitActionType::Walk);
        order->to = to;
        return order;
    }
    // The push goes straight up. A power of 0 doesn't push at all but still sets off the flash,
    // which the tests of the tint make use of.
    static Ref<WdDamageSet> blow(float power) {
        auto set = make<WdDamageSet>();
        set->power = power;
        set->direction = WdVec(0, 1);
        return set;
    }
};

TEST_F(EnemyViewTest, WalksAndShowsTheLastStateOfAFrame) {
    Ref<WdEnemy> enemy = tamed(100, {-2, 0});
    frames(3);
    enemy->PlayAction(walk(middle + WdVec(1, 0)));
    frames(2);
    EXPECT_EQ(view(enemy).unitCore->currentAnim, WdUnitState::Walk);
    EXPECT_EQ(view(enemy).GetFaceSide(), WdUnitFaceSide::Right);
    EXPECT_TRUE(until([&] { return enemy->state() == WdUnitState::Idle; }));
    // It stops about 0.05 short of its target, near enough to count as there.
    EXPECT_NEAR(enemy->pos().x, middle.x + 0.95f, 0.1f);
    // Two states within one frame: the view must show the second and not get stuck in the attack.
    enemy->SetState(WdUnitState::Attack1);
    enemy->SetState(WdUnitState::Idle);
    frames(2);
    EXPECT_EQ(view(enemy).unitCore->currentAnim, WdUnitState::Idle);
}

TEST_F(EnemyViewTest, WhoGetsNoNearerDoesntRunOnTheSpot) {
    Ref<WdEnemy> enemy = tamed(100, {0, 0});
    frames(3);
    // Too far to get to, so at some point the enemy comes no nearer although its order still
    // stands.
    const WdVec far = middle + WdVec(0, -60);
    enemy->PlayAction(walk(far));
    seconds(0.5);
    EXPECT_EQ(view(enemy).unitCore->currentAnim, WdUnitState::Walk);
    EXPECT_TRUE(until([&] { return view(enemy).unitCore->currentAnim == WdUnitState::Idle; }, 30));
    // Only the clip has changed to Idle. The enemy itself is still walking, and the next order has
    // to bring the clip back.
    EXPECT_EQ(enemy->state(), WdUnitState::Walk);
    enemy->PlayAction(walk(middle));
    seconds(0.3);
    EXPECT_EQ(view(enemy).unitCore->currentAnim, WdUnitState::Walk);
}

// With a mass of 1 the push can be read off as a change of speed. A blow of 10 gives a slow common
// enemy the full 10; a boss at rest, or a common one already moving at 2, gets a quarter, 2.5; a
// boss moving at 1.25 gets a tenth, 1.
TEST_F(EnemyViewTest, HitsPushIt) {
    struct Case {
        float power;
        bool boss;
        float before, after;  // speeds
    };
    for (const Case& c : {Case{10, true, 0, 2.5f},
                          {10, false, 2, 2.5f},
                          {10, true, 1.25f, 1},
                          {10, false, 0.5f, 10},
                          {0, false, 0, 0}}) {
        Ref<WdEnemy> enemy = tamed(100, {0, 0}, c.boss);
        auto* body = view(enemy).get<Body>();
        body->mass = 1;
        body->setVelocity({c.before, 0});
        view(enemy).OnHit(*blow(c.power));
        // The old velocity lies along x and the push along y, so the length of the difference is
        // compared and not the speed. No frame runs in between, so nothing can slow the body
        // before it is measured.
        EXPECT_NEAR((body->velocity() - Vec2{c.before, 0}).length(), c.after, 0.01f)
            << c.power << ' ' << c.before;
        // The body gets time to disappear, because the next case puts its enemy on the same spot.
        enemy->Kill();
        seconds(1.5);
    }
}

// A push that ends with the view's life left the next enemy walking on the spot.
TEST_F(EnemyViewTest, APushLeavesNothingToTheNextEnemy) {
    Ref<WdEnemy> first = tamed(100, {0, 0});
    frames(3);
    // Holding the actor keeps its address from being given to another one, so that the comparison
    // below means something.
    Ref<WdEnemyActor> actor = &view(first);
    view(first).OnHit(*blow(40));
    // Returned in the same frame as the blow, while the push is still under way.
    BeanContainer::GetBean<GoPooler>()->Return(actor);
    EXPECT_FALSE(first->actor);
    Ref<WdEnemy> next = tamed(105, {-2, 0});
    // The pool has to hand out the very same actor, though for an enemy of another code. With a
    // fresh one the rest would show nothing.
    ASSERT_EQ(&view(next), actor.get());
    frames(3);
    next->PlayAction(walk(middle + WdVec(0, 0)));
    EXPECT_TRUE(until([&] { return next->pos().x > middle.x - 0.2f; }, 3));
}

TEST_F(EnemyViewTest, NewOrdersReplaceOldOnes) {
    Ref<WdEnemy> enemy = tamed(100, {0, 0});
    frames(3);
    std::string told;
    // Each order writes its letter when it is done, so `told` lists what was finished and in which
    // order. Those aimed at the middle are over almost at once, as the enemy stands there already.
    auto order = [&](char name, WdVec to) {
        auto action = walk(to);
        action->onDone = [&told, name] { told += name; };
        return action;
    };
    auto second = order('b', middle + WdVec(0, 0));
    auto first = order('a', middle + WdVec(0, 0));
    // This replaces the callback that order() has set. While 'a' is reporting, it gives two new
    // orders; they push out 'b', which was still waiting, so the result is "acd".
    first->onDone = [&] {
        told += 'a';
        enemy->PlayActions({order('c', middle + WdVec(0, 0)), order('d', middle + WdVec(0, 0))});
    };
    enemy->PlayActions({first, second});
    frames(2);
    EXPECT_EQ(told, "acd");

    auto held = order('e', middle + WdVec(3, 0));
    // Neither another order nor an empty list may displace this one: 'f' is dropped, and 'e' still
    // runs to its end.
    held->irrevocable = true;
    enemy->PlayAction(held);
    enemy->PlayAction(order('f', middle + WdVec(0, 0)));
    EXPECT_EQ(view(enemy).orders->currentAction(), held);
    enemy->PlayActions({});
    EXPECT_TRUE(until([&] { return told.back() == 'e'; }));
    // Whoever is hurt takes no orders. 'g' leads to where the enemy stands and would be done at
    // once, yet its letter must not appear.
    enemy->SetState(WdUnitState::Hurt);
    enemy->PlayAction(order('g', enemy->pos()));
    frames(2);
    EXPECT_EQ(told, "acde");
}

TEST_F(EnemyViewTest, LooksFollowWhatItSuffers) {
    using E = WdCcEffectType;
    struct Case {
        std::vector<E> effects;
        bool hero;
        Color color, tint;
        float opacity;
    };
    const Color white{1, 1, 1, 1}, black{0, 0, 0, 1}, ink{75 / 255.f, 0, 129 / 255.f, 1};
    // Later effects overwrite what they set, and colour and tint are settled separately: with
    // Blood and SquidInk the colour is that of the ink while the tint remains that of Blood. None
    // changes nothing. Ghost makes only heroes half transparent. White, black and 1 are what is
    // left without any effect.
    for (const Case& c : {Case{{E::Cold, E::Poison}, false, {0, 1, 0, 1}, {0.5f, 0.7f, 0.5f, 1}, 1},
                          {{E::Poison, E::None, E::Cold}, false, {0, 0, 1, 1}, {0.3f, 0.5f, 0.9f, 1}, 1},
                          {{E::Blood, E::SquidInk}, false, ink, {0.25f, 0, 0, 1}, 1},
                          {{E::Ghost}, true, white, black, 0.5f},
                          {{E::Ghost}, false, white, black, 1},
                          {{}, false, white, black, 1}}) {
        const WdCcEffectOption look = WdCcEffectPresenter::Mix(c.effects, c.hero);
        EXPECT_EQ(look.color, c.color);
        EXPECT_EQ(look.tint, c.tint);
        EXPECT_EQ(look.opacity, c.opacity);
    }

    Ref<WdEnemy> enemy = tamed(100, {0, 0});
    auto cc = make<WdCc>();
    cc->type = WdCcType::Slow;
    cc->effect = E::Cold;
    cc->remain = 5;
    enemy->AddCc(cc);
    frames(3);
    // Half way from white to the {0, 0, 1} that Mix gives for Cold.
    const SpriteRenderer& body = *view(enemy).unitCore->spriteRenderer();
    // Weaker than the colours above, so that it keeps its face
    EXPECT_EQ(body.color, (Color{0.5f, 0.5f, 1, 1}));
    view(enemy).OnHit(*blow(0));
    EXPECT_EQ(body.material.tint, white);
    // The flash is over by then and the tint of Cold is back, in part: 0.315 is 0.35 of its blue,
    // 0.9. The shadow keeps its black throughout.
    seconds(0.25);
    EXPECT_NEAR(body.material.tint.b, 0.315f, 0.001f);
    EXPECT_EQ(view(enemy).unitCore->node().child("Shadow")->get<SpriteRenderer>()->material.tint, black);
}

// Every hit started the flash anew: who burned was only a white shape.
TEST_F(EnemyViewTest, AHailOfHitsLeavesItVisible) {
    Ref<WdEnemy> enemy = tamed(100, {0, 0});
    frames(3);
    const SpriteRenderer& body = *view(enemy).unitCore->spriteRenderer();
    int white = 0, plain = 0;
    for (int i = 0; i < 100; ++i) {
        view(enemy).OnHit(*blow(0));
        frames(1);
        // The comparison adds 0 or 1. One blow falls in each of the 100 frames, and whatever is
        // neither white nor black belongs to the fading in between.
        white += body.material.tint == Color{1, 1, 1, 1};
        plain += body.material.tint == Color{0, 0, 0, 1};
    }
    // Both bounds are needed: the flash must still be seen, and so must the enemy's own colours.
    EXPECT_GE(white, 20);
    EXPECT_GE(plain, 35);
}

TEST_F(EnemyViewTest, ClipsTellWhenTheyAreOver) {
    Ref<WdEnemy> enemy = tamed(115, {0, 0});  // rooted
    frames(3);
    WdUnitActorCore& core = *view(enemy).unitCore;
    // Counts the ends of clips and collects the keys of their events, so that a second report
    // would show as 2 or as "firefire".
    struct Ear : Object {
        int done = 0;
        std::string keys;
        void OnDone(WdUnitAnimInfo) { ++done; }
        void OnEvent(std::string key) { keys += key; }
    };
    auto ear = make<Ear>();
    core.onAnimDone.Add(ear.get(), &Ear::OnDone);
    core.onAnimEvent.Add(ear.get(), &Ear::OnEvent);
    const float length = core.GetAnimLen(WdUnitState::Attack1);
    EXPECT_NEAR(length, 0.48f, 0.001f);
    core.SetAnimSpeed(2);
    core.SetAnimation(WdUnitState::Attack1, 0);
    // At double speed the clip of 0.48 seconds takes 0.24. Its end is not reported yet at that
    // moment, but it is within the next tenth of a second, and a second later it has not been
    // reported again.
    seconds(length / 2);
    EXPECT_EQ(ear->done, 0);
    seconds(0.1);
    EXPECT_EQ(ear->done, 1);
    seconds(1);
    EXPECT_EQ(ear->done, 1);
    EXPECT_EQ(ear->keys, "fire");

    // It has no clip for walking, so the core falls back to Idle.
    core.SetAnimation(WdUnitState::Walk, 0);
    EXPECT_EQ(core.currentAnim, WdUnitState::Idle);
    enemy->stats()->atkSpdBoost = 1.6f;
    auto wait = core.Run(core.WaitForAnimDone(WdUnitState::Attack1, 1));
    // A boost of 1.6 shortens 0.48 seconds to 0.3, which is 18 frames at 60 a second: after 17 the
    // wait still runs, after 19 it is done.
    frames(17);
    EXPECT_TRUE(wait.running());
    frames(2);
    EXPECT_TRUE(wait.done());
    // Waiting for a clip that doesn't exist ends at once and doesn't hang the one who waits.
    EXPECT_TRUE(core.Run(core.WaitForAnimDone(WdUnitState::Skill4, 1)).done());
}

TEST_F(EnemyViewTest, RadarsKnowWhoIsNear) {
    Ref<WdEnemy> enemy = tamed(100, {0, 0});
    Ref<WdEnemy> left = tamed(100, {-2, 0}), right = tamed(100, {2, 0});
    frames(2);
    WdUnitRadar& radar = *view(enemy).unitCore->unitRadar;
    EXPECT_THAT(radar.GetUnits(WdUnitType::Enemy), ElementsAre(left, right));  // not itself
    EXPECT_EQ(radar.GetNearestEnemy(*enemy), Ref<WdUnit>(left));  // as near as the other, but first
    EXPECT_FALSE(enemy->foundHero);

    // About 2.24 units away, a little further than the two enemies at 2, so he is found but isn't
    // the nearest.
    hero->SetPosition(middle + WdVec(2, 1));
    frames(2);
    EXPECT_TRUE(enemy->foundHero);
    EXPECT_EQ(radar.GetHero(world->hero->no()), world->hero);
    EXPECT_EQ(radar.GetNearest(*enemy, int(WdUnitType::Hero) | int(WdUnitType::Enemy)), Ref<WdUnit>(left));
    // The dead stay in the radar until their view is gone, but they no longer count as nearest.
    left->Kill();
    EXPECT_TRUE(radar.IsInRadar(*left));
    EXPECT_EQ(radar.GetNearestEnemy(*enemy), Ref<WdUnit>(right));
    seconds(1.5);
    EXPECT_FALSE(radar.IsInRadar(*left));
    hero->SetPosition(middle + WdVec(-6, 4));
    frames(2);
    EXPECT_TRUE(radar.heroes().empty());
}

TEST_F(EnemyViewTest, ABombBurstsOnceAHeroIsNear) {
    Ref<WdEnemy> bomb = tamed(225, {0, 0}), far = tamed(225, {6, 0});
    frames(3);
    // One unit from the first bomb and seven from the other, which must not go off.
    hero->SetPosition(middle + WdVec(-1, 0));
    seconds(1.1);
    EXPECT_FALSE(bomb->IsDead());
    // While the fuse burns, another clip takes the place of the walk. The bursting falls between
    // 1.1 and 1.3 seconds.
    EXPECT_EQ(view(bomb).unitCore->GetAnim(WdUnitState::Walk), "Sp1");
    seconds(0.2);
    EXPECT_TRUE(bomb->IsDead());
    EXPECT_FALSE(far->IsDead());
}

TEST_F(EnemyViewTest, TheLastBossTakesAllWithIt) {
    // Cleared so that the 2 at the end comes from this fight alone.
    accounts->account->killCounts.clear();
    Ref<WdEnemy> boss = tamed(298, {0, 0}, true), other = tamed(298, {4, 0}, true),
                 rest = tamed(100, {-4, 0});
    boss->Kill();
    // As long as another boss of this kind lives, the rest are spared; the death of the second one
    // takes them along.
    seconds(0.2);
    EXPECT_FALSE(rest->IsDead());
    other->Kill();
    seconds(0.2);
    EXPECT_TRUE(rest->IsDead());
    EXPECT_EQ(accounts->account->GetKillCount(298), 2);
}

TEST_F(EnemyViewTest, TheBarOfABossGoesWithHim) {
    Ref<WdEnemy> boss = tamed(298, {0, 0}, true);
    const Ref<WduTotalBossHpGauge> bar = presenter->ui()->gaugePresenter->totalBossHpGauge;
    bar->Display({boss});
    seconds(3);
    EXPECT_TRUE(bar->node().active());
    boss->Kill();
    seconds(3);
    EXPECT_FALSE(bar->node().active());
}

TEST_F(EnemyViewTest, SomeBodiesStayUntilTheAreaIsLeft) {
    Ref<WdEnemy> boss = tamed(299, {0, 0}), common = tamed(100, {-4, 0});
    frames(3);
    boss->Kill();
    // The common one shows that two seconds are enough for an ordinary body to vanish.
    common->Kill();
    seconds(2);
    EXPECT_FALSE(common->actor);
    ASSERT_TRUE(boss->actor);
    // The body lies there but is in nobody's way: neither its collider nor its agent works any
    // more.
    EXPECT_FALSE(view(boss).unitCore->coll2D->enabled());
    EXPECT_FALSE(view(boss).get<Agent>()->enabled());
    // The events are fired by hand, so the area and its dead enemy stay the same objects while the
    // views are taken down and made anew.
    world->eventBus->onAreaTearDown.Fire(world->area->key());
    EXPECT_TRUE(presenter->enemyPresenter()->actors.empty());
    EXPECT_FALSE(boss->actor);
    // Who comes back finds it as it lay.
    world->eventBus->onAreaStart.Fire(world->area->key(), world->area->key(), nullptr);
    frames(3);
    ASSERT_TRUE(boss->actor);
    EXPECT_FALSE(view(boss).unitCore->coll2D->enabled());
    EXPECT_EQ(view(boss).unitCore->currentAnim, WdUnitState::Death);
}

TEST_F(EnemyViewTest, ViewsLeaveNothingBehind) {
    // What listens and what is out of the pool once the area is left and entered again
    auto leave = [&] {
        world->eventBus->onAreaTearDown.Fire(world->area->key());
        world->area->enemies.clear();
        const WdEventBus& bus = *world->eventBus;
        bus.onAreaStart.Fire(world->area->key(), world->area->key(), nullptr);
        return std::vector<size_t>{bus.onEnemyActorReturn.size(), bus.onAreaTearDown.size(),
                                   bus.onScriptPlayStart.size(), bus.onObjectDead.size(),
                                   BeanContainer::GetBean<GoPooler>()->GetAliveItems().size()};
    };
    const auto before = leave();
    for (int i = 0; i < 10; ++i) {
        for (int code : {100, 225, 299}) tamed(code, {0, 0});
        // From 0 to 9 frames, so that views are taken down at different ages, even before their
        // first frame.
        frames(i);
        EXPECT_EQ(leave(), before) << i;
    }
}

// --- What is authored

TEST_F(EnemyViewTest, EveryEnemyHasTheClipsThatItPlays) {
    WdEnemyFactory& factory = presenter->unitFactory()->enemyFactory();
    for (const auto& [code, row] : BeanContainer::GetBean<RuleService>()->enemies) {
        SCOPED_TRACE(str("enemy ", code));
        ASSERT_TRUE(factory.HasCore(code)) << "art/src/enemies.cpp doesn't draw it";
        Ref<WdUnitActorCore> core = factory.NewCore(code, &Scenes::root());
        const int skills[] = {row->s1, row->s2, row->s3, row->s4};
        std::vector<WdUnitState> states{WdUnitState::Idle, WdUnitState::Hurt, WdUnitState::Death,
                                        WdUnitState::Attack1};
        // A skill needs a clip if its number is neither 0 nor 500 and above. The position decides
        // which: if only s2 is 30, Skill2 must have one.
        for (int i = 0; i < 4; ++i)
            if (skills[i] && skills[i] < 500) states.push_back(WdUnitState(int(WdUnitState::Skill1) + i));
        for (WdUnitState state : states)
            EXPECT_GT(core->GetAnimLen(state), 0) << "art/src/enemies.cpp: no " << rec::enumName(state);
        EXPECT_FALSE(core->deadSound.empty()) << "Molds/Units/Enemies.yaml: no deadSound";
        // The cast to a reference throws if the collider isn't a box.
        EXPECT_GT(dynamic_cast<BoxCollider&>(*core->coll2D).size.x, 0.3f);
    }
    // The expected message is announced before the call that writes it. Without a drawing the
    // factory returns null.
    expectLog("Enemy 101 is not ready yet: nothing is drawn as enemy/101");
    EXPECT_FALSE(factory.NewCore(101, nullptr));
}

TEST_F(EnemyViewTest, WhatTheTablesNameHasItsPictures) {
    const Ref<RuleService> rules = BeanContainer::GetBean<RuleService>();
    const Ref<WdSpritePooler> icons = BeanContainer::GetBean<WdSpritePooler>();
    const WdUnitFactory& units = *presenter->unitFactory();
    // Uses EXPECT, so one run names all the rows that lack something and doesn't stop at the
    // first.
    auto need = [](const char* what, const auto& table, auto has) {
        for (const auto& [code, row] : table) EXPECT_TRUE(has(code)) << what << ' ' << code;
    };
    need("Object", rules->objets, [&](int code) { return units.objectFactory().HasCore(code); });
    need("Npc", rules->npc, [&](int code) { return units.npcFactory().HasCore(code); });
    need("Pet", rules->pets, [&](int code) { return units.petFactory().HasCore(code); });
    need("Resource", rules->resources, [&](int code) { return units.resourceFactory().HasCore(code); });
    need("Building", rules->buildings, [&](int code) { return units.buildingFactory().HasCore(code); });
    need("Icon of building", rules->buildings, [&](int code) { return icons->GetBuilding(code, 1); });
    need("Icon of material", rules->materials, [&](int code) { return icons->GetMaterial(code); });
    need("Icon of item", rules->items, [&](int code) { return icons->GetItem(code); });
    need("Icon of node", rules->unlocks, [&](int code) { return icons->GetUnlock(code); });
    need("Icon of enemy", rules->enemies, [&](int code) { return icons->GetEnemy(code); });
    need("Icon of skill", rules->skills, [&](int code) {
        return code > 1000 || icons->GetSkill(code, false);  // the others only lend their range
    });
}

TEST_F(EnemyViewTest, EveryEffectPlaysAndGoes) {
    WdEffectFactory& effects = presenter->unitFactory()->effectFactory();
    // The pool holds other things too, so only living items that are effects are counted.
    auto alive = [] {
        return std::ranges::count_if(BeanContainer::GetBean<GoPooler>()->GetAliveItems(),
                                     [](const Ref<GoItem>& item) { return bool(cast<WdPxEffect>(item)); });
    };
    const auto before = alive();
    int count = 0;
    for (const auto& [name, value] : rec::enumInfo<WdEffectType>().names) {
        if (value == int(WdEffectType::None) || value == int(WdEffectType::Sub)) continue;
        effects.PlayEffect(WdEffectType(value), Vec2(middle));
        ++count;
    }
    // Guards against an enum that lists too little. Whoever adds an effect has to raise this
    // number.
    EXPECT_EQ(count, 77);
    EXPECT_EQ(alive(), before + count);
    seconds(1);
    // Not equal but at most: effects that were there before may have ended as well.
    EXPECT_LE(alive(), before);
    expectLog("Can not found mold effect None");
    effects.PlayEffect(WdEffectType::None, {});

    // On somebody whose view goes back to its pool, and is used again
    Ref<WdEnemy> enemy = tamed(100, {0, 0});
    const Ref<SceneNode> carrier = &view(enemy).node();
    const Ref<WdPxEffect> heal = effects.GetEffect(WdEffectType::Heal2);
    heal->node().setParent(carrier);
    heal->Play();
    // Hiding the carrier stands for the return of the view. The effect must go back to its own
    // pool, or it would light up again as soon as the carrier is shown.
    carrier->setActive(false);
    frames(2);
    carrier->setActive(true);
    EXPECT_TRUE(heal->isInPool);
    EXPECT_FALSE(heal->node().active());
}

TEST_F(EnemyViewTest, IconsStandInTheirCells) {
    const Ref<WdSpritePooler> icons = BeanContainer::GetBean<WdSpritePooler>();
    auto skill = [&](int code, bool max) { return icons->GetSkill(code, max)->name; };
    // Material_690 is what unknown codes get; the hero face at the end falls back to it too.
    EXPECT_EQ(skill(0, false), "Material_690");
    EXPECT_EQ(skill(5, false), "Skill_5");
    EXPECT_EQ(skill(15, false), "Skill_15");
    EXPECT_EQ(skill(15, true), "EvolvedSkill_15");
    EXPECT_EQ(skill(75, false), "Skill_75");
    EXPECT_EQ(skill(101, false), "Skill_101");
    EXPECT_EQ(icons->GetReward({WdRewardType::Skill, 22})->name, "Material_702");
    EXPECT_EQ(icons->GetBuilding(5, 2)->name, "Building_26");
    EXPECT_EQ(icons->GetPartyCard(12)->name, "PartyCard_02");
    EXPECT_EQ(icons->GetEnemy(299)->name, "299");
    expectLog("No Building Sprite for 1");
    // A building without a picture for that level yields null after its message, so callers have
    // to expect that.
    EXPECT_FALSE(icons->GetBuilding(1, 2));
    expectLog("Can not find hero face:7");
    EXPECT_EQ(icons->GetHeroFace(7)->name, "Material_690");
}
