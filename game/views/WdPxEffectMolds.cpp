#include "engine/animation/Animator.hpp"
#include "game/views/WdPxEffect.hpp"

Ref<WdPxEffect> WdPxEffect::byName(std::string_view name) {
    // Never destroyed: objects can't go after the core has.
    static auto& made = *new std::map<std::string, Ref<SceneNode>, std::less<>>;
    if (Mold* mold = Molds::find(std::string(name))) return mold->root().get<WdPxEffect>();
    auto known = made.find(name);
    if (known == made.end()) {
        Ref<ClipSet> clips = ClipSet::byName(str("fx/", name));
        if (!clips) return nullptr;
        Ref<SceneNode> node = Molds::load("Effects/Effect").root().cloneApart();
        node->name = name;
        node->getInChildren<Animator>(true)->clips = clips;
        known = made.emplace(name, node).first;
    }
    return known->second->get<WdPxEffect>();
}
