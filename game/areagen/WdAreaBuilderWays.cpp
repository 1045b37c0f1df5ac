// No floor is closed: what lies about at random goes again where it plugs a way.
#include "game/areagen/WdAreaBuilder.hpp"
#include "game/units/WdEnemyEntity.hpp"
#include "game/units/WdObjectEntity.hpp"
#include "game/units/WdObjectService.hpp"
#include "game/world/RuleService.hpp"

namespace {
/// The ways from one cell to all others with the fewest things to clear.
class Ways {
    // The best way known to a cell: its cost and the cell before it, which lets ThingsBefore walk
    // back. INT_MAX makes the first real way win.
    struct Step {
        int things = INT_MAX;  // in the way up to here
        WdVecInt from;
    };
    std::map<WdVecInt, Step> steps_;

  public:
    // A search with two costs: a free cell costs 0 and goes to the front of the queue, a strewn
    // one costs 1 and goes to the back, so cheaper ways are followed first. Solid cells never get
    // a step. The start costs 0 even if something lies on it.
    Ways(const BpMap& map, const std::set<WdVecInt>& solid, const std::set<WdVecInt>& strewn,
         WdVecInt start) {
        steps_[start] = {0, start};
        for (std::deque<WdVecInt> next{start}; !next.empty();) {
            const WdVecInt at = next.front();
            next.pop_front();
            for (WdVecInt side : WdVecInt::news) {
                const WdVecInt to = at + side;
                const BpTileType type = map.Contains(to) ? map.At(to).type : BpTileType::None;
                if (type == BpTileType::None || type == BpTileType::Wall || solid.contains(to)) continue;
                const bool isStrewn = strewn.contains(to);
                const int things = steps_[at].things + isStrewn;
                Step& known = steps_[to];
                // Only a strictly cheaper way is taken, which keeps the search from going round in
                // circles.
                if (things >= known.things) continue;
                known = {things, at};
                isStrewn ? next.push_back(to) : next.push_front(to);
            }
        }
    }
    /// What has to go so that somebody can step up to a place. Nothing can be done where solid things close
    /// it.
    std::vector<WdVecInt> ThingsBefore(WdVecInt place, const std::set<WdVecInt>& strewn) const {
        auto best = steps_.find(place);
        // A chest is solid and usually has no step of its own, so a neighbour will do if it is
        // cheaper or the only one reached.
        for (WdVecInt side : WdVecInt::news)
            if (auto beside = steps_.find(place + side);
                beside != steps_.end() &&
                (best == steps_.end() || beside->second.things < best->second.things))
                best = beside;
        std::vector<WdVecInt> things;
        if (best == steps_.end()) return things;
        // Walks back until the cost is 0. With costs 0, 1, 1, 2 from the start, it collects the
        // strewn cells at 2 and 1.
        for (WdVecInt at = best->first; steps_.at(at).things > 0; at = steps_.at(at).from)
            if (strewn.contains(at)) things.push_back(at);
        return things;
    }
};
}  // namespace

void WdAreaBuilder::OpenWays() {
    std::set<WdVecInt> strewn;
    for (const auto& obstacle : obstacles) strewn.insert(obstacle->pos.Floor());
    for (const BpOverlayTile& wall : res->bp->overlayWalls) strewn.insert(wall.pos);
    if (strewn.empty()) return;
    std::vector<WdVecInt> places;  // that have to be reached
    for (const auto& object : res->objects) {
        const WdVecInt cell = object->pos.Floor();
        // Skips the obstacles themselves, which are also in res->objects, so they are neither
        // solid nor places to reach.
        if (strewn.contains(cell)) continue;
        const WdObjectType type = ruleService->objets.at(object->code)->type;
        if (type == WdObjectType::Decoration || type == WdObjectType::Chest) solid.insert(cell);
        if (type != WdObjectType::Decoration) places.push_back(cell);
    }
    for (const auto& enemy : res->enemies) places.push_back(enemy->pos.Floor());
    if (places.empty()) return;
    // Any place can be the start, as all have to be connected with each other. strewn is captured
    // by reference, so a later call sees the cleared cells.
    auto findWays = [&] { return Ways(*res->bp->map, solid, strewn, places.front()); };
    Ways ways = findWays();
    for (WdVecInt place : places) {
        const std::vector<WdVecInt> things = ways.ThingsBefore(place, strewn);
        if (things.empty()) continue;
        for (WdVecInt cell : things) {
            strewn.erase(cell);
            Clear(cell);
        }
        // The old costs still count the things just removed. With new ones, later places can use
        // the opened way and needn't clear another.
        ways = findWays();
    }
}

void WdAreaBuilder::Clear(WdVecInt cell) {
    std::erase_if(res->bp->overlayWalls, [&](const BpOverlayTile& wall) { return wall.pos == cell; });
    // Several obstacles may share the cell, so the loop goes on after a hit. It erases from
    // res->objects and res->created but not from obstacles, which it is walking.
    for (const auto& obstacle : obstacles) {
        if (obstacle->pos.Floor() != cell) continue;
        AutoWired<WdObjectService>()->Delete(obstacle->no);
        std::erase(res->objects, obstacle);
        std::erase(res->created, WdUnitKey{WdUnitType::Object, obstacle->no});
    }
}
