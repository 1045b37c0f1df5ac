#pragma once
#include "game/base/Repository.hpp"

ENUM(WdItemCategory, None, Normal, Magic, Rare, Unique, Set)
ENUM(WdEquipSlotType, None, Weapon, Shield, Armor, Helmet, Amulet, Ring1, Ring2, Gloves, Boots, Pickaxe)

struct WdItemMagic {
    int code = 0;  // of its row in ItemMagic
    int dna = 0;   // roll, 0 to 99
    void fields(rec::Fields& v) { v("code", code)("dna", dna); }
};

/// A piece of equipment, kept for one run.
struct WdItemEntity : Object {
    int no = 0;
    int code = 0;
    int dna = 0;  // roll from 0 to 100: where its values lie between the row's bounds
    int level = 1;
    WdItemCategory category{};
    std::vector<WdItemMagic> magics;

    int pk() const { return no; }
    void fields(rec::Fields& v) {
        v("no", no)("code", code)("dna", dna)("level", level)("category", category)("magics", magics);
    }
};

class WdItemRepository : public Repository1<WdItemEntity> {};
