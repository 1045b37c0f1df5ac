#pragma once
// What rows of the data tables have in common. A row's members are named as its table's columns; members
// below "derived" are built after reading. Rows are shared by all readers and never changed after loading.
// "Unread" columns belong to the form of a table, but nothing in the game asks for them.
#include "engine/core/Record.hpp"
#include "game/world/RuleCc.hpp"
#include "game/world/WdMaterialEntity.hpp"

enum class WdStatType : int;

/// Rows whose attack or stat carries crowd control.
struct RuleWithCc : Object {
    WdCcType ccType{};
    WdCcEffectType ccEffect{};
    float ccFireRate = 0, ccDuration = 0;
    float ccV1 = 0, ccV2 = 0, ccV3 = 0;
    // derived
    Ref<RuleCc> cc;  // none when ccType is None

    void BuildCc();

  protected:
    void ccFields(rec::Fields& v);
};

/// Rows that cost materials.
struct RuleWithRecipe : Object {
    int mat1 = 0, mat1Count = 0;
    int mat2 = 0, mat2Count = 0;
    int mat3 = 0, mat3Count = 0;
    // derived
    std::vector<Ref<WdMaterialEntity>> recipe;

    void BuildRecipe();
    void afterRead() { BuildRecipe(); }

  protected:
    void recipeFields(rec::Fields& v);
};
