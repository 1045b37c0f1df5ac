#pragma once
#include <bitset>

#include "engine/draw/Sprite.hpp"

/// The cuts of the game's hand; see art/style.md. Letters that it lacks come from Unifont.
ENUM(FontCut, Text, Bold, Display, Tall)

struct FT_FaceRec_;
struct hb_font_t;
struct hb_buffer_t;

/// The picture of one letter, in dots; `x` and `y` lead from the pen to its lower left corner.
struct Glyph {
    int x = 0, y = 0, width = 0, height = 0, advance = 0;
    int left = 0, right = 0;  // where its dots begin and end, seen from the pen
    Ref<Sprite> dots, rim;    // made when first drawn; the rim is a dot larger on each side
    bool drawn = false;

    /// Gives it no more room than its dots need, and these margins.
    void trim(int before, int after);
};

/// One font file.
class FontFace {
  public:
    /// A size of 0: the one size that a bitmap font has.
    FontFace(const std::string& file, int size);
    explicit operator bool() const { return face_ != nullptr; }
    uint32_t index(uint32_t character) const;
    Glyph& glyph(uint32_t index);
    /// Makes the letter's pictures.
    void draw(Glyph& glyph, uint32_t index);

  private:
    FT_FaceRec_* face_ = nullptr;
    std::unordered_map<uint32_t, Glyph> glyphs_;
};

/// A letter in its place on an endless line.
struct Letter {
    Glyph* glyph;
    uint32_t id;  // in its font
    uint32_t at;  // byte of the text that it stands for
    int x, y;     // shift from the pen
    int advance;  // to the next letter, with kerning
};

/// What the letters of a text are like: Asian ones are as tall as a whole square, and Japanese has its own
/// forms.
enum class Writing { Small, Asian, Japanese };

/// A cut with what fills in behind it. In sentences with Asian letters the tall cut stands for the small
/// ones.
class Font {
  public:
    static Font& get(FontCut cut, Writing writing);
    static Writing writingOf(std::string_view text);

    /// Appends the letters of a text without line feeds.
    void shape(std::string_view text, uint32_t at, std::vector<Letter>& letters) const;
    /// With all its pictures.
    const Glyph& drawn(const Letter& letter) const;

    int ascent = 0, lineHeight = 0;

  private:
    Font(FontCut cut, Writing writing);
    void readKerning(std::string_view cut);
    int kerning(uint32_t before, uint32_t after) const;
    uint32_t find(uint32_t character) const;
    void shapeRun(std::string_view text, size_t from, size_t to, uint32_t at, int script,
                  std::vector<Letter>& letters) const;

    using Pairs = std::bitset<128>;
    Writing writing_;
    std::vector<FontFace*> faces_;
    std::vector<int> steps_;  // one for each line of the kerning table
    std::unordered_map<uint32_t, Pairs> before_, after_;
    hb_font_t* shaper_ = nullptr;
    hb_buffer_t* buffer_ = nullptr;
};
