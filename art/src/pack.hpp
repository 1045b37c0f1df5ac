#pragma once
#include <cstdint>

// The file "pictures.pack", from which the game draws: all frames with their names, sorted, and all grounds.
// Numbers are little-endian; a Part names bytes of the file.
namespace pack {

constexpr uint32_t version = 0x4D5A5031;

struct Part {
    uint32_t at = 0, count = 0;
};

struct Head {
    uint32_t version = pack::version;
    Part colours;    // up to 256 of RGBA
    Part pixels;     // numbers of colours, the upper row first
    Part texts;      // characters that a Text is cut from
    Part frames;     // Frame, sorted by name
    Part anchors;    // Anchors
    Part shots;      // Point
    Part grounds;    // Ground
    Part rules;      // Rule
    Part near;       // Near
    Part pictures;   // uint32_t: numbers of frames
};

struct Text {
    uint32_t at = 0, length = 0;
};
struct Point {
    int16_t x, y;
};

struct Frame {
    Text name, sheet, event;
    uint32_t pixels;
    uint16_t width, height;
    Point pivot;   // from the upper left, y down
    uint16_t ms, slice;
    uint32_t alone;   // has a texture of its own, so that it can repeat
    uint32_t tile;    // its edges go on beyond it
};

struct Anchors {
    Text name;
    Point body, balloon, spawn, melee;   // from the pivot, y down
    uint32_t shots, shotCount;
};

struct Ground {
    Text name, layer, under;
    uint32_t code, blocks, output, ms;   // output: 0 single, 1 random, 2 animation
    uint32_t rules, ruleCount;
};
struct Rule {
    uint32_t near, nearCount, pictures, pictureCount;
};
struct Near {
    int8_t x, y, is, unused = 0;
};

}   // namespace pack
