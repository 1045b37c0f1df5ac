#include "game/scenery/WdWeatherPresenter.hpp"

#include "engine/sound/AudioSource.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/area/WdArea.hpp"
#include "game/base/SettingService.hpp"
#include "game/base/Utilities.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/World.hpp"

REGISTER(WdWeatherPlayer);
REGISTER(WdWeatherRainPlayer);
REGISTER(WdWeatherSnowPlayer);
REGISTER(WdWeatherPresenter);
REGISTER(WdDrizzle);

static constexpr Color white{1, 1, 1, 1}, clouded{0.7f, 0.7f, 0.7f, 1};

void WdWeatherPresenter::fields(rec::Fields& v) { v("players", players); }

void WdWeatherPresenter::Boot(World& world) {
    this->world = &world;
    world.eventBus->onAreaStart.Add(this, &WdWeatherPresenter::OnAreaStart);
    Refresh(currentWeather());
}

WdWeatherType WdWeatherPresenter::currentWeather() const { return world->area->entity->weather; }

void WdWeatherPresenter::Refresh(WdWeatherType type) {
    if (lastWeather) lastWeather->Stop();
    lastWeather = nullptr;
    for (const Ref<WdWeatherPlayer>& player : players) {
        if (player->weatherType() != type) continue;
        player->Play();
        lastWeather = player;
        return;
    }
}

// --- Rain and snow

void WdWeatherFallPlayer::fields(rec::Fields& v) { v("particle", particle)("light2D", light2D); }

/// Its strength stays.
static void SetColor(Light2D& light, Color color) { light.color = color.withAlpha(light.color.a); }

void WdWeatherFallPlayer::Play() {
    node().setActive(true);
    SetColor(*light2D, clouded);
    for (const Ref<Particles>& p : particle) p->clear();
    // It has been falling for a while already.
    runNextFrame([this] {
        for (const Ref<Particles>& p : particle) {
            p->advance(3);
            p->play();
        }
    });
}

void WdWeatherFallPlayer::Stop() {
    if (!node().active()) return;
    node().setActive(false);
    SetColor(*light2D, white);
}

void WdWeatherRainPlayer::fields(rec::Fields& v) {
    WdWeatherFallPlayer::fields(v);
    v("mainCam", mainCam);
}

void WdWeatherRainPlayer::Play() {
    WdWeatherFallPlayer::Play();
    run(lightning());
    patter();
}

void WdWeatherRainPlayer::patter() {
    volume = settingService->value->bgmVolume;
    soundService->StopWeather();
    soundService->PlayWeather("Weather/rain");
}

/// Whoever turns the music down wants to hear less of the rain, too.
void WdWeatherRainPlayer::onFrame() {
    if (volume != settingService->value->bgmVolume) patter();
}

void WdWeatherRainPlayer::Stop() {
    if (!node().active()) return;
    WdWeatherFallPlayer::Stop();
    mainCam->SetColorFilter(white);
    soundService->StopWeather();
}

Routine<> WdWeatherRainPlayer::lightning() {
    WdRandom& random = WdRandom::instance();
    while (true) {
        co_await realSeconds(random.Range(7, 14));
        for (int flashes = random.Range(1, 3); flashes > 0; --flashes) co_await flash();
    }
}

Routine<> WdWeatherRainPlayer::flash() {
    const Color bright = ColorUtil::HdrColor(white, 1.5f);
    mainCam->SetColorFilter(bright);
    soundService->PlayFx("Weather/thunder");
    co_await TweenExtensions::RunEaseUnscaled(EaseType::easeOutQuad, 0.25f, [this, bright](float share) {
        mainCam->SetColorFilter(lerp(bright, white, share));
    });
    co_await realSeconds(WdRandom::instance().Range(0.3f, 0.5f));
}

// --- Drizzle

void WdDrizzle::onEnable() {
    AudioSource& source = *get<AudioSource>();
    source.clip = AudioClip::find("Sound/Weather/drizzle");
    onFrame();
    source.play();
}

void WdDrizzle::onFrame() { get<AudioSource>()->volume = settingService->value->bgmVolume; }
