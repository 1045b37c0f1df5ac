/*
 * Short-lived pooled effects, which play a clip or glide between two points and then return
 * themselves to the pool. On creation a main effect collects the effects below it, and its Play
 * starts them along with its own. Those of type Sub never go back by themselves: they belong to
 * the main effect's node and leave with it.
 */
#include "game/views/WdPxEffect.hpp"

#include "engine/animation/Animator.hpp"
#include "engine/scene/Action.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"

REGISTER(WdPxEffect);
REGISTER(WdPxEffectAnimator);
REGISTER(WdPxEffectMove);
CALLABLE(WdPxEffectAnimator, OnSoundFx);

void WdPxEffect::fields(rec::Fields& v) { v("effectType", effectType); }

void WdPxEffect::SetSide(WdUnitFaceSide side) {
    node().setLocalScale({side == WdUnitFaceSide::Right ? 1.f : -1.f, 1, 1});
}
void WdPxEffect::SetRotation(float degrees) { node().setLocalAngles({0, 0, degrees}); }

/// What it hung on left before its end and is back now, in another life.
void WdPxEffect::onEnable() {
    if (useCount > 0 && !isInPool && !isSub()) goPooler->Return(this);
}

void WdPxEffect::findSubEffects() {
    // Were a Sub to collect as well, effects nested below it would be started twice, by it and by
    // the main effect.
    if (isSub()) return;
    for (WdPxEffect* effect : node().allInChildren<WdPxEffect>(true))
        if (effect != this) subEffects.push_back(effect);
}

void WdPxEffect::playSubEffects() {
    for (const auto& effect : subEffects) effect->Play();
}

// --- With a clip

void WdPxEffectAnimator::fields(rec::Fields& v) {
    WdPxEffect::fields(v);
    v("animator", animator)("playState", playState)("sound", sound);
}

void WdPxEffectAnimator::onCreate() {
    if (!animator) animator = get<Animator>();
    findSubEffects();
}

void WdPxEffectAnimator::Play() {
    if (animator) animator->play(rec::enumName(playState));
    if (!sound.empty()) soundService->PlayFx(sound, true);
    // The clip's length sets the lifetime. Without an animator that length is 0, so the effect has
    // no time of its own to show.
    if (!isSub()) run(goPooler->ReturnWithDelay(this, GetAnimLen(playState)));
    playSubEffects();
}

float WdPxEffectAnimator::GetAnimLen(WdPixelAnimState state) const {
    return animator ? animator->length(rec::enumName(state)) : 0;
}

void WdPxEffectAnimator::OnSoundFx(std::string fx) { soundService->PlayFx(fx, true); }

void WdPxEffectAnimator::onFrame() {
    // A world position goes in as a local one, which fits as long as the parent stands at the
    // origin.
    if (traceTarget) node().setLocalPosition(traceTarget->position());
}

// Otherwise the next user of this copy would see it follow the old node.
void WdPxEffectAnimator::OnGoingIntoPool() { traceTarget = nullptr; }

// --- That glides

void WdPxEffectMove::fields(rec::Fields& v) {
    WdPxEffect::fields(v);
    v("from", from)("to", to)("duration", duration)("easeType", easeType);
}

void WdPxEffectMove::onCreate() { findSubEffects(); }

void WdPxEffectMove::Play() {
    run(glide());
    playSubEffects();
}

Routine<> WdPxEffectMove::glide() {
    // Set at each start, because a reused copy still stands where its last glide ended.
    node().setLocalPosition(from);
    co_await TweenExtensions::MoveTo(&node(), easeType, duration, to);
    if (!isSub()) goPooler->Return(this);
}
