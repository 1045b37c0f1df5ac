// Materials, recipes, the tree of trades, buildings, items and artifacts.
#include "TableCheck.hpp"

/// Materials, items and artifacts share one sheet of icons with other things.
static const char* ownerOfIcon(int code) {
    // Both ends belong to the range.
    auto in = [code](int from, int to) { return code >= from && code <= to; };
    if (in(310, 319) || in(340, 369)) return "a skill";
    if (in(391, 399)) return "a pickaxe";
    if (in(461, 465)) return "a potion in the belt";
    if (in(511, 609)) return "the tree of trades";
    if (in(680, 798)) return "a face or a party skill";
    // Reached only when no range above matched. nullptr means that the cell is free for these
    // tables; 0 or 900 lie outside the sheet.
    return in(1, 899) ? nullptr : "no cell of the sheet";
}

TEST(Tables, NumbersAndIcons) {
    RuleService& r = rules();
    // Every row that this loop reports is already a breach, so the check gets a plain false.
    auto icons = [](const char* name, const auto& table) {
        for (const auto& [code, row] : table)
            if (const char* owner = ownerOfIcon(code))
                check(false, name, ' ', code, ": this icon belongs to ", owner);
    };
    icons("Material", r.materials);
    icons("Item", r.items);
    icons("Artifact", r.artifacts);
    for (const auto& [code, item] : r.items)
        check(!r.materials.contains(code), "Item ", code, ": a material, too");
    for (const auto& [code, set] : r.skills) {
        // The row at key 1 decides the category for the whole set.
        if (set->skills.at(1)->category != WdSkillCategory::Support) continue;
        bool party = set->worldType == WorldType::Party;
        check(party ? code >= 101 && code <= 118 : code >= 70 && code <= 99, "Skill ", code,
              ": support skills are 70 to 99 in the story, 101 to 118 in the party");
    }
    // A hero's card has the hero's code and 470.
    for (const auto& [code, hero] : r.hero) {
        // Hero 12 needs material 482, and it must be of category PartyCard. Heroes that are not
        // for the party pass without one.
        const auto& card = r.materials.find(470 + code);
        check(!hero->IsForParty() || (card && card->category == WdResourceCategory::PartyCard), "Hero ", code,
              ": no card ", 470 + code);
    }
}

TEST(Tables, MaterialsOfEachCategory) {
    RuleService& r = rules();
    for (const auto& [code, material] : r.materials) {
        auto bad = [&, code = code](bool breach, const char* text) {
            check(!breach, "Material ", code, ": ", text);
        };
        // The cases below compare whole numbers, so a v1 between 0 and 1 would count as 0 and fail
        // where v1 must be positive.
        int v1 = int(material->v1);
        switch (material->category) {
            using enum WdResourceCategory;
            case Artifact:
                bad(!r.artifacts.contains(code), "no artifact of this code");
                break;
            case PartyCard:
                // Cards up to 479 are let through without a hero. From 480 on the hero must exist:
                // 483 asks for hero 13.
                bad(code - 470 <= 9 || !r.hero.contains(code - 470), "a card without its hero");
                break;
            case Book:
                bad(v1 < 1 || v1 > 3, "a book has v1 1, 2 or 3");
                break;
            case Scroll:
                bad(!r.buildings.contains(v1), "a scroll has the building as v1");
                break;
            case Tile:
                bad(v1 <= 0, "a tile has its ground as v1");
                break;
            case Heart:
            case Heal:
                bad(v1 <= 0, "heals by v1");
                break;
            case Potion:
                // 455 is the one potion that may do without a Potion row.
                bad(code != 455 && !r.potions.contains(code), "no Potion row");
                break;
            case PortalScroll: {
                const auto& portal = r.objets.find(code);
                // The null test stands first because p1 is read from the same object.
                bad(!portal || portal->p1 == 0 || v1 != code,
                    "scroll, its object and v1 share one code; p1 is the target");
                break;
            }
            // Other categories have no rule of their own, but the two checks after the switch
            // still apply to them.
            default:
                break;
        }
        bad(code == 14 && v1 <= 0, "a deck has its ground as v1");
        // A mat1 of 0 stands for no recipe, so from 60 on it has to be 0.
        bad(code >= 60 && material->mat1 != 0, "only things below 60 are crafted");
    }
    // The way back from the Artifact case above: together they make sure that both tables hold the
    // same artifact codes.
    for (const auto& [code, artifact] : r.artifacts) {
        const auto& material = r.materials.find(code);
        check(artifact->category != WdArtifactCategory::None && material &&
                  material->category == WdResourceCategory::Artifact,
              "Artifact ", code, ": needs a category and a material of category Artifact");
    }
}

TEST(Tables, Recipes) {
    RuleService& r = rules();
    // Works on the common base of all rows with costs, so materials, buildings, pickaxes and
    // level-ups obey the same rules. An empty recipe passes.
    auto recipe = [&](const std::string& row, const RuleWithRecipe& costs) {
        std::set<int> seen;
        for (auto [code, count] : recipeOf(costs)) {
            // Ingredients come from the materials 1 to 59 only.
            check(code > 0 && code < 60 && count > 0 && r.materials.contains(code), row, ": ", count, " of ",
                  code);
            // seen is new for each recipe, so a material may return in another recipe but not
            // within one.
            check(seen.insert(code).second, row, ": material ", code, " twice");
            // Breaks the ingredient down to its raw materials. Each of these must have an entry in
            // matUsage, whose amounts are checked at the end of the test.
            for (auto [raw, amount] : r.GetRawMat(code, count))
                check(r.matUsage.count(raw), row, ": ", raw, " can't be dug up");
        }
    };
    for (const auto& [code, row] : r.materials) recipe(str("Material ", code), *row);
    for (const auto& [code, row] : r.buildings) {
        recipe(str("Building ", code), *row);
        // The lambda accepts an empty recipe, so buildings need this check of their own.
        check(!row->recipe.empty(), "Building ", code, " is free of charge");
    }
    for (const auto& [level, row] : r.pickaxes) recipe(str("Pickaxe ", level), *row);
    for (const auto& [code, set] : r.buildingLevelUps)
        for (const auto& [level, row] : set->levelUps)
            recipe(str("BuildingLevelUp ", code, ' ', level), *row);
    for (auto [code, demand] : r.matUsage)
        check(demand > 0, "Material ", code, " is needed by nobody, so it would never lie in a dungeon");
}

TEST(Tables, TreeOfTrades) {
    RuleService& r = rules();
    // Holds page, x and y, so two nodes may share x and y when they are on different pages.
    std::set<std::tuple<int, int, int>> places;
    int slots = 0;
    // Follows the requirements down and returns the number of steps in the longest chain; a node
    // that requires nothing has depth 0. It is a std::function because a lambda held in auto could
    // not call itself by name.
    std::function<int(int, int)> depth = [&](int no, int steps) {
        const auto& node = r.unlocks.find(no);
        // Ends the recursion when the requirements run in a circle. With two nodes that need each
        // other the steps go 0, 1, 2, 3 and stop there, as 3 is more than 2.
        if (!node || steps > int(r.unlocks.size())) return steps;
        int deepest = steps;
        for (int required : node->required) deepest = std::max(deepest, depth(required, steps + 1));
        return deepest;
    };
    for (const auto& [no, node] : r.unlocks) {
        auto bad = [&, no = no](bool breach, const char* text) { check(!breach, "Unlock ", no, ": ", text); };
        bad(no <= 0 || no >= 110, "numbers of nodes run from 1 to 109");
        bad(!places.insert({node->page, node->x, node->y}).second, "sits on another node");
        bad(node->page < 1 || node->page > 3 || !node->visible || node->hidden,
            "every node shows, on pages 1 to 3");
        using enum WdResourceType;
        // Nodes that teach a building carry the building's own number; for materials and skills
        // only the code has to exist.
        bad(node->type == Building && (no != node->code || !r.buildings.contains(no)),
            "not the number of its building");
        bad(node->type == Material && !r.materials.contains(node->code), "teaches an unknown material");
        bad(node->type == Skill && !r.skills.contains(node->code), "teaches an unknown skill");
        // Adds 1 for a node of this type and 0 otherwise; the sum is checked after the loop.
        slots += node->type == ArtifactSlots;
        // This no hides the outer one, but bad has captured the outer number and so still names
        // the node that has the requirement.
        for (int no : node->required) {
            const auto& required = r.unlocks.find(no);
            // The distances in x and y must add up to 1: from (2,3) to (2,4) is allowed, the
            // diagonal (3,4) gives 2 and fails.
            bad(!required || required->page != node->page ||
                    std::abs(required->x - node->x) + std::abs(required->y - node->y) != 1,
                "a required node is no neighbour on the same page");
        }
        // Known nodes without a circle form a chain of at most size - 1 steps, so a depth of size
        // or more gives a circle away.
        bad(depth(no, 0) >= int(r.unlocks.size()), "needs itself");
        // Applies only to nodes with two requirements. Equal depths are fine in either order.
        bad(node->required.size() == 2 && depth(node->required1, 0) < depth(node->required2, 0),
            "the deeper requirement is required1");
    }
    check(slots == 1, "Unlock: one node for more places of artifacts");
    // The loop above starts from the nodes and can't notice a building that has none.
    for (const auto& [code, building] : r.buildings)
        check(r.unlocks.contains(code), "Unlock: no node ", code);
}

TEST(Tables, Buildings) {
    RuleService& r = rules();
    std::set<int> pages;
    for (const auto& [code, building] : r.buildings) {
        auto bad = [&, code = code](bool breach, const char* text) {
            check(!breach, "Building ", code, ": ", text);
        };
        bad(code <= 0 || code > 20 || building->maxBuild != 1,
            "codes run from 1 to 20, and there is one of each");
        // With n buildings, pages within 1 to n and no page twice, each page is used exactly once
        // and the list has no gaps.
        bad(building->page < 1 || building->page > int(r.buildings.size()) ||
                !pages.insert(building->page).second,
            "pages give the order of the list, each once");
        // Level 1 is the building itself and has no level-up row, so it is put in by hand.
        std::set<int> levels{1};
        if (const auto& ups = r.buildingLevelUps.find(code))
            for (const auto& [level, row] : ups->levelUps) levels.insert(level);
        // The size alone would let {1, 3} pass; the highest level catches it.
        bad(levels.size() > 2 || *levels.rbegin() > 2, "two levels at most");
        std::set<int> granted;
        if (const auto& stats = r.buildingStatSets.find(code))
            for (const auto& row : stats->stats) granted.insert(row->level);
        // Stats are either missing altogether or present at every level: a building with levels
        // {1, 2} and stats only at 2 fails.
        bad(!granted.empty() && granted != levels, "stats at other levels than the building has");
        // Building 8 is the exception that may have a second level without stats.
        bad(granted.empty() && levels.size() > 1 && code != 8, "a second level that gives nothing");
    }
    // These two loops find rows whose building does not exist, which the loop over the buildings
    // never visits.
    for (const auto& [code, set] : r.buildingStatSets)
        check(r.buildings.contains(code), "BuildingStat: no building ", code);
    for (const auto& [code, set] : r.buildingLevelUps)
        check(r.buildings.contains(code), "BuildingLevelUp: no building ", code);
}

TEST(Tables, ItemsAndResources) {
    RuleService& r = rules();
    using enum WdItemType;
    for (int level : range(1, 7))
        for (WdItemType type : {Bow, Armor, Helmet, Shield, Gloves, Boots, Amulet, Ring}) {
            // One item of the type whose range covers the level is enough; both ends of the range
            // count.
            bool drops = std::any_of(r.items.begin(), r.items.end(), [&](const auto& entry) {
                const RuleItem& item = *entry.second;
                return item.type == type && item.dropLvFrom <= level && level <= item.dropLvTo;
            });
            check(drops, "Item: no ", rec::enumName(type), " drops at level ", level);
        }
    for (const auto& [code, resource] : r.resources) {
        // The weakest pickaxe that digs it must exist, else no level of pickaxe would match.
        check(resource->life > 0 && r.pickaxes.contains(resource->minPickaxe), "Resource ", code,
              " can't be dug");
        // Resources from 200 on may give nothing; those below need their set of materials.
        check(code >= 200 || r.resourceMaterials.contains(code), "Resource ", code, " gives nothing");
    }
    // Checks the other direction, so a set for an unknown resource is found too. A rate of 0 is a
    // fault.
    for (const auto& [code, set] : r.resourceMaterials)
        for (const auto& row : set->materials)
            check(r.resources.contains(code) && r.materials.contains(row->material) && row->rate > 0,
                  "ResourceMaterial ", row->no, ": unknown resource or material");
    // For the stat type Potion, minV holds the code of a potion instead of an amount, hence the
    // cast to int. Rows of other types pass.
    auto potion = [&](const std::string& row, WdStatType type, float code) {
        check(type != WdStatType::Potion || r.potions.contains(int(code)), row, ": no such potion");
    };
    for (const auto& [code, row] : r.artifacts) potion(str("Artifact ", code), row->type, row->minV);
    for (const auto& [code, set] : r.buildingStatSets)
        for (const auto& row : set->stats) potion(str("BuildingStat ", row->no), row->type, row->minV);
}
