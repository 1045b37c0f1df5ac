#pragma once
// For developers only: see the keys in resources/Env.
#include "engine/ui/InputField.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/worldui/WduPopup.hpp"

class EnvironmentService;
class RuleService;
class SettingService;
class WdIAdConsent;
class WdMaterialService;

/// Who lays out the boards of the Rain Organ.
class PzIBoardMaker {
  public:
    virtual ~PzIBoardMaker() = default;
    virtual void NewBoard(int level) = 0;
};

/// Short cuts to what takes long to reach.
class WduDevMenu : public Component {
  public:
    AutoWired<WorldService> worldService;
    AutoWired<RuleService> ruleService;
    AutoWired<WdMaterialService> materialService;
    AutoWiredAll<PzIBoardMaker> boardMakers;
    AutoWiredAll<WdIAdConsent> consents;

    void Display();
    /// Asks, then deletes all that the player has.
    static Routine<> Reset();

  private:
    void OnSelectMenu(int menu);
    void openTube(WduPopupType popup);
    void giveEverything();
};

/// Pictures a second, in developer mode.
class WduFrameCounter : public Component {
  public:
    AutoWired<SettingService> settingService;
    void onFrame() override;

  private:
    float time = 0;
    int frames = 0;
};

/// Opens the developer mode, once it is closed with the right word.
class WduDevPasswordPopup : public WduPopup {
  public:
    AutoWired<EnvironmentService> environmentService;
    AutoWired<SettingService> settingService;
    Ref<InputField> inputField;

    void OnDisplay(const PopupParam& param) override;
    void OnSelect() override { inputField->select(); }
    void OnHide() override;
    int GetKey() const override { return int(WduPopupType::DevPassword); }
    void fields(rec::Fields& v) override;
};

/// Takes words that help.
class WduDevCheatPopup : public WduPopup {
  public:
    AutoWired<SettingService> settingService;
    AutoWired<RuleService> ruleService;
    AutoWired<WdMaterialService> materialService;
    Ref<InputField> inputField;

    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void OnSelect() override { inputField->select(); }
    void OnHide() override;
    void OnClickCommand();
    int GetKey() const override { return int(WduPopupType::DevCheat); }
    void fields(rec::Fields& v) override;

  private:
    void command(const std::string& word);
    void giveMaterials();
};
