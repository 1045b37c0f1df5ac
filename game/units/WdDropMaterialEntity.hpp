/*
 * Describes one drop as stored, found by its number or, with the other drops of its area, by the
 * area's code.
 */
#pragma once
#include "game/base/Repository.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdVec.hpp"

struct WdDropMaterialEntity : Object {
    int no = 0;
    WdAreaKey area;
    int code = 0;  // of the material
    int amount = 0;
    WdVec pos;

    int pk() const { return no; }
    int index1() const { return area.code(); }
    void fields(rec::Fields& v);
};

class WdDropMaterialRepository : public Repository2<WdDropMaterialEntity> {};
