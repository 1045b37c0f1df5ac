#pragma once
#include "engine/core/Record.hpp"

/// An amount of one material: a record of chest and bag, an entry of recipes, ledgers and rewards.
struct WdMaterialEntity : Object {
    int code = 0;
    int amount = 0;

    WdMaterialEntity() = default;
    WdMaterialEntity(int code, int amount) : code(code), amount(amount) {}
    static Ref<WdMaterialEntity> Build(int code, int amount) { return make<WdMaterialEntity>(code, amount); }
    int pk() const { return code; }
    void fields(rec::Fields& v) { v("code", code)("amount", amount); }
    /// The end of a run looks at each single thing in the bag: a damaged save must not hold millions.
    void afterRead() { amount = std::clamp(amount, 0, 99'999); }
};
