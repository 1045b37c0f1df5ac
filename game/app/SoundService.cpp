#include "game/app/SoundService.hpp"

#include "engine/core/Log.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/base/SettingService.hpp"

BEAN(Service, SoundService);

namespace {
bool isZero(float volume) { return std::abs(volume) < 1e-6f; }
}  // namespace

bool SoundService::Initialize() {
    sourcePool.clear();
    if (!container) container = GoContainer::New("Sound", true);
    currentBgm = currentWeather = nullptr;  // they ended with their scene
    currentBgmPath.clear();
    return true;
}

float SoundService::bgmVolume() const { return settingService->value ? settingService->value->bgmVolume : 0; }

void SoundService::PlayBGM(const std::string& path) {
    const float volume = bgmVolume();
    if (isZero(volume)) return;
    if (currentBgm && currentBgmPath == path) {
        currentBgm->volume = volume;
        return;
    }
    StopBGM();
    currentBgm = playLoop(path, volume);
    currentBgmPath = path;
}

void SoundService::StopBGM() {
    if (!currentBgm) return;
    currentBgmPath.clear();
    fadeOut(currentBgm);
}

void SoundService::PauseBGM() {
    if (currentBgm) currentBgm->pause();
}

void SoundService::ResumeBGM() {
    if (currentBgm) currentBgm->resume();
}

void SoundService::PlayWeather(const std::string& path) {
    const float volume = bgmVolume();
    if (isZero(volume)) return;
    StopWeather();
    currentWeather = playLoop(path, volume);
}

void SoundService::StopWeather() {
    if (currentWeather) fadeOut(currentWeather);
}

Ref<AudioSource> SoundService::playLoop(const std::string& path, float volume) {
    Ref<AudioSource> source = GetSource();
    source->clip = AudioClip::find("Sound/" + path);
    if (!source->clip) log::info("there is no music " + path);
    source->pitch = 1;
    source->loop = true;
    source->volume = volume;
    source->play();
    return source;
}

/// One at rest, or a new one in the present scene.
Ref<AudioSource> SoundService::GetSource() {
    while (!sourcePool.empty()) {
        Ref<AudioSource> source = sourcePool.front();
        sourcePool.erase(sourcePool.begin());
        if (!source) continue;  // ended with its scene
        source->node().setActive(true);
        return source;
    }
    return GoContainer::New("Source", false)->node().add<AudioSource>();
}

void SoundService::fadeOut(Ref<AudioSource>& source) {
    if (container) container->run(StopSource(source, 0.5f));
    source = nullptr;
}

Routine<> SoundService::StopSource(Ref<AudioSource> source, float duration) {
    co_await TweenExtensions::RunEaseUnscaled(EaseType::easeInQuad, duration,
                                              [source, from = source->volume](float v) {
                                                  if (source) source->volume = from * (1 - v);
                                              });
    if (!source) co_return;
    source->stop();
    source->node().setActive(false);
    sourcePool.push_back(source);
}

float SoundService::shareOfCrowd(float length) {
    constexpr float few = 2.2f, common = 0.4f;  // length of a common effect, in seconds
    const double now = Time::real;
    crowd *= std::exp(-float(now - std::exchange(crowdAt, now)) / common);
    const float share = std::min(1.f, std::sqrt(few / (crowd + 1)));
    crowd += std::max(1.f, length / common);
    return share;
}

Ref<GoSfx> SoundService::PlayFx(const std::string& name, bool eco) {
    const float volume = settingService->value ? settingService->value->soundFxVolume : 0;
    if (name.empty() || isZero(volume) || !container) return nullptr;
    auto known = clips.find(name);
    if (known == clips.end()) {
        Ref<AudioClip> clip = AudioClip::find("Sound/" + name);
        if (!clip) {
            log::error("can not load effect sound:" + name);
            return nullptr;
        }
        known = clips.emplace(name, FxClip{.clip = clip}).first;
    }
    FxClip& fx = known->second;
    const double now = Time::real;
    if (eco && now - fx.fired < 0.05) return nullptr;
    fx.row = now - fx.fired < 0.5 ? fx.row + 1 : 0;
    fx.fired = now;
    Ref<GoSfx> player = goPooler->Get<GoSfx>("Molds/Sound/GoSfx", &container->node());
    if (!player) return nullptr;
    AudioSource& source = player->source();
    source.clip = fx.clip;
    // The same again and again would rattle.
    static constexpr std::array pitches{1.f, 1.04f, 1.015f, 1.06f, 1.025f};
    source.pitch = pitches[fx.row % pitches.size()];
    source.volume = volume * shareOfCrowd(fx.length());
    source.loop = false;
    player->Play();
    return player;
}
