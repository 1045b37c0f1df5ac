/*
 * Keeps the player's settings as one object in memory, which other code may change directly; a
 * change reaches the JSON file only when Sync is called.
 */
#include "game/base/SettingService.hpp"

#include "game/base/PersistenceUtil.hpp"
#include "game/base/StringBundleService.hpp"

BEAN(Service, SettingService);

void SettingPref::fields(rec::Fields& v) { v("termsAgreed", termsAgreed)("dlcAgreed", dlcAgreed); }
void WdSharedData::fields(rec::Fields& v) {
    v("nextScene", nextScene)("nextGameMode", nextGameMode)("nextMethod", nextMethod);
}

Setting::Setting() : language(StringBundleService::GetLanguageCode()) {}
void Setting::fields(rec::Fields& v) {
    v("language", language)("graphicQuality", graphicQuality)("resolution", resolution)(
        "bgmVolume", bgmVolume)("soundFxVolume", soundFxVolume)("localNotification", localNotification)(
        "heroAura", heroAura)("landscape", landscape)("shadowEffect", shadowEffect)("shortcut", shortcut)(
        "vsync", vsync)("vsyncChosen", vsyncChosen)("fullScreen", fullScreen)("padOpacity", padOpacity)(
        "vibrationIntensity", vibrationIntensity)("pref", pref)("shared", shared);
}

SettingService::SettingService() : value(make<Setting>()) {}

bool SettingService::Initialize() {
    // The file is read at the first start only; a later call keeps what is in memory, even changes
    // that Sync hasn't written.
    if (!ready_) {
        Load();
        isDev = false;
        ready_ = true;
    }
    // The shared data is saved along with the settings, so a scene left there by an earlier run
    // would otherwise still be set.
    value->shared.nextScene = SceneType::None;
    onSettingUpdate.Clear();
    return true;
}

void SettingService::Load() {
    value = LocalSerializer::Load<Setting>(URL::localSetting());
    // A missing or unreadable file gives the defaults, so value isn't null after this.
    if (!value) value = make<Setting>();
}

void SettingService::Sync(bool fireEvent) {
    LocalSerializer::Save(URL::localSetting(), value);
    if (fireEvent) onSettingUpdate.Fire(value);
}

void SettingService::Clear() {
    value = make<Setting>();
    PersistenceUtil::DeleteFile(URL::localSetting());
}
