/*
 * Ties a dropped record to the rule of its material and names it by its code.
 */
#include "game/units/WdDropMaterial.hpp"

#include "game/base/StringBundleService.hpp"
#include "game/world/RuleService.hpp"

WdDropMaterial::WdDropMaterial(Ref<WdDropMaterialEntity> entity) : WdDroppedUnit(entity) {}
WdDropMaterial::~WdDropMaterial() = default;

void WdDropMaterial::Boot(WdISharedRes& ws) {
    ws_ = &ws;
    // Changes the record itself, so rule and name both follow 31.
    if (!ruleService->materials.contains(code())) entity->code = 31;
    rule = ruleService->materials.at(code());
}

std::string WdDropMaterial::GetName() const { return sb->Get(str("mat.name.", code())); }
