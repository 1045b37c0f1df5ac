#pragma once
#include <map>

#include "engine/ui/Text.hpp"
#include "game/app/GoPooler.hpp"
#include "game/app/IPopupPanel.hpp"

class EnvironmentService;
class SoundService;

ENUM(AlertBoxType, Ok, OkCancel, YesNo, Retry, Update, RetryCancel)
ENUM(AlertBoxResult, None, Ok, Cancel, Yes, No, Shop)

/// Tells or asks the player something. Each is a copy of its template that destroys itself once answered.
class CommonAlertBox : public Component, public BlackPanelObserver {
  public:
    Ref<Text> textLabel;
    Ref<SceneNode>
        bottom;  // a row of buttons for each AlertBoxType, named like it, the preferred button last
    AutoWired<EnvironmentService> environmentService;
    AutoWired<SoundService> soundService;

    /// Ends when it was answered and has closed.
    Routine<AlertBoxResult> Show(std::string message, AlertBoxType type);

    void OnClickOk() { answer(AlertBoxResult::Ok); }
    void OnClickCancel() { answer(AlertBoxResult::Cancel); }
    void OnClickYes() { answer(AlertBoxResult::Yes); }
    void OnClickNo() { answer(AlertBoxResult::No); }
    void OnClickRetry() { answer(AlertBoxResult::Ok); }
    void OnClickUpdate();

    void OnClickBlackPanel() override { cancel(); }
    void OnAndroidBack() override { cancel(); }
    float QueryBlackPanelAlpha() const override { return 0.8f; }
    Ref<CanvasGroup> QueryBlackTargetPanel() const override { return panel; }

    void onCreate() override;
    void onFrame() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;

  private:
    void answer(AlertBoxResult result);
    void cancel();
    void FitSize();

    AlertBoxResult result{};
    AlertBoxType type{};
    double openedAt = 0;
    Ref<CanvasGroup> panel;
    Ref<UiRect> rectTransform;
    std::map<AlertBoxType, Ref<SceneNode>> footers;
    Ref<SceneNode> focused;
    Ref<SceneNode> before;  // what was selected beneath, and will be again
};

/// A line that shows for a moment.
class CommonToastMessage : public GoItem {
  public:
    Ref<Text> message;
    Ref<Image> background;

    void Show(const std::string& text, Color bgColor, Color txtColor);
    void Hide();
    void OnGettingOutPool() override;
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> appear();
    Routine<> disappear();
    Ref<CanvasGroup> panel;
    Ref<UiRect> rectTransform;
    Handle<> showRoutine, hideRoutine;
};

/// A banner that slides down from the top and stays until it is tapped.
class PushAlert : public GoItem {
  public:
    Ref<Text> titleText, bodyText;
    Ref<UiRect> body;

    void Display(const std::string& title, const std::string& message);
    void OnClickHide();
    void fields(rec::Fields& v) override;

  private:
    Routine<> Hide();
    Handle<> moveRoutine;
    bool isShown = false;
};
