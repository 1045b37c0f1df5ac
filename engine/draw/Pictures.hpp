#pragma once
// Shared by the sources of this folder only.
#include <span>
#include <string_view>
#include <vector>

#include "art/src/pack.hpp"
#include "engine/draw/Sprite.hpp"

/// The file with all pictures, and the sprites made of it so far.
struct Pictures {
    std::span<const uint32_t> colours, pictures;
    std::span<const uint8_t> pixels;
    std::span<const char> texts;
    std::span<const pack::Frame> frames;
    std::span<const pack::Anchors> anchors;
    std::span<const pack::Point> shots;
    std::span<const pack::Ground> grounds;
    std::span<const pack::Rule> rules;
    std::span<const pack::Near> near;
    std::vector<Ref<Sprite>> sprites;

    Pictures();
    static Pictures& all();

    std::string_view text(pack::Text t) const { return {texts.data() + t.at, t.length}; }
    uint32_t pixel(const pack::Frame& f, size_t i) const { return colours[pixels[f.pixels + i]]; }
    int number(std::string_view name) const;  // -1: unknown
    Ref<Sprite> sprite(int number);
};
