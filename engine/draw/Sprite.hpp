#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Texture.hpp"

/// One picture of the art kit, or one made by code. Authored files name it: `sprite: ui/panel/paper`.
/// 16 pixels are one unit of the world.
class Sprite : public Object {
  public:
    static constexpr float pixelsPerUnit = 16;

    std::string name;
    Vec2 size;          // in pixels
    Vec2 pivot;         // in pixels from the lower left corner
    int border = 0;     // of a nine-slice picture, in pixels
    int ms = 0;         // how long it shows in its clip
    std::string event;  // what its clip raises when it appears
    bool repeats = false;

    /// Picture of the whole texture or of a part of it, in pixels from the lower left; pivot in its middle.
    static Ref<Sprite> of(const Ref<Texture>& texture, Rect part = {});
    /// Small picture that lies beside those of the art kit, so that both are drawn in one go: letters.
    /// Pixels are RGBA, the upper row first. It is never freed.
    static Ref<Sprite> fromPixels(int width, int height, const uint32_t* rgba);
    /// For authored files.
    static Ref<Sprite> byName(std::string_view name);

    /// Where its pixels lie on the graphics card; they are sent there at the first use.
    struct Spot {
        uint32_t texture = 0;  // the name that OpenGL knows it by
        Uv uv;
        bool solid = false;  // surely hides what lies behind
    };
    const Spot& spot() {
        if (placed_ != age || texture_) place();
        return spot_;
    }
    /// Of a nine-slice picture: whether sides and middle look the same when stretched as when repeated.
    bool stretches();
    /// Of such a one: whether it is only a frame, with nothing inside.
    bool hollow() { return stretches() && hollow_; }
    /// The smallest shape without dents around what is visible of it, in shares of its size from the lower
    /// left.
    const std::vector<Vec2>& outline();
    /// Whether something is drawn there, in pixels from the lower left corner.
    bool isSolid(Vec2 pixel) const;
    /// Grows when a new window loses what the graphics card knew.
    static inline uint32_t age = 1;

  private:
    std::vector<Vec2> outline_;
    friend struct Pictures;
    void place();

    Spot spot_;
    uint32_t placed_ = 0;
    int8_t stretches_ = -1;  // not yet known
    bool hollow_ = false;
    int frame_ = -1;                // in the pack of the art kit
    std::vector<uint32_t> pixels_;  // made by code
    Ref<Texture> texture_;
    Rect part_;
};

/// Points that the game hangs things on, in world units from the pivot of a creature or thing.
struct SpriteAnchors {
    Vec2 body, balloon, spawn, melee;
    std::vector<Vec2> shots;  // where projectiles leave, in the order of their numbers
};

/// All pictures of the art kit.
class Sprites {
  public:
    /// None for an unknown name.
    static Ref<Sprite> find(std::string_view name);
    /// An unknown name is logged once, and a picture stands in that nobody overlooks.
    static Ref<Sprite> get(std::string_view name);
    /// All whose names begin with "path/", or all of a sheet ("World/Material/Material"); numbers count as
    /// such: …/2 before …/10.
    static std::vector<Ref<Sprite>> under(std::string_view path);
    /// Cell of an icon sheet: Material, Skill, Building …. None where it is empty.
    static Ref<Sprite> cell(std::string_view sheet, int number);
    /// A single white pixel, to be stretched; authored files name it "white".
    static const Ref<Sprite>& white();
    /// By family and code: "enemy/105". None for a thing without such points.
    static const SpriteAnchors* anchors(std::string_view name);
};
