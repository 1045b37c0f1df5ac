#pragma once
#include "engine/draw/Drawable.hpp"

/// Triangles that code builds anew whenever it likes, in the local space of the node, seen from both sides.
class MeshRenderer : public Drawable {
  public:
    std::vector<Vec3> vertices;
    std::vector<int> triangles;
    std::vector<Vec2> uvs;      // of the texture, or of the sprite
    std::vector<Color> colors;  // one for each vertex, or none at all
    Ref<Texture> texture;
    Ref<Sprite> sprite;  // instead of a texture; neither: plain colours
    Material material;

    void clear();

    void collect(View& view) override;
    void draw(const View& view, Batch& batch, uint32_t part) override;
    void fields(rec::Fields& v) override;
};
