#pragma once
#include "game/world/WdUtil.hpp"
#include "tests/play/Grown.hpp"

/// How good somebody is at this game.
struct Skill {
    const char* name;
    float reaction;   // seconds until a shot is seen
    float attention;  // share of the dangers that are seen at all
    float rest;       // seconds of standing between two steps aside
    float due;        // risk that he bears for a shot
    float stride;     // seconds of a step
};
constexpr Skill players[] = {{"clumsy", 0.5f, 0.35f, 1.5f, 0.7f, 0.3f},
                             {"average", 0.35f, 0.7f, 0.6f, 0.7f, 0.3f},
                             {"skilful", 0.2f, 1, 0.3f, 0.9f, 0.4f}};

/// Remembers who hurt the hero last.
struct Wounds : Object {
    std::string from = "effects";
    void OnAttack(Ref<WdDamageSet> hit) {
        const World& world = *BeanContainer::GetBean<WorldService>()->world;
        for (const WdDamage& d : hit->damages) {
            const Ref<WdUnit> unit = world.area->GetUnit(d.from);
            if (unit && d.to == world.hero->key()) from = unit->GetName();
        }
    }
};

/// Plays without help, and sees what threatens him as soon and as often as his skill lets him.
class Mortal : public Homecomer {
  public:
    /// He only has to survive: whoever is far may come by himself.
    bool holdsOut = false;

    explicit Mortal(const Skill& skill) : skill(skill) {}
    void fight() override {
        look();
        const Ref<WdEnemy> enemy = prey();
        if (!enemy) return stand();
        const int now = enemy->no() * 10000 + enemy->hp();
        useless = now == lastLook ? useless + frameTime : 0;
        lastLook = now;
        if (stepping <= 0) standing += frameTime;
        if (stepping > 0 || stepsAside()) {
            stepping -= frameTime;
            standing = 0;
            return go(step);
        }
        if (holdsOut && distance(enemy->pos()) > 5) return stand();
        if (useless > 6) {  // something solid stands between: round it
            walkTo(enemy->pos() + WdVec(1.6f, 0).Rotate(Random::range(0.f, 6.28f)), 0.3f, 2.5f);
            for (float t = 0; t < 1.5f && isFree(); t += frameTime) stand();
            useless = now == enemy->no() * 10000 + enemy->hp() ? 3 : 0;
            return;
        }
        const bool reached = WdUnitUtil::GetDistance(hero(), *enemy) <
                                 std::max(0.5f, hero().rule->attackRange - 0.3f - useless / 2) &&
                             NavGrid::sees(hero().pos(), enemy->pos(), {.flying = true}, 0.1f);
        reached ? stand() : steerTo(enemy->pos());
    }

  private:
    const Skill& skill;
    struct Seen {
        Vec2 from, last;
        double at;
        bool noticed;
    };
    struct Danger {
        Vec2 place, speed;
        float size;
    };
    std::map<const WdProjectile*, Seen> seen;
    std::map<WdUnitKey, bool> wary;  // of whom he keeps away
    std::vector<Danger> dangers;
    double lastShot = 0;
    float stepping = 0, standing = 0, useless = 0;
    int lastLook = 0;
    Vec2 step;

    /// What flies at him or lies around him, as far as he has noticed it.
    void look() {
        dangers.clear();
        std::set<const WdProjectile*> alive;
        for (const Ref<GoItem>& item : BeanContainer::GetBean<GoPooler>()->GetAliveItems()) {
            const auto* shot = dynamic_cast<const WdProjectile*>(item.get());
            if (!shot) continue;
            alive.insert(shot);
            const Vec2 at = shot->node().position();
            const auto known = seen.find(shot);
            if (known == seen.end() || known->second.from != shot->from) {
                if (shot->owner.get() == &hero()) lastShot = Time::now;
                seen[shot] = {shot->from, at, Time::now, Random::range(0.f, 1.f) < skill.attention};
                continue;
            }
            Seen& s = known->second;
            const Vec2 speed = (at - s.last) * (1 / frameTime);
            s.last = at;
            if (shot->_target == WdUnitType::Hero && s.noticed && Time::now - s.at >= skill.reaction)
                dangers.push_back({at, speed, speed.length() < 0.3f ? 1.2f : 0.55f});
        }
        std::erase_if(seen, [&](const auto& s) { return !alive.contains(s.first); });
    }
    /// How much would hit him within the next moments if he went that way.
    float risk(Vec2 direction) {
        const Vec2 me = hero().pos();
        const float pace = hero().rule->speed * std::max(0.3f, hero().stats()->moveSpdBoost);
        float sum = 0;
        for (const Danger& d : dangers)
            for (float t = 0.05f; t < 0.75f; t += 0.1f)
                if ((me + direction * (pace * t) - d.place - d.speed * t).length() < d.size) {
                    sum += 1;
                    break;
                }
        for (const auto& [no, enemy] : area().enemies) {
            const float range = WdUtil::ValueFor(enemy->rule->attackRange);
            if (enemy->IsDead() || range > 2 || distance(enemy->pos()) > 5) continue;
            const auto [known, isNew] = wary.try_emplace(enemy->key(), false);
            if (isNew) known->second = Random::range(0.f, 1.f) < skill.attention;
            if (!known->second) continue;
            const float walk = WdUtil::ValueFor(enemy->rule->walkSpeed);
            for (float t = 0.15f; t < 0.65f; t += 0.15f) {
                const float gap = (me + direction * (pace * t) - Vec2(enemy->pos())).length();
                if (gap - walk * t - enemy->radius() - 0.3f < range) sum += 0.2f;
            }
        }
        if (direction != Vec2() && !NavGrid::sees(me, me + direction * 1.6f, {}, 0.3f)) sum += 0.8f;
        return sum;
    }
    bool stepsAside() {
        if (standing <= skill.rest || useless >= 4) return false;
        const float here = risk({});
        // Between two shots there is time to move; a shot that is due is worth some risk.
        if (here <= (Time::now - lastShot > 0.65 ? skill.due : 0.3f)) return false;
        float least = here - 0.25f;
        stepping = 0;
        for (int i = 0; i < 12; ++i) {
            const Vec2 way(std::cos(float(i) * 0.5236f), std::sin(float(i) * 0.5236f));
            const float there = risk(way);
            if (there < least) least = there, step = way, stepping = skill.stride;
        }
        return stepping > 0;
    }
};
