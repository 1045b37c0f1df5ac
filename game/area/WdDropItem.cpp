/*
 * Lists the saved fields of an item on the ground, and links the live item to its rule by code in
 * Boot.
 */
#include "game/area/WdDropItem.hpp"

#include "game/base/StringBundleService.hpp"
#include "game/world/RuleService.hpp"

void WdDropItemEntity::fields(rec::Fields& v) {
    v("no", no)("area", area)("pos", pos)("code", code)("dna", dna)("level", level)("category", category);
    v("magics", magics);
}

void WdDropItem::Boot(WdISharedRes& ws) {
    ws_ = &ws;
    rule = ruleService->items.at(entity->code);
}

std::string WdDropItem::GetName() const { return sb->Get(str("item.", entity->code, ".name")); }
