#pragma once
#include "engine/motion/NavGrid.hpp"
#include "game/story/WduInteractiveMenu.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHeroEntity.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/units/WdResource.hpp"
#include "game/views/WdProjectile.hpp"
#include "game/world/RuleItemRows.hpp"
#include "game/world/RuleUnitRows.hpp"
#include "game/worldui/WduPopups.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/WorldTest.hpp"

/// Somebody who plays: looks at what stands in the area and has nothing but a stick and buttons.
class Player : public WorldTest {
  public:
    /// Heals the hero all the time: for those who want to see more than a first day.
    bool bottomless = false;
    /// Wants to go down. Otherwise he only bumped into the gate.
    bool setsOut = false;

    Player() { scenes = true; }
    /// Another luck: SEED=5 ./test_play
    void SetUp() override {
        WorldTest::SetUp();
        if (const char* seed = std::getenv("SEED")) shuffle(std::atoi(seed));
    }
    static void shuffle(int seed) {
        Random::seed(uint64_t(seed));
        WdRandom::instance().seed = WdRandomUtil::rand().seed = uint64_t(seed);
        Time::fixedDate += seed;  // by which new floors are dug
    }
    WdArea& area() const { return *world().area; }
    WduPopups& popups() const { return *presenters().ui()->popups; }
    bool at(int act, int level) const { return area().key() == WdAreaKey::Build(act, level); }
    float distance(WdVec place) const { return (Vec2(place) - Vec2(hero().pos())).length(); }

    /// One frame towards a point, round all corners.
    void steerTo(WdVec goal) {
        const Vec2 from = hero().pos();
        held_ += frameTime;
        if ((from - was_).length() > 0.4f) held_ = 0, was_ = from;
        if (held_ > 1.5f) dig(goal);
        Vec2 next = NavGrid::next(way_, from, goal, {}, 0.2f);
        if ((next - from).length() < 0.1f) next = goal;
        go((next - from).normalized());
    }
    /// What has to be dug away first on the way to a place, or nothing.
    Ref<WdResource> obstacleTo(Vec2 goal) const {
        std::vector<Ref<WdResource>> all;
        for (const auto& [no, r] : area().resources)
            if (r->rule->minPickaxe <= world().player()->pickaxeLevel) all.push_back(r);
        const auto lift = [&](int by) {
            for (const auto& r : all) NavGrid::addObstacle(Cell::at(r->pos()), by);
        };
        lift(-1);
        Ref<WdResource> first;
        const Cell end = Cell::at(goal);
        Cell at = Cell::at(hero().pos());
        for (int i = 0; i < 300 && !first && !(at == end); ++i) {
            Cell best = at;
            float least = NavGrid::distance(at, end, {});
            if (least < 0) break;
            for (const Cell d : {Cell{1, 0}, Cell{-1, 0}, Cell{0, 1}, Cell{0, -1}}) {
                const Cell c{at.x + d.x, at.y + d.y};
                const float far = NavGrid::distance(c, end, {});
                if (far >= 0 && far < least) best = c, least = far;
            }
            if (best == at) break;
            at = best;
            for (const auto& r : all)
                if (Cell::at(r->pos()) == at) first = r;
        }
        lift(1);
        return first;
    }
    /// Something is in the way: it has to go.
    void dig(Vec2 goal) {
        held_ = 0;
        if (digging_) return;
        if (hero().target && hero().target->type() == WdUnitType::Enemy)  // he doesn't dig under fire
            for (float t = 0; t < 3; t += frameTime) stand();
        const Ref<WdResource> next = obstacleTo(goal);
        if (!next) return;
        digging_ = true;
        use(next, [&] { return next->IsDead(); }, 8);
        digging_ = false;
    }
    void stand() { go({}); }
    void go(Vec2 direction) {
        Input::steer(direction);
        if (bottomless && !hero().IsDead()) hero().entity->stats.RecoverAll();
        frames();
        // Whatever pushes him, he stays on the ground
        const bool stands = NavGrid::canStand(Cell::at(hero().pos()), {}) || area().key().IsShelter();
        offGround_ = stands ? 0 : offGround_ + 1;
        if (offGround_ == 180) {
            picture("outside");
            ADD_FAILURE() << "outside of floor " << area().key().level;
        }
    }
    /// False when it took too long.
    bool walkTo(WdVec goal, float near = 0.4f, float atMost = 30) {
        for (float t = 0; t < atMost && distance(goal) > near && isFree(); t += frameTime) steerTo(goal);
        stand();
        return distance(goal) <= near;
    }
    bool isFree() const {
        return popups().opened.empty() && !world().isScriptPlaying && !App::mainUI->HasPopup() &&
               !App::mainUI->currentCommonAlert;
    }
    bool isReading() const {
        return popups().IsOpened(WduPopupType::Book1) || popups().IsOpened(WduPopupType::Book2) ||
               popups().IsOpened(WduPopupType::Book3);
    }
    /// Reads on and presses what has the focus until nobody wants anything.
    virtual void listen(float atMost = 120) {
        for (float t = 0; t < atMost && !isFree(); t += 0.5f) {
            seconds(0.5f);
            if (isFree()) break;
            if (popups().IsOpened(WduPopupType::WrapUp)) {
                tap("Go home");
            } else if (isReading() || (popups().IsOpened(WduPopupType::StartDungeon) && !setsOut)) {
                press(Key::Escape);  // not now
            } else if (popups().IsOpened(WduPopupType::InteractiveMenu)) {
                // Asks nothing: the last entry ends the talk
                tap(place(popups()
                              .GetPopup<WduInteractiveMenu>(WduPopupType::InteractiveMenu)
                              ->items.back()
                              ->node()));
            } else {
                press(PadButton::A);
            }
        }
        EXPECT_TRUE(isFree()) << "nobody can close " << popups().GetTopKey();
    }
    /// Goes to somebody or something and, once it is marked, presses A until it has happened.
    bool use(Ref<WdUnit> unit, const std::function<bool()>& happened, float atMost = 40) {
        const double end = Time::now + atMost;
        for (float near = 1.2f; Time::now < end && !happened(); near = std::max(0.3f, near - 0.3f)) {
            listen();
            walkTo(unit->gatePos(), near, 10);
            if (hero().target != unit || !isFree()) continue;
            press(PadButton::A);
            until(happened, 4);
        }
        return happened();
    }
    Ref<WdObject> object(int code) const {
        for (const auto& [no, o] : area().objects)
            if (o->code() == code) return o;
        return nullptr;
    }
    /// The door to an area, or none.
    Ref<WdObject> doorTo(WdAreaKey key) const {
        const auto doors = area().GetGates().find(key.code());
        return doors.empty() ? nullptr : doors.front();
    }
    /// Who is next: the nearest, but a nest before all that it sends.
    Ref<WdEnemy> nearestEnemy() const {
        Ref<WdEnemy> next;
        float least = 1e9f;
        for (const auto& [no, enemy] : area().enemies) {
            const float d = distance(enemy->pos()) - (enemy->rule->ai == WdEnemyAIPattern::Spawn ? 3.f : 0.f);
            if (!enemy->IsDead() && d < least) next = enemy, least = d;
        }
        return next;
    }
    /// On foot, as far as one can walk there.
    float wayTo(WdVec place) const {
        const float way = NavGrid::distance(Cell::at(place), Cell::at(hero().pos()), {});
        return way < 0 ? distance(place) : way;
    }
    /// Stays with one until the way to another is clearly shorter: else he wavers between two.
    Ref<WdEnemy> prey() {
        const Ref<WdEnemy> next = nearestEnemy();
        if (!prey_ || prey_->IsDead() || area().GetEnemy(prey_->no()) != prey_ || !next ||
            wayTo(next->pos()) < wayTo(prey_->pos()) - 2)
            prey_ = next;
        return prey_;
    }
    /// One frame of a fight. The hero shoots while he stands: he stands where he sees and reaches
    /// somebody, steps back from who comes too near and aside from what flies at him, and comes
    /// nearer when all that doesn't help.
    virtual void fight() {
        const Ref<WdEnemy> enemy = prey();
        if (!enemy) return stand();
        const int now = enemy->no() * 10000 + enemy->hp();
        idle_ = now == sawLast_ ? idle_ + frameTime : 0;
        sawLast_ = now;
        const float gap = WdUnitUtil::GetDistance(hero(), *enemy);
        if (evade_ <= 0 && stood_ > 0.5f) {
            const Vec2 danger = gap < (enemy->entity->boss ? 2.5f : 0.4f) ? Vec2(enemy->pos()) : shotAtMe();
            if (danger != Vec2()) evade_ = 0.8f, flight_ = wayOut(Vec2(hero().pos()) - danger);
        }
        if (evade_ > 0) {
            evade_ -= frameTime;
            stood_ = 0;
            return go(flight_);
        }
        stood_ += frameTime;
        const bool reached = gap < std::max(0.5f, hero().rule->attackRange - 0.3f - idle_ / 2) &&
                             NavGrid::sees(hero().pos(), enemy->pos(), {.flying = true}, 0.1f);
        reached ? stand() : steerTo(enemy->pos());
    }

  private:
    Ref<WdEnemy> prey_;
    NavWay way_;
    int offGround_ = 0;  // frames
    float held_ = 0;     // in the same place, on the way
    Vec2 was_;
    bool digging_ = false;
    float idle_ = 0;  // before the same enemy, to no effect
    int sawLast_ = 0;
    float evade_ = 0, stood_ = 0;  // seconds still to run, seconds since
    Vec2 flight_;

    /// Where something comes from that will hit, or nothing.
    Vec2 shotAtMe() const {
        const Vec2 me = hero().pos();
        for (const Ref<GoItem>& item : BeanContainer::GetBean<GoPooler>()->GetAliveItems()) {
            const auto* shot = dynamic_cast<const WdProjectile*>(item.get());
            if (!shot || shot->_target != WdUnitType::Hero) continue;
            const Vec2 to = me - Vec2(shot->node().position());
            const Vec2 d = shot->direction.normalized();
            const float ahead = to.x * d.x + to.y * d.y, aside = to.x * d.y - to.y * d.x;
            if (ahead > 0.3f && ahead < 3 && std::abs(aside) < 0.6f)
                return me - Vec2{-d.y, d.x} * (aside > 0 ? -1.f : 1.f);
        }
        return {};
    }
    /// Away from danger, and rather into the open than against a wall.
    Vec2 wayOut(Vec2 away) const {
        const Vec2 from = hero().pos();
        Vec2 best = away.normalized();
        float most = -1;
        for (int i = 0; i < 12; ++i) {
            const Vec2 direction = Vec2(WdVec(away.normalized()).Rotate(float(i) * 0.5236f));
            float free = 0;
            while (free < 4 && NavGrid::sees(from, from + direction * (free + 0.5f), {}, 0.3f)) free += 0.5f;
            const float cosine = direction.x * away.normalized().x + direction.y * away.normalized().y;
            if (const float worth = free * (1.2f + cosine); worth > most) best = direction, most = worth;
        }
        return best;
    }
};
