#pragma once
#include "game/units/WdEnemy.hpp"
#include "game/views/WdEnemyActionHandler.hpp"
#include "game/views/WdWalkerActor.hpp"

class RuleScript;
class WdEnemyService;
class WdUnitCollisionRadar;
class WorldService;

/// View of an enemy.
class WdEnemyActor : public WdFighterActorOf<WdIEnemyActor, WdEnemy> {
    AutoWired<WorldService> worldService;
    AutoWired<WdEnemyService> enemyService;

  public:
    Ref<WdEnemy> enemy;

    void Boot(WdEnemy& enemy, WdUnitActorCore& core);
    /// Ends the view's life. Bodies that stay do so unless `force` is set.
    void Clear(bool force);

    Ref<WdUnit> unit() const override { return enemy; }
    Ref<Object> collisionRadar() const override;
    WdVec GetPosition() const override { return pos(); }
    void OnHit(WdDamageSet& damages) override;
    void OnDead() override;
    void AttackTo(WdHero& hero, WdUnitState state) override;
    void OnCcAttached(WdCc& cc) override;
    void SetReturnEasingDuration(float len) override { returnEasingDuration = len; }

    void OnGoingIntoPool() override;
    void onCreate() override;
    void onFrame() override;

  protected:
    void updateSpeed() override;

  private:
    void readyBody(bool canMove);
    void MakeDeadBody(float delay);
    Routine<> PlayBirth();
    void rest();
    void OnAnimEvent(std::string key);
    void OnUnitEnter(Ref<WdUnit> unit);
    void OnScriptPlayStart(Ref<RuleScript> script) { StopAction(); }

    Ref<WdUnitCollisionRadar> touches;
    Ref<WdEnemyActionHandler> actionHandler;
    Vec2 lastPos, pace;  // pace: how fast it gets on, while it wants to walk
    bool rests = false;  // it doesn't
    bool doingDead = false;
    bool lies = false;  // where he fell, for good
    float returnEasingDuration = 0.3f;
};
