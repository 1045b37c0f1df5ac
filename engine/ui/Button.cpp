/*
 * Runs clicks, Enter and the pad's A through press(), and keeps the button's picture in step with
 * its state. Pointer events only set pressed_; onLate() then compares the look wanted with the one
 * shown and exchanges sprites. While another look is shown, plain_ holds the image's own picture
 * and special_ the one in its place.
 */
#include "engine/ui/Button.hpp"

#include "engine/ui/Ui.hpp"

REGISTER(Button);

void Selectable::select() { UiFocus::set(&node()); }
bool Selectable::selected() const { return alive() && UiFocus::get() == &node(); }
void Selectable::fields(rec::Fields& v) {
    v("interactable", interactable)("focusable", focusable)("leaves", leaves);
}

void Button::fields(rec::Fields& v) {
    Selectable::fields(v);
    v("click", click)("image", image);
    v("pressedLook", pressedLook)("disabledLook", disabledLook)("selectedLook", selectedLook);
}

void Button::onCreate() {
    if (!image) image = get<Image>();
}

void Button::press() {
    if (!interactable || !enabled() || !activeInScene()) return;
    clicked.Fire();
    if (click) click.call(*this);
}

void Button::onPress(const PointerEvent&) { pressed_ = interactable; }
void Button::onRelease(const PointerEvent&) { pressed_ = false; }

void Button::onDisable() {
    pressed_ = false;
    onLate();
}

/// The look for the present state, none for the ordinary one.
Ref<Sprite> Button::lookNow() {
    const Ref<Sprite>* own = !interactable ? &disabledLook : pressed_ ? &pressedLook : nullptr;
    if (!own) return selected() ? selectedLook : nullptr;
    // The name must come from the plain picture: "a/normal" leads to "a/pressed", but "a/pressed"
    // leads nowhere.
    const Ref<Sprite>& plain = special_ ? plain_ : image->sprite;
    if (*own || !plain) return *own;
    constexpr std::string_view ending = "/normal";
    std::string_view name = plain->name;
    if (!name.ends_with(ending)) return nullptr;
    name.remove_suffix(ending.size());
    return Sprites::find(str(name, interactable ? "/pressed" : "/disabled"));
}

void Button::onLate() {
    if (!image) return;
    // Whoever gives the image another picture meanwhile is right.
    if (special_ && image->sprite != special_) special_ = plain_ = nullptr;
    Ref<Sprite> wanted = lookNow();
    if (wanted == special_) return;
    // The own picture goes back first, or a change from pressed to disabled would save the pressed
    // one in plain_.
    if (special_) image->sprite = plain_;
    plain_ = wanted ? image->sprite : nullptr;
    if (wanted) image->sprite = wanted;
    special_ = wanted;
}

int Button::sinking() const { return pressed_ && special_ ? 2 : 0; }
