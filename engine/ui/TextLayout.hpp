#pragma once
#include "engine/ui/Font.hpp"

/// A text turned into letters in lines, all in dots. Each step is done again only when what it depends on
/// changed: another colour costs a look at the tags, another width a new search for line ends.
class TextLayout {
  public:
    /// From this byte of the plain text on, letters have this colour, or the text's own.
    struct Span {
        uint32_t at;
        Color color;
        bool own;
    };
    struct Line {
        uint32_t first, end;  // letters
        int width;
    };

    void set(const std::string& source, FontCut cut);
    /// Breaks lines that are longer than `width`; below 0 none is.
    void breakLines(int width);

    const std::string& plain() const { return plain_; }
    const std::vector<Span>& spans() const { return spans_; }
    const std::vector<Letter>& letters() const { return letters_; }
    const std::vector<Line>& lines() const { return broken_.lines; }
    const Font& font() const { return *font_; }
    /// Whether a word was longer than a line.
    bool cutsWords() const { return broken_.cutsWords; }
    int naturalWidth() const { return naturalWidth_; }
    /// From one base line to the next.
    int step() const { return step_; }
    int height() const { return font_->lineHeight + (int(broken_.lines.size()) - 1) * step_; }

  private:
    struct Paragraph {
        uint32_t first, end;  // letters
        uint32_t from, to;    // bytes
        int width;
    };
    void readTags();
    void shape();
    void breakParagraph(const Paragraph& p, int width);
    void findBreaks(const Paragraph& p);
    int widthOf(uint32_t first, uint32_t end) const;

    std::string source_, plain_;
    FontCut cut_{};
    const Font* font_ = nullptr;
    std::vector<Span> spans_;
    std::vector<Letter> letters_;
    std::vector<Paragraph> paragraphs_;
    std::vector<bool> mayBegin_;  // for each letter: may a line begin here? Found when first needed
    int naturalWidth_ = 0, step_ = 0;
    struct Broken {
        int width = -2;
        bool cutsWords = false;
        std::vector<Line> lines;
    };
    Broken broken_, before_;  // a text that may get smaller letters is asked for two widths in turn
};
