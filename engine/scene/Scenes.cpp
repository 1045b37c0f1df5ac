#include "engine/scene/Scenes.hpp"

#include "engine/scene/Hooks.hpp"
#include "engine/scene/Molds.hpp"

namespace {
struct Scene {
    std::string name;
    Ref<SceneNode> root;
};
// Never destroyed: objects can't go after the core has.
auto& scenes = *new std::vector<Scene>;  // the first is the active one
auto& keptRoot = *new Ref<SceneNode>;
std::string replacement;  // what the end of this frame loads
}  // namespace

Ref<SceneNode> Scenes::read(const std::string& name) {
    std::string file = Files::resources() + "/Scenes/" + name + ".yaml", text;
    if (!Files::read(file, text)) throw DataError("there is no scene \"" + name + "\"");
    return Molds::build(text, file, name);
}

void Scenes::enter(const std::string& name, LoadMode mode, const Ref<SceneNode>& root) {
    scenes.push_back({name, root});
    root->inScene_ = true;
    root->refreshActivity();
    onLoaded.Fire(name, mode);
}

void Scenes::load(const std::string& name, LoadMode mode) {
    if (mode == LoadMode::Replace) {
        replacement = name;
        return;
    }
    try {
        root();
        enter(name, mode, read(name));
    } catch (...) {
        log::exception(std::current_exception());
    }
}

void Scenes::replace(const std::string& name) {
    Ref<SceneNode> next = read(name);
    destroyAll();
    enter(name, LoadMode::Replace, next);
}

void Scenes::destroyAll() {
    for (size_t i = 0; i < scenes.size(); ++i) scenes[i].root->destroy();
    Hooks::destroyDoomed();
    scenes.clear();
}

const std::string& Scenes::active() {
    root();
    return scenes.front().name;
}

SceneNode& Scenes::root() {
    if (scenes.empty()) {
        scenes.push_back({"", make<SceneNode>()});
        scenes.back().root->inScene_ = true;
        scenes.back().root->refreshActivity();
    }
    return *scenes.front().root;
}

SceneNode& Scenes::kept() {
    if (!keptRoot) {
        keptRoot = make<SceneNode>();
        keptRoot->name = "Kept";
        keptRoot->inScene_ = true;
        keptRoot->refreshActivity();
    }
    return *keptRoot;
}

std::vector<SceneNode*> Scenes::roots() {
    std::vector<SceneNode*> all;
    for (const Scene& s : scenes) all.push_back(s.root);
    if (keptRoot) all.push_back(keptRoot);
    return all;
}

void Scenes::startNew() { Hooks::start(); }
void Scenes::frame() { Hooks::frame(); }
void Scenes::late() { Hooks::late(); }

void Scenes::endFrame() {
    Hooks::destroyDoomed();
    if (!replacement.empty()) {
        try {
            replace(std::exchange(replacement, {}));
        } catch (...) {
            log::exception(std::current_exception());
        }
    }
    life::collect();
}

void Scenes::clear() {
    replacement.clear();
    if (keptRoot) keptRoot->destroy();
    destroyAll();
    keptRoot = nullptr;
    onLoaded.Clear();
    life::collect();
}
