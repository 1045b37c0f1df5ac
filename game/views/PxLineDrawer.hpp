#pragma once
#include "engine/scene/Component.hpp"

class MeshRenderer;

/// A piece of a line, in pixels from its start.
struct PxLine {
    bool ready = false;
    int sx = 0, sy = 0, ex = 0, ey = 0;
    int width() const { return ex - sx; }
    int height() const { return ey - sy; }
    int size() const { return std::max(width(), height()); }
};

/// Draws a straight line of whole pixels from its node, beside a MeshRenderer. The line is made of tiles of
/// 8 x 8 pixels: the picture holds one for every slope.
class PxLineDrawer : public Component {
  public:
    int pixelPerUnit = 16;
    Color _color;
    Color color;  // of the next drawing
    std::vector<PxLine> lines;

    /// Shows from the next drawing on.
    void SetColor(Color color) { this->color = color; }
    void LineTo(Vec2 to);
    void Bresenham(int toX, int toY);

    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    void Display(Vec2 offset, bool yFlip);
    void Calculate(const PxLine& line);
    Ref<MeshRenderer> rd;
};
