/*
 * Builds unit cores by code from templates authored as child nodes. onCreate indexes these,
 * coreFor makes and keeps one adapted copy per code, and NewCore asks the pool for an instance of
 * that copy.
 */
#include "game/views/WdCoreFactory.hpp"

#include "engine/core/Log.hpp"
#include "engine/draw/Light2D.hpp"
#include "engine/motion/NavGrid.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"

void WdCoreFactory::fields(rec::Fields& v) { v("view", view)("kind", kind)("art", art); }

void WdCoreFactory::onCreate() {
    for (const auto& child : node().children()) {
        auto* core = child->get<WdUnitActorCore>();
        if (!core) continue;
        // Joins the list first, so that a core with just a single code is not taken for the common
        // one below.
        if (core->code) core->codes.push_back(core->code);
        for (int code : core->codes) molds[code] = core;
        if (core->codes.empty()) common = core;
    }
}

WdUnitActorCore* WdCoreFactory::coreFor(int code) {
    if (auto known = cores.find(code); known != cores.end()) return known->second;
    const std::string picture = str(art, '/', code);
    const bool drawn = ClipSet::byName(picture) != nullptr;
    auto mold = molds.find(code);
    // An authored template wins. Otherwise the common one serves code 0 and codes with pictures,
    // and the rest get null, which is not remembered.
    WdUnitActorCore* from = mold != molds.end() ? mold->second : drawn || code == 0 ? common : nullptr;
    if (!from) return nullptr;
    const Ref<SceneNode> copy = from->node().clone();
    auto& core = *copy->get<WdUnitActorCore>();
    core.code = code;
    // Art set in the template takes precedence over the pictures of the code.
    if (core.art.empty() && drawn) core.art = picture;
    if (core.art.empty() && code && !art.empty()) log::error(str(kind, ' ', code, " has no pictures"));
    // Done on the kept copy, so that instances made from it later carry the adjustments.
    ready(core);
    copy->setActive(false);  // a template itself
    copy->setParent(&node());
    return cores[code] = &core;
}

void WdCoreFactory::cover(WdUnitActorCore& mold, int width, int height) {
    const Vec2 size{float(width), float(height)};
    for (auto* obstacle : mold.node().allInChildren<NavObstacle>(true)) obstacle->size = size;
    for (auto* blocker : mold.node().allInChildren<LightBlocker>(true)) blocker->size = size;
}

Ref<WdUnitActorCore> WdCoreFactory::NewCore(int code, SceneNode* parent) {
    if (Ref<WdUnitActorCore> core = coreFor(code)) return goPooler->Get(core, parent);
    log::error(str(kind, ' ', code, " is not ready yet: nothing is drawn as ", art, '/', code));
    return nullptr;
}

SceneNode* WdCoreFactory::bucket(WdUnitType type) const {
    return worldService->presenters->areaPresenter()->GetBucketFor(type);
}
