#pragma once
#include "game/world/WdDamageSet.hpp"

class WdUnitActor;

/// What crowd control makes of a unit's looks.
struct WdCcEffectOption {
    Color color{1, 1, 1, 1}, tint{0, 0, 0, 1};
    float opacity = 1;
};

class WdCcEffectPresenter {
  public:
    /// Later effects cover earlier ones. Without any the unit looks as always.
    void Display(WdUnitActor& actor, const std::vector<WdCcEffectType>& effects);
    /// Those of all crowd control that a unit suffers now.
    void DisplayAll(WdUnitActor& actor);
    static WdCcEffectOption Mix(const std::vector<WdCcEffectType>& effects, bool isHero);
};
