#pragma once
#include <string>

#include "engine/core/Record.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/base/WorldTypes.hpp"

ENUM(SceneType, None, Intro, Title, World, Test, ActRoomEdit)
ENUM(SettingGraphicQuality, None, Low, Good, Best)
ENUM(SettingResolution, None, Normal, Wide, Wider)

struct SettingPref {
    bool termsAgreed = false, dlcAgreed = false;
    void fields(rec::Fields& v);
};

/// Handed from one scene to the next.
struct WdSharedData {
    SceneType nextScene{};
    WdGameMode nextGameMode{};
    WdAreaEntranceMethod nextMethod{};
    void fields(rec::Fields& v);
};

struct Setting : Object {
    std::string language;  // of the device at first
    SettingGraphicQuality graphicQuality = SettingGraphicQuality::Good;
    SettingResolution resolution = SettingResolution::Normal;
    float bgmVolume = 0.5f, soundFxVolume = 0.5f;
    bool localNotification = true, heroAura = true, landscape = false, shadowEffect = true, shortcut = true,
         vsync = false;
    bool vsyncChosen = false;                      // else the device decides
    bool fullScreen = false;                       // a key changes it
    int padOpacity = 50, vibrationIntensity = 75;  // percent
    SettingPref pref;
    WdSharedData shared;
    Setting();
    void fields(rec::Fields& v);
};

/// The player's settings, kept in a file of their own.
class SettingService : public Object {
  public:
    Ref<Setting> value;
    bool isDev = false;                           // the developer tools are open
    EventBusTopic<Ref<Setting>> onSettingUpdate;  // emptied at every start

    SettingService();
    bool Initialize();
    /// Writes the file. Tells the listeners when asked to.
    void Sync(bool fireEvent);
    void Clear();

  private:
    bool ready_ = false;
    void Load();
};
