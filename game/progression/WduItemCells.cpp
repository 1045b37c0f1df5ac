#include "game/progression/WduItemCells.hpp"

#include "engine/scene/Action.hpp"
#include "game/app/Bec.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/units/WdHeroEntity.hpp"
#include "game/units/WdItemService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduColorPalette.hpp"

REGISTER(WduItemCell);
REGISTER(WduEquipCell);
REGISTER(WduEquipBox);
REGISTER(WduItemInventory);
CALLABLE(WduItemCell, OnClickItem);

void WduItemCell::Display(Ref<WdItemEntity> item, OnClick onClick) {
    this->item = item;
    this->onClick = std::move(onClick);
    const Ref<WduColorPalette> palette = worldService->presenters->palette();
    background->color = palette->GetItemColor(item ? item->category : WdItemCategory::None);
    icon->sprite = item ? spritePooler->GetItem(item->code) : defaultSprite;
    icon->color = item ? Color() : emptyColor;
    icon->node().setActive(bool(icon->sprite));
    levelBox->setActive(bool(item));
    if (item) levelText->text = str(item->level);
}

void WduItemCell::OnClickItem() {
    if (item && onClick && Bec::instance.Can()) onClick(*this);
}

void WduItemCell::fields(rec::Fields& v) {
    v("background", background)("icon", icon)("levelBox", levelBox)("levelText", levelText)("emptyColor",
                                                                                            emptyColor);
}

void WduEquipCell::fields(rec::Fields& v) {
    WduItemCell::fields(v);
    v("_slotType", _slotType);
}

void WduEquipBox::Refresh(const WdHeroEntity& hero) {
    for (WduEquipCell* cell : node().allInChildren<WduEquipCell>()) {
        const auto worn = hero.equips.find(cell->_slotType);
        cell->Display(worn == hero.equips.end() ? nullptr : itemService->Get(worn->second),
                      [this](WduItemCell& cell) {
                          worldService->presenters->popups()->OpenPopup(WduPopupType::ItemStat, cell.item);
                      });
    }
}

void WduItemInventory::Refresh(const WdHeroEntity& hero) {
    constexpr size_t size = 10;
    std::vector<Ref<WdItemEntity>> carried = itemService->GetAll();
    std::erase_if(carried, [&](const Ref<WdItemEntity>& item) { return hero.IsEquipped(*item); });
    carried.resize(size);
    Clear();
    for (const Ref<WdItemEntity>& item : carried)
        Add().Display(item, [this](WduItemCell& cell) { OnClickItem(cell); });
}

void WduItemInventory::OnClickItem(WduItemCell& cell) {
    lastSelected = size_t(std::find(items.begin(), items.end(), Ref<WduItemCell>(&cell)) - items.begin());
    worldService->presenters->popups()->OpenPopup(WduPopupType::ItemStat, cell.item);
}
