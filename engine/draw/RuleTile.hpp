#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Sprite.hpp"

/// A picture for a cell with certain neighbours.
struct TileRule {
    struct Near {
        int8_t x, y;  // offset, y up
        uint8_t is;   // 1: the same ground, 2: another one; all else is ignored
    };
    std::vector<Near> near;
    std::vector<Ref<Sprite>> sprites;  // several: one of them by chance, or an animation
};

ENUM(TileOutput, Single, Random, Animation)

/// What the cells of a layer are covered with: a ground that joins its neighbours, or a plain picture, which
/// has one rule without conditions. Authored files name it: `tile: rootcellars/wall`.
class RuleTile : public Object {
  public:
    std::string name;
    std::string layer;    // where it usually lies
    int code = 0;         // of the blueprint tile that shows it
    std::string under;    // ground that belongs beneath its clear parts
    bool blocks = false;  // units can't enter its cells
    TileOutput output{};
    int ms = 0;  // each picture of an animation
    std::vector<TileRule> rules;

    /// The first rule that fits, or none. `same(dx, dy)` tells whether the neighbour is of the same ground.
    template <class Same>
    const TileRule* match(Same&& same) const {
        for (const TileRule& rule : rules) {
            bool fits = true;
            for (const TileRule::Near& n : rule.near)
                if ((n.is == 1 || n.is == 2) && bool(same(int(n.x), int(n.y))) != (n.is == 1)) {
                    fits = false;
                    break;
                }
            if (fits) return &rule;
        }
        return nullptr;
    }

    /// A ground of the art kit, or a tile of any of its pictures; none for an unknown name.
    static Ref<RuleTile> find(std::string_view name);
    /// For authored files.
    static Ref<RuleTile> byName(std::string_view name) { return find(name); }
};
