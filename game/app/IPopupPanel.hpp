#pragma once
#include <any>
#include <functional>

#include "engine/ui/Canvas.hpp"

/// What a popup is opened with: a number, a record, a key. Read with std::any_cast of exactly the type given.
using PopupParam = std::any;

/// What popups offer to those who open, stack and close them.
class IPopupPanel {
  public:
    virtual ~IPopupPanel() = default;
    virtual Canvas* canvas() const = 0;
    virtual UiRect* rt() const = 0;
    virtual bool isShown() const = 0;
    virtual void Display(const PopupParam& param) = 0;
    /// False when it refuses, as in the middle of its animation.
    virtual bool Hide() = 0;
    virtual void Refresh() = 0;
    /// What runs its routines.
    virtual Component& GetMono() = 0;
    virtual Routine<> WaitForClose() = 0;
    /// Another popup covers it.
    virtual void OnBack() = 0;
    /// It lies on top again.
    virtual void OnTop() = 0;
    /// Pad or keyboard moved the focus to a part of it.
    virtual void OnNavigate(Ref<UiRect> item) = 0;
    virtual int GetKey() const = 0;
};

/// Whoever has a black panel behind it.
class BlackPanelObserver {
  public:
    virtual ~BlackPanelObserver() = default;
    virtual void OnClickBlackPanel() = 0;
    virtual void OnAndroidBack() = 0;
    virtual float QueryBlackPanelAlpha() const = 0;
    /// The panel that it must lie under.
    virtual Ref<CanvasGroup> QueryBlackTargetPanel() const = 0;
};
