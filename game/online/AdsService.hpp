#pragma once
// Films that the player may watch for a reward:
//
//     if (co_await adsService->ShowReward(pauseMusic, resumeMusic)) give();
#include <functional>
#include <string>
#include <vector>

#include "game/worldui/WduSettingPopup.hpp"

class EnvironmentService;
class SoundService;
class StringBundleService;

ENUM(AdType, Banner, Interstitial, Reward)
/// Error: there was none to show. Skip: closed too early. Complete: earned.
ENUM(RewardAdsRes, Error, Skip, Complete)

/// One advertising network.
class IAdsPresenter {
  public:
    using Action = std::function<void()>;  // or none
    virtual ~IAdsPresenter() = default;
    virtual void ShowBanner() = 0;
    virtual Routine<bool> ShowInterstitial(Action onPlay, Action onClose) = 0;
    virtual Routine<RewardAdsRes> ShowReward(Action onPlay, Action onClose) = 0;
    virtual std::string GetLastRewardedError() const = 0;
    virtual bool HasAd(AdType type) const = 0;
    virtual bool HasGDPROption() const = 0;
    virtual Routine<bool> ShowGDPROption() = 0;
    virtual void ResetConsent() = 0;
};

class AdsService : public Object, public WdIAdConsent {
  public:
    using Action = IAdsPresenter::Action;
    AutoWired<EnvironmentService> envService;
    AutoWired<StringBundleService> sbService;
    AutoWired<SoundService> soundService;
    std::vector<Ref<IAdsPresenter>> allPresenters;
    bool isReady = false;

    void PostInitialize();
    /// Those that have one at hand come first.
    std::vector<Ref<IAdsPresenter>> GetPresenter(AdType type) const;
    /// True when the reward is earned. Where no film can be shown the player is told why. The callbacks come
    /// just before the film and after it. It goes on to its end even if who waits for it is gone by then.
    Routine<bool> ShowReward(Action onPlay = {}, Action onClose = {});
    /// The same, with the music silent meanwhile.
    Routine<bool> ShowRewardInSilence();
    Routine<bool> ShowInterstitial(Action onPlay = {}, Action onClose = {});
    void ShowBanner();
    bool HasGDPROption() const override;
    Routine<bool> ShowGDPROption() override;
    void ResetConsent() override;

  private:
    Routine<bool> showReward(Action onPlay, Action onClose);
};
