/*
 * Sets up a hero, rule rows and a clock in memory and moves them on frame by frame. UnitsWorld
 * registers the rules, makes the world and boots the hero; a test then adds enemies, an area if it
 * needs one, and calls tick(). Orders go from a unit to its stub actor, which keeps them and adds
 * short words to `told`, so the text shows what happened and in which order. Delayed calls wait in
 * StubTickHelper, which reads the world's clock through a pointer and runs them from tick().
 */
#pragma once
// A small world for tests of units: a clock, a hero, data rows, and views that write down what they are told.

#include "game/area/WdArea.hpp"
#include "game/areagen/WdAreaProfile.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdNpc.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdPet.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/units/WdResource.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"

/// Sees what a test puts in front of it.
struct StubRadar : Object, WdIUnitRadar {
    std::vector<Ref<WdUnit>> units;  // enemies
    Ref<WdResource> resource;
    Ref<WdUnit> other;                        // to interact with
    std::vector<Ref<WdUnit>> things, hidden;  // further ones; who stands behind a wall
    EventBusTopic<Ref<WdUnit>> enter, exit;

    const std::vector<Ref<WdUnit>>& enemies() const override { return units; }
    Ref<WdUnit> GetNearestEnemy(WdUnit& me) const override {
        // The first living enemy in `units` counts as nearest; distance is not measured, so the
        // order of the list decides. With none alive the answer is null.
        for (const Ref<WdUnit>& unit : units)
            if (!unit->IsDead()) return unit;
        return nullptr;
    }
    Ref<WdResource> GetNearestResource(WdUnit&) const override { return resource; }
    std::vector<Ref<WdUnit>> GetUnits(int types) const override {
        std::vector<Ref<WdUnit>> all = things;
        if (other) all.push_back(other);
        // `types` is a mask of WdUnitType bits; a unit that shares no bit with it is removed. This
        // works on a copy, so `things` stays as the test filled it. Enemies in `units` are not
        // looked at here.
        std::erase_if(all, [&](const Ref<WdUnit>& unit) { return !(types & int(unit->type())); });
        return all;
    }
    bool Sees(WdVec place) const override {
        // A place is out of sight when a hidden unit stands exactly there. Another unit on that
        // same place is not seen either, and a hidden one stays hidden when it moves.
        return std::ranges::none_of(hidden, [&](const Ref<WdUnit>& unit) { return unit->pos() == place; });
    }
    bool IsInRadar(WdUnit& unit) const override {
        return std::find(units.begin(), units.end(), Ref<WdUnit>(&unit)) != units.end();
    }
    EventBusTopic<Ref<WdUnit>>& onUnitEnter() override { return enter; }
    EventBusTopic<Ref<WdUnit>>& onUnitExit() override { return exit; }
};

/// Every clip lasts a quarter of a second.
struct StubCore : Host, WdIUnitActorCore {
    std::string told;
    Ref<StubRadar> radar_ = make<StubRadar>();

    void SetAnimation(WdUnitState state, float) override { told += str(rec::enumName(state), ' '); }
    float GetAnimLen(WdUnitState) const override { return 0.25f; }
    // The rate multiplies the wait: a rate of 2 waits half a second.
    Routine<> WaitForAnimDone(WdUnitState, float rate) override { co_await seconds(0.25 * rate); }
    void SetOverrideController(int index) override { told += str("set", index, ' '); }
    void TurnCollider(bool on) override { told += on ? "collider on " : "collider off "; }
    Vec2 projAnchor(int index) const override { return {float(index), 0}; }
    std::optional<Vec3> balloonAnchor() const override { return Vec3(1, 2, 0); }
    std::optional<Vec3> gateAnchor() const override { return Vec3(3, 4, 0); }
    Ref<WdIUnitRadar> radar() const override { return radar_; }
    Handle<> Run(Routine<> routine) override { return run(this, std::move(routine)); }
};

/// What the views of all kinds answer; `told` lists the calls and orders in short words.
template <class Interface>
struct StubActor : Object, Interface {
    std::string told;
    Ref<StubCore> core_ = make<StubCore>();
    std::vector<Ref<WdUnitAction>> actions;
    EventBusTopic<Ref<WdUnitAction>> start, done;

    // Empties the text too, so the next look shows only what was told since.
    std::string take() { return std::exchange(told, ""); }
    Ref<Object> body() const override { return core_; }
    Ref<WdIUnitRadar> radar() const override { return core_->radar_; }
    Ref<WdIUnitActorCore> core() const override { return core_; }
    void OnSetPosition(WdVec pos) override { told += "position "; }
    void OnDead() override { told += "dead "; }
};

// `start` and `done` are offered but not raised here: a test must raise them itself to report that
// an action has begun or ended.
template <class Interface>
struct StubActionActor : StubActor<Interface> {
    EventBusTopic<Ref<WdUnitAction>>& onActionStart() override { return this->start; }
    EventBusTopic<Ref<WdUnitAction>>& onActionDone() override { return this->done; }
    // Goes through the virtual PlayActions, so a subclass that filters orders, as StubEnemyActor
    // does, also filters single ones.
    void PlayAction(Ref<WdUnitAction> action) override { PlayActions({action}); }
    void PlayActions(std::vector<Ref<WdUnitAction>> actions) override {
        this->actions = actions;
        for (const Ref<WdUnitAction>& action : actions) this->told += str(rec::enumName(action->type), ' ');
    }
    void OnChangeState(WdUnitState, WdUnitState to) override {
        this->told += str("->", rec::enumName(to), ' ');
    }
    void AssignDebugBT(Ref<BehaviorTree>) override {}
};

struct StubEnemyActor : StubActionActor<WdIEnemyActor> {
    Ref<WdEnemy> enemy;

    Ref<Object> collisionRadar() const override { return nullptr; }
    void PlayActions(std::vector<Ref<WdUnitAction>> actions) override {
        // While the enemy is hurt, orders are dropped: they neither appear in `told` nor replace
        // `actions`. `enemy` must be set before any order comes.
        if (enemy->state() != WdUnitState::Hurt) StubActionActor::PlayActions(actions);
    }
    void SetForward(WdVec) override {}
    void SetFaceSide(WdUnitFaceSide) override {}
    WdUnitFaceSide GetFaceSide() const override { return WdUnitFaceSide::Left; }
    void LookAt(WdVec) override {}
    void OnSetPosition(WdVec pos) override {
        // The position goes straight into the enemy's record; without an enemy nothing is stored.
        // Unlike the base class, this adds no word to `told`.
        if (enemy) enemy->entity->pos = pos;
    }
    WdVec GetPosition() const override { return enemy->pos(); }
    void OnHit(WdDamageSet&) override { told += "hit "; }
    void AttackTo(WdHero&, WdUnitState state) override { enemy->SetState(state); }
    void WalkTo(WdVec) override {}
    void OnCcAttached(WdCc& cc) override { told += str("+", rec::enumName(cc.type), ' '); }
    void OnCcRemoved(const std::vector<Ref<WdCc>>& removed) override {
        for (const Ref<WdCc>& cc : removed) told += str("-", rec::enumName(cc->type), ' ');
    }
    void OnUpdateSpeed() override {}
    void SetReturnEasingDuration(float) override {}
    void TurnCollider(bool) override {}
};

struct StubHeroActor : StubActor<WdIHeroActor> {
    Ref<Object> carry() const override { return nullptr; }
    Ref<WdUnitAction> currentAction() const override { return nullptr; }
    void PlayAction(Ref<WdUnitAction> action) override { PlayActions({action}); }
    // Noted with the code of its skill, but not put into `actions`, which keeps the orders of the
    // last PlayActions.
    void PlayParallelAction(Ref<WdUnitAction> action) override {
        told += str("beside:", rec::enumName(action->type), action->skill.code, ' ');
    }
    void PlayActions(std::vector<Ref<WdUnitAction>> orders) override {
        actions = orders;
        for (const Ref<WdUnitAction>& action : orders) told += str(rec::enumName(action->type), ' ');
    }
    void PlaySimpleTalk(std::string) override {}
    bool HasAction(WdUnitActionType) const override { return false; }
    void SetForward(Vec2) override {}
    void SetFaceSide(WdUnitFaceSide) override {}
    void LookAt(Vec2) override {}
    void OnChangeState(WdUnitState, WdUnitState to) override { told += str("->", rec::enumName(to), ' '); }
    void OnHit(WdDamageSet&) override { told += "hit "; }
    void OnBack() override { told += "back "; }
    void OnSetTarget(Ref<WdUnit> target) override { told += target ? "target " : "no-target "; }
    void OnCcRemoved(const std::vector<Ref<WdCc>>& removed) override {
        for (const Ref<WdCc>& cc : removed) told += str('-', rec::enumName(cc->type), ' ');
    }
    void OnUpdateSpeed() override {}
    void OnCcAttached(WdCc& cc) override { told += str('+', rec::enumName(cc.type), ' '); }
    void Refresh() override {}
    Handle<> Run(Routine<> routine) override { return run(core_, std::move(routine)); }
    void TurnCollider(bool) override {}
    void AssignDebugBT(Ref<BehaviorTree>) override {}
    void OnSkillUpdated(WdSkillKey) override { told += "skill "; }
    void SetBaseTint(Color) override {}
    void SetBaseColor(Color) override {}
};

/// Delayed calls run when the test's clock has come so far.
struct StubTickHelper : Object, WdWorldTickHelper {
    struct Call {
        double due;
        std::function<void()> action;
    };
    std::vector<Call> calls;
    Ref<Host> host = make<Host>();
    WdTime* time = nullptr;

    void RunAfter(float delay, std::function<void()> action) override {
        // A delay of 0.5 asked for at 10 is due at 10.5 on the world's clock; real time plays no
        // part.
        calls.push_back({time->timestamp + delay, action});
    }
    // Due at 0, which a clock that counts up from 0 has always reached, so the next runDue() runs
    // it.
    void RunNextFrame(std::function<void()> action) override { calls.push_back({0, action}); }
    Handle<> Run(Routine<> routine) override { return run(host, std::move(routine)); }
    void runDue() {
        // The list is emptied before the loop. Calls that an action adds go into the new list and
        // wait for the next runDue(), and the loop never walks a vector that grows under it. What
        // is not yet due is put back.
        for (Call& call : std::exchange(calls, {})) {
            if (call.due <= time->timestamp) {
                call.action();
            } else {
                calls.push_back(call);
            }
        }
    }
};

struct TestWorld : WdISharedRes {
    WdGameMode gameMode{};
    WorldType worldType{};
    Ref<WdPlayerEntity> player_ = make<WdPlayerEntity>();

    Ref<WdPlayerEntity> player() const override { return player_; }
    WdGameMode mode() const override { return gameMode; }
    WorldType type() const override { return worldType; }
    double playTime() const override { return time.timestamp; }
    float partyHeroDamageDown() override { return 0; }
    float partyHeroDamageDownBoss() override { return 0; }
    float storyHeroDamageDownBoss() override { return 0; }
};

struct UnitsWorld {
    // The rules are registered in a shared container, which the destructor resets, so two
    // UnitsWorld objects must not live at once.
    Ref<RuleService> rules = BeanContainer::Put(make<RuleService>());
    Ref<TestWorld> world = make<TestWorld>();
    Ref<StubTickHelper> helper = make<StubTickHelper>();
    Ref<WdHero> hero;
    Ref<WdArea> area;
    WdAreaKey key = WdAreaKey::Build(1, 3);

    UnitsWorld() {
        // Clock, helper, event bus and the row of hero 1 are set before the hero is made and
        // booted, so that they are there if it looks them up. The helper needs the clock before
        // its first RunAfter().
        helper->time = &world->time;
        world->tickHelper = helper;
        world->eventBus = make<WdEventBus>();
        rules->hero.add(1, make<RuleHero>())->attackRange = 3;
        auto record = make<WdHeroEntity>();
        record->no = record->code = 1;
        record->pos = {100, 100};
        record->stats.Refresh({WdStat(WdStatType::Life, 1000)});
        world->hero = hero = make<WdHero>(record);
        for (WdGameMode mode : {WdGameMode::Normal, WdGameMode::Hard, WdGameMode::Easy})
            rules->heroModeStats.add(mode, make<RuleHeroModeStat>());
        hero->Boot(*world);
        // Party levels carry the numbers 100 and up, so that a mix-up shows
        for (int level = 0; level <= 20; ++level) {
            auto row = make<RuleEnemyLevel>();
            row->level = level;
            rules->enemyLevels.add(level, row);
            rules->partyEnemyLevels.add(level, row);
        }
    }
    ~UnitsWorld() {
        // World objects are ended while the rules are still registered; only then is the container
        // reset for the next test.
        WdWorldObject::EndAll();
        BeanContainer::Reset();
    }

    /// A room of 12 x 12 tiles without walls, in an area of that size.
    void enterArea() {
        auto bp = make<WdBluePrint>();
        bp->width = bp->height = 12;
        // Every tile carries the number 7 of the one room below, which covers the same 12 x 12
        // tiles.
        bp->map = make<BpMap>(12, 12, BpTile{BpTileType::Room, 1, 7, 0});
        bp->rooms = {make<BpRoom>(7, RectInt::Build(0, 0, 12, 12))};
        auto record = make<WdAreaEntity>();
        record->key = key;
        record->bp = bp;
        world->area = area = make<WdArea>(record, make<WdAreaProfile>());
        area->Boot(*world);
    }

    RuleEnemy& enemyRow(int code) {
        // The row is made once and then returned again, so a test can call this several times and
        // change one field each time without losing the others.
        if (!rules->enemies.contains(code)) {
            auto row = make<RuleEnemy>();
            row->code = code;
            row->life = 100;
            row->attackType = WdStatType::PhysicalAttack;
            row->attackRange = WdAttackRange::Short;
            row->attackSpeed = WdAttackSpeed::Slow;
            rules->enemies.add(code, row);
        }
        return *rules->enemies.at(code);
    }
    RuleEnemySkill& skillRow(int code, float cool) {
        auto row = make<RuleEnemySkill>();
        row->code = code;
        row->coolTime = cool;
        row->attackRange = WdAttackRange::Longest;
        return *rules->enemySkills.add(code, row);
    }
    /// An enemy of the row `code`, which must be complete, with a view.
    Ref<WdEnemy> newEnemy(int code, WdVec pos = {}) {
        auto record = make<WdEnemyEntity>();
        // Numbers start at 1, as a unit key with number 0 counts as empty, and they stay unique
        // within one world.
        record->no = ++enemies;
        record->code = code;
        record->area = key;
        record->pos = pos;
        auto enemy = make<WdEnemy>(record);
        enemy->Boot(*world);
        auto actor = make<StubEnemyActor>();
        // The view needs its enemy before it is attached, since its methods read state and
        // position from it.
        actor->enemy = enemy;
        enemy->SetActor(actor);
        return enemy;
    }
    static StubEnemyActor& view(const Ref<WdEnemy>& enemy) {
        return dynamic_cast<StubEnemyActor&>(*enemy->actor);
    }

    /// One frame of the world: units see its start and the length of the one before.
    void tick(WdUnit& unit, float dt = 0.0625f) {
        // The unit sees the time before the clock moves on, and delayed calls run last, against
        // the new time. The default step is 1/16, which is exact in binary, so sixteen steps add
        // up to 1 without rounding errors.
        Time::dt = dt;
        unit.OnTick(world->time);
        world->time.OnTick(dt);
        helper->runDue();
    }
    static Ref<WdDamageSet> damage(float amount, WdUnitType from = WdUnitType::Hero, Ref<WdCc> cc = {}) {
        auto set = make<WdDamageSet>();
        // The one entry names number 1 of the given kind as its source, which for a hero matches
        // the one made in the constructor.
        set->damages = {{{from, 1}, {}, amount, cc}};
        return set;
    }
    static Ref<WdCc> effect(WdCcType type, float remain, float v1 = 0) {
        auto cc = make<WdCc>();
        cc->type = type;
        cc->remain = remain;
        cc->v1 = v1;
        return cc;
    }

  private:
    int enemies = 0;
};
