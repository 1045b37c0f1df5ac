#pragma once
// A hero at one end of the ring and straw dummies that feel every shot and never fall.
#include "game/views/WdProjectileAgency.hpp"
#include "game/views/WdPxEffect.hpp"
#include "tests/game/Ring.hpp"

/// What enemies felt, one entry for each hit.
struct HitLog : Object {
    struct Hit {
        int no;
        float amount;
    };
    std::vector<Hit> hits;
    void OnAttack(Ref<WdDamageSet> damages) {
        if (!damages->damages.empty() && damages->damages[0].to.type == WdUnitType::Enemy)
            hits.push_back({damages->damages[0].to.no, damages->GetTotalDamage()});
    }
};

class ShotsWorld : public Ring {
  protected:
    Ref<HitLog> felt = make<HitLog>();
    std::vector<HitLog::Hit>& hits = felt->hits;
    Vec2 origin;  // where the hero stands

    void SetUp() override {
        Ring::SetUp();
        origin = middle - WdVec(5, 0);
        hero->SetPosition(origin);
        presenter->mainCam()->SetTarget(hero, 0);
        world->eventBus->onAttack.Add(felt.get(), &HitLog::OnAttack);
        arm({});
    }
    /// The hero's weapon, which he uses by himself; none: he does nothing.
    void arm(std::vector<WdSkillKey> skills) {
        hero->entity->skills = std::move(skills);
        hero->RefreshSkills();
    }
    Ref<WdEnemy> dummy(Vec2 fromHero) {
        Ref<WdEnemy> enemy = newEnemy(190, WdVec(origin + fromHero) - middle);
        frames(2);
        return enemy;
    }
    static Ref<WdProjectileAgency> agency(WdUnitType side) {
        return WdUnitFactory::instance->GetProjectileAgency(side);
    }
    /// 100 points with each hit.
    static Ref<WdAttack> attack() {
        auto attack = make<WdAttack>();
        attack->attacks = {WdStat(WdStatType::PhysicalAttack, 100)};
        attack->cool = attack->attackRate = attack->attackBoost = attack->durationBoost = 1;
        attack->ricochet = 1;
        return attack;
    }
    /// Nothing that a shot has brought is left.
    bool quiet() const {
        for (const Ref<GoItem>& item : pooler->GetAliveItems())
            if (cast<WdProjectile>(item) || cast<WdPxEffect>(item)) return false;
        return true;
    }
};
