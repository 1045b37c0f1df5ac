#include "game/scenery/WdAreaLightBox.hpp"

#include "engine/draw/Particles.hpp"
#include "engine/sound/AudioSource.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/base/SettingService.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/scenery/WdAreaPainter.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdAreaLightBox);

void WdAreaLightBox::fields(rec::Fields& v) {
    v("lm", lm)("mainCam", mainCam)("drizzle", drizzle)("lantern", lantern);
}

void WdAreaLightBox::onDestroy() {
    if (listening) settingService->onSettingUpdate.Remove(this, &WdAreaLightBox::OnSettingUpdate);
}

void WdAreaLightBox::Boot(WdArea& area) {
    const bool isNew = this->area != &area;
    this->area = &area;
    if (isNew && std::exchange(noon, false)) drizzle->setActive(false);  // it begins anew
    RefreshSetting(*areaService->GetAreaProfile(area.key()));
    RefreshLight();
    mainCam->SetBackgroundColor(camColor);
    if (std::exchange(listening, true)) return;
    settingService->onSettingUpdate.Add(this, &WdAreaLightBox::OnSettingUpdate);
    if (worldService->world)
        worldService->world->eventBus->onActionHistory.Add(this, &WdAreaLightBox::OnActionHistory);
}

void WdAreaLightBox::RefreshSetting(const WdAreaProfile& profile) {
    const Ref<WdPaintProfile> paint = WdAreaPainter::GetPaintProfile(*area, profile);
    if (!paint) log::error("no painter");
    litSetting = paint ? paint->GetBlock<WdPpLight>() : nullptr;
    const WdPpLight usual, &light = litSetting ? *litSetting : usual;
    camColor = light.cam;
    exposureCompensation = light.exposureCompensation;
    drizzle->setActive(light.drizzle && !historyService->HasActionHistory(WdActionHistoryType::Ending));
}

void WdAreaLightBox::RefreshLight() {
    RefreshDusk();
    const Ref<World> world = worldService->world;
    ResetLight(world ? world->time.hour : 9, false);
}

static constexpr Color dusk{0.47f, 0.54f, 0.76f, 1}, clear{1, 1, 1, 1};

/// Before its lamp is lit, the first cellar waits in the dark, whatever light was chosen. Then it wakes.
void WdAreaLightBox::RefreshDusk() {
    const bool waits = area && area->key().IsTutorialDungeon() &&
                       !historyService->HasActionHistory(WdActionHistoryType::BasicTutorial5);
    lm->node().setActive(settingService->value->shadowEffect && !waits);
    if (std::exchange(isDusk, waits) == waits) return;
    duskRoutine.stop();
    lantern->setActive(waits);
    if (waits) {
        mainCam->SetColorFilter(dusk);
    } else {
        duskRoutine = run(endDusk());
    }
}

void WdAreaLightBox::onFrame() {
    const Ref<World> world = worldService->world;
    if (isDusk && world && world->hero) lantern->setPosition(Vec2(world->hero->pos()) + Vec2{0, 0.4f});
}

Routine<> WdAreaLightBox::endDusk() {
    co_await TweenExtensions::RunEase(EaseType::easeOutQuad, 0.8f, [this](float share) {
        mainCam->SetColorFilter(lerp(dusk, clear, share));
    });
}

static Color LightAt(int hour, const WdPpLight& light) {
    if (WdTime::IsDawn(hour)) return light.lightDawn;
    if (WdTime::IsSunset(hour)) return light.lightSunset;
    if (WdTime::IsNight(hour)) return light.lightNight;
    return light.lightDay;
}

void WdAreaLightBox::ResetLight(int hour, bool easing) {
    Color color = litSetting ? LightAt(noon ? 12 : hour, *litSetting) : Color{};
    // A quarter of the brightness; hue and saturation stay.
    const Ref<World> world = worldService->world;
    if (world && world->hero && world->hero->IsDead()) color = (color * 0.25f).withAlpha(1);
    SetLightColor(color, easing ? 2 : 0);
}

void WdAreaLightBox::ShowNoon() {
    noon = true;
    if (drizzle->active()) {
        drizzle->get<Particles>()->stop();
        drizzle->get<AudioSource>()->stop();
    }
    ResetLight(12, true);
}

void WdAreaLightBox::SetLightColor(Color to, float easing) {
    lightColor = to;
    colorRoutine.stop();
    if (easing > 0) {
        colorRoutine = run(ease(to, easing));
    } else {
        lm->darknessColor = to;
    }
    onLightColor.Fire(to, easing);
}

Routine<> WdAreaLightBox::ease(Color to, float duration) {
    const Color from = lm->darknessColor;
    co_await TweenExtensions::RunEase(EaseType::easeInOutQuad, duration, [this, from, to](float share) {
        lm->darknessColor = lerp(from, to, std::clamp(share, 0.f, 1.f));
    });
}
