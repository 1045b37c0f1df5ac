/*
 * Shows and hides a panel through its easer; WaitForClose checks isShown_ once a frame and ends on
 * that flag, without asking the easer.
 */
#include "game/worldui/WduPlainPanel.hpp"

void WduPlainPanel::onCreate() {
    canvas_ = get<Canvas>();
    rt_ = get<UiRect>();
    easer = make<PopupPanelEaserPop>(this);
    canvas_->setEnabled(false);
}

void WduPlainPanel::Display(const PopupParam&) {
    Refresh();
    easer->Show();
    isShown_ = true;
}

bool WduPlainPanel::Hide() {
    easer->Hide({});
    isShown_ = false;
    return true;
}

Routine<> WduPlainPanel::WaitForClose() {
    while (isShown_) co_await nextFrame();
}
