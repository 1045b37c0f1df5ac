#pragma once
// Scroll views that are moved by code. Positions are those of the content.
#include "engine/ui/ScrollView.hpp"
#include "game/app/TweenExtensions.hpp"

ENUM(WduAutoMoveState, None, Back, On)

/// What both directions share. A way is measured from the start of the content.
class WduManualScrollBase : public Component {
  public:
    Ref<ScrollView> scrollRect;

    UiRect& content() const { return *scrollRect->content; }
    UiRect& viewPort() const { return scrollRect->view(); }
    /// From 0 at the start to 1 at the end; no finite number where there is nothing to scroll.
    float GetScrollRate() const { return way() / length(); }
    void SetScroll(float rate) { place(length() * rate); }
    void SetScrollDelta(Vec2 delta) { content().setAnchoredPosition(content().anchoredPosition() + delta); }
    /// Brings a place of the content into the middle of the view.
    void AutoScrollTo(float to, float seconds);
    void StopAutoMove();

    void onCreate() override;
    void fields(rec::Fields& v) override;

  protected:
    /// `forward`: how the content moves when its end is to be seen.
    explicit WduManualScrollBase(Vec2 forward) : forward(forward) {}
    float along(Vec2 size) const { return std::abs(size.dot(forward)); }
    float length() const { return std::max(0.f, along(content().size()) - along(viewPort().size())); }
    float way() const { return content().anchoredPosition().dot(forward); }
    void place(float way) { content().setAnchoredPosition(forward * way); }
    void startAutoMove(WduAutoMoveState state, float speed);

  private:
    Routine<> autoMove(float speed);
    Vec2 forward;
    WduAutoMoveState moveState{};
    Handle<> moveRoutine;
};

/// The content's y runs from 0, its top, to the scroll height.
class WduManualScroll : public WduManualScrollBase {
  public:
    WduManualScroll() : WduManualScrollBase({0, 1}) {}
    float GetScrollHeight() const { return length(); }
    float GetScroll() const { return content().anchoredPosition().y; }
    float GetViewportHeight() const { return viewPort().size().y; }
    float GetContentHeight() const { return content().size().y; }
    /// Units a second, until it is stopped.
    void StartAutoMoveUp(float speed) { startAutoMove(WduAutoMoveState::Back, speed); }
    void StartAutoMoveDown(float speed) { startAutoMove(WduAutoMoveState::On, speed); }
};

/// The content's x runs from 0, its left, to minus the scroll width.
class WduManualScrollH : public WduManualScrollBase {
  public:
    WduManualScrollH() : WduManualScrollBase({-1, 0}) {}
    float GetScrollWidth() const { return length(); }
    float GetScroll() const { return content().anchoredPosition().x; }
    float GetViewportWidth() const { return viewPort().size().x; }
    float GetContentWidth() const { return content().size().x; }
    /// The content moves to the left or to the right.
    void StartAutoMoveLeft(float speed) { startAutoMove(WduAutoMoveState::On, speed); }
    void StartAutoMoveRight(float speed) { startAutoMove(WduAutoMoveState::Back, speed); }
};

/// Pages as wide as the screen, side by side. A swipe ends on the page where it began or on one beside it.
class WduBodyScroll : public Component, public DragHandler {
  public:
    Ref<WduManualScrollH> scrollH;
    Ref<ScrollView> scrollRect;
    int tabSize = 5;
    /// With the number of a page: it is on its way; a swipe began there; the right one of those in view while
    /// they move; it has arrived.
    EventBusTopic<int> onStartMoveTo, onBeginDragPage, onDragPage, onEndDragPage;

    void SetTabSize(int size) { tabSize = size; }
    void EnableScroll(bool enabled);
    /// 0 seconds: at once.
    void ScrollTo(int tabIndex, float seconds);

    void onBeginDrag(const PointerEvent& e) override;
    void onDrag(const PointerEvent& e) override;
    void onEndDrag(const PointerEvent& e) override;
    void onCreate() override;
    void onStart() override;
    void fields(rec::Fields& v) override;

  private:
    bool listens() const { return scrollRect->enabled() && tabSize > 1; }
    float x() const { return scrollH->GetScroll(); }
    int nearest(float x) const;
    void move(int index, float toRate, float seconds);
    void reportDrag();

    int dragStartingIndex = 0;
    Handle<> moveRoutine;
    Vec2 velocity;  // of the finger, in units a second
    float screenWidth = 720;
};
