#pragma once
#include "engine/draw/Drawable.hpp"

ENUM(DrawMode, Simple, Sliced, Tiled)

/// Shows a picture at its node, with the pivot on the node's position. A negative scale mirrors it.
class SpriteRenderer : public Drawable {
  public:
    Ref<Sprite> sprite;
    Color color{1, 1, 1, 1};
    Material material;
    bool flipX = false, flipY = false;
    DrawMode mode = DrawMode::Simple;
    Vec2 size;  // in world units, for sliced and tiled pictures

    void collect(View& view) override;
    void draw(const View& view, Batch& batch, uint32_t part) override;
    /// Where it is, in another paint.
    void drawAs(const View& view, Batch& batch, const Batch::Paint& paint) const;
    Rect cover(uint32_t part) const override;
    bool hides(Vec2 world, uint32_t part) const override;
    void fields(rec::Fields& v) override;

  private:
    Rect area() const;  // in units from the pivot
};
