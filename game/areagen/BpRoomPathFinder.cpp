/*
 * Searches the map from the middle of one room until it reaches the other room or a corridor that
 * leads there. BuildPath queues nodes by the cost so far plus the distance left; Expand adds the
 * neighbours that CanEnter allows, and the prev links lead back to the start. The buffers seen_
 * and nodes_ are reset per search, so one finder serves one search at a time.
 */
#include "game/areagen/BpRoomPathFinder.hpp"

#include "game/base/FibonacciHeap.hpp"

struct BpRoomPathFinder::Queue : DataStructures::PriorityQueue<Node*, float> {
    Queue() : PriorityQueue(0) {}
};

static float Distance(WdVecInt a, WdVecInt b) {
    WdVecInt d = a - b;
    return std::sqrt(float(d.x * d.x + d.y * d.y));
}

std::vector<WdVecInt> BpRoomPathFinder::BuildPath(const BpRoom& from, const BpRoom& to) {
    from_ = &from;
    to_ = &to;
    seen_.assign(size_t(width_) * size_t(height_), 0);
    nodes_.clear();
    Queue queue;
    WdVecInt start = from.rect.center2Int(), target = to.rect.center2Int();
    // nodes_ is a deque because prev and the queue keep pointers into it, which emplace_back
    // leaves valid.
    Node& first = nodes_.emplace_back(Node{.pos = start, .h = Distance(start, target)});
    queue.Insert(&first, first.h);
    seen_[Index(start)] = 1;

    // On 128 x 128 tiles the search gives up after 4096 expanded nodes.
    const int limit = width_ * height_ / 4;
    for (int pops = 0; !queue.IsEmpty(); ++pops) {
        Node* node = queue.Pop();
        if (IsGoal(node->pos)) {
            std::vector<WdVecInt> path;
            for (const Node* n = node; n; n = n->prev) path.push_back(n->pos);
            std::reverse(path.begin(), path.end());
            return path;
        }
        if (pops == limit) {
            log::error("Exceed search limit");
            return {};
        }
        Expand(*node, target, queue);
    }
    return {};
}

/// Leaving the start room through one of its walls changes the node: from then on it is outside.
bool BpRoomPathFinder::CanEnter(Node& node, WdVecInt pos) const {
    const BpTile& tile = map_.At(pos);
    if (tile.IsEmpty()) return true;
    if (!node.inside) return tile.no == to_->no && !to_->IsCornerWall(pos);
    if (tile.type != BpTileType::Wall) return true;
    if (from_->IsCornerWall(pos) || to_->IsCornerWall(pos)) return false;
    node.inside = false;
    return true;
}

void BpRoomPathFinder::Expand(Node& node, WdVecInt target, Queue& queue) {
    static constexpr float straight = 1, turn = 1.1f;
    static const WdVecInt steps[] = {WdVecInt::left, WdVecInt::right, WdVecInt::up, WdVecInt::down};
    for (int direction = 1; direction <= 4; ++direction) {
        WdVecInt pos = node.pos + steps[direction - 1];
        if (pos.x < 0 || pos.y < 0 || pos.x >= width_ || pos.y >= height_ || !CanEnter(node, pos)) continue;
        uint8_t& seen = seen_[Index(pos)];
        if (seen) continue;
        seen = 1;
        float d = node.d + straight;
        // The start has direction 0, so the first step counts as a turn too: three steps straight
        // on cost 2.1 + 1 + 1 = 4.1.
        if (direction != node.direction) d += turn;
        // CanEnter may have just cleared node.inside, so this copy must come after it.
        Node& next = nodes_.emplace_back(Node{pos, &node, direction, d, Distance(pos, target), node.inside});
        queue.Insert(&next, next.d + next.h);
    }
}
