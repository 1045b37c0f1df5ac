#pragma once
#include "engine/ui/Text.hpp"
#include "game/app/PopupBase.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/worldui/WduPlainPanel.hpp"

class RuleService;
class SoundService;
class StringBundleService;
class WdDropMaterialEntity;
class WdSpritePooler;

/// Types a message into a bubble. Once it is written a tap or the button of the pad that acts sends it away.
class WduSystemAlert : public PopupBaseBP {
  public:
    AutoWired<SoundService> soundService;
    Ref<Text> messageLabel;

    void OnDisplay(const PopupParam& message) override;
    bool Hide() override;
    Ref<PopupPanelEaser> GetPopupEaser() override;
    int GetKey() const override { return int(WduAlertType::System); }
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> PlayMessage(std::string talk, float speed);
    std::string message;
    Handle<> typing;
    bool isDone = false;
};

/// A message that goes by itself.
class WduDefaultAlert : public PopupBase {
  public:
    AutoWired<SoundService> soundService;
    Ref<Text> descLabel;

    void OnDisplay(const PopupParam& message) override;
    void OnHide() override;
    Ref<PopupPanelEaser> GetPopupEaser() override;
    int GetKey() const override { return int(WduAlertType::Default); }
    void fields(rec::Fields& v) override;

  private:
    Handle<> closing;
};

/// A thing that shows for a moment.
class WduNotice : public WduPlainPanel {
  public:
    AutoWired<SoundService> soundService;
    AutoWired<WdSpritePooler> spritePooler;
    Ref<Image> matIcon;

    void Display(const PopupParam& param) override;
    /// And a moment more: the next notice doesn't follow at once.
    Routine<> WaitForClose() override;
    void fields(rec::Fields& v) override;

  protected:
    explicit WduNotice(float duration) : duration(duration) {}
    virtual void take(const PopupParam& param) = 0;

  private:
    float duration;
    Handle<> closing;
};

/// "Got …", with a Ref<WdDropMaterialEntity>.
class WduMaterialAlert : public WduNotice {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sbService;
    Ref<Text> descLabel;

    WduMaterialAlert() : WduNotice(1.5f) {}
    void Refresh() override;
    int GetKey() const override { return int(WduAlertType::Material); }
    void fields(rec::Fields& v) override;

  protected:
    void take(const PopupParam& param) override;

  private:
    Ref<WdDropMaterialEntity> mat;
};

/// Something was made, with the code of the material.
class WduCraftAlert : public WduNotice {
  public:
    WduCraftAlert() : WduNotice(0.75f) {}
    void Refresh() override;
    int GetKey() const override { return int(WduAlertType::Craft); }

  protected:
    void take(const PopupParam& param) override;

  private:
    int code = 0;
};
