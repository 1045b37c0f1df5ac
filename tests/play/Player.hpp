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
        held_ += frameTime;
        if ((from - was_).length() > 0.4f) held_ = 0, was_ = from;
        if (held_ > 1.5f) dig();
        Vec2 next = NavGrid::next(way_, from, goal, {}, 0.2f);
        if ((next - from).length() < 0.1f) next = goal;
        go((next - from).normalized());
    }
    /// Something is in the way: whatever is near and can be dug away has to go.
    void dig() {
        std::vector<Ref<WdResource>> near;
        for (const auto& [no, resource] : area().resources)
            if (distance(resource->pos()) < 2.5f &&
                resource->rule->minPickaxe <= world().player()->pickaxeLevel)
                near.push_back(resource);
        held_ = -2;
        stand();
        if (near.empty()) return;
        const auto next = *std::ranges::min_element(near, {}, [&](auto& r) { return distance(r->pos()); });
        for (int i = 0; i < 4 && !next->IsDead() && isFree(); ++i) press(PadButton::A), seconds(1.5f);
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
    bool isFree() const {
        return popups().opened.empty() && !world().isScriptPlaying && !App::mainUI->HasPopup() &&
               !App::mainUI->currentCommonAlert;
    }
    bool isReading() const {
        return popups().IsOpened(WduPopupType::Book1) || popups().IsOpened(WduPopupType::Book2);
    }
    /// Reads on and presses what has the focus until nobody wants anything.
    void listen(float atMost = 120) {
        for (float t = 0; t < atMost && !isFree(); t += 0.5f) {
            seconds(0.5f);
            if (isFree()) break;
            if (isReading()) {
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
        if (!isFree()) {
            picture("deaf");
            std::cout << "deaf: top " << popups().GetTopKey() << " opened " << popups().opened.size()
                      << " script " << world().isScriptPlaying << " mainUI " << App::mainUI->HasPopup()
                      << bool(App::mainUI->currentCommonAlert) << std::endl;
        }
    }
    /// Goes to somebody or something and, once it is marked, presses A until it has happened.
    bool use(Ref<WdUnit> unit, const std::function<bool()>& happened, float atMost = 40) {
        const double end = Time::now + atMost;
        for (float near = 1.2f; Time::now < end && !happened(); near = std::max(0.3f, near - 0.3f)) {
            listen();
            walkTo(unit->gatePos(), near, 10);
            if (hero().target != unit) continue;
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
    /// One frame of a fight. The hero shoots while he stands: he stands where he sees and reaches somebody,
    /// steps back from who comes too near and aside from what flies at him, and comes nearer when all that
    /// doesn't help.
    void fight() {
        const Ref<WdEnemy> enemy = nearestEnemy();
        if (!enemy) return stand();
        const int now = enemy->no() * 10000 + enemy->hp();
        idle_ = now == sawLast_ ? idle_ + frameTime : 0;
        sawLast_ = now;
        const float gap = WdUnitUtil::GetDistance(hero(), *enemy);
        if (evade_ <= 0 && stood_ > 0.5f) {
            const Vec2 danger = gap < 0.4f ? Vec2(enemy->pos()) : shotAtMe();
            if (danger != Vec2()) evade_ = 0.5f, from_ = danger;
        }
        if (evade_ > 0) {
            evade_ -= frameTime;
            stood_ = 0;
            return go(wayOut(Vec2(hero().pos()) - from_));
        }
        stood_ += frameTime;
        const bool reached = gap < std::max(0.5f, hero().rule->attackRange - 0.3f - idle_ / 2) &&
                             NavGrid::sees(hero().pos(), enemy->pos(), {.flying = true}, 0.1f);
        reached ? stand() : steerTo(enemy->pos());
    }

  private:
    NavWay way_;
    float held_ = 0;  // in the same place, on the way
    Vec2 was_;
    float idle_ = 0;  // before the same enemy, to no effect
    int sawLast_ = 0;
    float evade_ = 0, stood_ = 0;  // seconds still to run, seconds since
    Vec2 from_;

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
    /// As far from danger as the walls allow.
    Vec2 wayOut(Vec2 away) const {
        const Vec2 from = hero().pos();
        for (float turn : {0.f, 0.6f, -0.6f, 1.2f, -1.2f, 1.8f, -1.8f}) {
            const Vec2 direction = Vec2(WdVec(away.normalized()).Rotate(turn));
            if (NavGrid::sees(from, from + direction * 1.5f, {}, 0.3f)) return direction;
        }
        return away.normalized();
    }
};
