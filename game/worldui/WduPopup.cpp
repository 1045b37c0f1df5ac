#include "game/worldui/WduPopup.hpp"

#include "engine/scene/Action.hpp"
#include "game/app/Bec.hpp"
#include "game/app/SceneNodeExtensions.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduUIPresenter.hpp"

CALLABLE(WduPopup, OnClickHide);
CALLABLE(WduPopup, OnClickClose);

void WduPopup::Display(const PopupParam& param) {
    if (Accepts(param)) {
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

void WduPopup::scrollTo(ScrollView& view, const UiRect& item) {
    const Vec2 from = view.normalizedPosition();
    const Vec2 to = SceneNodeExtensions::GetSafeNormalizedPosition(view, item);
    scrollRoutine.stop();
    scrollRoutine = run(TweenExtensions::RunEaseUnscaled(
        EaseType::easeInOutQuad, 0.15f, [view = Ref<ScrollView>(&view), from, to](float v) {
            view->setNormalizedPosition(lerp(from, to, std::clamp(v, 0.f, 1.f)));
        }));
}
