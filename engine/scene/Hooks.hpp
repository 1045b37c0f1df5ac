#pragma once
// Inside of engine/scene: who gets which call when. The order stands in Component.hpp.
#include "engine/scene/SceneNode.hpp"

struct Hooks {
    using Nodes = std::vector<Ref<SceneNode>>;

    /// These nodes became active in the scene: created-hooks of them all, then enabled-hooks.
    static void activate(const Nodes& nodes);
    static void deactivate(const Nodes& nodes);
    /// A component came to a node that is active already.
    static void added(Component& c);
    static void enable(Component& c);
    static void disable(Component& c);
    static void forget(Component& c);

    static void start();
    static void frame();
    static void late();
    /// At the end of the frame the tree is destroyed.
    static void doom(SceneNode& tree);
    static void destroyDoomed();
    /// At once.
    static void destroy(SceneNode& tree);

  private:
    static void create(Component& c);
    static void collect(SceneNode& tree, Nodes& nodes);
};
