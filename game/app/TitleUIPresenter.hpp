#pragma once
#include "game/app/UIPresenterBase.hpp"
#include "game/app/WduPuzzleLock.hpp"
#include "game/app/WduUITarget.hpp"
#include "game/app/WduUnlockBg.hpp"
#include "game/base/Utilities.hpp"

class AccountService;
class EnvironmentService;
class SoundService;
class WorldSaveService;

class TitleExitButton;
class TitleModeBox;

/// Where the player chooses between the story and the party.
class TitleUIPresenter : public UIPresenterBase {
  public:
    AutoWired<SoundService> soundService;
    Ref<TitleExitButton> exitButton;
    Ref<TitleModeBox> modeBox;
    SceneType sceneType() const override { return SceneType::Title; }
    void onCreate() override { Initialize(); }
    void onStart() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;
};

/// Remembers that the game is at the title.
class TitleDashboard : public Component {
  public:
    AutoWired<SettingService> settingService;
    void onCreate() override;
};

/// The strip with the pages of the title. On upright screens it slides sideways.
class TitleModePageBox : public Component {
  public:
    Ref<WduUITarget> uiTarget;
    Ref<EventTrigger> eventTrigger;
    Ref<UiRect> pageA, pageB, pageC;
    float startingA = -20, distanceA = 470, startingB = -260, distanceB = 510;

    /// Beside the screen, ready to come in.
    void Ready();
    void Display();
    void SetTab(int index);
    void onCreate() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;

  private:
    void takeShape();
    void OnResize();
    void OnBeginDrag(const PointerEvent& e);
    void OnDrag(const PointerEvent& e);
    void OnEndDrag(const PointerEvent& e);
    void OnEventTarget(Ref<UiRect> rt);
    void slide(float x, float duration, TweenExtensions::OnDone onDone = {});

    float placeOf(const UiRect& page) const;

    Ref<UiRect> rt;
    std::vector<Ref<UiRect>> pages;
    Handle<> moveRoutine;
    Vec2 dragAnchor, dragAnchorPos;
    AverageFilterFloat dragVelocity{0.2f};
    bool needScroll = false;
};

/// The two ways into the game. The party is locked until its riddle is solved.
class TitleModeBox : public Component {
  public:
    AutoWired<WorldSaveService> worldSaveService;
    AutoWired<SettingService> settingService;
    AutoWired<AccountService> accountService;
    AutoWired<EnvironmentService> environmentService;
    Ref<WduUnlockBg> background;
    Ref<CanvasGroup> anchor;
    Ref<TitleModePageBox> pageBox;
    Ref<Image> lockBox;
    Ref<WduPuzzleLock> lockItem;
    Ref<Button> storyButton, partyButton;
    Ref<SceneNode> otherGame;  // the link

    void OnClickStoryMode() { enter(WorldType::Scenario); }
    void OnClickSurvivalMode() { enter(WorldType::Party); }
    void OnClickLockHelp();
    void OnClickOtherGame();
    /// The player has chosen.
    bool isLeaving() const { return isHiding; }
    /// Once; what is asked for later doesn't happen.
    void Hide(TweenExtensions::OnDone onDone);
    void PlayShake(float magnitude, float duration, int wave, bool scaleDown);

    void onCreate() override;
    void onStart() override;
    void onFrame() override;
    void onDestroy() override;
    void fields(rec::Fields& v) override;

  private:
    void Display();
    void RefreshUI();
    void enter(WorldType type);
    void OnStartUnlock();
    void OnUnlockDone();
    Routine<> lockHelp();
    Routine<> unlock();

    bool isHiding = false;
    double lastText = 0;  // real time at which a message was last seen
    Handle<> shakeRoutine;
};

/// Hidden: the back key presses it, and the last page of the strip.
class TitleExitButton : public Component {
  public:
    void OnClickButton();
    void onStart() override;

  private:
    Routine<> ask();
};
