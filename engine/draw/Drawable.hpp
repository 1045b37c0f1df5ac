#pragma once
#include <cstdint>
#include <vector>

#include "engine/draw/Batch.hpp"
#include "engine/scene/Component.hpp"

class SortingGroup;

/// What a camera sees in one frame: drawables put themselves in, then they are drawn from back to front.
/// Lower orders lie behind. Within an order the one that stands lower on the screen is in front.
class View {
  public:
    Rect area;  // of the world

    /// `foot`: height of the point on the ground; `part`: handed to Drawable::draw.
    void add(class Drawable& drawable, float foot, uint32_t part = 0);
    /// World units to the space of the batch: art pixels. Whole pixels, so that all move alike.
    Vec2 pixel(Vec2 world) const;
    Vec2 origin;  // world position of the lower left corner of the picture

  private:
    friend class Stage;
    struct Item {
        uint64_t key;
        class Drawable* drawable;
        uint32_t part;
    };
    std::vector<Item> items_;
};

/// A component with a picture in the world.
class Drawable : public Component {
  public:
    /// From -8000 to 8000. Inside a SortingGroup it counts only among the parts of that group.
    int order = 0;

    /// Adds itself to the view unless it lies outside.
    virtual void collect(View& view) = 0;
    virtual void draw(const View& view, Batch& batch, uint32_t part) = 0;

    void onEnable() override;
    void onDisable() override;

    /// The group that this belongs to, or none.
    SortingGroup* group();

  private:
    friend class Stage;
    SortingGroup* group_ = nullptr;
    uint32_t groupVersion_ = 0;
    uint32_t slot_ = 0;
};

/// All pictures on a node and below it are one thing among others: nothing gets between them.
class SortingGroup : public Component {
  public:
    int order = 0;

    void onEnable() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;
};
