/*
 * Offers the films of all networks as one service. A request goes through the presenters in the
 * order of GetPresenter until one of them has shown a film. For rewards the private routine does
 * the work under a waiting panel and collects the errors for the player, while banners and privacy
 * options go to the first presenter alone.
 */
#include "game/online/AdsService.hpp"

#include "game/app/EnvironmentService.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/Shuffle.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/online/AdmobPresenter.hpp"
#include "game/online/WaitingScope.hpp"

BEAN(Service, AdsService);

void AdsService::PostInitialize() {
    // A second call would replace the presenters and lose the films they have loaded.
    if (isReady) return;
    isReady = true;
    allPresenters = {make<AdmobPresenter>(envService->env)};
}

std::vector<Ref<IAdsPresenter>> AdsService::GetPresenter(AdType type) const {
    std::vector<Ref<IAdsPresenter>> order, others;
    for (const Ref<IAdsPresenter>& presenter : allPresenters)
        (presenter->HasAd(type) ? order : others).push_back(presenter);
    // Only those without a film are shuffled: with A ready and B and C empty, A comes first and
    // then B, C or C, B.
    Shuffle(others);
    order.insert(order.end(), others.begin(), others.end());
    return order;
}

Routine<bool> AdsService::ShowReward(Action onPlay, Action onClose) {
    co_return co_await run(nullptr, showReward(std::move(onPlay), std::move(onClose)));
}

Routine<bool> AdsService::ShowRewardInSilence() {
    return ShowReward([this] { soundService->PauseBGM(); }, [this] { soundService->ResumeBGM(); });
}

Routine<bool> AdsService::showReward(Action onPlay, Action onClose) {
    std::string message = sbService->Get("ads.loading.failed");
    // Stays an error if there are no presenters at all, so the player still gets the alert.
    RewardAdsRes result = RewardAdsRes::Error;
    {
        // Lives until the end of this block, so the waiting panel is gone before the alert opens.
        const WaitingScope waiting;
        for (const Ref<IAdsPresenter>& presenter : GetPresenter(AdType::Reward)) {
            result = co_await presenter->ShowReward(onPlay, onClose);
            if (result != RewardAdsRes::Error) {
                log::error("ShowReward error:" + message);
                break;
            }
            // Each network that failed adds its own line to the alert.
            message += "\n" + presenter->GetLastRewardedError();
        }
    }
    if (result == RewardAdsRes::Error) co_await App::mainUI->ShowAlert(message, AlertBoxType::Ok);
    co_return result == RewardAdsRes::Complete;
}

Routine<bool> AdsService::ShowInterstitial(Action onPlay, Action onClose) {
    for (const Ref<IAdsPresenter>& presenter : GetPresenter(AdType::Interstitial))
        if (co_await presenter->ShowInterstitial(onPlay, onClose)) co_return true;
    co_return false;
}

void AdsService::ShowBanner() {
    if (!allPresenters.empty()) allPresenters[0]->ShowBanner();
}

bool AdsService::HasGDPROption() const { return !allPresenters.empty() && allPresenters[0]->HasGDPROption(); }

Routine<bool> AdsService::ShowGDPROption() {
    co_return !allPresenters.empty() && co_await allPresenters[0]->ShowGDPROption();
}

void AdsService::ResetConsent() {
    for (const Ref<IAdsPresenter>& presenter : allPresenters) presenter->ResetConsent();
}
