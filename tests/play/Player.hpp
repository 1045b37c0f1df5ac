#pragma once
#include "engine/motion/NavGrid.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHeroEntity.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/units/WdResource.hpp"
#include "game/worldui/WduPopups.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/WorldTest.hpp"

/// Somebody who plays: looks at what stands in the area and has nothing but a stick and buttons.
class Player : public WorldTest {
  public:
    /// Heals the hero all the time: for those who want to see more than a first day.
    bool bottomless = false;

    Player() { scenes = true; }
    WdArea& area() const { return *world().area; }
    WduPopups& popups() const { return *presenters().ui()->popups; }
    bool at(int act, int level) const { return area().key() == WdAreaKey::Build(act, level); }
    float distance(WdVec place) const { return (Vec2(place) - Vec2(hero().pos())).length(); }

    /// One frame towards a point, round all corners.
    void steerTo(WdVec goal) {
        const Vec2 from = hero().pos();
        Vec2 next = NavGrid::next(way_, from, goal, {}, 0.2f);
        if ((next - from).length() < 0.1f) next = goal;
        go((next - from).normalized());
    }
    void stand() { go({}); }
    void go(Vec2 direction) {
        Input::steer(direction);
        if (bottomless && !hero().IsDead()) hero().entity->stats.RecoverAll();
        frames();
    }
    /// False when it took too long.
    bool walkTo(WdVec goal, float near = 0.4f, float atMost = 30) {
        for (float t = 0; t < atMost && distance(goal) > near && isFree(); t += frameTime) steerTo(goal);
        stand();
        return distance(goal) <= near;
    }
    bool isFree() const { return popups().opened.empty() && !world().isScriptPlaying; }
    /// Reads on and presses what has the focus until nobody wants anything.
    void listen(float atMost = 120) {
        for (float t = 0; t < atMost && !isFree(); t += 0.5f) {
            seconds(0.5f);
            if (popups().IsOpened(WduPopupType::Book1)) {
                press(Key::Escape);  // not now
            } else {
                press(PadButton::A);
            }
        }
    }
    /// Walks to something and presses A there until it has happened.
    bool use(WdVec place, const std::function<bool()>& happened, float atMost = 40) {
        for (float t = 0; t < atMost && !happened(); t += 4) {
            listen();
            walkTo(place, 1.2f, 10);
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
    Ref<WdEnemy> nearestEnemy() const {
        Ref<WdEnemy> nearest;
        for (const auto& [no, enemy] : area().enemies)
            if (!enemy->IsDead() && (!nearest || distance(enemy->pos()) < distance(nearest->pos())))
                nearest = enemy;
        return nearest;
    }
    /// One frame of a fight. The hero shoots while he stands, so he stands where he sees and reaches
    /// somebody, and comes nearer when that doesn't help.
    void fight() {
        const Ref<WdEnemy> enemy = nearestEnemy();
        if (!enemy) return stand();
        const int now = enemy->no() * 10000 + enemy->hp();
        stood_ = now == sawLast_ ? stood_ + frameTime : 0;
        sawLast_ = now;
        const float reach = std::max(1.2f, hero().rule->attackRange - 0.5f - stood_ / 2);
        if (distance(enemy->pos()) < 0.9f && stood_ > 1) {  // too near to aim at
            go((Vec2(hero().pos()) - Vec2(enemy->pos())).normalized());
        } else if (distance(enemy->pos()) < reach &&
                   NavGrid::sees(hero().pos(), enemy->pos(), {.flying = true}, 0.1f)) {
            stand();
        } else {
            steerTo(enemy->pos());
        }
    }

  private:
    NavWay way_;
    float stood_ = 0;  // before the same enemy, to no effect
    int sawLast_ = 0;
};
