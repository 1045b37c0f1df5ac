/*
 * Decides what persons do on their own. The factory picks an AI for the pattern, Boot describes
 * its decisions, use() turns them into a tree on the actor's body, and OnTick runs that tree
 * unless it is paused. The decisions don't move anybody themselves: they hand walks and waits to
 * the person. The actor must be there before Boot.
 */
#include "game/units/WdNpcAI.hpp"

#include "game/area/WdArea.hpp"
#include "game/base/Shuffle.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/RuleUnitTypes.hpp"

Ref<WdINpcAI> WdNpcAIFactory::GetAI(WdNpcAIPattern pattern) {
    switch (pattern) {
        case WdNpcAIPattern::Follow:
            return make<WdNpcAIFollow>();
        case WdNpcAIPattern::RandomWalk:
            return make<WdNpcAIRandomWalk>();
        default:
            // No AI is a valid answer: WdNpc checks for it and the person just stands.
            return nullptr;
    }
}

void WdNpcTreeAI::OnTick(const WdTime&) {
    if (!isPaused) tree->Tick();
}

void WdNpcTreeAI::use(WdNpc& npc, BehaviorTreeBuilder& decisions) {
    // The decisions reach the person through this member when they run, so they must not outlive
    // the AI.
    this->npc = &npc;
    tree = decisions.build(npc.actor->body());
    npc.actor->AssignDebugBT(tree);
}

/// The room somebody stands in; else the nearest. The one room of a village doesn't know its cells.
static Ref<BpRoom> roomOf(WdNpc& npc, const WdBluePrint& bp) {
    WdVecInt cell = npc.pos().Floor();
    // Cells outside the map, cells of another type and numbers that no room carries all fall
    // through to the search for the nearest centre.
    if (bp.map->Contains(cell) && bp.map->At(cell).type == BpTileType::Room)
        for (const Ref<BpRoom>& room : bp.rooms)
            if (room->no == bp.map->At(cell).no) return room;
    Ref<BpRoom> nearest;
    // Compared with squared distances, so a centre 1000 away (1000000) is already too far and the
    // result may be none.
    float least = 999999;
    for (const Ref<BpRoom>& room : bp.rooms) {
        float len2 = (room->rect.center() - npc.pos()).Len2();
        if (len2 >= least) continue;
        least = len2;
        nearest = room;
    }
    return nearest;
}

WdVec WdNpcAIRandomWalk::GetRandomPosition(WdNpc& npc) {
    Ref<BpRoom> room = roomOf(npc, npc.ws().area->bp());
    if (!room) {
        log::error("Can not target NPC Walk AI position");
        return {};
    }
    const RectInt& rect = room->rect;
    std::vector<WdVecInt> cells;
    // Leaves out the outermost cells on each side. With xMin 0 and xMax() 5, x takes 1, 2 and 3;
    // with xMax() 2 nothing is left.
    for (int x = rect.xMin + 1; x < rect.xMax() - 1; ++x)
        for (int y = rect.yMin + 1; y < rect.yMax() - 1; ++y) cells.push_back({x, y});
    if (cells.empty()) return npc.pos();  // a room too small to walk in
    Shuffle(cells);
    // After the shuffle the first visible cell is a random visible one. If none is visible, or
    // there is no actor, cells[0] is still a random choice.
    const auto seen = std::ranges::find_if(
        cells, [&](WdVecInt cell) { return npc.actor && npc.actor->isSeenAt(cell.ToWdVec()); });
    return (seen == cells.end() ? cells[0] : *seen).ToWdVec();
}

static BTStatus stroll(WdNpc& npc) {
    // Waits for the earlier walk and its wait to finish, so that strolls don't pile up in the
    // queue.
    if (npc.actor->hasAction()) return BTStatus::Continue;
    auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->to = WdNpcAIRandomWalk::GetRandomPosition(npc);
    auto wait = make<WdUnitAction>(WdUnitActionType::Wait);
    wait->param1 = 3000;
    npc.PlayActions({walk, wait});
    return BTStatus::Success;
}

// One chance in two leads to standing for a while; when it fails, the selector goes on to the
// walk.
void WdNpcAIRandomWalk::Boot(WdNpc& npc) {
    use(npc, BehaviorTreeBuilder()
                 .selector()
                 .pause(0.25f)
                 .sequence()
                 .randomChance(1, 2)
                 .waitTime(2)
                 .end()
                 .sequence()
                 .action("Walk", [this] { return stroll(*this->npc); })
                 .end()
                 .end());
}

void WdNpcAIFollow::Boot(WdNpc& npc) {
    use(npc, BehaviorTreeBuilder()
                 .selector()
                 .pause(0.25f)
                 .action("Walk",
                         [this] {
                             // One cell short of the hero, on this side
                             WdHero& hero = *this->npc->ws().hero;
                             // With the hero at (5, 5) and the person at (9, 5) the goal is (6,
                             // 5). Each run orders the walk anew, so the goal moves along with the
                             // hero.
                             this->npc->WalkTo(hero.pos() + WdUnitUtil::GetDirection(hero, *this->npc));
                             return BTStatus::Success;
                         })
                 .end());
}
