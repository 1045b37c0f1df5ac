#pragma once
// The puzzle of the Rain Organ without its pictures: glasses of coloured water, poured into each other until
// each holds one colour.
#include <vector>

#include "engine/core/Object.hpp"
#include "engine/core/Vec.hpp"

struct RuleTubeSet;

/// One glass. Colours are small numbers, the lowest unit first.
struct PzTube : Object {
    static constexpr int capacity = 4;

    int no = 0;  // also its place in the board
    Vec2 pos;    // on the screen, in units
    std::vector<int> colors;
    // derived
    int hash = 0, score = 0;
    bool isDone = false;  // empty, or full of one colour

    void Add(int colorKey, int count);
    void Remove(int count);
    void Refresh();
    int GetScore() const { return score; }
    int GetHashCode() const { return hash; }
    bool Equals(const PzTube& rhs) const { return hash == rhs.hash; }
    /// How many units of one colour lie on top.
    int TopRun() const;
    bool IsFull() const { return int(colors.size()) >= capacity; }

  private:
    void CalculateHash();
    void CalculateScore();
};

struct PzTubeAction {
    int from = 0, to = 0, color = 0, amount = 0;
};

class PzTubeBoard : public Object {
  public:
    int level = 0;
    std::vector<Ref<PzTube>> tubes;
    std::vector<PzTubeAction> actions;  // what can be taken back, the newest last
    int remainUndo = 5;
    int rows = 1;
    bool isCleared = false;  // stays so, whatever is taken back
    int score = 0, hash = 0;

    void From(const RuleTubeSet& rule);
    bool CanPour(int from, int to) const;
    /// As much of the topmost colour as there is room for. Without `record` it can't be taken back, and a
    /// glass that is done stays as it is.
    bool Pour(int from, int to, bool record);
    bool Undo();
    void FillUndo(int count) { remainUndo += count; }
    void CheckClear();
    void Refresh();
    /// The same glasses to try things out on.
    Ref<PzTubeBoard> CloneForSolver() const;
    int GetHashCode() const { return hash; }
    bool Equals(const PzTubeBoard& rhs) const;
};
