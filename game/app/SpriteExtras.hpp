#pragma once
#include "engine/draw/SpriteRenderer.hpp"

/// Draws the picture beside it once more, over the first time and in a look of its own.
class DualSpriteRenderer : public Drawable {
  public:
    Material _material;

    void collect(View& view) override;
    void draw(const View& view, Batch& batch, uint32_t part) override;
    void fields(rec::Fields& v) override { v("_material", _material); }

  private:
    Ref<SpriteRenderer> first;
};

/// Marks a camera for pictures of the game.
class ScreenshotCamera : public Component {
  public:
    int no = 0;
    void fields(rec::Fields& v) override { v("no", no); }
};
