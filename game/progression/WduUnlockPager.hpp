#pragma once
// What both trees are made of: nodes that change with a wobble, and pages side by side.
#include "engine/ui/Graphic.hpp"
#include "engine/ui/Pointer.hpp"
#include "game/app/CurtainPopup.hpp"
#include "game/app/GoPooler.hpp"
#include "game/base/Utilities.hpp"

class Button;
class WdPlayerService;
class WdSpritePooler;
class World;
class WorldService;

class WduUnlockCellBase : public GoItem {
  public:
    AutoWired<WdPlayerService> playerService;
    AutoWired<WdSpritePooler> spritePooler;
    Ref<Image> icon, background;

    /// Wobbles into its new look, if it has one.
    void Refresh();
    void fields(rec::Fields& v) override;

  protected:
    using Action = std::function<void()>;
    /// True when it is another one now.
    virtual bool UpdateState() = 0;
    virtual void RefreshUI() = 0;
    /// `onStep1` at its largest.
    Routine<> PlayJellyEffect(Action onStep1, Action onStep2);

  private:
    Handle<> jelly;
};

/// Its children are pages of which a narrow screen shows one: it is dragged or sent aside, and follows the
/// focus.
class WduUnlockPager : public Component {
  public:
    Ref<EventTrigger> eventTrigger;
    std::vector<float> tabs;  // where the box is for each page
    size_t currentTab = 0;
    Ref<SceneNode> turner;  // of a narrow screen: a mark for each page, between two buttons
    std::vector<Ref<SceneNode>> marks;
    Ref<Button> prev, next;

    /// Off the screen, to the right.
    virtual void Ready();
    /// Comes in; `atOnce`: is there, as it was left.
    void Display(bool atOnce);
    virtual void Refresh(bool easing) = 0;
    void SetTab(size_t index);
    /// Once the pages have come in, and when nothing covers them any more.
    virtual void OnSelect();
    void OnNavigate(const UiRect& item);

    void OnBeginDrag(const PointerEvent& e);
    void OnDrag(const PointerEvent& e);
    void OnEndDrag(const PointerEvent& e);
    void onCreate() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;

  protected:
    std::string renderingKey = "unlock-page";  // held while the pages slide

  private:
    bool canScroll() const;
    void takeShape();
    void OnResize();
    float placeOf(size_t tab) const;
    void slide(float x, float duration);
    void mark(size_t tab);
    float dragAnchor = 0, dragAnchorPos = 0;
    AverageFilterFloat dragVelocity{0.2f};
    Handle<> moveRoutine;
};

/// A tree on the whole screen. It follows what is learned.
class WduUnlockTree : public CurtainPopup {
  public:
    AutoWired<WorldService> worldService;

    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void OnTop() override;
    void OnNavigate(Ref<UiRect> item) override;
    void onFrame() override;
    void OnClickPrev() { turn(-1); }
    void OnClickNext() { turn(1); }

  protected:
    virtual WduUnlockPager& pager() const = 0;
    virtual void OnUnlock(int no);
    void OnOpened() override;
    Ref<World> world() const;

  private:
    void turn(int pages);
};
