#pragma once
#include "engine/motion/NavGrid.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdResource.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/worldui/WduPopups.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/WorldTest.hpp"

/// Somebody who plays: sees what stands in the area and has nothing but a stick and buttons.
class Player : public WorldTest {
  public:
    WdArea& area() const { return *world().area; }
    WduPopups& popups() const { return *presenters().ui()->popups; }

    /// One frame towards a point, round all corners.
    void steerTo(WdVec goal) {
        const Vec2 from = hero().pos();
        Vec2 next = NavGrid::next(way_, from, goal, {}, 0.2f);
        if ((next - from).length() < 0.1f) next = goal;
        Input::steer((next - from).normalized());
        frames();
    }
    void stand() {
        Input::steer({});
        frames();
    }
    /// False when it took too long.
    bool walkTo(WdVec goal, float near = 0.4f, float atMost = 30) {
        const auto there = [&] { return (Vec2(goal) - Vec2(hero().pos())).length() <= near; };
        for (float t = 0; t < atMost && !there(); t += frameTime) steerTo(goal);
        stand();
        return there();
    }

    /// Presses what has the focus until no popup is left.
    bool closePopups(float atMost = 10) {
        for (float t = 0; t < atMost && !popups().opened.empty(); t += 0.5f) {
            seconds(0.5f);
            press(PadButton::A);
        }
        return popups().opened.empty();
    }
    /// Walks to something and presses A there until it has happened.
    bool use(WdVec place, const std::function<bool()>& happened, float atMost = 20) {
        const float end = float(Time::real) + atMost;
        while (!happened() && Time::real < end) {
            closePopups();
            walkTo(place, 1.2f, 10);
            press(PadButton::A);
            for (float t = 0; t < 1.5f && !happened(); t += frameTime) frames();
        }
        return happened();
    }
    Ref<WdObject> object(int code) const {
        for (const auto& [no, o] : area().objects)
            if (o->code() == code) return o;
        return nullptr;
    }
    Ref<WdEnemy> nearestEnemy() const {
        Ref<WdEnemy> nearest;
        float best = 1e9f;
        for (const auto& [no, enemy] : area().enemies) {
            const float distance = (Vec2(enemy->pos()) - Vec2(hero().pos())).length();
            if (enemy->IsDead() || distance >= best) continue;
            nearest = enemy;
            best = distance;
        }
        return nearest;
    }
    /// One frame of a fight: the hero shoots while he stands, so he stands where he reaches somebody and steps
    /// back from whoever comes too near.
    void fight() {
        const Ref<WdEnemy> enemy = nearestEnemy();
        if (!enemy) return stand();
        const Vec2 away = Vec2(hero().pos()) - Vec2(enemy->pos());
        const float reach = float(hero().rule->attackRange) - 0.5f;
        if (away.length() > reach || !NavGrid::sees(hero().pos(), enemy->pos(), {}, 0.1f))
            return steerTo(enemy->pos());
        stand();
    }

  private:
    NavWay way_;
};
