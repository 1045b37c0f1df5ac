#pragma once
#include <string>
#include <unordered_map>

#include "game/app/GoContainer.hpp"
#include "game/app/GoEffect.hpp"

class SettingService;

/// Everything that the player hears: effects, one piece of music and one weather. Names are paths below
/// "Sound/". Volumes are those of the settings when a sound starts.
class SoundService : public Object {
  public:
    AutoWired<SettingService> settingService;
    AutoWired<GoPooler> goPooler;
    std::string currentBgmPath;  // empty: none

    bool Initialize();

    /// What plays already goes on; anything else fades out meanwhile.
    void PlayBGM(const std::string& path);
    void StopBGM();
    void PauseBGM();
    void ResumeBGM();
    /// Starts anew what plays already.
    void PlayWeather(const std::string& path);
    void StopWeather();
    /// None when it isn't heard. `eco`: dropped when the same sound began less than 0.05 seconds ago.
    Ref<GoSfx> PlayFx(const std::string& name, bool eco = false);

  private:
    float bgmVolume() const;
    /// Shares a crowd's loudness among its sounds: many together stay as loud as a few, and a long one counts
    /// for several.
    float shareOfCrowd(float length);
    Ref<AudioSource> playLoop(const std::string& path, float volume);
    Ref<AudioSource> GetSource();
    void fadeOut(Ref<AudioSource>& source);
    Routine<> StopSource(Ref<AudioSource> source, float duration);

    std::unordered_map<std::string, FxClip> clips;
    float crowd = 0;  // how many common effects are heard at the moment
    double crowdAt = 0;
    Ref<AudioSource> currentBgm, currentWeather;
    Ref<GoContainer> container;  // survives scene changes: fades run on it
    std::vector<Ref<AudioSource>> sourcePool;
};
