/*
 * Gives shots and effects what they need from the running world: the area's buckets and container,
 * the camera, the effect factory and the spot on a unit to aim at. Each call looks up the
 * presenters afresh through the WorldService bean and keeps nothing between calls.
 */
#include "game/presentation/WdCamera.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/views/WdEffectFactory.hpp"
#include "game/views/WdProjectile.hpp"
#include "game/views/WdUnitActorCore.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"

static IWorldPresenter& presenters() { return *BeanContainer::GetBean<WorldService>()->presenters; }

SceneNode& WdShotScene::GetBucketFor(WdUnitType type) {
    return *presenters().areaPresenter()->GetBucketFor(type);
}

Component& WdShotScene::container() { return *presenters().areaPresenter()->container; }

void WdShotScene::PlayShake(WdCamShake shake) {
    if (shake != WdCamShake::None) presenters().mainCam()->PlayShake(shake);
}

// Only places the effect; unlike PlayEffect it does not start it. The parent is set before the
// position, so the place counts within the Enemy bucket. None, or no effect from the factory,
// gives null.
Ref<WdPxEffect> WdShotScene::GetEffect(WdEffectType type, Vec2 place) {
    if (type == WdEffectType::None) return nullptr;
    Ref<WdPxEffect> effect = presenters().unitFactory()->effectFactory().GetEffect(type);
    if (!effect) return nullptr;
    effect->node().setParent(&GetBucketFor(WdUnitType::Enemy));
    effect->node().setLocalPosition(place);
    return effect;
}

Ref<WdPxEffect> WdShotScene::PlayEffect(const Ref<WdPxEffect>& mold, SceneNode* parent, Vec2 place) {
    Ref<WdPxEffect> effect = mold ? BeanContainer::GetBean<GoPooler>()->Get(mold, parent) : nullptr;
    if (!effect) return nullptr;
    effect->node().setLocalPosition(place);
    effect->Play();
    return effect;
}

SceneNode* WdShotScene::bodyNodeOf(WdUnit& unit) {
    auto* core = dynamic_cast<WdUnitActorCore*>(unit.core().get());
    return core ? core->bodyAnchor.get() : nullptr;
}

// Without a core of type WdUnitActorCore there is no body node, and the unit's own position stands
// in.
Vec2 WdShotScene::bodyOf(WdUnit& unit) {
    SceneNode* body = bodyNodeOf(unit);
    return body ? body->position() : Vec2(unit.pos());
}
