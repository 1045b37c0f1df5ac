#pragma once
#include "game/world/WdUnit.hpp"

class WdCamera;

/// A picture of several people, with room over their heads for what they say.
class WdSceneShot : public Object, public WdICamTarget {
  public:
    std::vector<Ref<WdUnit>> people;
    float zoom = 1;

    /// Whether all of them find room at `zoom`, or from not too far away. `part` of the height isn't covered.
    bool Frame(const WdCamera& camera, float zoom, float part);

    Vec3 camFocusPos() const override;
    Vec3 talkBoxPos() const override { return camFocusPos(); }

  private:
    Rect bounds() const;
};
