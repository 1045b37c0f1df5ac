/*
 * Brings a film from the network to the screen and reports how it ended. Show asks take for a
 * film, take asks Load, and Load runs Initialize first if consent and network aren't ready. The
 * routines share readyToShow for films at hand, and loading and showing to keep a type from being
 * loaded or shown twice at once. Failures pass through fail, which keeps the last text for the
 * player's message.
 */
#include "game/online/AdmobPresenter.hpp"

#include "game/app/EnvironmentService.hpp"
#include "game/base/AnalyticsService.hpp"
#include "game/base/NativeService.hpp"
#include "game/online/DesktopAds.hpp"

AdmobPresenter::AdmobPresenter(Ref<Environment> env)
    : env(env), sdk(makeSdk ? makeSdk() : Ref<AdsSdk>(make<DesktopAds>())) {}

/// Keeps and logs an error; false when there is one.
bool AdmobPresenter::fail(const std::string& what, const std::string& error) {
    // An empty text means no error, so callers can write if (!fail(...)) and leave.
    if (error.empty()) return true;
    lastError = error;
    log::error(what + error);
    return false;
}

// False can mean a failure as well as that no question was needed; whether it worked is told by
// ready.
Routine<bool> AdmobPresenter::Initialize(bool reconsent) {
    const AdsSdk::Consent consent = co_await sdk->UpdateConsent(false);
    if (!fail("Consent: ", consent.error)) co_return false;
    bool asked = false;
    if (consent.status == AdsConsentStatus::NotRequired) {
        nativeService->runner->RequestIDFA();
    } else if (consent.status != AdsConsentStatus::Obtained || reconsent) {
        // With reconsent the form comes even after an earlier answer, but not where no consent is
        // required.
        const std::string error = co_await sdk->ShowConsentForm();
        if (!fail("Consent: ", error)) co_return false;
        asked = true;
    }
    co_await sdk->Initialize();
    sdk->SetTestDevices(env->testDevices);
    // Set last, so a failure on the way leaves it false and the next Load tries again.
    ready = true;
    log::debug("The films are ready");
    co_return asked;
}

Routine<bool> AdmobPresenter::Load(AdType type, bool removePrev) {
    if (!ready) co_await Initialize(false);
    if (!ready || !env->admob()) co_return false;
    if (removePrev) readyToShow.erase(type);
    // Somebody else is loading this type: wait for that result instead of starting a second load.
    if (loading.contains(type)) {
        while (loading.contains(type)) co_await realSeconds(0.05);
    } else if (!readyToShow.contains(type)) {
        const EnvAdMob& units = *env->admob();
        // There is no wait between the check above and this mark, so two routines can't both get
        // past it.
        loading.insert(type);
        AdsSdk::Loaded loaded;
        try {
            loaded = co_await sdk->Load(
                type, type == AdType::Reward ? units.rewardUnitId : units.interstitialUnitId);
        } catch (const std::exception& e) {
            // Caught here so that the mark is taken away below; if it stayed, those who wait for
            // it would wait forever.
            loaded.error = e.what();
        }
        loading.erase(type);
        if (loaded.film) {
            readyToShow[type] = loaded.film;
        } else {
            fail(str("Load", rec::enumName(type), ": "),
                 loaded.error.empty() ? "There is no film." : loaded.error);
        }
    }
    co_return readyToShow.contains(type);
}

/// A film that can be shown, loaded anew when the one at hand is too old; or none.
Routine<Ref<AdsFilm>> AdmobPresenter::take(AdType type) {
    // The first round takes the film at hand or loads one. If it is too old, the second drops it
    // and loads another; if that one fails too, there is none.
    for (bool again : {false, true}) {
        if (!co_await Load(type, again)) break;
        const Ref<AdsFilm> film = readyToShow[type];
        if (!film->CanShow()) continue;
        readyToShow.erase(type);
        co_return film;
    }
    co_return nullptr;
}

Routine<Ref<AdmobPresenter::Shown>> AdmobPresenter::Show(AdType type, Action onPlay, Action onClose) {
    const auto end = make<Shown>();  // only what happens to this film counts, whatever becomes of the next
    // A film of this type is on already: the caller gets a result with shown still false.
    if (!showing.insert(type).second) co_return end;
    const std::string event = type == AdType::Reward ? "ads_r_" : "ads_i_";
    analyticsService->LogEvent(event + "start");
    try {
        if (const Ref<AdsFilm> film = co_await take(type)) {
            end->shown = true;
            if (onPlay) onPlay();
            end->error = co_await film->Show([this, end, event] {
                // The exchange lets the event be logged once, even if the network reports the
                // reward again.
                if (!std::exchange(end->rewarded, true)) analyticsService->LogEvent(event + "complete");
            });
        } else {
            if (type == AdType::Reward) log::error("show rewarded failed = load failed");
            analyticsService->LogEvent(event + "failed");
        }
    } catch (const std::exception& e) {
        end->error = e.what();
    }
    // Reached after an exception too, or this type could not be shown again.
    showing.erase(type);
    if (end->shown) {
        // Not awaited, so onClose doesn't have to wait for the next film.
        run(nullptr, Load(type, true));
        if (onClose) onClose();
    }
    fail("FailedToShow: ", end->error);  // the last word, whatever the next film says
    co_return end;
}

Routine<RewardAdsRes> AdmobPresenter::ShowReward(Action onPlay, Action onClose) {
    const Ref<Shown> end = co_await Show(AdType::Reward, onPlay, onClose);
    // An error outweighs a reward that was earned before it.
    if (!end->shown || !end->error.empty()) co_return RewardAdsRes::Error;
    co_return end->rewarded ? RewardAdsRes::Complete : RewardAdsRes::Skip;
}

Routine<bool> AdmobPresenter::ShowInterstitial(Action onPlay, Action onClose) {
    const Ref<Shown> end = co_await Show(AdType::Interstitial, onPlay, onClose);
    co_return end->shown;
}

Routine<bool> AdmobPresenter::ShowGDPROption() {
    // When Initialize has just asked the player, the privacy options aren't shown on top of that.
    if (!ready && co_await Initialize(true)) co_return true;
    const std::string error = co_await sdk->ShowPrivacyOptions();
    co_return fail("Privacy: ", error);
}

void AdmobPresenter::ResetConsent() {
    sdk->ResetConsent();
    // Sends the next Load through the consent again.
    ready = false;
}
