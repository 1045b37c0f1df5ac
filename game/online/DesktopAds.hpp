#pragma once
#include "engine/ui/Text.hpp"
#include "game/online/AdsSdk.hpp"

/// No network sends films to a desktop. An intermission of our own takes their place, so that rewards can be
/// earned there, too.
class DesktopAds : public AdsSdk {
  public:
    Routine<Consent> UpdateConsent(bool) override { co_return Consent{AdsConsentStatus::NotRequired, ""}; }
    Routine<std::string> ShowConsentForm() override { co_return ""; }
    bool HasPrivacyOptions() const override { return false; }
    Routine<std::string> ShowPrivacyOptions() override { co_return "Nothing has to be chosen here."; }
    void ResetConsent() override {}
    Routine<> Initialize() override { co_return; }
    void SetTestDevices(const std::vector<std::string>&) override {}
    Routine<Loaded> Load(AdType type, std::string unitId) override;
};

/// The curtain is closed for a few seconds. Who doesn't wait gets no reward.
class AdsIntermission : public Component {
  public:
    Ref<Text> countdown;
    int length = 5;  // seconds

    /// Whether the player has waited.
    Routine<bool> Play();
    void OnClickSkip();
    void fields(rec::Fields& v) override;

  private:
    double begun = 0;
    bool skipped = false;
};
