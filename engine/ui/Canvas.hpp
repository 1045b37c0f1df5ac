#pragma once
#include "engine/ui/UiRect.hpp"

class Sprite;

/// The outermost canvas covers the screen, over the world: places in it are screen pixels. Canvases inside it
/// can be switched off alone (setEnabled): what is below is then neither drawn nor touched, but lives on.
class Canvas : public Component {
  public:
    /// Screen pixels per unit. Counts for an outermost canvas only.
    float scaleFactor = 1;
    /// Outermost canvases with a higher order lie above.
    int order = 0;

    void onEnable() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;
};

/// Fades all that is below and keeps the pointer away from it.
class CanvasGroup : public Component {
  public:
    float alpha = 1;
    bool hits = true;
    void fields(rec::Fields& v) override;
};

/// Switched off, it keeps the pointer away from its node and all below.
class HitTester : public Component {};

/// Shows of its children only what lies inside its own rectangle, or inside the outline of a picture as large
/// as the rectangle. It may turn, and they may turn inside it.
class ClipMask : public Component {
  public:
    /// A shape without dents; none: the rectangle.
    Ref<Sprite> shape;
    void fields(rec::Fields& v) override;
};
