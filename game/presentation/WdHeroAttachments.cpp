#include "game/presentation/WdHeroAttachments.hpp"

#include "engine/animation/Animator.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/views/WdSpritePooler.hpp"

REGISTER(WdHeroCarry);
REGISTER(WdHeroRip);
REGISTER(WdHeroPickaxe);
REGISTER(WdHeroLevelUp);

// --- Carried material

void WdHeroCarry::fields(rec::Fields& v) { v("matIcon", matIcon); }

void WdHeroCarry::Show(int code) {
    matIcon->sprite = spritePooler->GetMaterial(code);
    matIcon->node().setActive(true);
    showRoutine.stop();
    showRoutine = run(fade(EaseType::easeOutQuad, 1));
}

void WdHeroCarry::Hide() {
    showRoutine.stop();
    showRoutine = run(fade(EaseType::easeInQuad, 0));
}

Routine<> WdHeroCarry::fade(EaseType ease, float alpha) {
    const Color from = matIcon->color, to{1, 1, 1, alpha};
    co_await TweenExtensions::RunEase(ease, 0.25f,
                                      [this, from, to](float v) { matIcon->color = lerp(from, to, v); });
    if (alpha <= 0) matIcon->node().setActive(false);
}

// --- Grave

void WdHeroRip::fields(rec::Fields& v) { v("animator", animator); }

void WdHeroRip::Boot(WdHero& hero) {
    if (hero.IsDead()) {
        PlayIdle();
    } else {
        Hide();
    }
}

void WdHeroRip::play(std::string_view state) {
    node().setActive(true);
    animator->play(state);
}

void WdHeroRip::Hide() { node().setActive(false); }

// --- Pickaxe

void WdHeroPickaxe::fields(rec::Fields& v) { v("animator", animator); }

void WdHeroPickaxe::Play(float speed, float len) {
    node().setActive(true);
    animator->speed = speed;
    animator->play("Play");
    routine.stop();
    routine = runAfter(speed * len, [this] { Stop(); });
}

void WdHeroPickaxe::Stop() { node().setActive(false); }

// --- Level-up sign

void WdHeroLevelUp::fields(rec::Fields& v) { v("anchor", anchor)("sprite", sprite); }

void WdHeroLevelUp::Play() {
    node().setActive(true);
    routine.stop();
    routine = run(rise());
}

Routine<> WdHeroLevelUp::rise() {
    sprite->color = {1, 1, 1, 1};
    anchor->setLocalPosition({});
    run(TweenExtensions::MoveTo(anchor, EaseType::easeInQuad, 1, {0, 1}));
    co_await seconds(0.5);
    co_await TweenExtensions::AlphaTo(sprite, EaseType::easeInQuad, 0.5f, 0);
    node().setActive(false);
}
