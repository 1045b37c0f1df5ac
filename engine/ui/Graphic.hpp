#pragma once
#include "engine/ui/UiRect.hpp"

class Sprite;
class Texture;
class Material;
class UiPainter;

/// What is drawn in a rectangle. All members may be changed at any time.
class Graphic : public Component {
  public:
    /// Multiplied. Parts above 1 are clamped only when drawn.
    Color color;
    /// Another look, like grey or blueprint; none: the plain one.
    Ref<Material> material;
    /// Takes the pointer: what lies beneath gets nothing.
    bool hits = true;

    virtual void draw(UiPainter& painter) = 0;
    void fields(rec::Fields& v) override;
};

/// Stretch: over the whole rectangle; a picture with a border keeps its corners. Own: in its own size, in the
/// middle. Inside: as large as fits in whole art pixels. Tile: repeated from the upper left.
ENUM(ImageFit, Stretch, Own, Inside, Tile)
ENUM(FillFrom, Left, Right, Bottom, Top, Circle)

class Image : public Graphic {
  public:
    /// None: a plain area in its colour.
    Ref<Sprite> sprite;
    ImageFit fit{};
    /// The shown part, 0 to 1; in a circle it grows clockwise from the top.
    float fillAmount = 1;
    FillFrom fillFrom{};
    /// For repeated pictures, in units; goes round.
    Vec2 offset;
    /// One art pixel all round; see-through: none.
    Color outline{0, 0, 0, 0};

    /// Makes the rectangle as large as the picture.
    void setNativeSize();
    void draw(UiPainter& painter) override;
    void fields(rec::Fields& v) override;
};

/// A picture made while the game runs: a map, a photograph.
class RawImage : public Graphic {
  public:
    Ref<Texture> texture;
    /// The shown part, in fractions of the texture from its upper left.
    Rect part{0, 0, 1, 1};
    void draw(UiPainter& painter) override;
    void fields(rec::Fields& v) override;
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
