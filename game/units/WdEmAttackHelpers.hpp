#pragma once
// What several attacks of enemies share.
#include "game/base/BeanContainer.hpp"
#include "game/world/WdISharedRes.hpp"
#include "game/world/WdStats.hpp"

class WdEnemy;
class WdEnemyService;

/// Brings further enemies into the current area.
class WdEmAttackWombHelper : public Object {
    AutoWired<WdEnemyService> enemyService;

  public:
    Ref<WdISharedRes> ws;

    explicit WdEmAttackWombHelper(WdISharedRes& ws) : ws(&ws) {}
    /// Nothing comes into a cleared area. `foundHero`: the new enemy knows of the hero.
    void Spawn(int code, int level, float rewardRate, WdVec pos, bool playBirth, bool foundHero = true);
};

struct WdEmJumpHelper {
    /// A free cell around the hero, more than `minLen` and at most `range` away, to which he can walk, or his
    /// own cell.
    WdVec GetMovePos(WdEnemy& enemy, int range, int minLen);
};

/// What a shot of the four winds adds to an enemy's own attack lines: nothing, cold, lightning or poison.
std::vector<WdStat> WdEmElementLine(int shot);

/// Launches an enemy's projectiles and shows where it aims.
class WdIEmProjectileHelper {
  public:
    int prjIndex = 0;  // the view's anchor from which the next shot leaves

    virtual ~WdIEmProjectileHelper() = default;
    /// The projectile `code`; 0 takes that of the skill, or else that of the enemy. `addAttacks` join the
    /// enemy's own attack lines.
    virtual void Fire(WdUnitActionType type, float rate, WdVec toPos, float power = 0,
                      std::vector<WdStat> addAttacks = {}, int code = 0) = 0;
    /// Follows the hero for some seconds and tells where it points.
    virtual void PlayGuide(float duration, std::function<void(WdVec)> onUpdate) = 0;

    /// Set by those who know the projectiles.
    static inline std::function<Ref<WdIEmProjectileHelper>(WdEnemy&)> make;
};
