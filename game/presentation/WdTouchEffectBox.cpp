#include "game/presentation/WdTouchEffectBox.hpp"

#include "engine/animation/Animator.hpp"
#include "engine/ui/UiRect.hpp"
#include "game/app/App.hpp"

REGISTER(WdTouchEffect);
REGISTER(WdTouchEffectBox);

void WdTouchEffect::fields(rec::Fields& v) { v("animator", animator); }

void WdTouchEffect::Play(Vec2 pos) {
    need(get<UiRect>()).setAnchoredPosition(pos);
    animator->play("Play");
    runAfter(0.3, [this] { pool->Return(this); }, false);
}

void WdTouchEffectBox::fields(rec::Fields& v) { v("mold", mold); }

void WdTouchEffectBox::onCreate() {
    if (App::ready) mold->node().setActive(false);
}

void WdTouchEffectBox::AddEffect(Vec2 pos) {
    if (auto effect = goPooler->Get(mold, &node())) effect->Play(pos);
}
