#pragma once
// Equipment in its places: worn, and in the bag.
#include "engine/ui/Text.hpp"
#include "game/units/WdItemEntity.hpp"
#include "game/worldui/WduList.hpp"

class WdItemService;
class WdSpritePooler;
class WorldService;
struct WdHeroEntity;

/// One piece, in the colour of its category. Empty it shows the picture it was made with, as a shadow.
class WduItemCell : public GoItem {
  public:
    using OnClick = std::function<void(WduItemCell& cell)>;
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<WorldService> worldService;
    Ref<Image> background, icon;
    Ref<SceneNode> levelBox;
    Ref<Text> levelText;
    Color emptyColor;
    Ref<WdItemEntity> item;  // or none

    void Display(Ref<WdItemEntity> item, OnClick onClick);
    void OnClickItem();
    void onCreate() override { defaultSprite = icon->sprite; }
    void fields(rec::Fields& v) override;

  private:
    OnClick onClick;
    Ref<Sprite> defaultSprite;
};

class WduEquipCell : public WduItemCell {
  public:
    WdEquipSlotType _slotType{};
    void fields(rec::Fields& v) override;
};

/// What the hero wears.
class WduEquipBox : public Component {
  public:
    AutoWired<WorldService> worldService;
    AutoWired<WdItemService> itemService;
    void Refresh(const WdHeroEntity& hero);
};

class WduItemRow : public WduObjRows<WduItemCell> {};

/// What the hero carries along. Ten pieces can be seen.
class WduItemInventory : public WduItemRow {
  public:
    AutoWired<WdItemService> itemService;
    AutoWired<WorldService> worldService;

    void Refresh(const WdHeroEntity& hero);
    /// The cell clicked last gets the focus.
    void SelectLast() { Select(lastSelected); }

  private:
    void OnClickItem(WduItemCell& cell);
    size_t lastSelected = 0;
};
