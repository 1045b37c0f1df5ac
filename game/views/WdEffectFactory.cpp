/*
 * Hands out pooled copies of effect templates by kind, looking first among those collected from
 * its children and then by name.
 */
#include "game/views/WdEffectFactory.hpp"

#include "engine/core/Log.hpp"

REGISTER(WdEffectFactory);

void WdEffectFactory::onCreate() {
    // If two children share a kind, the later one replaces the earlier.
    for (const auto& child : node().children())
        if (auto* effect = child->get<WdPxEffect>()) molds[effect->effectType] = effect;
}

Ref<WdPxEffect> WdEffectFactory::GetEffect(WdEffectType type) {
    Ref<WdPxEffect>& mold = molds[type];
    // A template found by name stays in the map; a failed search leaves null there, so the next
    // call searches again.
    if (!mold) mold = WdPxEffect::byName(rec::enumName(type));
    if (mold) return goPooler->Get(mold, &node());
    log::error("Can not found mold effect " + std::string(rec::enumName(type)));
    return nullptr;
}

void WdEffectFactory::PlayEffect(WdEffectType type, Vec3 pos) {
    if (Ref<WdPxEffect> effect = GetEffect(type)) {
        effect->node().setLocalPosition(pos);
        effect->Play();
    }
}
