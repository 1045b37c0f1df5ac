#pragma once
#include "engine/ui/Graphic.hpp"

/// The cuts of the game's hand; see art/style.md. Letters that it lacks come from Unifont.
ENUM(FontCut, Text, Bold, Display, Tall)
ENUM(HorizontalAlign, Left, Center, Right)
ENUM(VerticalAlign, Top, Middle, Bottom)

struct TextLayout;

/// A text, with spans in other colours: <color=#RRGGBB>, <color="#RRGGBBAA">, <color='red'> … </color>. They
/// nest. All members may be changed at any time; what didn't change isn't computed again.
class Text : public Graphic {
  public:
    std::string text;
    FontCut font{};
    /// Units of the canvas that one dot of the letters takes: 3 for talk, headings and buttons, 2 for small
    /// print.
    float dot = 3;
    HorizontalAlign align{};
    VerticalAlign vertical{};
    /// Breaks lines that are longer than the box.
    bool wrap = true;
    /// Lines that don't fit into the height of the box are shown nevertheless.
    bool overflow = true;
    /// One dot all round; see-through: none.
    Color outline{0, 0, 0, 0};

    Text();
    ~Text() override;
    /// Of the longest line as written, whatever the box.
    float preferredWidth() const;
    /// At the present width of the box.
    float preferredHeight() const;
    float preferredHeight(float boxWidth) const;
    /// The text without its tags, as it is shown.
    std::string plain() const;

    void draw(UiPainter& painter) override;
    void fields(rec::Fields& v) override;

  private:
    const TextLayout& layout(float width) const;
    mutable std::shared_ptr<const TextLayout> layout_;
};
