/*
 * Gives the world's popups their common behaviour: a check of the parameter before opening, a
 * guard against hasty taps, and focus for the pad. Display notes the time of opening, which
 * MayTake later hands to Bec.
 */
#include "game/worldui/WduPopup.hpp"

#include "engine/scene/Action.hpp"
#include "game/app/Bec.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduList.hpp"
#include "game/worldui/WduUIPresenter.hpp"

CALLABLE(WduPopup, OnClickHide);
CALLABLE(WduPopup, OnClickClose);

void WduPopup::Display(const PopupParam& param) {
    if (Accepts(param)) {
        openedAt = Time::real;
        PopupBaseBP::Display(param);
    } else {
        log::error(str("Can not open ", node().name, " with ", param.type().name()));
    }
}

Ref<PopupPanelEaser> WduPopup::GetPopupEaser() { return make<PopupPanelEaserPop>(this, covered()); }

void WduPopup::OnClickHide() {
    if (Bec::instance.Can()) Hide();
}

Ref<World> WduPopup::world() const { return worldService->world; }

Ref<UiRect> WduPopup::covered() const {
    Ref<IPopupPanel> top = worldService->presenters->ui()->popups->GetTop();
    return top ? top->rt() : nullptr;
}

bool WduPopup::MayTake(const std::string& sound) const {
    return CanHide() && Bec::Means(openedAt) &&
           Bec::instance.CanEnter("default", Bec::defaultThreshold, sound);
}

void WduPopup::OnSelect() {
    // Buttons marked as leaving are passed over; if no other can be chosen, the base decides.
    for (Button* button : node().allInChildren<Button>())
        if (button->enabled() && button->interactable && button->focusable && !button->leaves)
            return button->select();
    PopupBaseBP::OnSelect();
}

void WduPopup::OnNavigate(Ref<UiRect> item) {
    // Climbs from the item's parent to the nearest list, so with nested lists the inner one
    // scrolls. No item, or none in a list, does nothing.
    for (SceneNode* above = item ? item->node().parent() : nullptr; above; above = above->parent())
        if (WduList* list = above->get<WduList>()) return list->Reveal(*item);
}
