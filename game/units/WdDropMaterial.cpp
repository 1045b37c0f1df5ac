#include "game/units/WdDropMaterial.hpp"

#include "game/base/StringBundleService.hpp"
#include "game/world/RuleService.hpp"

WdDropMaterial::WdDropMaterial(Ref<WdDropMaterialEntity> entity) : entity(entity) {}
WdDropMaterial::~WdDropMaterial() = default;

void WdDropMaterial::Boot(WdISharedRes& ws) {
    ws_ = &ws;
    if (!ruleService->materials.contains(code())) entity->code = 31;
    rule = ruleService->materials.at(code());
}

Ref<WdIUnitActorCore> WdDropMaterial::core() const { return actor ? actor->core() : nullptr; }
std::string WdDropMaterial::GetName() const { return sb->Get(str("mat.name.", code())); }

void WdDropMaterial::SetPosition(WdVec pos) {
    entity->pos = pos;
    if (actor) actor->OnSetPosition(pos);
}

void WdDropMaterial::Kill() {
    hp_ = 0;
    if (actor) actor->OnDead();
}
