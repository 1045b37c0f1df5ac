/*
 * Moves dropped materials and items through their visible life. PlayPop() slides a new drop to its
 * place, while absorb(), started by watch() at the end of each Boot(), polls for the hero, flies
 * the view to him and kills the unit. OnDead() then leads to die(), which hands the view back to
 * the pool; release() tells the event bus and cuts the link between unit and view.
 */
#include "game/views/WdDropActor.hpp"

#include "engine/draw/SpriteRenderer.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleItemRows.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdRandom.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduColorPalette.hpp"

REGISTER(WdDropMaterialActor);
REGISTER(WdDropItemActor);

void WdDropActor::PlayPop(WdVec from, WdVec to) {
    const float duration = WdRandom::instance().Range(0.4f, 0.5f);
    node().setLocalPosition(Vec2(from));
    // The slide lasts 1.75 times the pop, so 0.7 to 0.875 seconds for a duration of 0.4 to 0.5.
    popRoutine = run(TweenExtensions::MoveTo(&node(), EaseType::linear, 1.75f * duration, Vec2(to)));
    unitCore->PlayPop(duration);
    soundService->PlayFx("drop1", true);
}

Routine<> WdDropActor::absorb(Ref<WdUnit> drop) {
    constexpr float secondsPerUnit = 0.15f;
    auto way = [drop] { return drop->pos() - drop->ws().hero->pos(); };
    co_await seconds(0.8);
    while (way().Len2() >= reach * reach) co_await seconds(0.1);

    // Flight time is fixed at the start from the distance: 2 units away gives 0.3 seconds, with
    // the sound 0.1 seconds before arrival.
    const float duration = way().Len() * secondsPerUnit;
    runAfter(duration - 0.1f, [this] { soundService->PlayFx(GetSoundFx(), true); });
    // A slow slide can outlast the 0.8 second wait above; left running, it would write the same
    // position as the flight.
    popRoutine.stop();
    const Vec2 from = pos();
    co_await TweenExtensions::RunEase(EaseType::easeInQuad, duration, [this, drop, from](float v) {
        // The hero's position is read anew at each step, so the drop still ends on him when he
        // walks on.
        node().setLocalPosition(lerp(from, Vec2(drop->ws().hero->pos()), std::clamp(v, 0.f, 1.f)));
    });
    drop->Kill();
}

void WdDropActor::die() {
    // Held locally, so that the call after the return doesn't depend on the actor's own field.
    const Ref<WdUnitActorCore> core = unitCore;
    goPooler->Return(this);
    core->OnDead();
}

// --- Materials

void WdDropMaterialActor::Boot(WdDropMaterial& mat, WdUnitActorCore& core) {
    this->mat = &mat;
    ready(mat, core, "DropMaterial");
    mat.SetActor(this);
    watch(mat);
}

void WdDropMaterialActor::SetDeco(Ref<GoItem> item) {
    deco = item;
    if (deco) deco->node().setLocalPosition({});
}

std::string WdDropMaterialActor::GetSoundFx() const {
    return mat && mat->rule->category == WdResourceCategory::Coin ? "coin2" : "blip";
}

void WdDropMaterialActor::release() {
    // The field is emptied before listeners run, so recordPos() already gives null to them, while
    // the local reference keeps the unit alive to the end.
    const Ref<WdDropMaterial> gone = std::exchange(mat, nullptr);
    gone->ws().eventBus->onDropMaterialActorReturn.Fire(gone);
    gone->RemoveActor();
    goPooler->Return(std::exchange(deco, nullptr));
}

// --- Items

void WdDropItemActor::fields(rec::Fields& v) {
    WdDropActor::fields(v);
    v("shadow", shadow);
}

void WdDropItemActor::Boot(WdDropItem& item, WdUnitActorCore& core) {
    this->item = &item;
    if (const Ref<WduColorPalette> palette = worldService->presenters->palette())
        core.SetOutLineColor(palette->GetItemTextColor(item.entity->category));
    ready(item, core, "DropItem");
    item.SetActor(this);
    watch(item);
    if (shadow) shadow->sprite = core.spriteRenderer()->sprite;
}

void WdDropItemActor::release() {
    const Ref<WdDropItem> gone = std::exchange(item, nullptr);
    gone->ws().eventBus->onDropItemActorReturn.Fire(gone);
    gone->RemoveActor();
}
