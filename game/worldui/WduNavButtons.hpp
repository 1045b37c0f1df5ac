#pragma once
// The buttons of the bars at the bottom of the HUD, which show whether something is to be done there.
#include "engine/ui/Text.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdHistory.hpp"
#include "game/world/WdSkillKey.hpp"

class RuleService;
class WdBuilding;
class WdBuildingService;
class WdHeroService;
class WdHistoryService;
class WdMaterialService;
class WdUnit;
class World;
class Slider;

class WduNavButton : public Component {
  public:
    virtual void Boot(World& world);
    virtual void Refresh() = 0;

  protected:
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { Refresh(); }
    void OnCode(int code) { Refresh(); }
    void OnSkill(WdSkillKey key) { Refresh(); }
    void OnActionHistory(WdActionHistoryType type) { Refresh(); }
    void OnBuilding(Ref<WdBuilding> building) { Refresh(); }
    Ref<World> world;
};

/// Experience in steps, and a mark for new items.
class WduHeroButton : public WduNavButton {
  public:
    AutoWired<RuleService> ruleService;
    Ref<Slider> expGauge;
    Ref<SceneNode> alertIcon;

    void Boot(World& world) override;
    void Refresh() override;
    /// What the slider shows for a share of the way to the next level.
    static float FillGauge(float rate);
    void fields(rec::Fields& v) override;

  private:
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate);
};

/// Skill points to spend.
class WduSkillButton2 : public WduNavButton {
  public:
    AutoWired<WdHeroService> heroService;
    Ref<Text> remainText;
    Ref<SceneNode> effect;
    Ref<Image> icon;
    Ref<Sprite> hasSkill, noSkill;

    void Boot(World& world) override;
    void Refresh() override;
    void fields(rec::Fields& v) override;
};

class WduUnlockButton : public WduNavButton {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<WdHistoryService> historyService;
    Ref<SceneNode> alertIcon;
    bool canUnlock = false;

    void Boot(World& world) override;
    void Refresh() override;
    void fields(rec::Fields& v) override;
};

class WduBuildButton : public WduNavButton {
  public:
    AutoWired<WdBuildingService> buildingService;
    AutoWired<WdMaterialService> materialService;
    AutoWired<RuleService> ruleService;
    Ref<SceneNode> alertIcon;

    void Boot(World& world) override;
    void Refresh() override;
    void fields(rec::Fields& v) override;

  private:
    bool canBuildSomething() const;
};

/// There while the chest holds boards for the deck.
class WduDeckButton : public WduNavButton {
  public:
    static constexpr int deckMaterial = 14;
    AutoWired<WdMaterialService> materialService;

    void Boot(World& world) override;
    void Refresh() override;
    bool CanBuild() const { return node().active(); }
};
