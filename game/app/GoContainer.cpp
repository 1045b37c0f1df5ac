#include "game/app/GoContainer.hpp"

#include "engine/scene/Scenes.hpp"

REGISTER(GoContainer);

Ref<GoContainer> GoContainer::New(const std::string& name, bool dontDestroyOnLoad) {
    SceneNode& parent = dontDestroyOnLoad ? Scenes::kept() : Scenes::root();
    return parent.addChild(name)->add<GoContainer>();
}
