#include "game/app/EnvironmentService.hpp"

#include "engine/core/Yaml.hpp"
#include "engine/net/Desktop.hpp"
#include "game/app/App.hpp"
#include "game/base/PersistenceUtil.hpp"

BEAN(Service, EnvironmentService);

namespace {
void take(std::string& own, const std::string& other) {
    if (!other.empty()) own = other;
}
template <class T>
void merge(Ref<T>& own, const Ref<T>& other) {
    if (own) {
        own->Merge(other);
    } else {
        own = other;
    }
}
}  // namespace

void EnvAdMob::fields(rec::Fields& v) {
    v("bannerUnitId", bannerUnitId)("interstitialUnitId", interstitialUnitId)("rewardUnitId", rewardUnitId);
}
void EnvAdMob::Merge(const Ref<EnvAdMob>& rhs) {
    if (!rhs) return;
    take(bannerUnitId, rhs->bannerUnitId);
    take(interstitialUnitId, rhs->interstitialUnitId);
    take(rewardUnitId, rhs->rewardUnitId);
}

void EnvSecondAds::fields(rec::Fields& v) {
    v("gameId", gameId)("testMode", testMode);
    v("bannerUnitId", bannerUnitId)("interstitialUnitId", interstitialUnitId)("rewardUnitId", rewardUnitId);
}
void EnvSecondAds::Merge(const Ref<EnvSecondAds>& rhs) {
    if (!rhs) return;
    take(gameId, rhs->gameId);
    testMode = rhs->testMode;
    take(bannerUnitId, rhs->bannerUnitId);
    take(interstitialUnitId, rhs->interstitialUnitId);
    take(rewardUnitId, rhs->rewardUnitId);
}

void Environment::fields(rec::Fields& v) {
    v("admobAndroid", admobAndroid)("admobIOS", admobIOS);
    v("secondAdsAndroid", secondAdsAndroid)("secondAdsIOS", secondAdsIOS)("testDevices", testDevices);
    v("apiHost", apiHost)("site", site)("contact", contact)("otherGame", otherGame);
    v("devKeys", devKeys)("devPassword", devPassword);
}
void Environment::Merge(const Ref<Environment>& rhs) {
    if (!rhs) return;
    merge(admobAndroid, rhs->admobAndroid);
    merge(admobIOS, rhs->admobIOS);
    merge(secondAdsAndroid, rhs->secondAdsAndroid);
    merge(secondAdsIOS, rhs->secondAdsIOS);
    take(apiHost, rhs->apiHost);
    take(site, rhs->site);
    take(contact, rhs->contact);
    take(otherGame, rhs->otherGame);
    take(devKeys, rhs->devKeys);
    take(devPassword, rhs->devPassword);
    testDevices.insert(testDevices.end(), rhs->testDevices.begin(), rhs->testDevices.end());
}

Ref<Environment> EnvironmentService::read(const std::string& path) {
    std::string text = PersistenceUtil::LoadTextResource(path), file = "resources/" + path + ".yaml";
    YAML::Node node = rec::parseYaml(text, file);
    if (!node || node.IsNull()) return nullptr;
    auto env = make<Environment>();
    rec::YamlReader{file, {}, {}, {}}.read(node, *env);
    return env;
}

bool EnvironmentService::Initialize() {
    if (env) return true;
    auto base = read("Env/Env");
    if (!base) throw DataError("resources/Env/Env.yaml is missing or empty");
    base->Merge(read("Env/Env." + std::string(rec::enumName(App::phase))));
    env = base;
    if (!env->apiHost.empty()) URL::apiHost = env->apiHost;
    return true;
}

bool EnvironmentService::OpenPage(const std::string& address) const {
    const bool whole = address.find("://") != address.npos;
    return (whole || !env->site.empty()) && Desktop::openAddress(whole ? address : env->site + address);
}
