/*
 * The stored record of one person and its repository, keyed by the person's number and indexed by
 * area, so that the persons of an area can be read together.
 */
#pragma once
#include "game/base/Repository.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdVec.hpp"

struct WdNpcEntity : Object {
    int no = 0;  // equal to the code: everybody exists once
    WdAreaKey area;
    int code = 0;
    WdVec pos;
    int talkCount = 0;  // scripts played
    int closeness = 0;
    int param1 = 0, param2 = 0;

    int pk() const { return no; }
    int index1() const { return area.code(); }
    void fields(rec::Fields& v);
};

class WdNpcRepository : public Repository2<WdNpcEntity> {};
