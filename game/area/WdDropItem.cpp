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

void WdDropItem::SetPosition(WdVec pos) {
    entity->pos = pos;
    if (actor) actor->OnSetPosition(pos);
}

void WdDropItem::Kill() {
    hp_ = 0;
    if (actor) actor->OnDead();
}

std::string WdDropItem::GetName() const { return sb->Get(str("item.", entity->code, ".name")); }
