/*
 * Pairs a skill's code with a level, comparable and hashable so that it can be a key in unordered
 * containers.
 */
#pragma once
#include "engine/core/Record.hpp"
#include "engine/core/Text.hpp"

/// One level of one skill. Saved inside hero and player records.
struct WdSkillKey {
    int code = 0;
    int level = 0;

    static WdSkillKey Build(int code, int level) { return {code, level}; }
    WdSkillKey Clone() const { return *this; }
    std::string ToString() const { return str(code, ':', level); }
    friend bool operator==(const WdSkillKey&, const WdSkillKey&) = default;
    void fields(rec::Fields& v) { v("code", code)("level", level); }
};

template <>
struct std::hash<WdSkillKey> {
    // Code 12 at level 3 gives 12003. Levels from 1000 on can share a hash with another code,
    // which equality then tells apart.
    size_t operator()(const WdSkillKey& key) const { return size_t(key.level + key.code * 1000); }
};
