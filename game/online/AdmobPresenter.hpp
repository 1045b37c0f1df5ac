#pragma once
#include <map>
#include <set>

#include "game/online/AdsSdk.hpp"

class AnalyticsService;
class NativeService;
struct Environment;

/// Films of one network: asks for the player's consent first, loads a film when one is wanted, and the next
/// one as soon as it was shown.
class AdmobPresenter : public Object, public IAdsPresenter {
  public:
    /// The network of this device. Tests put theirs here.
    static inline std::function<Ref<AdsSdk>()> makeSdk;

    AutoWired<AnalyticsService> analyticsService;
    AutoWired<NativeService> nativeService;
    Ref<Environment> env;
    Ref<AdsSdk> sdk;
    bool ready = false;     // consent and network
    std::string lastError;  // of anything
    std::map<AdType, Ref<AdsFilm>> readyToShow;
    std::set<AdType> loading, showing;

    explicit AdmobPresenter(Ref<Environment> env);
    /// True when the player was asked and has answered.
    Routine<bool> Initialize(bool reconsent);
    Routine<bool> LoadReward(bool removePrev) { return Load(AdType::Reward, removePrev); }
    Routine<bool> LoadInterstitial(bool removePrev) { return Load(AdType::Interstitial, removePrev); }

    void ShowBanner() override {}
    Routine<bool> ShowInterstitial(Action onPlay, Action onClose) override;
    Routine<RewardAdsRes> ShowReward(Action onPlay, Action onClose) override;
    std::string GetLastRewardedError() const override { return lastError; }
    bool HasAd(AdType type) const override { return type == AdType::Banner || readyToShow.contains(type); }
    bool HasGDPROption() const override { return sdk->HasPrivacyOptions(); }
    Routine<bool> ShowGDPROption() override;
    void ResetConsent() override;

  private:
    /// How a film ended. Not shown: there was none, or one is on already.
    struct Shown : Object {
        bool shown = false, rewarded = false;
        std::string error;
    };
    Routine<bool> Load(AdType type, bool removePrev);
    Routine<Ref<Shown>> Show(AdType type, Action onPlay, Action onClose);
    Routine<Ref<AdsFilm>> take(AdType type);
    bool fail(const std::string& what, const std::string& error);
};
