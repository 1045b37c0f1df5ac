/*
 * Holds the rules of the pouring puzzle. Each change to a glass renews its hash, score and done
 * flag, and the board then adds up the scores and mixes the hashes. Code that writes `colors`
 * directly must therefore call Refresh() on the glass first and on the board afterwards, as From()
 * does.
 */
#include "game/puzzle/PzTubeBoard.hpp"

#include <algorithm>

#include "game/world/RuleStoryRows.hpp"

// --- One glass

void PzTube::Add(int colorKey, int count) {
    colors.insert(colors.end(), size_t(count), colorKey);
    Refresh();
}

void PzTube::Remove(int count) {
    colors.resize(colors.size() - std::min(size_t(count), colors.size()));
    Refresh();
}

void PzTube::Refresh() {
    CalculateHash();
    CalculateScore();
}

/// A hexadecimal digit for each unit.
void PzTube::CalculateHash() {
    // Colours {1, 2, 3} give 0x123, and four units fill 16 bits. Equals() compares nothing but
    // this number, so colours have to lie between 1 and 15: a 0 at the bottom would vanish, and a
    // larger one would run into its neighbour.
    hash = 0;
    for (int color : colors) hash = hash << 4 | color;
}

int PzTube::TopRun() const {
    // For an empty glass the search ends at once and the result is 0, without back() being called.
    const auto other =
        std::find_if(colors.rbegin(), colors.rend(), [&](int c) { return c != colors.back(); });
    return int(other - colors.rbegin());
}

void PzTube::CalculateScore() {
    // {1, 2, 2} scores 5 * 2 = 10, a full glass of one colour 20.
    score = colors.empty() ? 10 : 5 * TopRun();
    isDone = colors.empty() || TopRun() == capacity;
}

// --- All of them

void PzTubeBoard::From(const RuleTubeSet& rule) {
    // Glasses are appended, so this expects a fresh board.
    level = rule.level;
    for (const Ref<RuleTube>& row : rule.tubes) {
        auto tube = make<PzTube>();
        tube->no = row->no;
        tube->colors = row->colors;
        tube->Refresh();
        tubes.push_back(tube);
    }
    Refresh();
}

bool PzTubeBoard::CanPour(int from, int to) const {
    const PzTube &source = *tubes.at(size_t(from)), &target = *tubes.at(size_t(to));
    if (isCleared || source.colors.empty() || target.IsFull()) return false;
    return target.colors.empty() || target.colors.back() == source.colors.back();
}

bool PzTubeBoard::Pour(int from, int to, bool record) {
    PzTube &source = *tubes.at(size_t(from)), &target = *tubes.at(size_t(to));
    if ((!record && source.isDone) || !CanPour(from, to)) return false;
    const int color = source.colors.back();
    // With three units on top of the source and room for one in the target, only one moves. The
    // amount must be settled before either glass changes.
    const int amount = std::min(source.TopRun(), PzTube::capacity - int(target.colors.size()));
    if (record) actions.push_back({from, to, color, amount});
    target.Add(color, amount);
    source.Remove(amount);
    CheckClear();
    Refresh();
    return true;
}

bool PzTubeBoard::Undo() {
    if (remainUndo == 0 || actions.empty()) return false;
    const PzTubeAction last = actions.back();
    actions.pop_back();
    // An exact reversal of the recorded move, so CanPour() isn't asked.
    tubes[size_t(last.from)]->Add(last.color, last.amount);
    tubes[size_t(last.to)]->Remove(last.amount);
    --remainUndo;
    Refresh();
    return true;
}

void PzTubeBoard::CheckClear() {
    if (std::all_of(tubes.begin(), tubes.end(), [](const auto& tube) { return tube->isDone; }))
        isCleared = true;
}

void PzTubeBoard::Refresh() {
    score = hash = 0;
    for (const Ref<PzTube>& tube : tubes) {
        score += tube->score;
        hash ^= tube->hash;
    }
}

Ref<PzTubeBoard> PzTubeBoard::CloneForSolver() const {
    auto copy = make<PzTubeBoard>();
    // The glasses are copied one by one, or trial moves would change the board being played.
    // Recorded moves stay behind.
    for (const Ref<PzTube>& tube : tubes) copy->tubes.push_back(make<PzTube>(*tube));
    copy->level = level;
    copy->score = score;
    copy->hash = hash;
    return copy;
}

bool PzTubeBoard::Equals(const PzTubeBoard& rhs) const {
    return tubes.size() <= rhs.tubes.size() &&
           std::equal(tubes.begin(), tubes.end(), rhs.tubes.begin(),
                      [](const auto& a, const auto& b) { return a->Equals(*b); });
}
