#pragma once
#include <cstdint>
#include <vector>

#include "engine/draw/Material.hpp"
#include "engine/draw/Sprite.hpp"
#include "engine/scene/SceneNode.hpp"

/// Collects textured quads and sends them to the graphics card in as few pieces as their order allows.
/// Pictures of the art kit and letters lie in the same texture: a whole screen is a few pieces.
///
/// Positions are those of the space that the batch was begun with: screen pixels with the origin at the lower
/// left for the interface, art pixels for the world.
class Batch {
  public:
    /// Colour and material as the graphics card wants them; make it once for many quads.
    struct Paint {
        uint32_t color = 0xFFFFFFFF, tint = 0, outline = 0;  // ABGR; alpha of the tint: how grey
        bool glow = false, lit = true;
        Paint() = default;
        explicit Paint(const Color& color) : color(pack(color)) {}
        Paint(const Color& color, const Material& material);
        /// Clamps: 8 bits for each part.
        static uint32_t pack(const Color& c);
        static Color unpack(uint32_t abgr);
        static uint32_t premultiply(uint32_t abgr);
    };

    /// A rectangle of the local space of `to`, filled with a picture or a part of it (in shares from the
    /// lower left, where a repeating picture may go beyond 1).
    void sprite(Sprite& sprite, const Transform2D& to, const Rect& area, const Paint& paint,
                const Rect& part = {0, 0, 1, 1});
    /// Nine-slice: corners keep their size, `pixel` units for each art pixel; sides and middle repeat.
    void sliced(Sprite& sprite, const Transform2D& to, const Rect& area, float pixel, const Paint& paint);
    /// Side by side from the lower left, `pixel` units for each art pixel, the last ones cut.
    void tiled(Sprite& sprite, const Transform2D& to, const Rect& area, float pixel, const Paint& paint);
    void fill(const Transform2D& to, const Rect& area, const Color& color) {
        sprite(*Sprites::white(), to, area, Paint(color));
    }

    /// Corners in the order lower left, lower right, upper right, upper left.
    void quad(uint32_t texture, const Vec2 (&corners)[4], const Uv& uv, const Paint& paint);
    /// Any triangles; colours one for each vertex, multiplied with the paint's, or none.
    void triangles(uint32_t texture, const std::vector<Vec2>& vertices, const std::vector<Vec2>& uvs,
                   const std::vector<uint32_t>& colors, const std::vector<int>& triangles,
                   const Paint& paint);

    /// What follows shows only inside the rectangle, which may be turned, and inside those pushed before.
    void pushClip(const Transform2D& to, const Rect& area);
    /// The same for any shape without dents, in the space of the batch.
    void pushClip(const std::vector<Vec2>& shape);
    void popClip();

    /// The part of the space that fills the target, and whether edges of art pixels are smoothed where they
    /// don't fall on whole pixels of the target.
    void begin(const Rect& view, bool smoothEdges);
    /// Sends everything.
    void end();

    /// Of all batches since the frame began.
    static inline int quads = 0, pieces = 0;

  private:
    struct Vertex {
        float x, y, u, v;
        uint32_t color, tint;
    };
    /// What happens to each pixel, the less the faster: only the picture, only a colour, both multiplied, or
    /// made grey, tinted and outlined, too.
    enum class Mix : uint8_t { Picture, Color, Both, Tinted };
    struct Piece {
        uint32_t texture, outline;
        Mix mix;
        bool glow, lit, smooth, solid;
        uint32_t first, count;  // indices
        float simple;           // pixels that need no multiplication
        bool takes(const Piece& next) const;
    };
    using Polygon = std::vector<Vec2>;
    struct Clip {
        Polygon shape;  // against the clock
        Rect box;
        bool upright = false;  // the shape is the box
    };

    Vertex* room(uint32_t texture, const Paint& paint, size_t vertices, size_t indices, float pixels);
    void polygon(uint32_t texture, const Paint& paint, const Vertex* corners, size_t count);
    void drawPiece(const Piece& piece);
    void clipped(uint32_t texture, const Paint& paint, const Vertex* corners, size_t count);

    std::vector<Vertex> vertices_;
    std::vector<uint32_t> indices_;
    std::vector<Piece> pieces_;
    std::vector<Clip> clips_;
    Rect view_;
    bool smooth_ = false, solid_ = false, plain_ = false;
};
