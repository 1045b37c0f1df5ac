#pragma once
#include "engine/ui/Button.hpp"
#include "engine/ui/Canvas.hpp"

/// Walks through what the canvases show.
struct UiTree {
    /// The outermost canvases, those that lie above last.
    static std::vector<Canvas*> canvases();
    static inline std::vector<Ref<Canvas>> outermost;

    /// Children of a node that are there for drawing and pointer.
    template <class Visit>
    static void each(const SceneNode& node, Visit visit) {
        for (const Ref<SceneNode>& child : node.children())
            if (child && child->active()) visit(*child);
    }
    static const UiParts* parts(const SceneNode& node) {
        UiRect* rect = node.get<UiRect>();
        return rect ? &rect->parts() : nullptr;
    }
    static void refresh(SceneNode& node);

    static SceneNode* hit(SceneNode& node, Vec2 screen);
    /// Whether the pointer may come to this node and what is below it.
    static bool open(const UiParts& parts);
    /// All that pad and keyboard can select.
    static void selectables(SceneNode& node, std::vector<Selectable*>& found);
};
