/*
 * Creates the records of drops. Both ways end in store, which numbers and saves the record; a drop
 * from a resource first has its material drawn from the rules.
 */
#include "game/units/WdDropMaterialService.hpp"

#include "game/units/WdResource.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdRandom.hpp"

BEAN(Repository, WdDropMaterialRepository);
BEAN(Service, WdDropMaterialService);

void WdDropMaterialEntity::fields(rec::Fields& v) {
    v("no", no)("area", area)("code", code)("amount", amount)("pos", pos);
}

Ref<WdDropMaterialEntity> WdDropMaterialService::NewMaterial(const WdAreaKey& key, int code, int amount,
                                                             WdVec pos) {
    auto drop = make<WdDropMaterialEntity>();
    drop->area = key;
    drop->code = code;
    drop->amount = amount;
    drop->pos = pos;
    // Comes last, when the other fields are filled. The number is the highest key so far plus one:
    // 7 after 6.
    return store(drop);
}

Ref<WdDropMaterialEntity> WdDropMaterialService::NewMaterial(const WdAreaKey& key, WdResource& from,
                                                             int amount, WdVec pos) {
    const auto& materials = ruleService->resourceMaterials.at(from.code())->materials;
    return NewMaterial(key, WdRandomUtil::Next(materials)->material, amount, pos);
}
