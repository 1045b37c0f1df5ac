#pragma once
#include "engine/ui/Text.hpp"
#include "game/app/GoPooler.hpp"

class WdDamageSet;
class WdUnit;
class World;
class WorldService;

/// A number that pops up over a unit, rises and fades.
class WduDamageLabel : public GoItem {
  public:
    AutoWired<WorldService> worldService;
    Ref<Text> text;
    Color fromColor, toColor;

    /// `aside`: how far to the right of the middle.
    void Boot(int damage, Ref<WdUnit> target, float aside = 0);
    bool IsAt(const WdUnit& unit, float aside) const { return target == &unit && this->aside == aside; }
    /// With commas: 1,234,567.
    static std::string Format(int damage);
    /// Where the unit is, in units of the layer.
    virtual Vec2 GetTargetPosition() const;
    void fields(rec::Fields& v) override;

  private:
    Routine<> trace();
    Routine<> play();
    Ref<WdUnit> target;
    float aside = 0;
    Handle<> traceRoutine;
};

/// Shows every hit on enemies and heroes.
class WduDamageBox : public Component {
  public:
    AutoWired<GoPooler> goPooler;
    Ref<WduDamageLabel> moldEnemy, moldHero;
    Ref<SceneNode> content;

    void Boot(World& world);
    void OnAttack(Ref<WdDamageSet> set);
    void fields(rec::Fields& v) override;

  private:
    float freePlace(const WdUnit& unit) const;
    Ref<World> world;
};
