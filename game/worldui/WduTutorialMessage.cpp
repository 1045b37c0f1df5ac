/*
 * Words the tutorial hint for the current input device and places the message by the shape of the
 * window, again after each change of device.
 */
#include "game/worldui/WduTutorialMessage.hpp"

#include "engine/input/Input.hpp"
#include "game/app/App.hpp"
#include "game/base/StringBundleService.hpp"

REGISTER(WduTutorialMessage);

std::string WduTutorialMessage::Hint() {
    // Being static, this can't use the member inputService and wires its own services.
    const AutoWired<StringBundleService> texts;
    const AutoWired<WdInputService> input;
    switch (input->type) {
        case WdInputType::Keyboard:
            return texts->Get("tutorial.snap.key");
        case WdInputType::Gamepad:
            return texts->Get("tutorial.snap.pad");
        default:
            return texts->Get("tutorial.snap.touch");
    }
}

/// In a wide window it keeps to the upper edge, away from what is marked.
void WduTutorialMessage::Refresh() {
    text->text = Hint();
    // A window of 1280 by 720 gives -16; 720 by 1280, or a square, gives -170.
    rt()->setAnchoredPosition({0, Input::screen.x > Input::screen.y ? -16.f : -170.f});
}

void WduTutorialMessage::onStart() {
    if (App::ready) inputService->onDeviceChange.Add(this, &WduTutorialMessage::OnDeviceChange);
}

void WduTutorialMessage::onCreate() {
    text = getInChildren<Text>();
    WduPlainPanel::onCreate();
}
