#pragma once
// The HUD makes room for what has to be seen, wherever that stands and however large the window is.
#include "engine/core/Vec.hpp"
#include "engine/scene/Component.hpp"

class CanvasGroup;

/// On whatever nothing may cover, in the world or over it.
class WduInSight : public Component {
  public:
    /// On the screen, in pixels; empty while it isn't drawn.
    Rect bounds() const;
    void onEnable() override;
    void onDisable() override;

    static inline std::vector<Ref<WduInSight>> all;
};

/// A box of the HUD that fades while it lies over one of those. Needs a CanvasGroup.
class WduMakingRoom : public Component {
  public:
    void onCreate() override;
    void onFrame() override;

  private:
    bool covers() const;
    Ref<CanvasGroup> group;
};
