#pragma once
#include <deque>

#include "game/areagen/BluePrint.hpp"

/// Finds the tiles of a corridor between two rooms. Corridors like to go straight, may cross rooms, and end
/// where they meet one that leads to the target.
class BpRoomPathFinder {
    struct Node {
        WdVecInt pos;
        const Node* prev = nullptr;
        int direction = 0;   // 0 start, 1 left, 2 right, 3 up, 4 down
        float d = 0;         // cost from the start
        float h = 0;         // distance to the target
        bool inside = true;  // hasn't left the start room through a wall
    };

    const BpRoom *from_ = nullptr, *to_ = nullptr;
    const BpMap& map_;
    const Grid<int>& corMap_;  // the room that a corridor tile leads to
    int width_, height_;

    std::vector<uint8_t> seen_;  // expanded or waiting: the first to reach a tile keeps it
    std::deque<Node> nodes_;
    struct Queue;

    size_t Index(WdVecInt pos) const { return size_t(pos.y) * size_t(width_) + size_t(pos.x); }
    bool IsGoal(WdVecInt pos) const { return map_.At(pos).no == to_->no || corMap_.At(pos) == to_->no; }
    bool CanEnter(Node& node, WdVecInt pos) const;
    void Expand(Node& node, WdVecInt target, Queue& queue);

  public:
    /// Keeps the maps and sees what changes in them.
    BpRoomPathFinder(const BpMap& map, const Grid<int>& corMap, int width, int height)
        : map_(map), corMap_(corMap), width_(width), height_(height) {}

    /// From the middle of one room to the first tile that belongs to the other; empty when there is no way.
    std::vector<WdVecInt> BuildPath(const BpRoom& from, const BpRoom& to);
};
