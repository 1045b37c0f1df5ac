/*
 * Describes a tab with an on and off look and the hooks that react to it. The tab holds the state
 * and the colours to blend, and tells its decorators of a selection through a virtual call. The
 * click callback receives the tab's key.
 */
#pragma once
#include "engine/ui/Graphic.hpp"
#include "game/base/BeanContainer.hpp"

ENUM(WduMenuState, None, On, Off)

/// What changes its colour with a tab.
struct WduMenuTarget {
    Ref<Graphic> target;
    Color onColor, offColor;
    void fields(rec::Fields& v) { v("target", target)("onColor", onColor)("offColor", offColor); }
};

/// Does something more when its tab is selected.
class WduMenuDecorator : public Component {
  public:
    virtual void OnSelected(bool on) {}
};

/// The tab bounces.
class WduMenuDecoratorBubble : public WduMenuDecorator {
  public:
    Vec2 magnitude{1.2f, 1.2f};
    void OnSelected(bool on) override;
    void fields(rec::Fields& v) override;

  private:
    Handle<> moveRoutine;
};

/// One of several tabs.
class WduMenu : public Component {
  public:
    using OnClick = std::function<void(std::string key)>;
    std::string key;
    std::vector<WduMenuTarget> targets;
    // None until the first SetSelected, so that call takes effect whichever way it goes.
    WduMenuState state{};

    void Display(OnClick onClick, bool selected);
    void SetSelected(bool selected, bool easing, bool force);
    void OnClickItem();
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    OnClick onClick;
    // Collected once in onCreate, from the tab's own node and not from its children.
    std::vector<Ref<WduMenuDecorator>> decorators;
    Handle<> easingRoutine;
};
