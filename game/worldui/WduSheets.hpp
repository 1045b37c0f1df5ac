#pragma once
// Popups that slide up from the lower edge and can be pulled down again, with one page or with several side
// by side.
#include "game/app/ScrollRectEx.hpp"
#include "game/worldui/WduPopup.hpp"
#include "game/worldui/WduScrolls.hpp"

/// What slides.
class WduBottomUpPopupScrollBoard : public Component {
  public:
    Ref<UiRect> anchor;

    Vec2 sizeDelta() const { return anchor->size(); }
    void setSizeDelta(Vec2 size) { anchor->setSize(size); }
    Vec2 anchoredPosition() const { return anchor->anchoredPosition(); }
    /// Ends a move that is under way.
    void setAnchoredPosition(Vec2 position);
    void MoveTo(EaseType ease, Vec2 to, float seconds, TweenExtensions::OnEase onEase = {},
                TweenExtensions::OnDone onDone = {});
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Handle<> moveRoutine;
};

/// What the lists of a sheet know of it.
class WduBottomUpPopupScrollTarget : public WduPopup {
  public:
    Ref<WduBottomUpPopupScrollBoard> anchor;

    void HidePanel() { Hide(); }
    void OnDisplay(const PopupParam& param) override;
    Ref<PopupPanelEaser> GetPopupEaser() override;
    void onCreate() override;
};

/// A list on a sheet. Pulled down beyond its top it takes the sheet along, and closes it when that was far
/// enough.
class WduBottomUpPopupScroll : public ScrollRectEx {
  public:
    Ref<WduManualScroll> scrollV;

    void Display(Ref<WduBottomUpPopupScrollBoard> anchor, Ref<WduBottomUpPopupScrollTarget> target);
    void onBeginDrag(const PointerEvent& e) override;
    void onDrag(const PointerEvent& e) override;
    void onEndDrag(const PointerEvent& e) override;
    void onCreate() override;

  private:
    enum class OutDraggingState { None, Ready, On };  // Ready: at the top of the list; On: the sheet moves
    void ReadyDrag(Vec2 position);
    void pull(Vec2 position);

    Ref<WduBottomUpPopupScrollBoard> anchor;
    Ref<WduBottomUpPopupScrollTarget> target;
    OutDraggingState isDraggingAnchor{};
    Vec2 outVelocity, lastPos, startingPos, startingTargetAnchorPos;  // of the finger, in units
    double lastModeChangingTime = -1;
};

/// One page.
class WduSingleBottomUpPopupBase : public WduBottomUpPopupScrollTarget {
  public:
    Ref<WduBottomUpPopupScroll> scroll;  // or none: it can't be pulled then

    void OnDisplay(const PopupParam& param) override;
    void onCreate() override;
};

/// A page of several.
class WduBottomUpTab : public Component {
  public:
    Ref<Canvas> canvas;
    int index = 0;
    Ref<WduBottomUpPopupScroll> scroll;
    std::optional<bool> isShown;
    Ref<IPopupPanel> popup;

    void Show(bool show);
    virtual void OnShow() {}
    virtual void OnHide() {}
    virtual void Display() {}      // its sheet opens
    virtual void PrepareHide() {}  // and begins to close
    void onCreate() override;
    void fields(rec::Fields& v) override;
};

/// Its button in the header.
class WduBottomUpTabButton : public Component {
  public:
    Ref<CanvasGroup> canvas;
    Ref<UiRect> icon;
    bool isShown = false;

    void Show(bool show, bool ease);
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Handle<> easing;
};

/// Opens with the number of a page. The player changes it with a swipe or with the buttons.
class WduBottomUpPopupBase : public WduBottomUpPopupScrollTarget {
  public:
    std::vector<Ref<WduBottomUpTab>> tabs;
    std::vector<Ref<WduBottomUpTabButton>> tabButtons;  // may be fewer
    Ref<WduBodyScroll> bodyScroll;
    int lastTabIndex = 0;

    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void ShowTab(int tabIdx) { bodyScroll->ScrollTo(tabIdx, 0.4f); }
    /// Another page is shown.
    virtual void RefreshUI() {}
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    void ChangeTab(int tabIdx);
    void showButtons(int tabIdx, bool ease);
    void OnStartMoveTo(int no) { showButtons(no, true); }
    void OnDrag(int tabIdx);
    void OnEndDrag(int tabIdx);
};
