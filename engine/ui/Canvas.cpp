/*
 * Keeps UiTree::outermost in step with the enabled canvases: one enters it if the search from its
 * parent upwards finds no other, and disabling erases it.
 */
#include "engine/ui/Canvas.hpp"

#include "engine/draw/Sprite.hpp"
#include "engine/ui/UiTree.hpp"

REGISTER(Canvas);
REGISTER(CanvasGroup);
REGISTER(HitTester);
REGISTER(ClipMask);

void Canvas::onEnable() {
    SceneNode* up = node().parent();
    if (!up || !up->getInParents<Canvas>()) UiTree::outermost.push_back(this);
}

void Canvas::onDisable() { std::erase(UiTree::outermost, Ref<Canvas>(this)); }

void Canvas::fields(rec::Fields& v) { v("scaleFactor", scaleFactor)("order", order); }
void CanvasGroup::fields(rec::Fields& v) { v("alpha", alpha)("hits", hits); }
void ClipMask::fields(rec::Fields& v) { v("shape", shape); }
