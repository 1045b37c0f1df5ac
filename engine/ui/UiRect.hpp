#pragma once
#include <array>

#include "engine/scene/SceneNode.hpp"

/// The part of the parent that a rectangle holds on to: (0, 0) is its lower left corner, (1, 1) its upper
/// right. In data files a name does: center, left, right, top, bottom, topLeft, topRight, bottomLeft,
/// bottomRight, or, where the rectangle grows with its parent, stretch, stretchTop, stretchMiddle,
/// stretchBottom, stretchLeft, stretchCenter, stretchRight.
struct UiAnchors {
    Vec2 min{0.5f, 0.5f}, max{0.5f, 0.5f};
    void fields(rec::Fields& v);
    static bool fromText(std::string_view name, UiAnchors& anchors);
};

class Graphic;
class Canvas;
class CanvasGroup;
class HitTester;
class ClipMask;
class Button;

/// What a node has that concerns drawing and pointer; gathered once.
struct UiParts {
    size_t components = 0;
    Canvas* canvas = nullptr;
    CanvasGroup* group = nullptr;
    HitTester* tester = nullptr;
    ClipMask* mask = nullptr;
    Button* button = nullptr;
    std::vector<Graphic*> graphics;
};

/// The rectangle of a node in the user interface. Scale and rotation are the node's own; later siblings are
/// drawn over earlier ones; y grows upward. Its own space has the pivot at (0, 0).
///
/// Everything is up to date as soon as it is asked for; the node's place follows at once.
class UiRect final : public Component {
  public:
    Vec2 anchorMin() const { return anchors_.min; }
    Vec2 anchorMax() const { return anchors_.max; }
    Vec2 pivot() const { return pivot_; }
    /// What the rectangle has in addition to the distance of its anchors: its size where they are one point.
    Vec2 sizeDelta() const { return sizeDelta_; }
    /// Place of the pivot, seen from the point between the anchors that the pivot stands for.
    Vec2 anchoredPosition() const;

    void setAnchors(Vec2 min, Vec2 max);
    void setPivot(Vec2 pivot);
    void setSizeDelta(Vec2 delta);
    void setAnchoredPosition(Vec2 position);
    /// The size delta that gives this size now.
    void setSize(Vec2 size);

    Vec2 size() const;
    /// In its own space.
    Rect rect() const;
    /// In screen pixels: lower left, upper left, upper right, lower right.
    std::array<Vec2, 4> worldCorners() const;
    /// The upright box around them.
    Rect worldBounds() const;
    /// A point of the screen in the rectangle's own space.
    Vec2 toLocal(Vec2 screen) const;
    Vec2 toScreen(Vec2 local) const;
    /// The rectangle of the parent node, or none.
    UiRect* parentRect() const;

    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    friend class Ui;
    friend struct UiTree;
    void refresh() const;
    const UiParts& parts() const;
    void changed();
    Vec2 anchorPoint() const;

    /// Described as the anchored position, copied as a whole.
    struct Place {
        Vec2 anchored;
        Vec2 node;  // where refresh() put the node; if it is elsewhere, somebody moved it since
        void fields(rec::Fields& v);
    };

    UiAnchors anchors_;
    Vec2 pivot_{0.5f, 0.5f}, sizeDelta_;
    mutable Place place_;
    mutable Vec2 size_;
    mutable uint64_t parentId_ = 0;
    mutable UiRect* parent_ = nullptr;
    mutable uint32_t version_ = 1, parentVersion_ = 0;
    mutable bool stale_ = true;
    mutable UiParts parts_;
};
