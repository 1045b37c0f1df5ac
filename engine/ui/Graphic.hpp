#pragma once
#include "engine/draw/Batch.hpp"
#include "engine/ui/UiRect.hpp"

/// What a graphic draws with: its own space, and what stands above it in the tree.
struct UiPainter {
    Batch& batch;
    Transform2D to;  // from the rectangle's own space to screen pixels
    float alpha = 1;
    Rect visible;  // of the screen, inside all masks

    /// False: nothing of this area shows.
    bool sees(const Rect& area) const;
    Batch::Paint paint(Color color, const Material& material) const {
        color.a *= alpha;
        return Batch::Paint(color, material);
    }
};

/// What is drawn in a rectangle. All members may be changed at any time.
class Graphic : public Component {
  public:
    /// Multiplied. Parts above 1 are clamped only when drawn.
    Color color;
    /// Another look: grey, tinted, with an outline of one art pixel.
    Material material;
    /// Takes the pointer: what lies beneath gets nothing.
    bool hits = true;

    virtual void draw(UiPainter& painter) = 0;
    void onCreate() override;
    void fields(rec::Fields& v) override;
};

/// Stretch: over the whole rectangle; a picture with a border keeps its corners. Own: in its own size, in the
/// middle; where that is too large, with fewer units for each art pixel. Tile: side by side, moved by the
/// material's offset.
ENUM(ImageFit, Stretch, Own, Tile)
ENUM(FillFrom, Left, Right, Bottom, Top, Circle)

class Image : public Graphic {
  public:
    /// None: a plain area in its colour.
    Ref<Sprite> sprite;
    ImageFit fit{};
    /// The shown part, 0 to 1; in a circle it grows clockwise from the top.
    float fillAmount = 1;
    FillFrom fillFrom{};

    void draw(UiPainter& painter) override;
    void fields(rec::Fields& v) override;
};

/// A picture made while the game runs: a map, a photograph.
class RawImage : public Graphic {
  public:
    Ref<Texture> texture;
    /// The shown part, in shares of the texture from its lower left.
    Rect part{0, 0, 1, 1};
    void draw(UiPainter& painter) override;
    void fields(rec::Fields& v) override;

  private:
    Ref<Texture> shown_;
    Ref<Sprite> sprite_;
};

/// Shows a value by filling an image.
class Slider : public Component {
  public:
    /// Above 1 it is shown full.
    float value = 0;
    Ref<Image> fill;
    void onLate() override;
    void fields(rec::Fields& v) override;
};
