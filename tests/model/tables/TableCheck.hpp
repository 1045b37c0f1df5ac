/*
 * Lets the table tests share one loaded set of rules and report breaches without stopping. A test
 * takes rows from rules() and passes each condition to check, directly or through needRows, so one
 * run can list many breaches.
 */
#pragma once
// Checks over the authored tables. Each breach names the table and the row, for whoever edits them.
#include <gtest/gtest.h>

#include "engine/core/Text.hpp"
#include "game/world/RuleService.hpp"

/// The game's own tables, read once.
inline RuleService& rules() {
    static Ref<RuleService> service = [] {
        auto service = make<RuleService>();
        service->Initialize();
        return service;
    }();
    return *service;
}

template <class... Parts>
void check(bool ok, const Parts&... breach) {
    // The caller goes on after a breach and must still guard whatever it uses next.
    if (!ok) ADD_FAILURE() << str(breach...);
}

template <class Table, class Keys>
void needRows(const char* name, const Table& table, const Keys& keys) {
    for (auto key : keys) check(table.contains(key), name, ": no row ", key);
}
template <class Table>
void needRows(const char* name, const Table& table, std::initializer_list<int> keys) {
    needRows(name, table, std::vector<int>(keys));
}
inline std::vector<int> range(int from, int to) {
    std::vector<int> numbers;
    for (int i = from; i <= to; ++i) numbers.push_back(i);
    return numbers;
}

inline std::vector<std::pair<int, int>> recipeOf(const RuleWithRecipe& row) {
    std::vector<std::pair<int, int>> recipe;
    // A half-filled pair stays in: code 0 with count 3 gives {0, 3}, for the caller to see.
    for (auto [code, count] :
         {std::pair{row.mat1, row.mat1Count}, {row.mat2, row.mat2Count}, {row.mat3, row.mat3Count}})
        if (code != 0 || count != 0) recipe.emplace_back(code, count);
    return recipe;
}
inline bool isAttack(WdStatType type) {
    return type >= WdStatType::PhysicalAttack && type <= WdStatType::PoisonAttack;
}
