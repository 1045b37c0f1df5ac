#pragma once
#include "engine/draw/Light2D.hpp"
#include "engine/draw/Particles.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/world/RuleAreaTypes.hpp"
#include "game/world/WdAreaKey.hpp"

class SettingService;
class SoundService;
class WdCamera;
class WdUnit;
class World;

/// One kind of weather.
class WdWeatherPlayer : public Component {
  public:
    virtual WdWeatherType weatherType() const { return WdWeatherType::Normal; }
    virtual void Play() {}
    virtual void Stop() {}
};

/// Falling particles around the camera, under a clouded sky.
class WdWeatherFallPlayer : public WdWeatherPlayer {
  public:
    std::vector<Ref<Particles>> particle;
    Ref<Light2D> light2D;

    void Play() override;
    void Stop() override;
    void fields(rec::Fields& v) override;
};

class WdWeatherRainPlayer : public WdWeatherFallPlayer {
    AutoWired<SoundService> soundService;
    AutoWired<SettingService> settingService;

  public:
    Ref<WdCamera> mainCam;  // authored

    WdWeatherType weatherType() const override { return WdWeatherType::Rain; }
    void Play() override;
    void Stop() override;
    void onFrame() override;
    void fields(rec::Fields& v) override;

  private:
    void patter();
    Routine<> lightning();
    Routine<> flash();
    float volume = 0;  // with which it began
};

class WdWeatherSnowPlayer : public WdWeatherFallPlayer {
  public:
    WdWeatherType weatherType() const override { return WdWeatherType::Snow; }
};

/// Rain that is no weather can be heard, too.
class WdDrizzle : public Component {
    AutoWired<SettingService> settingService;

  public:
    void onEnable() override;
    void onFrame() override;
};

/// Plays the weather of the current area.
class WdWeatherPresenter : public Component {
  public:
    std::vector<Ref<WdWeatherPlayer>> players;  // authored
    Ref<World> world;
    Ref<WdWeatherPlayer> lastWeather;  // plays now

    void Boot(World& world);
    WdWeatherType currentWeather() const;
    void Refresh(WdWeatherType type);
    void OnAreaStart(WdAreaKey from, WdAreaKey to, Ref<WdUnit> gate) { Refresh(currentWeather()); }
    void fields(rec::Fields& v) override;
};
