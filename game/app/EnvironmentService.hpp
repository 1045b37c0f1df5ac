#pragma once
#include <string>
#include <vector>

#include "game/base/BeanContainer.hpp"

/// Units of an advertising network. Empty: not set.
struct EnvAdMob : Object {
    std::string bannerUnitId, interstitialUnitId, rewardUnitId;
    void Merge(const Ref<EnvAdMob>& rhs);
    void fields(rec::Fields& v);
};

struct EnvSecondAds : Object {
    std::string gameId;
    bool testMode = false;
    std::string bannerUnitId, interstitialUnitId, rewardUnitId;
    void Merge(const Ref<EnvSecondAds>& rhs);
    void fields(rec::Fields& v);
};

struct Environment : Object {
    Ref<EnvAdMob> admobAndroid, admobIOS;
    Ref<EnvSecondAds> secondAdsAndroid, secondAdsIOS;
    std::vector<std::string> testDevices;
    // Empty: there is none
    std::string apiHost;               // address of the account server
    std::string site, contact;         // our page, and where letters go
    std::string otherGame;             // page of our other game
    std::string devKeys, devPassword;  // what opens the developer mode; empty: nothing does
    const Ref<EnvAdMob>& admob() const { return admobAndroid; }
    const Ref<EnvSecondAds>& secondAds() const { return secondAdsAndroid; }
    /// Takes over what `rhs` sets.
    void Merge(const Ref<Environment>& rhs);
    void fields(rec::Fields& v);
};

/// What differs between the builds of the game: "Env/Env" and over it "Env/Env.Production".
class EnvironmentService : public Object {
  public:
    Ref<Environment> env;
    bool Initialize();
    /// In the browser. An address without "https://" is a page of our own site, if there is one.
    bool OpenPage(const std::string& address) const;

  private:
    static Ref<Environment> read(const std::string& path);
};
