#pragma once
#include "game/base/Repository.hpp"
#include "game/units/WdObjectValues.hpp"
#include "game/world/WdVec.hpp"

struct WdResourceEntity : Object {
    int no = 0;
    WdAreaKey area;
    int code = 0;
    WdVec pos;
    int hp = 0;         // never below 0
    std::string value;  // a WdResourceValue of those that hand out rewards; empty: none

    int pk() const { return no; }
    int index1() const { return area.code(); }
    void fields(rec::Fields& v);
};

class WdResourceRepository : public Repository2<WdResourceEntity> {};
