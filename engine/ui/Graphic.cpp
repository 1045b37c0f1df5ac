/*
 * Draws pictures into the rectangles of UI nodes. Image::draw() drops what can't be seen and sets
 * clips for a partial fill; drawWhole() then chooses between own size, tiles, slices and
 * stretching. The full picture is drawn under the clip, so a half-filled bar shows half of it, not
 * a squeezed one. A Slider draws nothing itself and only passes its value on to an Image.
 */
#include "engine/ui/Graphic.hpp"

#include "engine/ui/Ui.hpp"

REGISTER(Image);
REGISTER(RawImage);
REGISTER(Slider);

void Graphic::fields(rec::Fields& v) { v("color", color)("material", material)("hits", hits); }

void Graphic::onCreate() {
    if (!get<UiRect>())
        log::error(str(componentClass().name, " of \"", node().name,
                       "\" needs a UiRect beside it, or it doesn't show"));
}

void Image::fields(rec::Fields& v) {
    Graphic::fields(v);
    v("sprite", sprite)("fit", fit)("fillAmount", fillAmount)("fillFrom", fillFrom);
}

/// The place of a picture in its own size. Pixels keep whole units, or become uneven.
static Rect ownPlace(const Rect& box, Vec2 pixels) {
    // Shrinks in whole steps, never below 1, so a picture can still exceed a small box. If the
    // unit starts at 3, a 30 x 10 picture in a 70 x 40 box falls to 2, is 60 x 20 and stands 5 and
    // 10 in.
    float unit = Ui::artPixel;
    while (unit > 1 && (pixels.x * unit > box.w + 0.5f || pixels.y * unit > box.h + 0.5f)) --unit;
    Vec2 size = pixels * unit;
    Vec2 free = (box.size() - size) / 2;
    return {box.x + std::round(free.x), box.y + std::round(free.y), size.x, size.y};
}

static void drawTiles(const UiPainter& p, Sprite& sprite, const Rect& box, Vec2 offset,
                      const Batch::Paint& paint) {
    Vec2 tile = sprite.size * Ui::artPixel;
    if (tile.x <= 0 || tile.y <= 0) return;
    // Whole tiles make no difference, so only the fraction counts: an offset of -0.25 becomes 0.75
    // of a tile.
    Vec2 shift{(offset.x - std::floor(offset.x)) * tile.x, (offset.y - std::floor(offset.y)) * tile.y};
    if (shift == Vec2{}) return p.batch.tiled(sprite, p.to, box, Ui::artPixel, paint);
    p.batch.pushClip(p.to, box);
    // Begins before the box by the shift and grows by as much, so the far edges stay; the clip
    // hides the surplus.
    p.batch.tiled(sprite, p.to, {box.x - shift.x, box.y - shift.y, box.w + shift.x, box.h + shift.y},
                  Ui::artPixel, paint);
    p.batch.popClip();
}

static void drawWhole(const UiPainter& p, const Image& image, const Rect& box) {
    Batch::Paint paint = p.paint(image.color, image.material);
    if (!image.sprite) return p.batch.sprite(*Sprites::white(), p.to, box, paint);
    Sprite& sprite = *image.sprite;
    if (image.fit == ImageFit::Own) return p.batch.sprite(sprite, p.to, ownPlace(box, sprite.size), paint);
    if (image.fit == ImageFit::Tile) return drawTiles(p, sprite, box, image.material.offset, paint);
    if (sprite.border > 0) return p.batch.sliced(sprite, p.to, box, Ui::artPixel, paint);
    p.batch.sprite(sprite, p.to, box, paint);
}

/// The part of the box that a clock hand has passed: shapes without dents, a quarter each at most.
static std::vector<std::vector<Vec2>> sectors(const UiPainter& p, const Rect& box, float amount) {
    std::vector<std::vector<Vec2>> all;
    // The full diagonal is long enough: a quarter's straight outer edge comes as near as 0.71 of
    // it to the centre, while the box's corners lie at 0.5.
    float radius = box.size().length();
    auto at = [&](float turn) {
        float angle = turn * 2 * float(M_PI);
        return p.to.apply(box.center() + Vec2{std::sin(angle), std::cos(angle)} * radius);
    };
    // An amount of 0.6 gives 0 to 0.25, 0.25 to 0.5 and 0.5 to 0.6.
    for (float from = 0; from < amount; from += 0.25f)
        all.push_back({p.to.apply(box.center()), at(from), at(std::min(from + 0.25f, amount))});
    return all;
}

void Image::draw(UiPainter& p) {
    Rect box = need(get<UiRect>()).rect();
    if (fillAmount <= 0 || color.a <= 0 || !p.sees(box)) return;
    if (fillAmount >= 1) return drawWhole(p, *this, box);
    if (fillFrom == FillFrom::Circle) {
        for (const auto& sector : sectors(p, box, fillAmount)) {
            p.batch.pushClip(sector);
            drawWhole(p, *this, box);
            p.batch.popClip();
        }
        return;
    }
    Rect part = box;
    bool across = fillFrom == FillFrom::Left || fillFrom == FillFrom::Right;
    (across ? part.w : part.h) *= fillAmount;
    // The part keeps the box's origin unless it fills from the far side: a quarter of a width of
    // 80 is 20, so x moves by 60.
    if (fillFrom == FillFrom::Right) part.x += box.w - part.w;
    if (fillFrom == FillFrom::Top) part.y += box.h - part.h;
    p.batch.pushClip(p.to, part);
    drawWhole(p, *this, box);
    p.batch.popClip();
}

void RawImage::fields(rec::Fields& v) {
    Graphic::fields(v);
    v("part", part);
}

void RawImage::draw(UiPainter& p) {
    if (!texture) return;
    if (!sprite_ || shown_ != texture) {
        shown_ = texture;
        sprite_ = Sprite::of(texture);
    }
    p.batch.sprite(*sprite_, p.to, need(get<UiRect>()).rect(), p.paint(color, material), part);
}

void Slider::fields(rec::Fields& v) { v("value", value)("fill", fill); }

void Slider::onLate() {
    if (fill) fill->fillAmount = std::clamp(value, 0.f, 1.f);
}

bool UiPainter::sees(const Rect& area) const {
    // The transform may turn the area, so all four corners count. The upright box around them can
    // let through something just out of view, but drops nothing visible.
    Vec2 corners[] = {to.apply(area.min()), to.apply({area.x, area.y + area.h}), to.apply(area.max()),
                      to.apply({area.x + area.w, area.y})};
    Vec2 low = corners[0], high = corners[0];
    for (Vec2 c : corners) {
        low = {std::min(low.x, c.x), std::min(low.y, c.y)};
        high = {std::max(high.x, c.x), std::max(high.y, c.y)};
    }
    return low.x < visible.x + visible.w && low.y < visible.y + visible.h && high.x > visible.x &&
           high.y > visible.y;
}
