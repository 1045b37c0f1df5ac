/*
 * Shows a pooled bubble of text beside an element and keeps it within the screen's sides. Show
 * takes a label from the pool, and Display stores the target and starts appear. That routine
 * waits, still invisible, until the text has its size, then lets Arrange place pointer and bubble,
 * and returns the label to the pool when its time is over.
 */
#include "game/app/PointingLabel.hpp"

#include "game/app/UIPresenterBase.hpp"

REGISTER(PointingLabel);

void PointingLabel::fields(rec::Fields& v) {
    v("message", message)("textFitter", textFitter)("pointer", pointer);
}

void PointingLabel::onCreate() {
    panel = get<CanvasGroup>();
    rect = get<UiRect>();
}

Ref<PointingLabel> PointingLabel::Show(const std::string& text, float duration, Ref<UiRect> target,
                                       Vec2 offset, PointingDirection dir) {
    auto label = BeanContainer::GetBean<GoPooler>()->Get<PointingLabel>("Molds/UI/Common/PointingLabel",
                                                                        App::mainUI->defaultUI());
    if (label) label->Display(text, duration, target, offset, dir);
    return label;
}

void PointingLabel::Display(const std::string& text, float duration, Ref<UiRect> target, Vec2 offset,
                            PointingDirection dir) {
    this->target = target;
    this->offset = offset;
    this->dir = dir;
    // Under the same parent as the target, so that Arrange can take over its anchors and position
    // as they are. Coming after the target puts the label on top of it.
    node().setParent(target->node().parent());
    node().placeAfter(target->node());
    node().setLocalScale({1, 1, 1});
    panel->alpha = 0;
    message->text = text;
    run(appear(duration));
}

void PointingLabel::Hide() {
    if (pool) pool->Return(this);
}

Routine<> PointingLabel::appear(float duration) {
    // The new text is measured after one frame, and the fitted box is read after another. Arrange
    // needs that box's final width.
    co_await endOfFrame();
    textFitter->RefreshSize();
    co_await endOfFrame();
    // The target may have gone during the two frames.
    if (!target) co_return Hide();
    panel->alpha = 1;
    Arrange();
    // Without a duration the label stays until Hide is called.
    if (duration <= 0) co_return;
    co_await seconds(duration);
    Hide();
}

void PointingLabel::Arrange() {
    const Vec2 half = target->sizeDelta() / 2;
    Vec2 at = target->rect().center() + offset;
    UiRect& box = need(textFitter->get<UiRect>());
    Vec2 boxAt;
    if (dir == PointingDirection::UpSide) {
        // The pointer stands 16 units below the target's lower edge. With its pivot at the top,
        // the box hangs down from there, however many lines it has.
        at.y -= half.y + 16;
        box.setPivot({box.pivot().x, 1});
        boxAt = {0, -14};
    } else if (dir == PointingDirection::DownSide) {
        at.y += half.y + 16;
        box.setPivot({box.pivot().x, 0});
        boxAt = {0, 14};
    } else {
        at.x -= half.x + 16;
        box.setPivot({box.pivot().x, 0.5f});
        boxAt = {50, 0};
    }
    rect->setAnchors(target->anchorMin(), target->anchorMax());
    rect->setPivot(target->pivot());
    rect->setAnchoredPosition(target->anchoredPosition() + at);
    pointer->setLocalPosition({});
    pointer->setLocalScale({1, dir == PointingDirection::UpSide ? -1.f : 1.f, 1});

    // Inside the screen, but the pointer stays on the bubble.
    const float width = box.size().x, edge = App::mainUI->GetSceneOriginSize().x / 2 - 32;
    const float x = need(App::mainUI->defaultUI()->get<UiRect>()).toLocal(target->toScreen(at)).x;
    float shift = 0;
    // In a scene 720 wide the edge is 360 - 32 = 328. A bubble 300 wide at x = 250 would reach
    // 400, so it shifts by -72.
    if (x + width / 2 > edge) {
        shift = edge - (x + width / 2);
    } else if (x - width / 2 < -edge) {
        shift = -edge - (x - width / 2);
    }
    // The pointer stays at least 40 from the bubble's ends: one 300 wide shifts by 110 at most.
    // Bubbles up to 80 wide don't shift, and the 0 keeps the bounds of clamp in order.
    const float most = std::max(width / 2 - 40, 0.f);
    box.setAnchoredPosition({boxAt.x + std::clamp(shift, -most, most), boxAt.y});
}
