#include "effects.hpp"
#include "parts.hpp"
#include <cmath>
#include <string>

namespace {

using R = Ramp;
Look lit(int tone) { return {.tone = tone, .crease = 0, .form = Look::Flat}; }
float wave(float t, float shift = 0) { return std::sin(t * tau + shift); }

// All fly to the right; t runs from 0 to 1, s is the size.

// ---- arrows, bolts and what is thin ---------------------------------------------------------

void shaft(Canvas& c, R tip) {
    c.bar(-7, 0, 11, 1, R::wood, Light).bar(4, -1, 2, 3, tip, Base).bar(6, 0, 2, 1, tip, Light);
}
void arrow(Canvas& c, float, R r, float) {
    shaft(c, r);
    c.bar(-8, -1, 3, 1, R::bone, Base).bar(-8, 1, 3, 1, R::bone, Base);
}
void wick(Canvas& c, float t, R r, float) {   // its tip burns
    shaft(c, R::wood);
    for (int i = 3; i >= 0; --i)
        c.ball(5.5f - i * 2.2f, -0.5f - 0.5f * i + wave(t, i * 1.4f) * 0.6f, 2.6f - i * 0.5f, 2.2f - i * 0.45f, r, lit(i ? 1 - i / 2 : 2));
}
void reed(Canvas& c, float, R r, float) {   // a cattail
    c.bar(-9, 0, 12, 1, r, Light).bar(-7, 1, 4, 1, r, Base).limb({2, 0}, 1.6f, {6, 0}, 1.5f, R::hide, {.tone = 1}).bar(8, 0, 2, 1, r, Light);
}
void shard(Canvas& c, float, R r, float s) {
    c.poly({{-7 * s, 0}, {0, -2.6f * s}, {8 * s, 0}, {0, 2.6f * s}}, r, lit(0))
        .poly({{-7 * s, 0}, {0, -2.6f * s}, {8 * s, 0}}, r, {.tone = 1, .mode = Look::Mark});
}
void needle(Canvas& c, float, R r, float s) { c.limb({-6 * s, 0}, 0.5f, {3 * s, 0}, 1, r).bar(4 * s, 0, 3, 1, R::steel, Shine); }
void feather(Canvas& c, float t, R r, float s) {
    float lift = wave(t) * 0.8f;
    c.poly({{-5 * s, lift}, {-1 * s, -3 * s}, {5 * s, -1.6f * s}, {7 * s, 0}, {2 * s, 1.6f * s}}, r).line({-8 * s, lift}, {6 * s, 0}, R::bone, Light);
}
void hook(Canvas& c, float, R r, float) {
    c.bar(-9, 0, 12, 1, R::bone, Shade).limb({2, 0}, 0.9f, {5, 0}, 0.9f, r).limb({5, 0}, 0.9f, {5, 3}, 0.9f, r).limb({5, 3}, 0.9f, {2, 4}, 0.5f, r);
}
void carrot(Canvas& c, float, R r, float) {
    c.limb({-4, 0}, 2.1f, {6, 0}, 0.5f, r).limb({-5, -1}, 0.7f, {-8, -2}, 0.5f, R::leaf).limb({-5, 1}, 0.7f, {-8, 1.5f}, 0.5f, R::leaf);
}

// ---- what rolls and spins -------------------------------------------------------------------

void ball(Canvas& c, float, R r, float s) { c.ball(0, 0, 3.6f * s, 3.6f * s, r, {.gloss = true}); }
void stone(Canvas& c, float t, R r, float s) {
    c.ball(0, 0, 5 * s, 4.6f * s, r, {.square = 2.7f});
    for (int i = 0; i < 3; ++i) {
        float a = t * tau + i * 2.1f;
        c.ball(std::cos(a) * 2.8f * s, std::sin(a) * 2.6f * s, s, s * 0.8f, r, {.tone = -1, .mode = Look::Mark});
    }
}
void blade(Canvas& c, float t, R r, float s) {
    Canvas::Scope k(c);
    k.turn(t * 360 / 4);
    for (int i = 0; i < 4; ++i) {
        k.turn(90);
        c.poly({{0, -1.5f * s}, {5 * s, -4 * s}, {8 * s, 0}, {3 * s, 0.5f * s}}, r, {.tone = i % 2});
    }
    c.ball(0, 0, 1.8f * s, 1.8f * s, R::ink);
}
void key(Canvas& c, float t, R r, float s) {   // the seed of a sycamore
    Canvas::Scope k(c);
    k.turn(t * 360);
    c.poly({{-2 * s, -1 * s}, {-7 * s, -3 * s}, {-9 * s, 0}, {-6 * s, 2 * s}, {-1 * s, 1 * s}}, r, {.tone = 1}).ball(0, 0, 2.4f * s, 2 * s, R::hide, {.tone = 1});
}
void bone(Canvas& c, float t, R r, float) {
    Canvas::Scope k(c);
    k.turn(t * 360);
    c.limb({-3.5f, 0}, 1.2f, {3.5f, 0}, 1.2f, r);
    for (float x : {-4.5f, 4.5f})
        for (float y : {-1.3f, 1.3f}) c.ball(x, y, 1.5f, 1.5f, r);
}
void flask(Canvas& c, float t, R r, float) {
    Canvas::Scope k(c);
    k.turn(t * 360);
    c.ball(0, 1, 3.8f, 3.8f, r, {.gloss = true}).box(-1.3f, -5.5f, 2.6f, 3, R::wood);
}
void cork(Canvas& c, float t, R r, float s) {
    Canvas::Scope k(c);
    k.turn(wave(t) * 25);
    c.limb({-2.5f * s, 0}, 2.4f * s, {2.5f * s, 0}, 1.9f * s, R::sand).bar(-1, -2, 2, 5, r, Base);
}
void capsule(Canvas& c, float t, R r, float) {
    Canvas::Scope k(c);
    k.turn(t * 360);
    c.ball(0, 0, 3.9f, 3.9f, r, {.gloss = true}).box(-4, 0.5f, 8, 4, R::bone, {.mode = Look::Mark}).bar(0, 0, 1, 1, R::ink, Base);
}
void card(Canvas& c, float t, R r, float) {
    float w = 4 * std::fabs(std::cos(t * 3.14f)) + 1;
    c.box(-w, -3, w * 2, 6, R::bone, lit(1)).box(-w * 0.5f, -1.5f, w, 3, r, lit(0));
}
void candy(Canvas& c, float t, R r, float s) {
    Canvas::Scope k(c);
    k.turn(t * 360);
    k.scale(s, s);
    c.poly({{-8, -3}, {-3, 0}, {-8, 3}}, r).poly({{8, -3}, {3, 0}, {8, 3}}, r).ball(0, 0, 3.8f, 3.4f, r).limb({-1, -4}, 0.7f, {1, 4}, 0.7f, R::bone, {.mode = Look::Mark});
}
void cymbal(Canvas& c, float t, R r, float s) {
    float h = (2.2f + 1.6f * std::fabs(wave(t / 2))) * s;
    c.ball(0, 0, 6 * s, h, r, {.gloss = true}).ball(0, -h * 0.2f, 1.8f * s, h * 0.35f, r, {.tone = -2, .mode = Look::Mark});
}
void tile(Canvas& c, float t, R r, float s) {
    Canvas::Scope k(c);
    k.turn(t * 90);
    c.box(-3.5f * s, -3.5f * s, 7 * s, 7 * s, r).box(-1.2f * s, -1.2f * s, 2.4f * s, 2.4f * s, R::bone, {.mode = Look::Mark});
}
void beet(Canvas& c, float t, R r, float s) {
    Canvas::Scope k(c);
    k.turn(t * 360);
    for (float a : {-0.5f, 0.f, 0.5f}) c.limb({0, -3 * s}, 1, {a * 7 * s, -7 * s}, 0.8f, R::leaf);
    c.ball(0, 0.5f, 4.4f * s, 4 * s, r, {.gloss = true}).limb({0, 4 * s}, 0.9f, {1, 6.5f * s}, 0.4f, r);
}
void seed(Canvas& c, float t, R r, float s) {
    c.limb({-4 * s, wave(t) * 0.6f}, 0.6f, {1 * s, 0}, 2.6f * s, r).bar(1, -1, 1, 1, r, Shine);
}

// ---- wet, hot and airy ----------------------------------------------------------------------

void orb(Canvas& c, float t, R r, float s) {
    for (int i = 3; i > 0; --i) c.ball(-i * 3.f * s, wave(t, float(i)) * 0.8f, s * (3.4f - i * 0.8f), s * (3.4f - i * 0.8f), r, {.tone = -i / 2, .crease = 0});
    c.ball(0, 0, 3.6f * s, 3.6f * s, r, {.tone = 1, .crease = 0}).ball(0.5f * s, -0.3f, 1.6f * s, 1.6f * s, r, lit(2));
}
void spit(Canvas& c, float t, R r, float s) {
    c.limb({-5 * s, wave(t)}, 0.9f * s, {1, 0}, 3 * s, r, {.crease = 0}).ball(1.8f, -1, 0.9f, 0.9f, r, lit(2));
}
void drop(Canvas& c, float t, R r, float s) {
    c.limb({-5 * s, wave(t) * 0.5f}, 0.4f, {0.5f, 0}, 2.3f * s, r, {.crease = 0}).bar(1, -1, 2, 1, r, Shine).ball(-8 * s, -wave(t), 0.8f, 0.8f, r);
}
void comma(Canvas& c, float t, R r, float s) {
    c.limb({-5 * s, 3 * s + wave(t) * 0.6f}, 0.5f, {-1 * s, 1.5f * s}, 1.5f * s, r, {.crease = 0}).ball(1, 0, 2.8f * s, 2.8f * s, r, {.gloss = true}).bar(1, -1, 1, 1, R::bone, Light);
}
void puff(Canvas& c, float t, R r, float s) {
    for (int i = 0; i < 5; ++i) {
        float a = (i + t) * tau / 5, q = s * (2.2f + 0.6f * wave(t, i * 1.9f));
        c.ball(std::cos(a) * 2.6f * s - 0.5f, std::sin(a) * 2.2f * s, q, q, r, {.tone = i % 2, .crease = 0});
    }
}
void breath(Canvas& c, float t, R r, float s) {
    for (int i = 4; i >= 0; --i)
        c.ball(3 - i * 3.2f * s, wave(t, i * 1.7f) * (0.6f + i * 0.3f), s * (4.2f - i * 0.6f), s * (3.8f - i * 0.55f), r, lit(i < 2 ? 1 : i < 3 ? 0 : -1));
    c.ball(3.5f, 0, 2 * s, 1.8f * s, r, lit(2));
}
void bubble(Canvas& c, float t, R r, float s) {
    float q = wave(t) * 0.6f;
    c.ring(0, 0, 5 * s + q, 3.8f * s + q, r, lit(1)).ball(1.6f * s, -1.8f * s, 1.1f, 1.1f, r, lit(2)).dot(-2, 1, r, Light);
}
void jelly(Canvas& c, float t, R r, float s) {
    float q = wave(t) * 0.7f;
    c.ball(0, 0, 4.4f * s + q, 3.8f * s - q, r, {.tone = 1, .square = 2.6f, .gloss = true}).bar(-1, -1, 1, 1, R::ink, Deep).bar(2, -1, 1, 1, R::ink, Deep);
}
void ring(Canvas& c, float t, R r, float s) {
    for (float k : {t, t + 0.5f}) {
        k -= std::floor(k);
        float d = s * (2.5f + 4.5f * k);
        c.ring(0, 0, d, d - 1.3f, r, lit(k < 0.6f ? 2 : 1));
    }
}
void flake(Canvas& c, float t, R r, float s) {
    for (int i = 0; i < 3; ++i) {
        float a = (i + t) * tau / 6, x = std::cos(a) * 4.6f * s, y = std::sin(a) * 4.6f * s;
        c.limb({-x, -y}, 0.6f, {x, y}, 0.6f, r, lit(1)).ball(x * 0.7f, y * 0.7f, 1, 1, r, lit(2)).ball(-x * 0.7f, -y * 0.7f, 1, 1, r, lit(2));
    }
}
void spark(Canvas& c, float t, R r, float s) {
    float q = s * (0.8f + 0.25f * wave(t));
    c.poly({{-6 * q, 0}, {-1.3f * q, -1.3f * q}, {0, -5 * q}, {1.3f * q, -1.3f * q}, {6 * q, 0}, {1.3f * q, 1.3f * q}, {0, 5 * q}, {-1.3f * q, 1.3f * q}}, r, lit(1))
        .ball(0, 0, 1.6f * q, 1.6f * q, r, lit(2));
}
void beam(Canvas& c, float t, R r, float s) {
    float k = 1 + 0.25f * wave(t);
    for (int i = 0; i < 3; ++i) c.box(-48, (i - 3) * s * k, 96, (3 - i) * 2 * s * k, r, lit(i));
}

// ---- what stands on the ground; s is the width in tiles ------------------------------------

void twister(Canvas& c, float t, R r, float s) {
    int rings = 5 + int(s * 1.5f);
    for (int i = 0; i < rings; ++i) {
        float k = float(i + 1) / rings, w = (1.5f + 6 * k) * s, x = wave(t, i * 0.9f) * (1 + 2 * k);
        c.ball(x, -1.5f - i * 3.4f, w, 2.2f, r, {.tone = i % 2, .crease = 1});
    }
}
void puddle(Canvas& c, float t, R r, float s) {
    c.ball(0, 0, 8 * s, 5.4f * s, r, lit(-1)).ball(-s, -0.6f * s, 6 * s, 3.8f * s, r, lit(0));
    for (int i = 0; i < 5; ++i) {
        float a = i * 2.4f, k = t + i * 0.2f, d = s * (2 + i % 3 * 1.6f);
        k -= std::floor(k);
        c.ball(std::cos(a) * d * 1.3f, std::sin(a) * d * 0.7f - k * 3, 1.6f * (1 - k) + 0.5f, 1.6f * (1 - k) + 0.5f, r, lit(k < 0.7f ? 1 : 2));
    }
}

struct Tint {
    R ramp;
    float size = 1;
};
/// Several looks become the clips Idle, Idle2, Idle3 …
struct Shot {
    const char* name;
    int frames, ms;
    void (*draw)(Canvas&, float, R, float);
    std::vector<Tint> looks;
};
const Shot shots[] = {
    // Heroes: the last looks are those of a skill that can't get any better
    {"wick", 4, 60, wick, {{R::fire}, {R::ice}}},
    {"reed", 1, 0, reed, {{R::leaf}, {R::gold}}},
    {"hail", 1, 0, ball, {{R::ice}, {R::violet, 1.2f}}},
    {"key", 6, 45, key, {{R::leaf}, {R::gold, 1.2f}}},
    {"pumice", 4, 70, stone, {{R::bone, 0.8f}, {R::red, 0.9f}}},
    {"icicle", 1, 0, shard, {{R::ice}, {R::violet, 1.2f}}},
    {"splinter", 1, 0, shard, {{R::ice, 0.6f}, {R::violet, 0.7f}}},
    {"bone", 6, 50, bone, {{R::bone}, {R::gold}}},
    {"jar", 6, 60, flask, {{R::leaf}, {R::violet}}},
    {"cork", 4, 50, cork, {{R::red}, {R::gold, 1.2f}}},
    {"crumb", 4, 60, stone, {{R::sand, 0.5f}, {R::gold, 0.55f}}},
    {"carrot", 1, 0, carrot, {{R::fox}, {R::gold}}},
    {"card", 4, 60, card, {{R::red}, {R::gold}, {R::violet}, {R::fire}}},
    {"capsule", 6, 60, capsule, {{R::red}, {R::ice}, {R::leaf}, {R::gold}, {R::violet}}},
    {"beam", 4, 50, beam, {{R::gold, 0.8f}, {R::aqua, 1.1f}}},
    {"breath", 4, 55, breath, {{R::fire, 0.9f}, {R::ice, 1.1f}}},
    {"blade", 4, 40, blade, {{R::steel}, {R::violet, 1.2f}}},
    {"boulder", 4, 80, stone, {{R::stone, 2}, {R::steel, 2.3f}}},
    {"tornado", 6, 60, twister, {{R::sand, 1}, {R::sand, 1.5f}, {R::sand, 2}, {R::sand, 2.6f}, {R::violet, 1}, {R::violet, 1.5f}, {R::violet, 2}, {R::violet, 2.6f}}},
    {"puddle", 5, 110, puddle, {{R::leaf, 1}, {R::leaf, 1.5f}, {R::leaf, 2}, {R::leaf, 2.6f}, {R::violet, 1}, {R::violet, 1.5f}, {R::violet, 2}, {R::violet, 2.6f}}},
    {"bead", 4, 80, orb, {{R::red, 0.8f}, {R::gold, 0.8f}, {R::leaf, 0.8f}, {R::aqua, 0.8f}, {R::blue, 0.8f}, {R::violet, 0.8f}, {R::rose, 0.8f}, {R::fire, 1.1f}}},
    {"jelly", 4, 90, jelly, {{R::rose}, {R::aqua, 1.2f}}},
    {"cymbal", 4, 60, cymbal, {{R::gold}, {R::fire, 1.2f}}},
    {"candy", 6, 60, candy, {{R::rose}, {R::ice}, {R::leaf}, {R::gold}, {R::fire}, {R::rose, 1.3f}, {R::ice, 1.3f}, {R::leaf, 1.3f}, {R::gold, 1.3f}, {R::fire, 1.3f}}},
    // The Steeped, by act
    {"arrow", 1, 0, arrow, {{R::steel}}},
    {"seed", 4, 70, seed, {{R::rose}}},
    {"drupe", 4, 70, seed, {{R::fox, 1.4f}}},
    {"spore", 4, 80, puff, {{R::bone, 0.9f}}},
    {"soot", 4, 80, puff, {{R::ink, 0.9f}}},
    {"flake", 4, 90, flake, {{R::ice, 0.8f}}},
    {"spark", 4, 60, spark, {{R::gold, 0.9f}}},
    {"drip", 4, 80, spit, {{R::leaf, 0.8f}}},
    {"water", 4, 80, drop, {{R::blue}}},
    {"oil", 4, 70, drop, {{R::fire}}},
    {"ticket", 4, 80, card, {{R::plum}, {R::gold}}},
    {"star", 4, 80, spark, {{R::bone, 1.2f}}},
    {"beet", 6, 70, beet, {{R::plum, 1.1f}}},
    {"turnip", 6, 70, beet, {{R::rose, 1.6f}}},
    {"dust", 4, 80, puff, {{R::red, 0.9f}}},
    {"needle", 1, 0, needle, {{R::leaf}}},
    {"salt", 4, 70, stone, {{R::steel, 0.8f}}},
    {"pebble", 4, 60, stone, {{R::pine, 0.6f}}},
    {"spine", 1, 0, shard, {{R::moss, 0.7f}}},
    {"shade", 4, 80, orb, {{R::plum, 0.9f}}},
    {"ember", 4, 60, orb, {{R::fire, 0.7f}}},
    {"thread", 1, 0, needle, {{R::violet}}},
    {"aloe", 1, 0, shard, {{R::pine, 0.8f}}},
    {"heat", 4, 80, ring, {{R::fire}}},
    {"gust", 4, 60, puff, {{R::steel, 1.3f}}},
    {"tile", 4, 70, tile, {{R::fox}}},
    {"slab", 4, 70, tile, {{R::gold, 1.5f}}},
    {"snowball", 1, 0, ball, {{R::steel}}},
    {"frost", 1, 0, arrow, {{R::ice}}},
    {"feather", 4, 80, feather, {{R::stone, 0.9f}}},
    {"iceball", 4, 70, orb, {{R::ice, 1.1f}}},
    {"sound", 4, 80, ring, {{R::gold, 1.1f}}},
    {"hook", 1, 0, hook, {{R::steel}}},
    {"flurry", 4, 90, flake, {{R::steel, 0.9f}}},
    {"wind", 4, 60, puff, {{R::gold, 1.2f}}},
    {"chill", 4, 60, puff, {{R::ice, 1.2f}}},
    {"storm", 4, 60, spark, {{R::violet, 1.3f}}},
    {"miasma", 4, 60, puff, {{R::leaf, 1.2f}}},
    {"snow", 4, 90, flake, {{R::violet, 1.2f}}},
    {"blot", 4, 80, spit, {{R::blue}}},
    {"comma", 4, 90, comma, {{R::ink}}},
    {"quill", 4, 80, feather, {{R::steel, 0.9f}}},
    {"wax", 4, 80, drop, {{R::bone}}},
    {"whisper", 4, 80, ring, {{R::violet}}},
    {"steam", 4, 80, puff, {{R::bone, 1.3f}}},
    {"paint", 4, 80, drop, {{R::red}}},
    {"soup", 4, 80, spit, {{R::fox, 1.2f}}},
    {"ink", 4, 80, spit, {{R::ink, 1.1f}}},
    {"nib", 1, 0, needle, {{R::plum}}},
    {"wine", 4, 80, drop, {{R::plum, 1.5f}}},
    {"tea", 4, 80, drop, {{R::wood, 1.5f}}},
    {"pen", 1, 0, needle, {{R::gold, 1.4f}}},
    {"drizzle", 4, 80, drop, {{R::aqua, 1.5f}}},
    // Pets and things
    {"cannonball", 1, 0, ball, {{R::ink}, {R::fox, 1.2f}}},
};

bool soft(const Shot& s) { return s.draw == beam || s.draw == orb || s.draw == bubble || s.draw == breath || s.draw == ring || s.draw == spark || s.draw == puddle; }

}   // namespace

void makeShots(Book& book) {
    for (const Shot& s : shots)
        for (size_t look = 0; look < s.looks.size(); ++look)
            for (int i = 0; i < s.frames; ++i) {
                Canvas c(112, 112, 56, 64);
                s.draw(c, float(i) / s.frames, s.looks[look].ramp, s.looks[look].size);
                if (!soft(s)) c.outline();
                std::string clip = look ? "/Idle" + std::to_string(look + 1) : "/Idle";
                book.add("fx", std::string("shot/") + s.name + clip + "/" + std::to_string(i), c, s.ms);
            }
}
