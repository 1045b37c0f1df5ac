#pragma once
// What an advertising network offers on a device. Errors are texts; empty: there was none.
#include <string>
#include <vector>

#include "game/online/AdsService.hpp"

ENUM(AdsConsentStatus, Unknown, NotRequired, Required, Obtained)

/// A film that was loaded. It can be shown once.
class AdsFilm : public Object {
  public:
    /// False once it is too old.
    virtual bool CanShow() const { return true; }
    /// Until it was closed. The reward may be earned before that.
    virtual Routine<std::string> Show(std::function<void()> onRewarded) = 0;
};

class AdsSdk : public Object {
  public:
    struct Consent {
        AdsConsentStatus status{};
        std::string error;
    };
    struct Loaded {
        Ref<AdsFilm> film;  // or none
        std::string error;
    };
    virtual Routine<Consent> UpdateConsent(bool underAge) = 0;
    virtual Routine<std::string> ShowConsentForm() = 0;
    virtual bool HasPrivacyOptions() const { return true; }
    virtual Routine<std::string> ShowPrivacyOptions() = 0;
    virtual void ResetConsent() = 0;
    virtual Routine<> Initialize() = 0;
    virtual void SetTestDevices(const std::vector<std::string>& ids) = 0;
    virtual Routine<Loaded> Load(AdType type, std::string unitId) = 0;
};
