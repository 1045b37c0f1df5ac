#pragma once
#include "game/app/UIPresenterBase.hpp"

class SoundService;

/// The first scene: starts everything, shows the logo once, and goes on to the title. Coming back here starts
/// the game anew.
class IntroUIPresenter : public UIPresenterBase {
  public:
    AutoWired<SoundService> soundService;
    AutoWired<SettingService> settingService;
    Ref<SceneTransitionEffect> loading;
    Ref<Animator> logo;
    /// Another scene than the title, for its developers; then there is no logo.
    static inline std::string firstScene;
    /// Once in each run of the program.
    static inline bool logoDisplayed = false;
    /// Another program plays in this data folder: this one only says so.
    static inline bool isOpenElsewhere = false;

    SceneType sceneType() const override { return SceneType::Intro; }
    void onStart() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> start();
    Routine<> sendAway();
    Routine<bool> startBeans();
    void ReadyPhase();
    void ReadyWindow();
    Routine<> showLogo();
    void SetResolution();
    void MoveToNextScene();
    Routine<> AlertContainerFailed(std::string bean, std::string reason);
    Handle<AlertBoxResult> alertEarly(const std::string& message, AlertBoxType type);
    std::string failureText(const std::string& bean);
};

/// The game's name, written for the player's language.
class GameLogo : public Component {
  public:
    Ref<UiRect> bgImage;  // or none
    Ref<Image> logoIcon;
    Ref<Sprite> title, titleKo, titleJp;
    float wideScale = 1;  // in windows that are wider than high
    void onStart() override;
    void fields(rec::Fields& v) override;

  private:
    void OnResize();
};

/// Lies between all scenes and loads the next one.
class SceneSwitcher : public Component {
    AutoWired<SettingService> settingService;

  public:
    void onStart() override;

  private:
    Routine<> load();
};

/// Starts everything without intro, so that a scene can be tried alone.
class TestUIPresenter : public UIPresenterBase {
  public:
    static inline std::string mold;  // a template to show, or none
    SceneType sceneType() const override { return SceneType::Test; }
    void onCreate() override;

  private:
    Routine<> start();
};
