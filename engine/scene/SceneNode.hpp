#pragma once
#include <string>
#include <vector>

#include "engine/core/Vec.hpp"
#include "engine/scene/Component.hpp"

/// A 2D transform from local to outer space: (x, y) -> (a x + c y + tx, b x + d y + ty).
struct Transform2D {
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
    Vec2 apply(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
    Vec2 applyToVector(Vec2 v) const { return {a * v.x + c * v.y, b * v.x + d * v.y}; }
    Transform2D inverse() const;  // of a flattened transform: the identity
    friend Transform2D operator*(const Transform2D& outer, const Transform2D& inner);
};

/// A thing in a scene: a place in the tree, a transform, and components that give it looks and behaviour.
/// A parent owns its children. Destroying takes effect at the end of the frame; until then the node is
/// inactive, afterwards every Ref to it or its components reads as none.
class SceneNode : public Object {
  public:
    std::string name;
    int layer = 0;
    /// No other node of the process ever gets this number.
    const uint64_t id;

    SceneNode();
    ~SceneNode() override;

    // --- Activity
    bool active() const { return active_; }                // its own flag
    bool activeInScene() const { return activeInScene_; }  // and that of all above it, in a loaded scene
    void setActive(bool active);
    void destroy();
    bool destroyed() const { return destroyed_; }

    // --- Tree
    SceneNode* parent() const { return parent_; }
    const std::vector<Ref<SceneNode>>& children() const { return children_; }
    /// As last child (none: of the active scene's root). The local transform stays as it is.
    void setParent(SceneNode* parent);
    size_t siblingIndex() const;
    void setSiblingIndex(size_t index);
    void setLastSibling();
    void placeBefore(SceneNode& sibling);
    void placeAfter(SceneNode& sibling);
    /// A new, active, empty node as last child.
    SceneNode* addChild(const std::string& name);
    /// Direct child by exact name.
    SceneNode* child(std::string_view name) const;
    /// First descendant of that name, breadth first, itself excluded.
    SceneNode* find(std::string_view name) const;
    /// "Panel/Title/Icon"
    SceneNode* childAt(std::string_view path) const;
    /// As data files refer to nodes: "." is this one; a name or path is looked for below this node, then
    /// below its parent and so on.
    SceneNode* nearest(std::string_view path) const;
    /// An active node of that name in all loaded scenes.
    static SceneNode* findActive(std::string_view name);

    // --- Transform. Angles in degrees; x and y only squeeze the picture, as a card that turns.
    Vec3 localPosition() const { return position_; }
    Vec3 localScale() const { return scale_; }
    Vec3 localAngles() const { return angles_; }
    void setLocalPosition(Vec3 p);
    void setLocalScale(Vec3 s);
    void setLocalAngles(Vec3 degrees);
    const Transform2D& world() const;
    Vec2 position() const { return world().apply({}); }  // in the world
    void setPosition(Vec2 world);
    /// Grows with every change of this node's world transform.
    uint32_t worldVersion() const;

    // --- Components
    const std::vector<Ref<Component>>& components() const { return components_; }
    template <class T>
    T* add() {
        return static_cast<T*>(addComponent(ComponentClass::of<T>().make()));
    }
    /// By registered name; throws for an unknown one.
    Component* add(std::string_view className);

    /// First component of a class, base class or interface on this node.
    template <class T>
    T* get() const {
        for (const auto& c : components_)
            if (T* found = dynamic_cast<T*>(c.get())) return found;
        return nullptr;
    }
    /// Own node first, then depth first, components in their order.
    template <class T>
    T* getInChildren(bool withInactive = false) const {
        if (T* own = get<T>()) return own;
        for (const auto& c : children_) {
            if (!c || (!withInactive && !c->active_)) continue;
            if (T* found = c->template getInChildren<T>(withInactive)) return found;
        }
        return nullptr;
    }
    template <class T>
    std::vector<T*> allInChildren(bool withInactive = false) const {
        std::vector<T*> found;
        collect(found, withInactive);
        return found;
    }
    template <class T>
    T* getInParents() const {
        for (const SceneNode* n = this; n; n = n->parent_)
            if (T* found = n->get<T>()) return found;
        return nullptr;
    }

    /// Copies this node with all below it, also a hidden one. References inside point into the copy, those to
    /// the outside stay. What a component holds besides its described fields starts anew. The copy is in no
    /// scene yet: its hooks run once it gets a parent that is in one.
    Ref<SceneNode> clone() const;

  protected:
    void onKill() override;

  private:
    friend class Component;
    friend class Scenes;
    friend struct Hooks;

    template <class T>
    void collect(std::vector<T*>& found, bool withInactive) const {
        for (const auto& c : components_)
            if (T* t = dynamic_cast<T*>(c.get())) found.push_back(t);
        for (const auto& c : children_)
            if (c && (withInactive || c->active_)) c->collect(found, withInactive);
    }
    Component* addComponent(const Ref<Component>& component);
    void detach();
    void refreshActivity();
    void markMoved();

    SceneNode* parent_ = nullptr;
    std::vector<Ref<SceneNode>> children_;
    std::vector<Ref<Component>> components_;
    Vec3 position_, scale_{1, 1, 1}, angles_;
    bool active_ = true, activeInScene_ = false, destroyed_ = false, inScene_ = false;
    mutable bool worldDirty_ = true;
    mutable Transform2D world_;
    mutable uint32_t worldVersion_ = 0;
};

template <class T>
T* Component::get() const {
    return node().get<T>();
}
template <class T>
T* Component::getInChildren(bool withInactive) const {
    return node().getInChildren<T>(withInactive);
}
