#pragma once
#include "game/app/UIPresenterBase.hpp"

/// The waiting panel, for as long as this lives and however it ends.
class WaitingScope {
  public:
    WaitingScope() : ui(App::mainUI) {
        if (ui) ui->ShowWaitingPanel();
    }
    ~WaitingScope() {
        if (ui) ui->HideWaitingPanel();
    }
    WaitingScope(const WaitingScope&) = delete;

  private:
    Ref<UIPresenter> ui;  // the same, even if the scene changed meanwhile
};
