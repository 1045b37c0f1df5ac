#pragma once
// What the HUD shows of the player's state.
#include "engine/ui/Text.hpp"
#include "game/app/GoPooler.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdSkillKey.hpp"

class RuleService;
class StringBundleService;
class WdEnemy;
class WdSpritePooler;
class WdUnit;
class World;
class WorldService;
struct WdPotion;

/// The time that is left where one has to hold out.
class WduTimeBox : public Component {
  public:
    Ref<Text> _text;
    Ref<SceneNode> won;  // takes the place of the time once it has run out

    void Boot(World& world);
    void Refresh();
    /// 75 seconds are 1:15.
    static std::string Format(int seconds);
    void fields(rec::Fields& v) override;

  private:
    Routine<> update();
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { Refresh(); }
    Ref<World> world;
    int remain = 0;
    Handle<> timeRoutine;
};

/// The coins of the party world.
class WduCoinBox : public Component {
  public:
    Ref<Text> amountText;
    Vec2 villagePos, dungeonPos;

    void Boot(World& world);
    void RefreshAll();
    void Refresh(bool easing);
    void fields(rec::Fields& v) override;

  private:
    int current() const;
    void write(int value);
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { RefreshAll(); }
    void OnCoinUpdated() { Refresh(node().active()); }
    Ref<World> world;
    Handle<> refreshRoutine;
    int lastValue = 0;
};

/// One potion. A tap tells what it does.
class WduPotionItem : public GoItem {
  public:
    AutoWired<WdSpritePooler> spritePooler;
    Ref<Image> icon;
    Ref<WdPotion> potion;
    std::function<void(Ref<WdPotion>)> onClick;

    void Display(Ref<WdPotion> potion, Vec2 position);
    void OnClickPotion();
    void fields(rec::Fields& v) override;
};

/// The potions that the hero carries through the dungeon, and his bonus life.
class WduPotionBox : public Component {
  public:
    AutoWired<GoPooler> goPooler;
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sbService;
    AutoWired<WorldService> worldService;
    Ref<WduPotionItem> mold;
    std::vector<Ref<WduPotionItem>> items;

    void Boot(World& world);
    void Refresh();
    void fields(rec::Fields& v) override;

  private:
    void add(Ref<WdPotion> potion);
    Routine<> explain(Ref<WdPotion> potion);
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { Refresh(); }
    void OnPotion(Ref<WdPotion> potion) { Refresh(); }
    void OnSkillUpdated(WdSkillKey key);
    void OnBonusLifeFired();
    Ref<World> world;
};

/// Keeps a place of the HUD for others.
class WduGuard : public Component {
  public:
    Ref<SceneNode> anchor;
    void fields(rec::Fields& v) override { v("anchor", anchor); }
};

/// Act, floor and the number of enemies left.
class WduTopDungeonNav : public Component {
  public:
    AutoWired<StringBundleService> sbService;
    Ref<Text> nameLabel;

    void Boot(World& world);
    void Refresh();
    void fields(rec::Fields& v) override;

  private:
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { Refresh(); }
    void OnEnemyDead(Ref<WdEnemy> enemy) { Refresh(); }
    Ref<World> world;
};
