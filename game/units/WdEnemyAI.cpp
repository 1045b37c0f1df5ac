/*
 * Builds the behavior tree by which an enemy chooses between attacking, standing and walking to
 * the hero. GetAI picks a pattern, its Boot has `decide` fill a selector with nodes and shared
 * subtrees, and OnTick then ticks the finished tree. Nodes answer from the enemy's present state
 * and give orders through FireAttack or PlayActions. What must last between ticks is kept in
 * `foundHero` and `closeEnough` on the enemy, and in the timers and counters of the patterns. An
 * enemy needs its world, rule and actor before Boot.
 */
#include "game/units/WdEnemyAI.hpp"

#include "game/units/WdHero.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdUtil.hpp"

namespace {
float distanceToHero(const WdEnemy& enemy) { return WdUnitUtil::GetDistance(enemy, *enemy.ws().hero); }
float attackRange(const WdEnemy& enemy) { return WdUtil::ValueFor(enemy.rule->attackRange); }
BTStatus answer(bool success) { return success ? BTStatus::Success : BTStatus::Failure; }

// Orders one attack, and answers Continue for as long as the enemy is in that attack's state. The
// range is tested first, so a hero who gets out of reach makes the node fail even in the middle of
// the attack.
struct WdEnemyBTAAttack : BTNode {
    Ref<WdEnemy> enemy;
    WdUnitActionType type;
    bool checkRange;

    WdEnemyBTAAttack(WdEnemy& enemy, WdUnitActionType type, bool checkRange)
        : BTNode(std::string(rec::enumName(type))), enemy(&enemy), type(type), checkRange(checkRange) {}
    BTStatus Update() override {
        if (checkRange && distanceToHero(*enemy) > WdUtil::ValueFor(enemy->GetAttackRange(type)))
            return BTStatus::Failure;
        // FireAttack would refuse here, since a core is ready only in Idle or Walk, and the
        // running attack would look like a failure.
        if (enemy->state() == WdUnitUtil::GetAttackState(type)) return BTStatus::Continue;
        return answer(enemy->FireAttack(type));
    }
};

/// All other nodes are one test or one order.
struct EnemyNode : BTNode {
    Ref<WdEnemy> enemy;
    // A plain function pointer: it takes functions and lambdas without captures, so whatever a
    // test has to remember must be kept on the enemy.
    bool (*run)(WdEnemy&);

    EnemyNode(std::string name, WdEnemy& enemy, bool (*run)(WdEnemy&))
        : BTNode(std::move(name)), enemy(&enemy), run(run) {}
    BTStatus Update() override { return answer(run(*enemy)); }
};

bool inRadar(WdEnemy& enemy) {
    // Once alerted, the enemy counts the hero as known even when the radar no longer holds him or
    // there is no actor.
    if (enemy.foundHero) return true;
    Ref<WdIUnitRadar> radar = enemy.actor ? enemy.actor->radar() : nullptr;
    return radar && radar->IsInRadar(*enemy.ws().hero);
}

bool inSight(WdEnemy& enemy) {
    return (enemy.ws().hero->pos() - enemy.pos()).Len() < float(enemy.entity->sight);
}

bool trace(WdEnemy& enemy) {
    WdHero& hero = *enemy.ws().hero;
    if (hero.IsDead()) return false;
    auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->target = hero.key();
    walk->to = hero.pos();
    // Half the attack range lies inside the 0.7 share at which ECCloseEnough first says yes, so a
    // finished walk leads to fighting and not to another walk.
    walk->range = attackRange(enemy) * 0.5f;
    enemy.PlayActions({walk});
    return true;
}

bool stop(WdEnemy& enemy) {
    enemy.PlayActions({make<WdUnitAction>(WdUnitActionType::Stop)});
    return true;
}
}  // namespace

WdEnemyBTBE& WdEnemyBTBE::ECInRadar(WdEnemy& enemy, std::string name) {
    return node(std::make_unique<EnemyNode>(std::move(name), enemy, inRadar));
}
WdEnemyBTBE& WdEnemyBTBE::ECInAttackRange(WdEnemy& enemy, std::string name) {
    return node(std::make_unique<EnemyNode>(
        std::move(name), enemy, [](WdEnemy& enemy) { return distanceToHero(enemy) < attackRange(enemy); }));
}
WdEnemyBTBE& WdEnemyBTBE::ECCloseEnough(WdEnemy& enemy, std::string name) {
    return node(std::make_unique<EnemyNode>(std::move(name), enemy, [](WdEnemy& enemy) {
        // Whoever has come near isn't made to walk again by every push of the crowd.
        const float share = enemy.closeEnough ? 0.9f : 0.7f;
        // The assignment is intended: the answer is kept for the next test. With an attack range
        // of 2 the enemy becomes close below 1.4 and stays so until it is 1.8 away.
        return enemy.closeEnough = distanceToHero(enemy) < attackRange(enemy) * share;
    }));
}
WdEnemyBTBE& WdEnemyBTBE::BTCInSight(WdEnemy& enemy, std::string name) {
    return node(std::make_unique<EnemyNode>(std::move(name), enemy, inSight));
}
WdEnemyBTBE& WdEnemyBTBE::EATrace(WdEnemy& enemy, std::string name) {
    return node(std::make_unique<EnemyNode>(std::move(name), enemy, trace));
}
WdEnemyBTBE& WdEnemyBTBE::EAStop(WdEnemy& enemy, std::string name) {
    return node(std::make_unique<EnemyNode>(std::move(name), enemy, stop));
}
WdEnemyBTBE& WdEnemyBTBE::EAttack(WdEnemy& enemy, WdUnitActionType type, bool checkRange) {
    return node(std::make_unique<WdEnemyBTAAttack>(enemy, type, checkRange));
}

// A slot that is empty, cooling down or out of reach fails and leaves the turn to the next. While
// the basic attack runs, the skills above it fail because the enemy is neither idle nor walking,
// and the last node answers Continue.
std::function<void(WdEnemyBTBE&)> WdEnemyAISubTree::Attack(WdEnemy& enemy, bool checkRange) {
    return [&enemy, checkRange](WdEnemyBTBE& tree) {
        tree.selector()
            .EAttack(enemy, WdUnitActionType::Skill4, checkRange)
            .EAttack(enemy, WdUnitActionType::Skill3, checkRange)
            .EAttack(enemy, WdUnitActionType::Skill2, checkRange)
            .EAttack(enemy, WdUnitActionType::Skill1, checkRange)
            .EAttack(enemy, WdUnitActionType::Attack1, checkRange)
            .end();
    };
}

// The first branch holds an enemy that is close: it attacks, or else stops. EAStop always
// succeeds, so such an enemy never falls through to the second branch, which walks. That one fails
// when the hero is dead or not yet known.
std::function<void(WdEnemyBTBE&)> WdEnemyAISubTree::Trace(WdEnemy& enemy) {
    return [&enemy](WdEnemyBTBE& tree) {
        tree.selector();
        tree.sequence().ECCloseEnough(enemy);
        tree.selector().splice(Attack(enemy, true)).EAStop(enemy).end();
        tree.end();
        tree.sequence().ECInRadar(enemy).EATrace(enemy).end();
        tree.end();
    };
}

// --- Patterns

namespace {
/// A pattern adds what follows the pause between two decisions.
class WdEnemyTreeAI : public WdIEnemyAI {
  public:
    Ref<BehaviorTree> tree;

    // Needs enemy.actor, whose body carries the tree. `decide` adds to the selector opened here
    // and must close each node that it opens itself, since the one `end` below is meant for this
    // selector.
    void Boot(WdEnemy& enemy) override {
        WdEnemyBTBE builder;
        builder.selector().pause(0.1f);
        decide(builder, enemy);
        tree = builder.end().build(enemy.actor->body());
        enemy.actor->AssignDebugBT(tree);
    }
    void OnTick(const WdTime&) override { tree->Tick(); }

  protected:
    virtual void decide(WdEnemyBTBE& tree, WdEnemy& enemy) = 0;
};

/// Attacks and walks after the hero. Bosses do the same.
class WdEnemyAIDefault : public WdEnemyTreeAI {
    void decide(WdEnemyBTBE& tree, WdEnemy& enemy) override {
        tree.splice(WdEnemyAISubTree::Attack(enemy, true)).splice(WdEnemyAISubTree::Trace(enemy));
    }
};

/// Never moves.
class WdEnemyAIHold : public WdEnemyTreeAI {
    void decide(WdEnemyBTBE& tree, WdEnemy& enemy) override {
        tree.splice(WdEnemyAISubTree::Attack(enemy, true));
    }
};

/// Attacks at any distance as soon as it knows of the hero.
class WdEnemyAIMole : public WdEnemyTreeAI {
    void decide(WdEnemyBTBE& tree, WdEnemy& enemy) override {
        // The radar test stands in for the range test that is switched off here. Without it the
        // enemy would attack a hero it has never noticed.
        tree.sequence().ECInRadar(enemy).splice(WdEnemyAISubTree::Attack(enemy, false)).end();
    }
};

/// Rests v2 seconds after every v1 shots.
class WdEnemyAICannon : public WdEnemyTreeAI {
    int attackCount = 0;
    double nextAttack = 0;

    void decide(WdEnemyBTBE& tree, WdEnemy& enemy) override {
        // The lambdas keep references to the world's clock and to the rule, so both must outlive
        // the tree.
        const WdTime& time = enemy.ws().time;
        const RuleEnemy& rule = *enemy.rule;
        tree.sequence()
            .condition("CheckCool", [this, &time] { return nextAttack < time.timestamp; })
            .splice(WdEnemyAISubTree::Attack(enemy, true))
            .action("Count",
                    [this, &time, &rule] {
                        // Reached only when an attack was ordered, because a sequence ends at its
                        // first failure. With v1 at 3 and v2 at 2, the third order at time 10 sets
                        // nextAttack to 12, and the gate opens again just after 12.
                        ++attackCount;
                        if (std::fmod(float(attackCount), rule.v1) == 0)
                            nextAttack = time.timestamp + rule.v2;
                        return BTStatus::Success;
                    })
            .end();
    }
};

/// Hurries for a moment when the hero is near, every v1 seconds.
class WdEnemyAIDash : public WdEnemyTreeAI {
    double lastDash = 0;
    float interval = 5;

    void decide(WdEnemyBTBE& tree, WdEnemy& enemy) override {
        interval = enemy.rule->v1;
        // Makes the first dash available at once: with an interval of 5, time 0 already gives 0 -
        // (-5) >= 5.
        lastDash = -interval;
        // Attacks come first, so a dash is considered only when none can be made. A dash that
        // succeeds also ends the pass before Trace is asked.
        tree.splice(WdEnemyAISubTree::Attack(enemy, true))
            .sequence()
            .condition("CanDash",
                       [this, &enemy] {
                           return enemy.ws().time.timestamp - lastDash >= interval &&
                                  distanceToHero(enemy) < 3;
                       })
            .action("Dash", [this, &enemy] { return Dash(enemy); })
            .end()
            .splice(WdEnemyAISubTree::Trace(enemy));
    }
    BTStatus Dash(WdEnemy& enemy) {
        lastDash = enemy.ws().time.timestamp;
        float v2 = enemy.rule->v2;
        add(enemy, WdCcType::AttackSpeedUp, v2, 2);
        add(enemy, WdCcType::MoveSpeedUp, 1, v2);
        return BTStatus::Success;
    }
    // Goes through WdEnemy::AddCc, so an enemy of the boss category keeps the effect for half the
    // seconds.
    static void add(WdEnemy& enemy, WdCcType type, float strength, float seconds) {
        auto cc = make<WdCc>();
        cc->type = type;
        cc->v1 = strength;
        cc->remain = seconds;
        enemy.AddCc(cc);
    }
};

/// Attacks at most every v1 seconds. The interval starts anew with each try, whether the attack fires or not.
class WdEnemyAISpawn : public WdEnemyTreeAI {
    double lastSpawn = 0;
    float interval = 5;

  protected:
    void decide(WdEnemyBTBE& tree, WdEnemy& enemy) override {
        interval = enemy.rule->v1;
        lastSpawn = -interval;
        tree.sequence()
            .ECInAttackRange(enemy)
            .condition("CheckInterval",
                       [this, &time = enemy.ws().time] {
                           // This test also sets the timer, so it has to stand after
                           // ECInAttackRange. Before it, an enemy out of range would use up its
                           // interval. With v1 at 4, a try at time 10 allows the next at 14.
                           if (time.timestamp - lastSpawn < interval) return false;
                           lastSpawn = time.timestamp;
                           return true;
                       })
            .EAttack(enemy, WdUnitActionType::Attack1, true)
            .end();
    }
};

class WdEnemyAIMovingSpawn : public WdEnemyAISpawn {
    void decide(WdEnemyBTBE& tree, WdEnemy& enemy) override {
        // The attack of the base pattern keeps precedence. Only when it fails does the enemy stop
        // near the hero or walk to him.
        WdEnemyAISpawn::decide(tree, enemy);
        tree.sequence().ECCloseEnough(enemy).EAStop(enemy).end();
        tree.sequence().ECInRadar(enemy).EATrace(enemy).end();
    }
};
}  // namespace

Ref<WdIEnemyAI> WdEnemyAIFactory::GetAI(WdEnemyAIPattern pattern) {
    switch (pattern) {
        case WdEnemyAIPattern::Default:
        case WdEnemyAIPattern::Boss:
            return make<WdEnemyAIDefault>();
        case WdEnemyAIPattern::Dash:
            return make<WdEnemyAIDash>();
        case WdEnemyAIPattern::Spawn:
            return make<WdEnemyAISpawn>();
        case WdEnemyAIPattern::Hold:
        case WdEnemyAIPattern::BossHold:
            return make<WdEnemyAIHold>();
        case WdEnemyAIPattern::Cannon:
            return make<WdEnemyAICannon>();
        case WdEnemyAIPattern::MovingSpawn:
            return make<WdEnemyAIMovingSpawn>();
        case WdEnemyAIPattern::Mole:
            return make<WdEnemyAIMole>();
    }
    // SetActor accepts the null, and OnTick then runs the enemy without decisions.
    return nullptr;
}
