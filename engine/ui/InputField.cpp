#include "engine/ui/InputField.hpp"

#include "engine/input/Input.hpp"
#include "engine/net/Desktop.hpp"

REGISTER(InputField);

void InputField::fields(rec::Fields& v) {
    Selectable::fields(v);
    v("text", text)("maxLength", maxLength)("label", label)("placeholder", placeholder);
}

static size_t letters(std::string_view s) {
    return size_t(std::count_if(s.begin(), s.end(), std::not_fn(utf8::continues)));
}

void InputField::onSelect() {
    caret_ = text.size();
    tellPlace();
}
void InputField::tellPlace() {
    place_ = need(get<UiRect>()).worldBounds();
    Input::startText(place_);
}
void InputField::onDeselect() { Input::stopText(); }
void InputField::onDisable() {
    if (selected()) UiFocus::clear();
}

void InputField::insert(std::string_view typed) {
    for (size_t i = 0; i < typed.size();) {
        size_t next = utf8::after(typed, i);
        if (maxLength > 0 && letters(text) >= size_t(maxLength)) return;
        if (uint8_t(typed[i]) >= ' ') {
            text.insert(caret_, typed.substr(i, next - i));
            caret_ += next - i;
        }
        i = next;
    }
}

void InputField::onFrame() {
    if (!selected() || !interactable) return;
    std::string old = text;
    caret_ = std::min(caret_, text.size());
    insert(Input::typed());
    if (Input::controlHeld()) {
        if (Input::wentDown(Key::V)) insert(Desktop::clipboard());
        if (Input::wentDown(Key::C) || Input::wentDown(Key::X)) Desktop::setClipboard(text);
        if (Input::wentDown(Key::X)) text.clear();
        caret_ = std::min(caret_, text.size());
    }
    if (Input::wentDown(Key::Left)) caret_ = utf8::before(text, caret_);
    if (Input::wentDown(Key::Right)) caret_ = utf8::after(text, caret_);
    if (Input::wentDown(Key::Home)) caret_ = 0;
    if (Input::wentDown(Key::End)) caret_ = text.size();
    if (Input::wentDown(Key::Backspace) && caret_ > 0) {
        size_t from = utf8::before(text, caret_);
        text.erase(from, caret_ - from);
        caret_ = from;
    }
    if (Input::wentDown(Key::Delete)) text.erase(caret_, utf8::after(text, caret_) - caret_);
    if (text != old) changed.Fire();
}

void InputField::onLate() {
    bool writing = selected();
    if (placeholder) placeholder->node().setActive(text.empty() && !writing);
    if (!label) return;
    label->text = text;
    if (!writing) return;
    if (need(get<UiRect>()).worldBounds() != place_) tellPlace();  // a popup comes in, or the window changes
    // The caret keeps its room while it is dark, so that the letters stand still.
    bool dark = std::fmod(Time::real, 1.0) > 0.5;
    label->text.insert(std::min(caret_, text.size()), dark ? "<color=#00000000>|</color>" : "|");
}
