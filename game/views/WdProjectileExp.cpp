/*
 * Explosions that add a camera shake, and in the second type a flash of light, to an animated
 * effect. Each Play calls that of its base, which starts the clip and plans the return to the
 * pool.
 */
#include "game/views/WdProjectileExp.hpp"

#include "engine/draw/Light2D.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdProjectileExp);
REGISTER(WdProjectileExpL);

void WdProjectileExp::fields(rec::Fields& v) {
    WdPxEffectAnimator::fields(v);
    v("shakeM", shakeM)("shakeD", shakeD)("shakeW", shakeW);
}

void WdProjectileExp::Play() {
    WdPxEffectAnimator::Play();
    if (shakeM > 0) worldService->presenters->mainCam()->PlayShake(shakeM, shakeD, shakeW);
}

void WdProjectileExpL::fields(rec::Fields& v) {
    WdProjectileExp::fields(v);
    v("light", light)("ligColor", ligColor);
}

void WdProjectileExpL::Play() {
    // A reused copy starts dark, whatever colour its last flash left behind.
    light->color = {1, 1, 1, 0};
    WdProjectileExp::Play();
    run(flash());
}

Routine<> WdProjectileExpL::flash() {
    const Color off{1, 1, 1, 0};
    auto change = [this](Color from, Color to) {
        // Clamped, so that an easing value outside 0 to 1 can't push the colour past its ends.
        return [this, from, to](float v) { light->color = lerp(from, to, std::clamp(v, 0.f, 1.f)); };
    };
    co_await TweenExtensions::RunEase(EaseType::easeInQuad, 0.05f, change(off, ligColor));
    // Rises in 0.05 s and fades in 0.15 s, so the flash takes about 0.2 s.
    co_await TweenExtensions::RunEase(EaseType::easeInQuad, 0.15f, change(ligColor, off));
}
