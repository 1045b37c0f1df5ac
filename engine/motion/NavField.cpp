#include "engine/motion/NavField.hpp"

void NavField::start(const NavCells& cells, int newGoal, Walker newWho) {
    goal = newGoal;
    who = newWho;
    version = cells.version;
    distance_.assign(cells.area.size(), unknown);
    way_.assign(cells.area.size(), 8);
    for (auto& list : waiting_) list.clear();
    int w = cells.width;
    step_ = {1, -1, w, -w, w + 1, w - 1, -w + 1, -w - 1, 0};
    distance_[size_t(goal)] = reached_ = 0;
    waiting_[0].push_back(goal);
    open_ = 1;
}

int NavField::distance(const NavCells& cells, int from) {
    static constexpr uint8_t opposite[] = {1, 0, 3, 2, 7, 6, 5, 4};
    // A cell's distance is final once everything nearer to the goal has been looked at.
    while (open_ > 0 && distance_[size_t(from)] > reached_) {
        auto& list = waiting_[size_t(reached_) % 16];
        if (list.empty()) {
            ++reached_;
            continue;
        }
        int at = list.back();
        list.pop_back();
        --open_;
        if (distance_[size_t(at)] != reached_) continue;  // found a shorter way since
        std::array<bool, 8> free{};
        for (size_t i = 0; i < 8; ++i) {
            int to = at + step_[i];
            // No cutting of corners: both neighbours of a diagonal step must be free.
            free[i] = cells.free(to, who) && (i < 4 || (free[i < 6 ? 2 : 3] && free[i % 2]));
            int length = reached_ + (i < 4 ? 10 : 14);
            if (!free[i] || length >= distance_[size_t(to)]) continue;
            distance_[size_t(to)] = length;
            way_[size_t(to)] = opposite[i];
            waiting_[size_t(length) % 16].push_back(to);
            ++open_;
        }
    }
    int found = distance_[size_t(from)];
    return found == unknown ? -1 : found;
}
