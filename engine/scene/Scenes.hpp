#pragma once
#include <string>

#include "engine/core/EventBusTopic.hpp"
#include "engine/scene/SceneNode.hpp"

enum class LoadMode { Replace, Beside };

/// The loaded scenes. A scene is a template under resources/Scenes.
class Scenes {
  public:
    /// Takes effect at the end of the frame when it replaces the others, at once when it stands beside them.
    /// A fault in the scene's file is logged, and everything stays as it was.
    static void load(const std::string& name, LoadMode mode = LoadMode::Replace);
    /// Name of the scene that replaced the others last.
    static const std::string& active();
    /// Root of the active scene.
    static SceneNode& root();
    /// Root of what survives the loading of other scenes.
    static SceneNode& kept();
    static std::vector<SceneNode*> roots();

    /// Called after the created-hooks of a loaded scene; listeners learn which kind of load it was.
    static inline EventBusTopic<std::string, LoadMode> onLoaded;

    /// The steps of a frame that concern components; see Engine.
    static void startNew();
    static void frame();
    static void late();
    static void endFrame();
    /// Destroys everything.
    static void clear();

  private:
    static Ref<SceneNode> read(const std::string& name);
    static void enter(const std::string& name, LoadMode mode, const Ref<SceneNode>& root);
    static void replace(const std::string& name);
    static void destroyAll();
};
