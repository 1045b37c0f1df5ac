#pragma once
#include "game/base/WorldTypes.hpp"
#include "game/units/WdBattleBook.hpp"
#include "game/units/WdItemEntity.hpp"

/// What the hero of one world carries on a dungeon run.
struct WdRun : Object {
    WorldType world{};
    std::vector<Ref<WdMaterialEntity>> materialsBag;
    std::vector<Ref<WdItemEntity>> items;
    Ref<WdBattleBook> battleBook;

    WdRun() = default;
    explicit WdRun(WorldType world) : world(world) {}
    void fields(rec::Fields& v) {
        v("world", world)("materialsBag", materialsBag)("items", items)("battleBook", battleBook);
    }
};
