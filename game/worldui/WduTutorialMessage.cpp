#include "game/worldui/WduTutorialMessage.hpp"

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

void WduTutorialMessage::onCreate() {
    canvas_ = get<Canvas>();
    rt_ = get<UiRect>();
    text = getInChildren<Text>();
    easer = make<PopupPanelEaserPop>(this);
    canvas_->setEnabled(false);
}

void WduTutorialMessage::Display(const PopupParam&) {
    Refresh();
    easer->Show();
    isShown_ = true;
}

bool WduTutorialMessage::Hide() {
    easer->Hide({});
    isShown_ = false;
    return true;
}

void WduTutorialMessage::Refresh() { text->text = Hint(); }

Routine<> WduTutorialMessage::WaitForClose() {
    while (isShown_) co_await nextFrame();
}
