#pragma once
#include "engine/ui/Text.hpp"
#include "game/app/WdInputService.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/world/WdHistory.hpp"
#include "game/worldui/WduPopup.hpp"

class Button;
class SettingService;
class StringBundleService;
class WdHistoryService;

/// Explains something new with a picture. Takes the WdActionHistoryType that is reached once it was read;
/// only its own buttons close it.
class WduTutorialPopup : public WduPopup {
  public:
    AutoWired<WdHistoryService> historyService;
    AutoWired<StringBundleService> sbService;
    AutoWired<SettingService> settingService;
    AutoWired<WdInputService> inputService;
    Ref<Image> snapImage;
    Ref<Text> desc;
    std::vector<Ref<Sprite>> images;
    Ref<Button> btnClose, btnYes, btnNo;

    bool Accepts(const PopupParam& param) const override;
    void OnDisplay(const PopupParam& param) override;
    void Refresh() override;
    void onStart() override;
    void OnSelect() override;
    void OnHide() override;
    bool Hide() override { return true; }
    void OnAndroidBack() override;
    void OnClickRead();
    void OnClickYes();
    void OnClickNo();
    int GetKey() const override { return int(WduPopupType::Tutorial); }
    void fields(rec::Fields& v) override;

  private:
    void OnDeviceChange(WdInputType) { Refresh(); }
    bool asks() const { return type == WdActionHistoryType::BasicTutorial5; }
    Routine<> refuseShadows();
    void setShadows(bool on);
    WdActionHistoryType type{};
};

/// A word of encouragement that goes by itself. It covers nothing: the hero can do at once what it says.
class WduTutorialMessagePopup : public WduPopup {
  public:
    void OnDisplay(const PopupParam& param) override;
    void Show() override;
    int GetKey() const override { return int(WduPopupType::TutorialMessage); }
};
