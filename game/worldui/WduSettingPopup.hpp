#pragma once
#include "engine/ui/Text.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/base/SettingService.hpp"
#include "game/worldui/WduPopup.hpp"

class AccountService;
class EnvironmentService;
class Radio;
class SoundService;
class StringBundleService;
struct WduMenuDataSet;

/// Who asks the player about advertising.
class WdIAdConsent {
  public:
    virtual ~WdIAdConsent() = default;
    /// False on devices where there is never anything to choose.
    virtual bool HasGDPROption() const = 0;
    /// False where nothing is to be chosen.
    virtual Routine<bool> ShowGDPROption() = 0;
    virtual void ResetConsent() = 0;
};

/// A value that is chosen from a list.
class WduSettingSelect : public Component {
  public:
    AutoWired<WorldService> worldService;
    Ref<Text> valueText;
    Ref<WduMenuDataSet> menuSet;

    void Display(const std::string& value, Ref<WduMenuDataSet> menuSet);
    void SetValue(const std::string& value) { valueText->text = value; }
    void OnClickItem();
    void fields(rec::Fields& v) override;
};

/// Every change counts at once. What concerns the whole picture or all texts starts the game anew.
class WduSettingPopup : public WduPopup {
  public:
    AutoWired<SettingService> settingService;
    AutoWired<SoundService> soundService;
    AutoWired<StringBundleService> sbService;
    AutoWired<AccountService> accountService;
    AutoWired<EnvironmentService> environmentService;
    AutoWiredAll<WdIAdConsent> adsServices;
    Ref<WduSettingSelect> bgm, soundFx, langSelect, graphicSelect, resolutionSelect, padOpacity,
        vibrationIntensity;
    Ref<Radio> heroAura, shadowEffect, vsync, landscape;
    Ref<SceneNode> landscapeBox;  // for tablets
    Ref<Text> oauthId;
    Ref<SceneNode> oauthArrow;
    Ref<UiRect> privacy, terms;  // buttons

    void OnDisplay(const PopupParam& param) override;
    void OnSelect() override;
    void OnHide() override;
    void OnClickAccount();
    void OnClickGDPR();
    void OnClickTerms(std::string url);
    /// Hidden buttons, for those who know in which order.
    void OnClickDevKey(int key);
    int GetKey() const override { return int(WduPopupType::Setting); }
    void fields(rec::Fields& v) override;

  private:
    struct Choice {
        int key;
        std::string text;
    };
    using OnChoice = std::function<void(int key)>;
    void display(WduSettingSelect& row, const std::string& value, const std::vector<Choice>& choices,
                 int current, OnChoice onChoice);
    void displayVolume(WduSettingSelect& row, float Setting::* volume, std::function<void(int)> onChoice);
    void displayPercent(WduSettingSelect& row, int Setting::* percent, std::vector<int> values);
    void displayLanguages();
    /// What changes the whole picture.
    template <class Value>
    void displayLook(WduSettingSelect& row, Value Setting::* value, const char* texts,
                     std::initializer_list<Value> values);
    void displaySwitches();
    void displayAccount();
    void displayLinks();
    void playMusic(int volume);
    Routine<> showAdOptions();
    Setting& setting() const { return *settingService->value; }

    std::string devQueue;
};
