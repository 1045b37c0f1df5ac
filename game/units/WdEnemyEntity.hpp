#pragma once
#include "game/base/Repository.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdStats.hpp"

struct WdEnemyEntity : Object {
    int no = 0;
    WdAreaKey area;
    int code = 0;
    int sight = 6;  // world units
    int level = 0;
    float rewardRate = 0;  // of experience and drops
    WdVec pos;
    WdStats stats{0.5f};
    bool boss = false;
    bool isBorn = false;  // the view has shown its birth
    float lifeBoost = 0;  // of boss rooms

    int pk() const { return no; }
    int index1() const { return area.code(); }
    void fields(rec::Fields& v);
};

class WdEnemyRepository : public Repository2<WdEnemyEntity> {};
