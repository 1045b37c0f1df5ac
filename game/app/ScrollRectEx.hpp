#pragma once
#include "engine/ui/ScrollView.hpp"

/// A scroll view inside another one: a drag across its own direction belongs to the outer one.
class ScrollRectEx : public ScrollView {
  public:
    bool bubble = false;
    void EnableEventBubble(bool enable) { bubble = enable; }

    void onPotentialDrag(const PointerEvent& e) override;
    void onBeginDrag(const PointerEvent& e) override;
    void onDrag(const PointerEvent& e) override;
    void onEndDrag(const PointerEvent& e) override;
    void fields(rec::Fields& v) override;

  protected:
    bool routeToParent = false;
};
