#pragma once
// What the game does again and again with scene objects. More of it has other places: Component::runAfter and
// runNextFrame, Handle::stop, SceneNode::find and findActive, UiRect::toLocal, Input::pointer, Shuffle.hpp.
#include <string>

#include "engine/animation/Animator.hpp"
#include "engine/scene/Molds.hpp"
#include "engine/ui/ScrollView.hpp"
#include "engine/ui/Text.hpp"

struct SceneNodeExtensions {
    // None is allowed and changes nothing.
    static void SetActive(SceneNode* target, bool active) {
        if (target) target->setActive(active);
    }
    static void SetActive(Component* target, bool active) {
        if (target) target->node().setActive(active);
    }
    static void SetText(Text* text, const std::string& value) {
        if (text) text->text = value;
    }
    static void SetAlpha(Graphic* graphic, float alpha) {
        if (graphic) graphic->color.a = alpha;
    }
    /// Plays a state from its start, at once.
    static void SetState(Animator* animator, std::string_view state) {
        if (animator) animator->play(state);
    }

    /// A copy of the template "Molds/" + path, not pooled, in the middle of its parent. Throws when there is
    /// no such template or it has no T.
    template <class T>
    static Ref<T> Instantiate(const std::string& path, SceneNode* parent) {
        return part<T>(place(Molds::load(path).root(), parent));
    }
    /// The same below "Molds/UI/".
    template <class T>
    static Ref<T> InstantiateUI(const std::string& path, SceneNode* parent) {
        return Instantiate<T>("UI/" + path, parent);
    }
    template <class T>
    static Ref<T> InstantiateUI(const Ref<SceneNode>& mold, SceneNode* parent) {
        return part<T>(place(*mold, parent));
    }

    /// Of the node and all below it.
    static void ChangeLayers(SceneNode& node, int layer);
    static void ClearChildren(SceneNode& node);
    /// Where a scroll view must stand so that a rectangle in its content is in view, moved as little as
    /// possible.
    static Vec2 GetSafeNormalizedPosition(const ScrollView& view, const UiRect& child);

  private:
    static SceneNode& place(const SceneNode& mold, SceneNode* parent);
    template <class T>
    static Ref<T> part(SceneNode& node) {
        return Ref<T>(&need(node.get<T>(), "the template lacks the component that was asked for"));
    }
};
