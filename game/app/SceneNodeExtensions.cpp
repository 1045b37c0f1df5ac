#include "game/app/SceneNodeExtensions.hpp"

#include "engine/scene/Scenes.hpp"
#include "engine/ui/Ui.hpp"

SceneNode& SceneNodeExtensions::place(const SceneNode& mold, SceneNode* parent) {
    Ref<SceneNode> copy = mold.clone();
    copy->setLocalScale({1, 1, 1});
    copy->setLocalPosition({});
    copy->setParent(parent);
    return *copy;
}

void SceneNodeExtensions::ChangeLayers(SceneNode& node, int layer) {
    node.layer = layer;
    for (const Ref<SceneNode>& child : node.children())
        if (child) ChangeLayers(*child, layer);
}

void SceneNodeExtensions::ClearChildren(SceneNode& node) {
    for (const Ref<SceneNode>& child : node.children()) child->destroy();
}

Vec2 SceneNodeExtensions::GetSafeNormalizedPosition(const ScrollView& view, const UiRect& child) {
    Ui::layout();
    const Vec2 now = view.normalizedPosition(), content = view.content->sizeDelta(),
               port = view.view().size();
    const float maxX = std::max(content.x - port.x, 0.f), maxY = std::max(content.y - port.y, 0.f);
    const Vec2 size = child.size(), at = child.anchoredPosition(), pivot = child.pivot();
    const float left = at.x - pivot.x * size.x, top = at.y + (1 - pivot.y) * size.y;
    float x = std::min(left, now.x * maxX);
    if (left + size.x > x + port.x) x = left + size.x - port.x;
    float y = std::max(top, -(1 - now.y) * maxY);
    if (top - size.y < y - port.y) y = top - size.y + port.y;
    return {maxX > 0 ? x / maxX : 0, maxY > 0 ? y / maxY + 1 : 0};
}
