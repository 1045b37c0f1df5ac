#pragma once
// The root of every scene's user interface. App::mainUI is that of the present scene:
//
//     AlertBoxResult answer = co_await App::mainUI->ShowAlertKey("quit", AlertBoxType::YesNo);
//     App::mainUI->SwitchScene(SceneType::World);
#include <set>

#include "game/app/App.hpp"
#include "game/app/CommonAlertBox.hpp"
#include "game/app/MyCanvasScaler.hpp"
#include "game/app/Panels.hpp"
#include "game/app/PopupBase.hpp"
#include "game/app/SceneNodeExtensions.hpp"
#include "game/base/SettingService.hpp"

class StringBundleService;

/// Scenes derive their presenter, say its type, and call Initialize first of all. Its layers are authored:
/// each lies over the one before.
class UIPresenterBase : public Component {
  public:
    virtual SceneType sceneType() const = 0;
    // Scenes built upon the template UI/Common/Screen need not name these.
    Ref<SceneNode> mainAnchor, alertAnchor, waitingAnchor, pushAnchor;
    Ref<BlinkPanel> blinkPanel;  // or none
    Ref<MyCanvasScaler> canvasScaler;
    SceneNode* defaultUI() const { return mainAnchor; }
    SceneNode* alertLayer() const { return alertAnchor; }
    SceneNode* waitingLayer() const { return waitingAnchor; }
    SceneNode* pushLayer() const { return pushAnchor; }
    Ref<Canvas> canvas;
    void fields(rec::Fields& v) override;

    /// Makes this the main presenter. False when the scene was opened before the program is ready: then the
    /// intro follows, and the caller must do nothing more.
    bool Initialize(bool forceStart = false);
    /// Starts all services, each with a line in the log. `startingBean` is the one at work.
    Routine<bool> StartBeans(LogType type = LogType::Debug);
    std::string startingBean;

    /// Of the column in the middle and of the whole screen, in units.
    Vec2 GetSceneSize() { return canvasScaler->GetCropSize(); }
    Vec2 GetSceneOriginSize() { return canvasScaler->GetOriginSize(); }

    // --- Other scenes. What is started goes on whether or not the caller awaits it.
    Handle<> SwitchScene(SceneType scene, Ref<SceneTransitionEffect> effect = {});
    /// To the scene before this one.
    Handle<> SwitchPrevScene(Ref<SceneTransitionEffect> effect = {});
    /// To the intro, as if the program had just begun.
    Handle<> SwitchSceneWithHistoryClear(Ref<SceneTransitionEffect> effect = {});
    /// The intro when there is none.
    static SceneType GetNextScene();
    /// Before anything of a switch happens.
    virtual void OnChangeScene(SceneType toScene) {}

    // --- Routines that outlive who asks for them
    Handle<> Run(Routine<> routine) { return run(std::move(routine)); }
    /// Stops the last one first: `App::mainUI->RunOnce(fading, fade());`
    void RunOnce(Handle<>& last, Routine<> next);
    void Stop(const Handle<>& routine) { routine.stop(); }

    // --- Alerts. One is shown at a time, the others wait for their turn.
    Handle<AlertBoxResult> ShowAlert(std::string message, AlertBoxType type);
    Handle<AlertBoxResult> ShowAlertKey(const std::string& key, AlertBoxType type);
    Ref<CommonAlertBox> currentCommonAlert;
    /// An alert was made and is about to show; it was answered.
    EventBusTopic<> onCommonAlertStart, onCommonAlertEnd;
    /// A banner on top of everything.
    void ShowPushAlert(const std::string& title, const std::string& message);

    // --- Panels
    void ShowBlackPanel(Ref<BlackPanelObserver> ob);
    void HideBlackPanel(Ref<BlackPanelObserver> ob);
    size_t blackPanelCount() const { return blackPanelMap.size(); }
    /// Counts: hidden when as often as shown.
    virtual void ShowWaitingPanel();
    virtual void HideWaitingPanel();
    bool IsWaiting() const { return waitingPanelRefCount > 0; }

    // --- Open popups, the last one on top
    std::vector<Ref<IPopupPanel>> popups;
    void AddPopup(Ref<IPopupPanel> panel) { popups.push_back(panel); }
    void RemovePopup(Ref<IPopupPanel> panel);
    bool IsTopPopup(Ref<IPopupPanel> popup) const { return popups.empty() || popups.back() == popup; }
    bool HasPopup() const { return !popups.empty(); }

    // --- Pictures are drawn every `interval`-th frame, and in every frame while somebody holds a key.
    void DefaultRenderFrameInterval(int interval);
    void AddDemandRendering(const std::string& key);
    void RemoveDemandRendering(const std::string& key);

  protected:
    AutoWired<StringBundleService> sb;
    AutoWired<GoPooler> goPooler;

  private:
    void takeParts();
    Routine<AlertBoxResult> showAlert(std::string message, AlertBoxType type);
    Handle<> leave(Ref<SceneTransitionEffect> effect);

    static inline std::vector<SceneType> sceneHistory;
    std::vector<std::pair<Ref<BlackPanelObserver>, GoItemRef<BlackPanel>>> blackPanelMap;
    Ref<WaitingPanel> lastWaiting;
    int waitingPanelRefCount = 0;
    std::set<std::string> onDemandRenderings;
    int defaultRenderFrameInterval = 1;
};
