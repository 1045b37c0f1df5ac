#pragma once
#include "game/base/Repository.hpp"
#include "game/units/WdObjectValues.hpp"
#include "game/world/WdVec.hpp"

struct WdObjectEntity : Object {
    int no = 0;
    WdAreaKey area;
    int code = 0;
    WdVec pos;
    float hp = 0;       // 0 or less: destroyed
    std::string value;  // a state value, by the kind of object; empty: none

    int pk() const { return no; }
    int index1() const { return area.code(); }
    void fields(rec::Fields& v);
};

class WdObjectRepository : public Repository2<WdObjectEntity> {};
