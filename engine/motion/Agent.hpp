#pragma once
#include "engine/motion/NavGrid.hpp"

/// Walks its node to a destination, around walls and obstacles and through the crowd. Without ground it
/// stands still; on a blocked cell it moves to the nearest free one; a place that can't be reached is no
/// error: it goes as near as it gets. Switched on and off with setEnabled().
class Agent : public Component {
  public:
    static constexpr float wallDistance = 0.2f;  // that all keep

    float speed = 3.5f;
    int type = 0;  // 0 walks, 1 flies over obstacles
    /// Off while something else moves the node, as a knock-back.
    bool writePosition = true;
    /// In a crowd the smaller number isn't pushed by the greater.
    int priority = 50;
    uint8_t areas = NavArea::Walkable | NavArea::Deck;

    /// Answers false for a value that isn't finite; it is logged and changes nothing.
    bool setDestination(Vec2 to);
    /// The destination for who steers it by hand, one step at a time.
    Vec2 ahead(Vec2 way) const;
    /// Ends the walk.
    void stop();
    /// Until it has arrived.
    bool walking() const { return walking_; }
    /// Puts the node there; the walk ends.
    bool warp(Vec2 to);
    /// Areas by name: {"Walkable", "Deck", "Sea"}.
    void setAreas(const std::vector<std::string_view>& names);
    Walker walker() const { return {areas, type == 1}; }

    void onEnable() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;

  private:
    friend class Crowd;
    Vec2 destination_;
    Vec2 aim_;  // reached in a straight line
    NavWay way_;
    double nextLook_ = 0;                   // when it looks for its way again
    uint32_t grid_ = 0;                     // version that it knows
    bool walking_ = false, short_ = false;  // stopped short of its destination
};
