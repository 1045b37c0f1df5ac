#pragma once
// The buttons of the HUD's bars, which show whether something is to be done there.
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
class WdSpritePooler;
class WdUnit;
class WduAnimButton;
class World;
struct WdEventBus;

class WduNavButton : public Component {
  public:
    void Boot(World& world);
    virtual void Refresh() = 0;

  protected:
    /// To all that changes what it shows.
    virtual void listen(WdEventBus& bus) = 0;
    Ref<World> world;
};

/// The hero's face with life and experience, and a mark for new items.
class WduHeroButton : public WduNavButton {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<WdSpritePooler> spritePooler;
    Ref<Slider> expGauge, lifeGauge;
    Ref<Image> face;
    Ref<SceneNode> alertIcon;

    void Refresh() override;
    /// For a share of the way to the next level: ten steps from 0.1875 to 0.75.
    static float FillGauge(float rate);
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    void listen(WdEventBus& bus) override;
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { Refresh(); }
};

/// There while new skills wait to be chosen.
class WduSkillButton : public WduNavButton {
  public:
    Ref<Text> remainText;

    void Refresh() override;
    void fields(rec::Fields& v) override;

  protected:
    void listen(WdEventBus& bus) override;
    /// Writes how many more than one there are. None count in the ring.
    int showPoints();
};

/// Always there; glows while there are skill points to spend.
class WduSkillButton2 : public WduSkillButton {
  public:
    AutoWired<WdHeroService> heroService;
    Ref<WduAnimButton> effect;
    Ref<Image> icon;
    Ref<Sprite> hasSkill, noSkill;

    void Refresh() override;
    void fields(rec::Fields& v) override;

  private:
    void listen(WdEventBus& bus) override;
    void OnSkill(WdSkillKey key) { Refresh(); }
};

class WduUnlockButton : public WduNavButton {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<WdHistoryService> historyService;
    Ref<SceneNode> alertIcon;
    bool canUnlock = false;

    void Refresh() override;
    void fields(rec::Fields& v) override;

  private:
    void listen(WdEventBus& bus) override;
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { Refresh(); }
    void OnActionHistory(WdActionHistoryType type) { Refresh(); }
};

class WduBuildButton : public WduNavButton {
  public:
    AutoWired<WdBuildingService> buildingService;
    AutoWired<WdMaterialService> materialService;
    AutoWired<RuleService> ruleService;
    Ref<SceneNode> alertIcon;

    void Refresh() override;
    void fields(rec::Fields& v) override;

  private:
    void listen(WdEventBus& bus) override;
    bool canBuildSomething() const;
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { Refresh(); }
    void OnBuilding(Ref<WdBuilding> building) { Refresh(); }
    void OnUnlock(int no) { Refresh(); }
};

/// There while the chest holds boards for the deck.
class WduDeckButton : public WduNavButton {
  public:
    AutoWired<WdMaterialService> materialService;

    void Refresh() override;
    bool CanBuild() const { return node().active(); }

  private:
    void listen(WdEventBus& bus) override;
};
