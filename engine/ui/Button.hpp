#pragma once
#include "engine/scene/Action.hpp"
#include "engine/ui/Graphic.hpp"
#include "engine/ui/Pointer.hpp"

/// What can have the focus of keyboard and pad.
class Selectable : public Component {
  public:
    /// Not interactable: it takes clicks and does nothing with them.
    bool interactable = true;
    /// False: pad and keyboard never come here.
    bool focusable = true;
    /// It only leaves what lies on top, as the back key does: no answer of its own.
    bool leaves = false;

    /// Takes the focus.
    void select();
    bool selected() const;
    /// Enter, or the pad's A.
    virtual void onSubmit() {}
    virtual void onSelect() {}
    virtual void onDeselect() {}
    void fields(rec::Fields& v) override;
};

/// Switched off (setEnabled) or not interactable it can't be clicked. Where its image shows ".../normal", the
/// pictures ".../pressed" and ".../disabled" beside it are its other looks.
class Button : public Selectable, public ClickHandler {
  public:
    /// What a click calls: "AlertBox.OnClick(1)".
    Action click;
    EventBusTopic<> clicked;
    /// None: the image on its own node.
    Ref<Image> image;
    /// Other looks, where they aren't found by name.
    Ref<Sprite> pressedLook, disabledLook, selectedLook;

    /// As if clicked by the player: nothing happens where he can't.
    void press();
    /// How far the pressed look lowers what stands on the button, in art pixels.
    int sinking() const;

    void onClick(const PointerEvent&) override { press(); }
    void onPress(const PointerEvent&) override;
    void onRelease(const PointerEvent&) override;
    void onSubmit() override { press(); }
    void onCreate() override;
    void onLate() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;

  private:
    Ref<Sprite> lookNow();
    bool pressed_ = false;
    Ref<Sprite> plain_, special_;  // the image's own look while another is shown
};
