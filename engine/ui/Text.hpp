#pragma once
#include "engine/ui/Font.hpp"
#include "engine/ui/Graphic.hpp"

ENUM(HorizontalAlign, Left, Center, Right)
ENUM(VerticalAlign, Top, Middle, Bottom)

class TextLayout;

/// A text, with spans in other colours: <color=#RRGGBB>, <color="#RRGGBBAA">, <color='red'> … </color>. They
/// nest. All members may be changed at any time; what didn't change isn't computed again.
class Text : public Graphic {
  public:
    std::string text;
    FontCut font{};
    /// Units of the canvas that one dot of the letters takes: 3 for talk, headings and buttons, 2 for small
    /// print.
    float dot = 3;
    /// Of letters that don't fit into the box otherwise: some languages need more room. 0: they stay as they
    /// are.
    float smallDot = 0;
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
    /// `dot` or, where the text needs it, `smallDot`.
    float usedDot() const;
    /// Whether the box is too narrow for a word.
    bool cutsWords() const;
    /// The text without its tags, as it is shown.
    const std::string& plain() const;

    void draw(UiPainter& painter) override;
    void fields(rec::Fields& v) override;

  private:
    TextLayout& layout() const;
    bool fits() const;
    float heightAt(float dot, float boxWidth) const;
    mutable std::unique_ptr<TextLayout> layout_;
};
