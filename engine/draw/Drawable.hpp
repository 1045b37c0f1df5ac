#pragma once
#include <cstdint>
#include <vector>

#include "engine/draw/Batch.hpp"
#include "engine/scene/Component.hpp"

class SortingGroup;

class Drawable;

/// What a camera sees in one frame: drawables put themselves in, then they are drawn from back to front.
/// Lower orders lie behind. Within an order the one that stands lower on the screen is in front.
class View {
  public:
    Rect area;  // of the world

    /// `foot`: where it stands on the ground; `part`: handed to Drawable::draw.
    void add(Drawable& drawable, float foot, uint32_t part = 0);
    /// Behind everything of that order.
    void addGround(Drawable& drawable, int order, uint32_t part = 0);
    /// From the world to the space of the batch: art pixels, whole ones, so that all keep their distance.
    Vec2 pixel(Vec2 world) const {
        return {std::floor(world.x * Sprite::pixelsPerUnit + 0.5f) - origin.x,
                std::floor(world.y * Sprite::pixelsPerUnit + 0.5f) - origin.y};
    }
    Vec2 exact(Vec2 world) const { return world * Sprite::pixelsPerUnit - origin; }

    /// What has this order lies over the outlines of the hidden, too: blinds.
    static constexpr int blind = 8000;
    struct Item {
        int order() const { return int(key >> 50) - 8192; }
        uint64_t key;
        Drawable* drawable;
        uint32_t part;
    };
    std::vector<Item> items;
    Vec2 origin;  // lower left corner in art pixels of the world
};

/// A component with a picture in the world.
class Drawable : public Component {
  public:
    /// From -8000 to 8000. Inside a SortingGroup it counts only among the parts of that group.
    int order = 0;

    /// Adds itself to the view unless it lies outside.
    virtual void collect(View& view) = 0;
    virtual void draw(const View& view, Batch& batch, uint32_t part) = 0;
    /// Of something that stands there: what it may cover, in the world, and whether it does so at a point of
    /// that.
    virtual Rect cover(uint32_t part) const { return {}; }
    virtual bool hides(Vec2 world, uint32_t part) const { return false; }

    void onEnable() override;
    void onDisable() override;

  private:
    friend class Stage;
    SortingGroup* group_ = nullptr;
    uint32_t groupOf_ = 0;  // version of the node that it was looked for
};

/// All pictures on a node and below it are one thing among others: nothing gets between them.
class SortingGroup : public Component {
  public:
    int order = 0;

    void onEnable() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;
};
