#pragma once
#include "game/base/Repository.hpp"
#include "game/base/WorldTypes.hpp"
#include "game/world/WdStats.hpp"

struct WdPetEntity : Object {
    int no = 0;
    int code = 0;
    WdVec pos;
    WdStats stats{0.5f};
    int level = 0, exp = 0;
    int owner = 0;  // code of the hero
    float ttl = 0;  // seconds left, of pets with a time limit

    int pk() const { return no; }
    bool IsOfParty() const { return IsPartyHero(owner); }
    void ClearDungeon() { level = 1, exp = 0; }
    void fields(rec::Fields& v);
};

class WdPetRepository : public Repository1<WdPetEntity> {};
