/*
 * Finds or builds the template of an effect by name and keeps it for later calls. A template comes
 * from a file, or from the general effect file when there is just a set of clips.
 */
#include "engine/animation/Animator.hpp"
#include "game/views/WdPxEffect.hpp"

/// "BombExp2" without a file of its own takes that of "BombExp".
static Mold* fileOf(const std::string& name) {
    // Cuts the digits off the end: in "BombExp2" the last other character is at index 6, so the
    // first 7 remain.
    const std::string family = name.substr(0, name.find_last_not_of("0123456789") + 1);
    for (const std::string& path : {"Effects/" + name, "Effects/" + family, name})
        if (Mold* mold = Molds::find(path)) return mold;
    return nullptr;
}

Ref<WdPxEffect> WdPxEffect::byName(std::string_view name) {
    // Never destroyed: objects can't go after the core has.
    static auto& made = *new std::map<std::string, Ref<SceneNode>, std::less<>>;
    auto known = made.find(name);
    if (known == made.end()) {
        Mold* own = fileOf(std::string(name));
        const Ref<ClipSet> clips = ClipSet::byName(str("fx/", name));
        // A failure isn't remembered, so the next call with that name searches again.
        if (!own && !clips) return nullptr;
        const Ref<SceneNode> node = (own ? *own : Molds::load("Effects/Effect")).root().clone();
        node->name = name;
        // Clips are looked up by the full name, so "BombExp2" can show its own pictures in the
        // file of "BombExp". Clips that the file already sets are kept.
        if (auto* animator = node->getInChildren<Animator>(true); animator && !animator->clips)
            animator->clips = clips;
        known = made.emplace(name, node).first;
    }
    return known->second->get<WdPxEffect>();
}
