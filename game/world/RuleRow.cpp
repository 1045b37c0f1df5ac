/*
 * Reads the crowd control and recipe columns that several kinds of row share, and builds from them
 * the RuleCc or the list of materials that belongs to the row.
 */
#include "game/world/RuleRow.hpp"

#include "game/world/WdDamageSet.hpp"

void RuleWithCc::ccFields(rec::Fields& v) {
    v("ccType", ccType)("ccEffect", ccEffect)("ccFireRate", ccFireRate)("ccDuration", ccDuration);
    v("ccV1", ccV1)("ccV2", ccV2)("ccV3", ccV3);
}

void RuleWithCc::BuildCc() {
    if (ccType == WdCcType::None) return;
    cc = make<RuleCc>();
    cc->type = ccType;
    cc->effect = ccEffect;
    cc->fireRate = ccFireRate;
    cc->duration = ccDuration;
    cc->v1 = ccV1;
    cc->v2 = ccV2;
    cc->v3 = ccV3;
}

void RuleWithRecipe::recipeFields(rec::Fields& v) {
    v("mat1", mat1)("mat1Count", mat1Count);
    v("mat2", mat2)("mat2Count", mat2Count);
    v("mat3", mat3)("mat3Count", mat3Count);
}

void RuleWithRecipe::BuildRecipe() {
    recipe.clear();
    // A slot counts by its count, not its code: counts of 2, 0 and 1 give two entries, in the
    // order of the columns.
    for (auto [code, count] : {std::pair{mat1, mat1Count}, {mat2, mat2Count}, {mat3, mat3Count}})
        if (count > 0) recipe.push_back(WdMaterialEntity::Build(code, count));
}
