/*
 * Places an entry at once or lets it ease there over 0.2 seconds; a slide still running is stopped
 * first, so it can't pull the entry away from its new place.
 */
#include "game/progression/WduSlidingItem.hpp"

#include "game/app/TweenExtensions.hpp"

void WduSlidingItem::SetPos(float x, float y, bool easing) {
    const Ref<UiRect> rt = get<UiRect>();
    moveRoutine.stop();
    if (easing) {
        moveRoutine = run(TweenExtensions::MoveTo(rt, EaseType::easeOutQuad, 0.2f, Vec2{x, y}, false));
    } else {
        rt->setAnchoredPosition({x, y});
    }
}
