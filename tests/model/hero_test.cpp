/*
 * Checks the hero and his helpers against a stub view with a radar filled by hand: hits, potions,
 * death and return, the choice of targets, skills, mining and how helpers follow. A test sets up
 * rules and the hero's record, calls boot() to create the skill handlers and bind the view, and
 * then ticks. Results are read from the hero himself, from the words and actions his view has
 * received, and from Counts, which listens on the event bus. The hero's skills have to be added
 * before boot(), and an enemy in the area is not yet one on the radar.
 */
#include <gmock/gmock.h>

#include "game/units/WdHelperDefaultAI.hpp"
#include "game/units/WdHeroChoice.hpp"
#include "game/units/WdHeroPickaxeCore.hpp"
#include "game/units/WdHeroSkillHandlers.hpp"
#include "tests/model/units_world.hpp"

using testing::HasSubstr;
using testing::StartsWith;

namespace {
// Counts events of the bus. Each method has to take what its event hands over, even where the
// argument is not used.
struct Counts : Object {
    int dead = 0, back = 0, heal = 0, drink = 0;
    void onDead() { ++dead; }
    void onBack() { ++back; }
    void onHeal(Ref<WdHero>) { ++heal; }
    void onDrink(Ref<WdPotion>) { ++drink; }
};
}  // namespace

struct HeroTest : testing::Test, UnitsWorld {
    // Hides the view(enemy) of UnitsWorld: in these tests view is the hero's own actor.
    Ref<StubHeroActor> view = make<StubHeroActor>();
    Ref<Counts> counts = make<Counts>();

    void SetUp() override {
        // With a scaler of 1 the damage figures of the tests arrive unchanged.
        rules->heroModeStats.at(WdGameMode::Normal)->damageScaler = 1;
        WdEventBus& bus = *world->eventBus;
        bus.onHeroDead.Add(counts.get(), &Counts::onDead);
        bus.onHeroBack.Add(counts.get(), &Counts::onBack);
        bus.onHeal.Add(counts.get(), &Counts::onHeal);
        bus.onPotionDrink.Add(counts.get(), &Counts::onDrink);
        enterArea();
        hero->entity->pos = {5.5f, 5.5f};
    }
    // Adds a level 1 skill to the rules and its key to the hero's record. A handler comes with the
    // next RefreshSkills, so call this before boot(). The returned row can still be changed, as
    // GhostAtItsRhythm does with v1 and cc.
    RuleSkill& skill(int code, WdSkillCategory category, WdSkillType type, float cool) {
        auto row = make<RuleSkill>();
        row->code = code;
        row->level = 1;
        row->category = category;
        row->type = type;
        row->cool = cool;
        rules->skills[code] = make<RuleSkillSet>(code, WorldType::Scenario);
        rules->skills.at(code)->AddSkill(row);
        hero->entity->skills.push_back(row->key());
        return *row;
    }
    void boot() {
        hero->RefreshSkills();
        hero->SetActor(view);
    }
    // Puts the enemy into the area, where the bonus life finds its victims and a boss counts as
    // being about. The hero sees it only when the test also adds it to the radar's units.
    Ref<WdEnemy> enemy(WdVec pos) {
        enemyRow(1);
        auto enemy = newEnemy(1, pos);
        area->enemies[enemy->no()] = enemy;
        return enemy;
    }
    float life() const { return hero->entity->stats.hp(); }
    // Takes a share of the full life, not points: 0.5 of 1000 is 500.
    void setLife(float rate) { hero->entity->stats.hpRate = rate; }
    Ref<WdPotion> givePotion(int hpRate) {
        RulePotion potion;
        potion.hpRate = hpRate;
        // NeedBattleBook makes a book when there is none, so this also works after a test has set
        // battleBook to null.
        return world->player_->NeedBattleBook().AddPotion(potion);
    }
};

// --- Hits

TEST_F(HeroTest, RepeatedHitsOfOneFrameHardlyCount) {
    boot();
    auto set = damage(100, WdUnitType::Enemy, effect(WdCcType::Slow, 1, 0.1f));
    // Both damages of one set count in full, 100 + 100. The next set in the same frame counts a
    // tenth, 10 instead of 100, and its Hurt is dropped. After a tick a hit counts in full again.
    set->damages.push_back({{WdUnitType::Enemy, 2}, {}, 100, effect(WdCcType::Slow, 1, 0.1f)});
    EXPECT_NEAR(hero->Hit(*set), -200, 0.1);
    EXPECT_EQ(hero->entity->stats.ccs[WdCcType::Slow].size(), 1u);  // one effect a hit
    EXPECT_NEAR(hero->Hit(*damage(100, WdUnitType::Enemy, effect(WdCcType::Hurt, 1))), -10, 0.1);
    EXPECT_FALSE(hero->entity->stats.HasCc(WdCcType::Hurt));
    tick(*hero);
    EXPECT_NEAR(hero->Hit(*damage(100, WdUnitType::Enemy)), -100, 0.1);
}

TEST_F(HeroTest, HurtStateLastsAsLongAsTheEffect) {
    boot();
    // 0.125 s are two ticks of 1/16 s: the hero is hurt after the first and idle again after four
    // more.
    hero->Hit(*damage(1, WdUnitType::Enemy, effect(WdCcType::Hurt, 0.125f)));
    tick(*hero);
    EXPECT_EQ(hero->state(), WdUnitState::Hurt);
    EXPECT_THAT(view->take(), HasSubstr("+Hurt ->Hurt"));
    for (int i = 0; i < 4; ++i) tick(*hero);
    EXPECT_EQ(hero->state(), WdUnitState::Idle);
    EXPECT_THAT(view->take(), HasSubstr("-Hurt ->Idle"));
}

TEST_F(HeroTest, DelayedHitsArriveLater) {
    boot();
    auto set = damage(100, WdUnitType::Enemy);
    // Two ticks: Hit itself returns 0, the first tick changes nothing, and the second takes the
    // 100.
    set->delay = 0.125f;
    EXPECT_EQ(hero->Hit(*set), 0);
    tick(*hero);
    EXPECT_EQ(life(), 1000);
    tick(*hero);
    EXPECT_NEAR(life(), 900, 0.1);
}

TEST_F(HeroTest, WhoTakesNoDamage) {
    boot();
    hero->AddCc(effect(WdCcType::Ghost, 1));
    EXPECT_EQ(hero->Hit(*damage(100, WdUnitType::Enemy)), 0);
    // Puts life and effects back, so that the next 0 is owed to being a helper and not to the
    // ghost.
    hero->entity->stats.RecoverAll();
    hero->entity->stats.ccs.clear();
    hero->main = false;  // a helper
    EXPECT_EQ(hero->Hit(*damage(100, WdUnitType::Enemy)), 0);
    hero->main = true;
    area->entity->key = WdAreaKey::village;
    EXPECT_EQ(hero->Hit(*damage(100, WdUnitType::Enemy)), 0);
    area->entity->key = WdAreaKey::Build(99, 1);  // the gym kills nobody
    hero->entity->stats.Refresh({{WdStatType::Life, 110}});
    hero->Hit(*damage(5000, WdUnitType::Enemy));
    EXPECT_FALSE(hero->IsDead());
    EXPECT_EQ(counts->dead, 0);
}

TEST_F(HeroTest, PoisonNeverKills) {
    boot();
    hero->AddCc(effect(WdCcType::DotDamage, 5, 10000));
    tick(*hero);
    // Of 1000 life 1.5 are left, however strong the poison. An enemy would die of it.
    EXPECT_NEAR(life(), 1.5, 0.01);
    EXPECT_EQ(counts->dead, 0);
}

TEST_F(HeroTest, DrinksAtMostHalfOfThePotionsAtOnce) {
    boot();
    // Leaves 300 of 1000, below half, but without a battle book there is nothing to drink.
    hero->Hit(*damage(700, WdUnitType::Enemy));  // without a ledger
    EXPECT_EQ(counts->drink, 0);
    // Carried and drunk: half of them, rounded up, so 3 gives 2 and 1 gives 1. Potions of 1 % are
    // too weak to lift him to half of his life, so it is this limit that ends the drinking.
    for (auto [carried, drunk] : {std::pair{2, 1}, {3, 2}, {4, 2}, {1, 1}}) {
        world->player_->battleBook = nullptr;
        for (int i = 0; i < carried; ++i) givePotion(1);
        // Begins a new frame, or the hit would count as a repeated one.
        tick(*hero);
        hero->Hit(*damage(1, WdUnitType::Enemy));
        EXPECT_EQ(std::exchange(counts->drink, 0), drunk) << carried;
    }
    // After six potions of 1 % he has about 355 life. One of 50 % lifts him to about 855, above
    // half, so the second is kept.
    givePotion(50);
    givePotion(50);
    tick(*hero);
    hero->Hit(*damage(1, WdUnitType::Enemy));
    EXPECT_EQ(counts->drink, 1);  // half full again
    EXPECT_EQ(givePotion(1)->no, 2);
}

TEST_F(HeroTest, DealsMoreStealsLifeAndKeepsAccount) {
    world->worldType = WorldType::Party;
    boot();
    auto target = enemy({5, 5});
    target->entity->stats.Refresh({WdStat(WdStatType::Life, 100)});
    hero->entity->stats.Refresh({WdStat(WdStatType::Life, 1000), WdStat(WdStatType::AttackBoostLessHp, 0.5f),
                                 WdStat(WdStatType::LifeStolenPerHit, 0.1f)});
    setLife(0.5f);
    // At half of his life the boost of 0.5 makes 20 * 1.5 = 30 damage, which is 30 % of the
    // target's 100. The theft gives back 0.1 * 0.3 * 1000 = 30, from 500 to 530.
    hero->Attack(*target, *damage(20));
    EXPECT_NEAR(target->entity->stats.hp(), 70, 0.01);
    EXPECT_NEAR(life(), 530, 0.1);  // 10 % of 30 % of the own life
    const WdHeroStatistics& stats = *world->player_->battleBook->heroStats.at(0);
    EXPECT_EQ(stats.birthF, 3);
    EXPECT_NEAR(stats.damage, 30, 0.1);
}

// --- Death and return

TEST_F(HeroTest, DiesAndComesBackInTheVillage) {
    skill(1, WdSkillCategory::Hero, WdSkillType::Bow, 1);
    boot();
    hero->Hit(*damage(5000, WdUnitType::Enemy));
    EXPECT_EQ(hero->state(), WdUnitState::Death);
    EXPECT_THAT(view->take(), HasSubstr("hit ->Death dead"));
    EXPECT_EQ(hero->entity->deadCount, 1);
    // A dead hero takes no other state and no healing; the arrival in the village below is what
    // revives him.
    hero->SetState(WdUnitState::Walk);
    EXPECT_EQ(hero->state(), WdUnitState::Death);
    hero->Heal(10);
    EXPECT_EQ(counts->heal, 0);

    // The first key is the area he leaves, the second the one he enters. Entering the village
    // restores his life and drops the skill handlers, leaving it creates them again.
    world->eventBus->onAreaStart.Fire(key, WdAreaKey::village, nullptr);
    EXPECT_EQ(life(), 1000);
    EXPECT_EQ(hero->state(), WdUnitState::Idle);
    EXPECT_TRUE(hero->skillHandlers.empty());
    EXPECT_EQ(counts->dead, 1);
    EXPECT_EQ(counts->back, 1);
    world->eventBus->onAreaStart.Fire(WdAreaKey::village, key, nullptr);
    EXPECT_EQ(hero->skillHandlers.size(), 1u);
    // From now on he no longer listens to the bus, so one more arrival in the village leaves his
    // handler in place.
    hero->OnRemoved();
    world->eventBus->onAreaStart.Fire(key, WdAreaKey::village, nullptr);
    EXPECT_EQ(hero->skillHandlers.size(), 1u);
}

TEST_F(HeroTest, BonusLife) {
    boot();
    hero->entity->stats.Refresh({WdStat(WdStatType::Life, 1000), WdStat(WdStatType::BonusLife, 0.4f)});
    auto near = enemy({5.5f, 11.4f}), far = enemy({5.5f, 11.6f}), boss = enemy({6, 6});
    boss->entity->boss = true;
    // The reach runs from rim to rim, so both radii are added to 5. The positions given above only
    // serve until the radii are known: near ends up 0.1 inside, far exactly on the limit, which
    // already counts as outside. The boss is spared although it stands close by.
    float reach = 5 + hero->radius() + near->radius();
    near->entity->pos.y = 5.5f + reach - 0.1f;
    far->entity->pos.y = 5.5f + reach;
    hero->Hit(*damage(5000, WdUnitType::Enemy));
    ASSERT_TRUE(hero->HasBonusLife());
    hero->UseBonusLife();
    // BonusLife 0.4 gives back 0.4 * 1000.
    EXPECT_NEAR(life(), 400, 0.1);
    EXPECT_EQ(hero->Hit(*damage(100, WdUnitType::Enemy)), 0);  // a ghost for a moment
    EXPECT_TRUE(near->IsDead());
    EXPECT_FALSE(far->IsDead());
    EXPECT_FALSE(boss->IsDead());
    // With a second death there is no bonus life any more.
    hero->entity->deadCount = 2;
    EXPECT_FALSE(hero->HasBonusLife());
}

TEST_F(HeroTest, RecoversBehindPartyGates) {
    boot();
    hero->entity->stats.Refresh({WdStat(WdStatType::Life, 1000), WdStat(WdStatType::LifeRecoverEF, 20)});
    setLife(0.5f);
    WdAreaKey floor = WdAreaKey::Build(101, 2);
    // The same floor is started twice. Without a hero as the third argument ten ticks bring
    // nothing. With him the 20 of LifeRecoverEF arrive with the eighth tick, half a second later:
    // 500 becomes 520.
    world->eventBus->onAreaStart.Fire(key, floor, nullptr);
    for (int i = 0; i < 10; ++i) tick(*hero);
    EXPECT_EQ(counts->heal, 0);
    world->eventBus->onAreaStart.Fire(key, floor, hero);
    for (int i = 0; i < 7; ++i) tick(*hero);
    EXPECT_EQ(counts->heal, 0);
    tick(*hero);
    EXPECT_NEAR(life(), 520, 0.1);
}

// --- Skills

TEST_F(HeroTest, AttacksTheNearestEnemyInReach) {
    skill(1, WdSkillCategory::Hero, WdSkillType::Bow, 1.2f);
    boot();
    auto& handler = dynamic_cast<WdHeroMainSkillHandler&>(*hero->GetMainSkillHandler());
    // The first cool-down lies somewhere between 0.3 and the full 1.2, so the test sets it to 0 to
    // have the attack ready now.
    EXPECT_GE(handler.remain, 0.3f);
    EXPECT_LE(handler.remain, 1.2f);
    handler.remain = 0;
    // The reach counts between the rims, so both radii are added. Its limit lies between the two
    // gaps tried here, 3.03 and 2.99.
    float rims = hero->radius() + enemyRow(1).radius;
    auto target = enemy({5.5f + rims + 3.03f, 5.5f});
    view->core_->radar_->units = {target};
    view->take();
    tick(*hero);
    EXPECT_EQ(view->take(), "target ");  // chosen, but too far
    target->entity->pos.x = 5.5f + rims + 2.99f;
    tick(*hero);
    EXPECT_EQ(view->take(), "Attack1 ");
    const WdUnitAction& order = *view->actions.at(0);
    EXPECT_EQ(order.target, target->key());
    EXPECT_EQ(order.skill, WdSkillKey::Build(1, 1));
    EXPECT_EQ(order.skillType, WdSkillType::Bow);
    EXPECT_NEAR(handler.remain, 1.2f, 1e-6);

    hero->SetState(WdUnitState::Attack1);
    tick(*hero);
    EXPECT_NEAR(handler.remain, 1.2f - 0.0625f, 1e-6);  // counts down, but doesn't scan
    // The cool-down starts anew and is divided by the boost: 1.2 / 1.5 = 0.8, and the 0.3 passed
    // in make it 1.1.
    hero->entity->stats.atkSpdBoost = 1.5f;
    hero->NotifyAttackFired(*view->actions.at(0), 0.3f);
    EXPECT_NEAR(handler.remain, 1.1f, 1e-6);
    // Nothing can be divided by a boost of 0; the cool-down is then 0 and not endless.
    hero->entity->stats.atkSpdBoost = 0;
    hero->NotifyAttackFired(*view->actions.at(0), 0);
    EXPECT_EQ(handler.remain, 0);
    hero->SetState(WdUnitState::Idle);
    // With an attack boost of 0 he doesn't fire at all.
    hero->entity->stats.atkBoost = 0;
    EXPECT_FALSE(hero->FireMainAttack());
}

TEST_F(HeroTest, AimsAtWhomItCanHit) {
    boot();
    // Refers into the radar, so assigning to it changes what the hero sees. The farthest comes
    // first in the list, to show that its order doesn't decide.
    std::vector<Ref<WdUnit>>& seen = view->core_->radar_->units;
    const Ref<WdEnemy> near = enemy({6.5f, 5.5f}), behind = enemy({7.5f, 5.5f}), far = enemy({5.5f, 10.5f});
    seen = {far, behind, near};
    EXPECT_EQ(WdHeroChoice::ToHit(*hero), near);
    view->core_->radar_->hidden = {near};
    EXPECT_EQ(WdHeroChoice::ToHit(*hero), behind);
    view->core_->radar_->hidden = {near, behind};
    EXPECT_EQ(WdHeroChoice::ToHit(*hero), near) << "who is in reach behind a wall comes before who is not";
    seen = {far};
    EXPECT_EQ(WdHeroChoice::ToHit(*hero), far);
}

namespace {
/// Something that stands there and offers what a test wants.
struct Thing : WdUnit {
    // Both fields are open to the tests, which move a thing or change its offer while the hero has
    // it in view.
    WdVec place;
    WdUnitUse offers;
    WdISharedRes& world;
    Thing(WdVec place, WdUnitUse offers, WdISharedRes& world) : place(place), offers(offers), world(world) {}
    int no() const override { return 1; }
    int code() const override { return 1; }
    WdUnitType type() const override { return WdUnitType::Object; }
    WdVec pos() const override { return place; }
    Ref<WdIUnitActorCore> core() const override { return nullptr; }
    WdISharedRes& ws() const override { return world; }
    WdUnitState state() const override { return WdUnitState::Idle; }
    void SetPosition(WdVec to) override { place = to; }
    WdUnitUse use() const override { return offers; }
};
}  // namespace

TEST_F(HeroTest, TheMarkerTakesWhatThePlayerMeans) {
    boot();
    // Steering counts as having walked, even to the place where he stands. Without it a way out
    // beside him would not become his target, as the end of the next test shows.
    hero->Steer(hero->pos());
    using enum WdUnitUse;
    struct Case {
        const char* what;
        std::vector<std::pair<WdUnitUse, float>> things;  // and how far away
        int chosen;                                       // -1: none
    };
    for (const Case& c :
         {Case{"the nearest", {{Work, 2}, {Work, 1}}, 1},
          Case{"nothing that is used up", {{None, 0.5f}, {Work, 3}}, 1},
          Case{"nor what is too far for a press", {{Work, 4.1f}}, -1},
          Case{"somebody with a sign before a lamp", {{Remark, 1}, {Story, 3}}, 1},
          Case{"but not from the other end of the room", {{Remark, 0.5f}, {Story, 5}}, 0},
          Case{"the way out last", {{Leave, 1}, {Work, 1.4f}}, 1},
          Case{"and never from afar", {{Leave, 1.5f}}, -1}, Case{"who stands before it", {{Leave, 1}}, 0},
          Case{"what is closed after all else", {{Closed, 0.8f}, {Remark, 2}}, 1},
          Case{"and not from afar either", {{Closed, 2}}, -1}}) {
        std::vector<Ref<WdUnit>>& things = view->core_->radar_->things;
        things.clear();
        for (auto [use, far] : c.things)
            things.push_back(make<Thing>(hero->pos() + WdVec(0, far), use, *world));
        tick(*hero);
        EXPECT_EQ(hero->target, c.chosen < 0 ? nullptr : things[size_t(c.chosen)]) << c.what;
    }
    std::vector<Ref<WdUnit>>& two = view->core_->radar_->things;
    two = {make<Thing>(hero->pos() + WdVec(0, 1), Work, *world),
           make<Thing>(hero->pos() + WdVec(1.1f, 0), Work, *world)};
    tick(*hero);
    // The second thing stays at 1.1. Moved to 1.2, the first keeps the mark although it is now
    // farther; at 1.6 it loses it, and back at 1.2 it doesn't win it again. This margin keeps the
    // mark from jumping between two neighbours.
    for (const auto& [far, first] : {std::pair{1.2f, true}, {1.6f, false}, {1.2f, false}}) {
        two[0]->SetPosition(hero->pos() + WdVec(0, far));
        tick(*hero);
        EXPECT_EQ(hero->target == two[0], first) << "it wavers at " << far;
    }
}

TEST_F(HeroTest, APressForWhatHasGoneLeadsNowhereElse) {
    boot();
    const Ref<Thing> cup = make<Thing>(hero->pos() + WdVec(0, 1), WdUnitUse::Work, *world);
    const Ref<Thing> stairs = make<Thing>(hero->pos() + WdVec(0, 3), WdUnitUse::Way, *world);
    view->core_->radar_->things = {cup, stairs};
    tick(*hero);
    ASSERT_EQ(hero->target, Ref<WdUnit>(cup));
    view->core_->radar_->things = {stairs};
    tick(*hero);
    EXPECT_FALSE(hero->target) << "he has only just come";
    view->core_->radar_->things = {cup, stairs};
    hero->Choose(cup);
    cup->offers = WdUnitUse::None;
    // 64 ticks are four seconds. Each press for the cup that has gone puts off the choice of
    // another target, so a player who goes on pressing isn't sent to the stairs.
    for (int i = 0; i < 64; ++i) {
        if (i % 16 == 0) hero->OnPress();  // once a second
        tick(*hero);
        ASSERT_FALSE(hero->target);
    }
    // The last press was 16 ticks ago. With these 20 it is 2.25 s, and the stairs may be chosen.
    for (int i = 0; i < 20; ++i) tick(*hero);
    EXPECT_EQ(hero->target, Ref<WdUnit>(stairs));

    hero->ClearTarget();  // a rock that is too hard for him
    tick(*hero);
    EXPECT_FALSE(hero->target);
    // A cleared target also holds the choice back for a while, but no longer than these two
    // seconds.
    for (int i = 0; i < 32; ++i) tick(*hero);
    EXPECT_EQ(hero->target, Ref<WdUnit>(stairs));

    // Who stands in a way out without having walked there has just come.
    stairs->offers = WdUnitUse::Leave;
    stairs->place = hero->pos();
    tick(*hero);
    EXPECT_FALSE(hero->target);
    hero->Steer(hero->pos());
    tick(*hero);
    EXPECT_EQ(hero->target, Ref<WdUnit>(stairs));
}

TEST_F(HeroTest, WhoIsOutOfReachKeepsNobodyFromWhatIsAtHand) {
    // The first cool-down is at least 0.3 s and the four ticks of this test make 0.25 s, so no
    // attack comes in between.
    skill(1, WdSkillCategory::Hero, WdSkillType::Bow, 1000);
    boot();
    // Seen, but beyond the bow's reach of about 3, so the rock at 1 goes first.
    const Ref<WdEnemy> foe = enemy(hero->pos() + WdVec(0, 5.5f));
    const Ref<WdUnit> rock = make<Thing>(hero->pos() + WdVec(0, 1), WdUnitUse::Work, *world);
    view->core_->radar_->units = {foe};
    view->core_->radar_->things = {rock};
    tick(*hero);
    EXPECT_EQ(hero->target, rock);
    view->core_->radar_->things = {make<Thing>(rock->pos(), WdUnitUse::Closed, *world)};
    tick(*hero);
    EXPECT_EQ(hero->target, Ref<WdUnit>(foe)) << "nobody turns to a closed door in a fight";
    foe->entity->pos = hero->pos() + WdVec(0, 2);
    tick(*hero);
    EXPECT_EQ(hero->target, Ref<WdUnit>(foe));
    view->core_->radar_->things = {rock};
    // A foe behind a wall gives way to the rock just like one out of reach.
    view->core_->radar_->hidden = {foe};
    tick(*hero);
    EXPECT_EQ(hero->target, rock) << "it may be what closes the way to him";
}

TEST_F(HeroTest, FurtherAttacksRunBeside) {
    skill(1, WdSkillCategory::Hero, WdSkillType::Bow, 1000);
    skill(2, WdSkillCategory::Hero, WdSkillType::Beads, 1);
    skill(70, WdSkillCategory::Support, WdSkillType::AttackUp, 1);
    boot();
    // Bow and Beads have a handler each; the support skill AttackUp gets none.
    EXPECT_EQ(hero->skillHandlers.size(), 2u);
    // Two seconds are twice the cool-down of Beads, yet nothing happens with an empty radar. Once
    // an enemy is on it, no matter how far away, 17 ticks are just over the one second needed.
    for (int i = 0; i < 32; ++i) tick(*hero);
    EXPECT_EQ(view->take(), "");  // cools down only while somebody is about
    view->core_->radar_->units = {enemy({100, 100})};
    for (int i = 0; i < 17; ++i) tick(*hero);
    EXPECT_THAT(view->take(), HasSubstr("beside:Skill12 "));
}

TEST_F(HeroTest, RadarWakesHandlersOfABoundView) {
    skill(1, WdSkillCategory::Hero, WdSkillType::Bow, 1);
    boot();
    auto& handler = dynamic_cast<WdHeroMainSkillHandler&>(*hero->GetMainSkillHandler());
    tick(*hero);
    // With nobody in sight the next look is put off. The radar's enter event sets it back to 0, so
    // that a newcomer is noticed with the next tick.
    EXPECT_GT(handler.nextCheck, 0);
    view->core_->radar_->enter.Fire(enemy({1, 1}));
    EXPECT_EQ(handler.nextCheck, 0);
    hero->RemoveActor();
    // The test still holds the old view. A listener left on its radar would wake the handlers of a
    // hero who no longer belongs to it.
    EXPECT_EQ(view->core_->radar_->enter.size(), 0u);
    tick(*hero);  // lives on without a view
}

TEST_F(HeroTest, GhostAtItsRhythm) {
    RuleSkill& ghost = skill(70, WdSkillCategory::Support, WdSkillType::Ghost, 10);
    // The first ghost comes after the cool-down of 10 s, the next ones every 6 s: 10 and 16 within
    // the 20 s played, since 22 lies beyond them.
    ghost.v1 = 6;
    ghost.cc = make<RuleCc>();
    ghost.cc->type = WdCcType::Ghost;
    ghost.cc->duration = 0.5f;
    boot();
    std::vector<double> times;
    for (int i = 0; i < 20 * 16; ++i) {
        // Read before the tick moves the clock on. Steps of 1/16 s are exact in binary, so the
        // times can be compared with whole numbers.
        double now = world->time.timestamp;
        tick(*hero);
        if (view->take().find("+Ghost") != std::string::npos) times.push_back(now);
    }
    EXPECT_THAT(times, testing::ElementsAre(10, 16));
}

TEST_F(HeroTest, MinesAtItsRhythm) {
    boot();
    auto rule = make<RuleResource>();
    rule->code = 21;
    rule->life = 10;
    rules->resources.add(21, rule);
    auto record = make<WdResourceEntity>();
    record->no = 4;
    record->code = 21;
    record->hp = 10;
    record->pos = {5.5f, 7.5f};
    auto tree = make<WdResource>(record);
    tree->Boot(*world);
    view->core_->radar_->resource = tree;
    view->core_->radar_->other = tree;
    hero->entity->stats.Refresh({WdStat(WdStatType::Life, 1000), WdStat(WdStatType::CoolReduction, 1)});
    tick(*hero);
    EXPECT_EQ(view->take(), "target ");
    EXPECT_EQ(hero->GetMineTarget().get(), tree.get());
    hero->StartMining();
    for (int i = 0; i < 8; ++i) tick(*hero);
    EXPECT_EQ(view->take(), "Walk Pickaxe Walk Pickaxe ");  // every 0.2 s
    // An order to walk ends the mining: the next 8 ticks, long enough for two strokes before,
    // bring no Pickaxe.
    hero->WalkTo({1, 5.5f});
    EXPECT_EQ(hero->direction(), WdVec::left);
    for (int i = 0; i < 8; ++i) tick(*hero);
    EXPECT_EQ(view->take(), "Walk ");  // the walk alone
    // The boss is in the area but not on the radar, and that is enough to keep the target.
    enemy({9, 9})->entity->boss = true;
    view->core_->radar_->other = nullptr;
    tick(*hero);
    EXPECT_EQ(hero->target.get(), tree.get());  // stays while a boss is about
}

// --- Helpers

struct HelperTest : HeroTest {
    // Hides the helper of UnitsWorld, the one with runDue.
    Ref<WdHero> helper;
    Ref<StubHeroActor> helperView = make<StubHeroActor>();

    void SetUp() override {
        HeroTest::SetUp();
        auto row = make<RuleHero>();
        row->code = 12;
        row->ai = WdHeroAI::Default;
        row->attackRange = 1.5f;
        rules->hero.add(12, row);
        // Boots the main hero before the helper's skill is made: skill() adds its key to the main
        // hero's record as well, where it now gets no handler.
        boot();
        auto record = make<WdHeroEntity>();
        record->no = record->code = 12;
        record->pos = {5.5f, 5.5f};
        record->stats.Refresh({WdStat(WdStatType::Life, 1000)});
        record->skills = {skill(12, WdSkillCategory::Hero, WdSkillType::Boomerang, 1).key()};
        helper = make<WdHero>(record);
        helper->Boot(*world);
        world->helpers = {helper};
        helper->SetActor(helperView);
        // Drops what binding the view has told, so that the tests start with an empty text.
        helperView->take();
    }
    WdHelperDefaultAI& ai() { return dynamic_cast<WdHelperDefaultAI&>(*helper->ai); }
    /// The first order of the next second.
    Ref<WdUnitAction> nextOrder() {
        // Old orders are cleared, and the loop stops at the first new one. If 16 ticks of 1/16 s
        // pass without any, the result is null.
        helperView->actions.clear();
        for (int i = 0; i < 16 && helperView->actions.empty(); ++i) tick(*helper);
        return helperView->actions.empty() ? nullptr : helperView->actions[0];
    }
};

TEST_F(HelperTest, StaysOnItsLeash) {
    EXPECT_EQ(ai().harnessLengthMax, 6);
    world->time.SetPlayTime(0.5);
    helper->entity->pos.x = 5.5f + 3.6f;
    EXPECT_FALSE(nextOrder());
    // 3.6 away was still within the leash, 4.1 is beyond it. The order leads to the middle of a
    // cell on the side to which the main hero looks.
    helper->entity->pos.x = 5.5f + 4.1f;
    hero->WalkTo({0, 5.5f});  // looks left
    auto order = nextOrder();
    ASSERT_TRUE(order);
    EXPECT_EQ(order->range, 1);
    EXPECT_LT(order->to.x, 5);
    EXPECT_EQ(order->to.x - std::floor(order->to.x), 0.5f);

    // A target lets the leash out to its maximum with the next tick, however far away the enemy
    // is. Without one it shrinks step by step: 4.5 after 24 ticks (1.5 s), 3 after 48 more.
    hero->SetTarget(enemy({100, 100}));
    tick(*helper);
    EXPECT_EQ(ai().harnessLength, 6);
    hero->SetTarget(nullptr);
    for (int i = 0; i < 24; ++i) tick(*helper);
    EXPECT_EQ(ai().harnessLength, 4.5f);
    for (int i = 0; i < 48; ++i) tick(*helper);
    EXPECT_EQ(ai().harnessLength, 3);
}

TEST_F(HelperTest, FollowsAndFights) {
    auto foe = enemy({8.5f, 5.5f});
    helperView->core_->radar_->units = {foe};
    foe->entity->pos = {20, 5.5f};  // too far from the main hero
    world->time.SetPlayTime(0.5);
    EXPECT_FALSE(nextOrder());
    foe->entity->pos = {8.5f, 5.5f};
    auto order = nextOrder();
    ASSERT_TRUE(order);
    EXPECT_EQ(order->target, foe->key());
    // Half of the attackRange of 1.5, so he is sent well inside the distance from which he can
    // strike.
    EXPECT_EQ(order->range, 0.75f);
    foe->entity->pos = {6.5f, 5.5f};
    // The foe is now 1 away, within attackRange. Other orders may still come before the attack, so
    // up to 32 are taken.
    for (int i = 0; i < 32 && order->type != WdUnitActionType::Attack1; ++i) order = nextOrder();
    EXPECT_EQ(order->type, WdUnitActionType::Attack1);
    helper->RemoveActor();
    EXPECT_FALSE(helper->ai);
}

TEST_F(HelperTest, StrollsAheadOfTheHero) {
    EXPECT_EQ(ai().GetRandomPosition(3), WdVec(6, 6));  // no direction yet: the hero's own corner
    hero->WalkTo({11, 5.5f});
    // The position is random, so 50 draws are checked: each has to lie on the right, where the
    // main hero is heading, and at most 3 away.
    for (int i = 0; i < 50; ++i) {
        WdVec offset = ai().GetRandomPosition(3) - WdVec(6.5f, 6.5f);
        EXPECT_GT(offset.x, 0);
        EXPECT_LE(offset.Len(), 3);
    }
    // Without a free cell the search must end all the same, at the point it also gives when there
    // is no direction.
    area->bp().map = make<BpMap>(12, 12);  // nothing but rock
    EXPECT_EQ(ai().GetRandomPosition(3), WdVec(6, 6));
}
