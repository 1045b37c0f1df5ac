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
    v("text", text)("font", font)("dot", dot)("align", align)("vertical", vertical)("wrap", wrap);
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
float Text::preferredWidth() const { return float(layout().naturalWidth()) * dot; }
float Text::preferredHeight() const { return preferredHeight(need(get<UiRect>()).size().x); }
float Text::preferredHeight(float boxWidth) const {
    TextLayout& l = layout();
    l.breakLines(wrap ? toDots(boxWidth, dot) : -1);
    return float(l.height()) * dot;
}

void Text::draw(UiPainter& painter) {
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

    // All rims first: none covers a neighbour.
    const Transform2D& to = painter.to;
    bool upright = to.b == 0 && to.c == 0;
    for (bool rim : {true, false}) {
        if (rim && outline.a <= 0) continue;
        size_t span = 0;
        const auto& spans = l.spans();
        auto paintFrom = [&](size_t next) {
            Color c = next == 0 || spans[next - 1].own ? color : spans[next - 1].color;
            if (next > 0 && !spans[next - 1].own) c.a *= color.a;
            if (rim) c = outline.withAlpha(outline.a * c.a);
            return painter.paint(c, material);
        };
        Batch::Paint paint = paintFrom(0);
        for (size_t i = 0; i < lines; ++i) {
            const TextLayout::Line& line = l.lines()[i];
            Vec2 pen{box.x, top - float(l.font().ascent) * dot - float(i) * lineStep};
            // The last letter's gap to the next one doesn't count.
            float free = box.w - float(line.width - 1) * dot;
            if (align == HorizontalAlign::Center) pen.x += free / 2;
            if (align == HorizontalAlign::Right) pen.x += free;
            // Letters begin on whole pixels, so that all their dots are alike.
            if (upright && to.a > 0 && to.d > 0) {
                Vec2 at = to.apply(pen);
                pen += Vec2{(std::round(at.x) - at.x) / to.a, (std::round(at.y) - at.y) / to.d};
            }
            for (uint32_t n = line.first; n < line.end; ++n) {
                const Letter& letter = l.letters()[n];
                if (span < spans.size() && letter.at >= spans[span].at) {
                    while (span < spans.size() && letter.at >= spans[span].at) ++span;
                    paint = paintFrom(span);
                }
                const Glyph& g = l.font().drawn(letter);
                if (g.dots && paint.color >> 24) {
                    int more = rim ? 1 : 0;
                    Vec2 at = pen + Vec2{float(letter.x + g.x - more), float(letter.y + g.y - more)} * dot;
                    Vec2 size = Vec2{float(g.width + 2 * more), float(g.height + 2 * more)} * dot;
                    painter.batch.sprite(rim ? *g.rim : *g.dots, to, {at.x, at.y, size.x, size.y}, paint);
                }
                pen.x += float(letter.advance) * dot;
            }
        }
    }
}
