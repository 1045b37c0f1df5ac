#include "engine/ui/ScrollView.hpp"

REGISTER(ScrollView);

void ScrollView::fields(rec::Fields& v) {
    v("content", content)("viewport", viewport)("horizontal", horizontal)("vertical", vertical);
    v("inertia", inertia)("decelerationRate", decelerationRate)("elasticity", elasticity);
    v("wheelStep", wheelStep);
}

UiRect& ScrollView::view() const { return need(viewport ? viewport.get() : get<UiRect>()); }

/// The content in the space of the view; where it is smaller, with the free room that its pivot gives it.
Rect ScrollView::contentBounds() const {
    UiRect& v = view();
    Rect area = v.rect();
    Vec2 low = v.toLocal(content->toScreen(content->rect().min()));
    Vec2 high = v.toLocal(content->toScreen(content->rect().max()));
    Vec2 free{std::max(0.f, area.w - (high.x - low.x)), std::max(0.f, area.h - (high.y - low.y))};
    low -= free * content->pivot();
    high += free * (Vec2{1, 1} - content->pivot());
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

/// How far the content must move to fill the view again.
Vec2 ScrollView::overshoot() const {
    Rect area = view().rect(), c = contentBounds();
    auto axis = [](float from, float to, float contentFrom, float contentTo) {
        if (contentFrom > from + 0.01f) return from - contentFrom;
        return contentTo < to - 0.01f ? to - contentTo : 0;
    };
    return {horizontal ? axis(area.x, area.max().x, c.x, c.max().x) : 0,
            vertical ? axis(area.y, area.max().y, c.y, c.max().y) : 0};
}

Vec2 ScrollView::normalizedPosition() const {
    Rect area = view().rect(), c = contentBounds();
    float hiddenX = c.w - area.w, hiddenY = c.h - area.h;
    return {hiddenX > 0.01f ? (area.x - c.x) / hiddenX : 0, hiddenY > 0.01f ? (area.y - c.y) / hiddenY : 1};
}

void ScrollView::setNormalizedPosition(Vec2 to) {
    Rect area = view().rect(), c = contentBounds();
    Vec2 move{area.x - to.x * std::max(0.f, c.w - area.w) - c.x,
              area.y - to.y * std::max(0.f, c.h - area.h) - c.y};
    if (c.w - area.w <= 0.01f) move.x = 0;
    if (c.h - area.h <= 0.01f) move.y = 0;
    if (move.finite()) content->setAnchoredPosition(content->anchoredPosition() + move);
}

void ScrollView::onPotentialDrag(const PointerEvent&) { velocity = {}; }

void ScrollView::onBeginDrag(const PointerEvent& e) {
    if (!content) return;
    dragging_ = true;
    pointerStart_ = view().toLocal(e.position);
    contentStart_ = before_ = content->anchoredPosition();
}

void ScrollView::onDrag(const PointerEvent& e) {
    if (!dragging_ || !content) return;
    Vec2 way = view().toLocal(e.position) - pointerStart_;
    Vec2 now = content->anchoredPosition();
    content->setAnchoredPosition(
        {horizontal ? contentStart_.x + way.x : now.x, vertical ? contentStart_.y + way.y : now.y});
    // Beyond the edge it follows more and more unwillingly.
    Vec2 back = overshoot(), size = view().size();
    auto hold = [&](float over, float length) {
        if (over == 0 || length <= 0) return 0.f;
        if (elasticity <= 0) return over;
        float given = (1 - 1 / (std::abs(over) * 0.55f / length + 1)) * length;
        return over - std::copysign(given, over);
    };
    content->setAnchoredPosition(content->anchoredPosition() +
                                 Vec2{hold(back.x, size.x), hold(back.y, size.y)});
}

void ScrollView::onEndDrag(const PointerEvent&) { dragging_ = false; }

void ScrollView::onWheel(Vec2 steps) {
    if (!content) return;
    velocity = {};
    Vec2 move{horizontal ? -(steps.x != 0 || vertical ? steps.x : -steps.y) * wheelStep : 0,
              vertical ? -steps.y * wheelStep : 0};
    content->setAnchoredPosition(content->anchoredPosition() + move);
    content->setAnchoredPosition(content->anchoredPosition() + overshoot());
}

void ScrollView::onDisable() {
    dragging_ = false;
    velocity = {};
}

void ScrollView::onLate() {
    float dt = Time::realDt;
    if (!content || dt <= 0) return;
    Vec2 at = content->anchoredPosition();
    if (dragging_) {
        if (inertia) velocity = lerp(velocity, (at - before_) / dt, std::min(1.f, dt * 10));
        before_ = at;
        return;
    }
    Vec2 back = overshoot();
    if (velocity == Vec2{} && back == Vec2{}) return;
    auto settle = [&](float& x, float& speed, float over) {
        if (over != 0 && elasticity > 0) {
            // A damped spring without swing.
            float w = 2 / elasticity, fade = std::exp(-w * dt);
            float away = -over, push = speed + w * away;
            x += over + (away + push * dt) * fade;
            speed = (speed - w * push * dt) * fade;
            if (std::abs(over) < 0.5f && std::abs(speed) < 5) {
                x = std::round(x);
                speed = 0;
            }
        } else if (over != 0) {
            x += over;
            speed = 0;
        } else {
            speed = inertia ? speed * std::pow(decelerationRate, dt) : 0;
            if (std::abs(speed) < 1) speed = 0;
            x += speed * dt;
        }
    };
    if (horizontal) settle(at.x, velocity.x, back.x);
    if (vertical) settle(at.y, velocity.y, back.y);
    if (at.finite()) return content->setAnchoredPosition(at);
    // Whatever it was that gave no number, the list can be used again from its start.
    stopMovement();
    setNormalizedPosition({0, 1});
}
