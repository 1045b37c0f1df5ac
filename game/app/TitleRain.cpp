/*
 * Draws slanted rain over its rectangle. The number of a drop gives three fixed shares, for its
 * column, its starting height and its pace; time moves it on from there, and it wraps around at
 * the bottom.
 */
#include "game/app/TitleRain.hpp"

#include "engine/ui/Ui.hpp"

REGISTER(TitleRain);

void TitleRain::fields(rec::Fields& v) {
    Graphic::fields(v);
    v("drops", drops)("speed", speed);
}

/// From 0 to 1, always the same for a drop.
static float share(int drop, uint32_t of) {
    uint32_t n = uint32_t(drop + 1) * 0x9E3779B1u ^ of * 0x85EBCA6Bu;
    n = (n ^ n >> 15) * 0x2C1B3C6Du;
    return float((n ^ n >> 12) & 0xFFFF) / 0xFFFF;
}

void TitleRain::draw(UiPainter& p) {
    constexpr float pixel = Ui::artPixel, length = 7 * pixel, slant = 1 / 3.f;
    const Rect box = need(get<UiRect>()).rect();
    // One length more than the box, so a drop has left the bottom entirely before it starts again
    // above the top.
    const float height = box.h + length;
    // Equally dense at any size: a box 1440 by 1280 gets twice the drops.
    const int count = int(float(drops) * box.w * box.h / (720 * 1280));
    for (int i = 0; i < count; ++i) {
        // Each drop has a place and a pace of its own, so nothing needs to be remembered.
        const float x = share(i, 1), y = share(i, 2), pace = speed * (0.8f + 0.4f * share(i, 3));
        const float fallen = float(std::fmod(y * height + pace * Time::real, height));
        // One unit to the left for three down, wrapped at the width.
        const float left = std::fmod(x * box.w + (height - fallen) * slant, box.w);
        for (int part = 0; part < 3; ++part) {
            const float down = fallen - float(part) * length / 3;
            const Vec2 at{std::floor((left + float(part) * pixel) / pixel) * pixel,
                          std::floor(down / pixel) * pixel};
            p.batch.sprite(*Sprites::white(), p.to, {box.x + at.x, box.max().y - at.y, pixel, length / 3},
                           p.paint(color, material));
        }
    }
}
