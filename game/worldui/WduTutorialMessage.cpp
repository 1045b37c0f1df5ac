#include "game/worldui/WduTutorialMessage.hpp"

#include "game/app/App.hpp"
#include "game/base/StringBundleService.hpp"

REGISTER(WduTutorialMessage);

std::string WduTutorialMessage::Hint() {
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

void WduTutorialMessage::onStart() {
    if (App::ready) inputService->onDeviceChange.Add(this, &WduTutorialMessage::OnDeviceChange);
}

void WduTutorialMessage::onCreate() {
    text = getInChildren<Text>();
    WduPlainPanel::onCreate();
}
