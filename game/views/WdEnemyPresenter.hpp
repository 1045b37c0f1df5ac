#pragma once
#include "game/views/WdEnemyActor.hpp"
#include "game/views/WdUnitPresenter.hpp"

class AccountService;
class SoundService;
class StringBundleService;
class WdEnemyService;

/// Shows all enemies, dead bodies included, and counts those that the player met and beat.
class WdEnemyPresenter : public WdUnitPresenter<WdEnemyActor, WdEnemy> {
    AutoWired<AccountService> accountService;
    AutoWired<SoundService> soundService;
    AutoWired<StringBundleService> sbService;

  public:
    void Boot(World& world);
    void PlayAll() override;
    void PlayEnemy(WdEnemy& enemy);
    void OnEnemyBorn(Ref<WdEnemy> enemy) { PlayEnemy(*enemy); }
    void OnEnemyDead(Ref<WdEnemy> enemy);
};

/// The training gym: heals the hero all the time and brings any enemy one likes.
class WdGymPresenter : public Component {
    AutoWired<WorldService> worldService;
    AutoWired<WdEnemyService> enemyService;

  public:
    std::vector<int> enemyKeymap;  // for OnKeyMap, the first for 1
    Ref<World> world;
    int lastBornEnemy = 0;
    double lastHeal = 0;  // world time

    void Boot(World& world);
    void OnEnemyBorn(Ref<WdEnemy> enemy) { lastBornEnemy = enemy->code(); }
    void OnKeyMap(int index);
    void NewGymEnemy(int code);
    void onFrame() override;
    void fields(rec::Fields& v) override;
};
