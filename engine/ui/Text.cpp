#include "engine/ui/Text.hpp"

#include "engine/ui/TextLayout.hpp"

REGISTER(Text);

Text::Text() {
    hits = false;
    color = {0x25 / 255.f, 0x1D / 255.f, 0x40 / 255.f, 1};
}
Text::~Text() = default;

void Text::fields(rec::Fields& v) {
    Graphic::fields(v);
    v("text", text)("font", font)("dot", dot)("smallDot", smallDot)("align", align)("vertical", vertical)(
        "wrap", wrap);
    v("overflow", overflow)("outline", outline);
}

TextLayout& Text::layout() const {
    if (!layout_) layout_ = std::make_unique<TextLayout>();
    layout_->set(text, font);
    return *layout_;
}

/// Boxes made to measure may be a little too small by rounding.
static int toDots(float units, float dot) { return int(std::clamp(units / dot + 0.01f, 0.f, 1e6f)); }

const std::string& Text::plain() const { return layout().plain(); }
float Text::preferredWidth() const { return float(layout().naturalWidth()) * usedDot(); }
float Text::preferredHeight() const { return preferredHeight(need(get<UiRect>()).size().x); }
float Text::preferredHeight(float boxWidth) const { return heightAt(usedDot(), boxWidth); }

float Text::heightAt(float dot, float boxWidth) const {
    TextLayout& l = layout();
    l.breakLines(wrap ? toDots(boxWidth, dot) : -1);
    return float(l.height()) * dot;
}

float Text::usedDot() const { return smallDot > 0 && !fits() ? smallDot : dot; }

bool Text::cutsWords() const {
    preferredHeight();
    return layout().cutsWords();
}

bool Text::fits() const {
    const Vec2 box = need(get<UiRect>()).size();
    const bool high = heightAt(dot, box.x) > box.y + 0.01f;
    return !high && (wrap ? !layout().cutsWords() : layout().naturalWidth() <= toDots(box.x, dot));
}

namespace {
/// Writes the letters of a text, or only their rims, line by line.
class Pen {
    const Text& text_;
    const TextLayout& layout_;
    UiPainter& painter_;
    const float dot_;
    const bool rim_;
    size_t span_ = 0;  // the one that comes next
    Batch::Paint paint_ = paint();

    Batch::Paint paint() const {
        const TextLayout::Span* now = span_ > 0 ? &layout_.spans()[span_ - 1] : nullptr;
        Color c = !now || now->own ? text_.color : now->color;
        if (now && !now->own) c.a *= text_.color.a;
        if (rim_) c = text_.outline.withAlpha(text_.outline.a * c.a);
        return painter_.paint(c, text_.material);
    }

    /// Letters begin on whole pixels, so that all their dots are alike.
    Vec2 onPixel(Vec2 at) const {
        const Transform2D& to = painter_.to;
        if (to.b != 0 || to.c != 0 || to.a <= 0 || to.d <= 0) return at;
        Vec2 screen = to.apply(at);
        return at + Vec2{(std::round(screen.x) - screen.x) / to.a, (std::round(screen.y) - screen.y) / to.d};
    }

    void write(const Letter& letter, Vec2 at) {
        const auto& spans = layout_.spans();
        if (span_ < spans.size() && letter.at >= spans[span_].at) {
            while (span_ < spans.size() && letter.at >= spans[span_].at) ++span_;
            paint_ = paint();
        }
        const Glyph& g = layout_.font().drawn(letter);
        if (!g.dots || !(paint_.color >> 24)) return;
        const int more = rim_ ? 1 : 0;
        at += Vec2{float(letter.x + g.x - more), float(letter.y + g.y - more)} * dot_;
        Vec2 size = Vec2{float(g.width + 2 * more), float(g.height + 2 * more)} * dot_;
        painter_.batch.sprite(rim_ ? *g.rim : *g.dots, painter_.to, {at.x, at.y, size.x, size.y}, paint_);
    }

  public:
    Pen(const Text& text, const TextLayout& layout, float dot, UiPainter& painter, bool rim)
        : text_(text), layout_(layout), painter_(painter), dot_(dot), rim_(rim) {}

    /// `left`: where the box begins, on the base line.
    void write(const TextLayout::Line& line, Vec2 left, float boxWidth) {
        // The last letter's gap to the next one doesn't count.
        float free = boxWidth - float(line.width - 1) * dot_;
        if (text_.align == HorizontalAlign::Center) left.x += free / 2;
        if (text_.align == HorizontalAlign::Right) left.x += free;
        Vec2 at = onPixel(left);
        for (uint32_t n = line.first; n < line.end; ++n) {
            const Letter& letter = layout_.letters()[n];
            write(letter, at);
            at.x += float(letter.advance) * dot_;
        }
    }
};
}  // namespace

void Text::draw(UiPainter& painter) {
    const float dot = usedDot();
    if (text.empty() || dot <= 0) return;
    Rect box = need(get<UiRect>()).rect();
    TextLayout& l = layout();
    l.breakLines(wrap ? toDots(box.w, dot) : -1);
    size_t lines = l.lines().size();
    float lineStep = float(l.step()) * dot, height = float(l.height()) * dot;
    if (!overflow)
        for (; lines > 0 && height > box.h + 0.01f; --lines) height -= lineStep;

    float top = box.y + box.h;
    if (vertical == VerticalAlign::Middle) top -= (box.h - height) / 2;
    if (vertical == VerticalAlign::Bottom) top -= box.h - height;
    float baseLine = top - float(l.font().ascent) * dot;

    // All rims first: none covers a neighbour.
    for (bool rim : {true, false}) {
        if (rim && outline.a <= 0) continue;
        Pen pen(*this, l, dot, painter, rim);
        for (size_t i = 0; i < lines; ++i)
            pen.write(l.lines()[i], {box.x, baseLine - float(i) * lineStep}, box.w);
    }
}
