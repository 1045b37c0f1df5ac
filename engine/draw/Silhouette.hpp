#pragma once
#include "engine/draw/SpriteRenderer.hpp"

/// Shows a picture through what stands in front of it: once much of it is hidden, its outline lies over all
/// else.
class Silhouette : public Component {
  public:
    Ref<SpriteRenderer> picture;
    Color color{1, 1, 1, 1};
    bool lit = false;  // as dark as what is around it
    /// One of many: others of its kind and size may hide it, or half of them would shine.
    bool crowd = false;
    /// Besides its own, the orders up to this one hold what may hide it if it is large: blasts.
    int under = 0;

    void onEnable() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;

    /// On top of everything that the view holds.
    static void drawAll(const View& view, Batch& batch);

  private:
    float shown_ = 0;  // comes and goes softly
};
