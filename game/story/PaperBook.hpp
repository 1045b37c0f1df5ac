#pragma once
#include "engine/ui/Pointer.hpp"
#include "engine/ui/UiRect.hpp"

/// A book whose papers are turned by a finger or by a button. It lies open around its own pivot.
///
/// The children of `pages` are the pages in the order of reading: front and back of the first paper, of the
/// second… The last one lies on the cover and is never turned. Each is a ClipMask, as large as a page, with
/// one child of the same size held at its left edge: a turning page shows a part of it up to the fold.
class PaperBook : public Component, public DragHandler {
  public:
    Ref<UiRect> pages;
    Ref<UiRect> shadow;     // of the paper that turns
    float duration = 0.5f;  // of a turn

    int papers() const { return int(sheets.size()) / 2; }
    /// How many lie on the left.
    int currentPaper() const { return current; }
    /// Without turning.
    void setCurrentPaper(int paper);
    /// To the next page, and back. A turn that still goes on ends at once.
    void TurnRight() { turn(current + 1); }
    void TurnLeft() { turn(current - 1); }
    bool isTurning() const { return place != float(current); }

    void onBeginDrag(const PointerEvent& e) override;
    void onDrag(const PointerEvent& e) override;
    void onEndDrag(const PointerEvent& e) override;
    void onDisable() override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    void turn(int paper);
    void glide();
    /// Lays all papers: 1.5 is the second one standing upright.
    void lay(float at);
    /// How far the finger pulled, in papers.
    float pulled(const PointerEvent& e) const;

    std::vector<Ref<UiRect>> sheets;
    int current = 0;
    float place = 0, grabbed = 0;
    Handle<> turning;
};
