#include "game/app/ScrollRectEx.hpp"

REGISTER(ScrollRectEx);

void ScrollRectEx::fields(rec::Fields& v) {
    ScrollView::fields(v);
    v("bubble", bubble);
}

void ScrollRectEx::onPotentialDrag(const PointerEvent& e) {
    passUp(node(), &DragHandler::onPotentialDrag, e);
    ScrollView::onPotentialDrag(e);
}

void ScrollRectEx::onBeginDrag(const PointerEvent& e) {
    if (bubble) {
        const Vec2 way = e.position - e.pressed;
        const bool sideways = std::abs(way.x) > std::abs(way.y), upright = std::abs(way.y) > std::abs(way.x);
        routeToParent = (!horizontal && sideways) || (!vertical && upright);
    }
    if (routeToParent) {
        passUp(node(), &DragHandler::onBeginDrag, e);
    } else {
        ScrollView::onBeginDrag(e);
    }
}

void ScrollRectEx::onDrag(const PointerEvent& e) {
    if (routeToParent) {
        passUp(node(), &DragHandler::onDrag, e);
    } else {
        ScrollView::onDrag(e);
    }
}

void ScrollRectEx::onEndDrag(const PointerEvent& e) {
    if (routeToParent) {
        passUp(node(), &DragHandler::onEndDrag, e);
    } else {
        ScrollView::onEndDrag(e);
    }
    routeToParent = false;
}
