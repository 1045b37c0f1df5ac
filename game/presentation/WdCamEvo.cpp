#include "game/presentation/WdCamEvo.hpp"

#include <numbers>

#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/units/WdHero.hpp"
#include "game/views/WdUnitActorCore.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdRandom.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WdCamEvo);
REGISTER(WdCamEvoCircle);

static constexpr Color dark{0, 0, 0, 1}, white{1, 1, 1, 1};

// --- Circle

void WdCamEvoCircle::fields(rec::Fields& v) { v("rd", rd)("circles", circles); }

void WdCamEvoCircle::Display(Vec3 from, Vec3 to, float duration) {
    node().setActive(true);
    node().setLocalPosition(from);
    rd->sprite = circles.front();
    const Color start{1, 1, 1, 0.1f}, end{1, 235 / 255.f, 4 / 255.f, 1};
    rd->color = start;
    run(AutoChangeSprite(duration));
    run(TweenExtensions::RunEaseUnscaled(
        EaseType::easeInQuad, duration,
        [this, from, to, start, end](float v) {
            node().setLocalPosition(lerp(from, to, v));
            rd->color = lerp(start, end, v);
        },
        [this] { pool->Return(this); }));
}

Routine<> WdCamEvoCircle::AutoChangeSprite(float duration) {
    const int count = WdRandom::instance().Range(1, int(circles.size())) + 1;
    for (int i = 0; i < count && i < int(circles.size()); ++i) {
        rd->sprite = circles[size_t(i)];
        co_await realSeconds(duration / float(count));
    }
}

// --- Cinematic

void WdCamEvo::fields(rec::Fields& v) { v("mold", mold)("mask", mask); }

void WdCamEvo::onCreate() {
    if (App::ready) mold->node().setActive(false);
}

void WdCamEvo::Play(Ref<WdHero> hero, std::function<void()> onDone) {
    App::mainUI->Run(PlayRoutine(hero, 2, std::move(onDone)));
}

Routine<> WdCamEvo::EaseTint(Ref<WdHero> hero, EaseType easeType, Color from, Color to, float duration) {
    return TweenExtensions::RunEase(easeType, duration, [hero, from, to](float v) {
        if (hero && hero->actor) hero->actor->SetBaseTint(lerp(from, to, v));
    });
}

static void sortHero(const Ref<WdHero>& hero, int order) {
    if (auto core = cast<WdUnitActorCore>(hero->core())) core->SetSortingOrder(order);
}

void WdCamEvo::addCircle(WdHero& hero) {
    const Vec3 center = Vec3(hero.pos()) + Vec3{0, 0.5f};
    WdRandom& random = WdRandom::instance();
    const float distance = random.Range(0.9f, 1.f) * 10;
    const float angle = float(random.Range(0, 360)) * std::numbers::pi_v<float> / 180;
    if (auto circle = goPooler->Get(mold, &node()))
        circle->Display(center + Vec3(Vec2{distance, 0}.rotated(angle)), center, 0.6f);
}

void WdCamEvo::showHud(bool on) const {
    const Ref<WduDashboard> hud = worldService->presenters->ui()->dashboard;
    if (!hud) return;
    if (on) {
        hud->Show("Evo", 0.25f);
    } else {
        hud->Hide("Evo", 0.25f);
    }
}

Routine<> WdCamEvo::PlayRoutine(Ref<WdHero> hero, float duration, std::function<void()> onDone) {
    constexpr int circles = 20;
    const Ref<WdCamera> camera = worldService->presenters->mainCam();
    // One after the other, and nobody talks meanwhile
    while (isPlaying || worldService->world->isScriptPlaying) co_await nextFrame();
    if (!hero->actor) co_return;  // gone before its turn came
    isPlaying = true;
    node().setActive(true);
    soundService->PlayFx("up");
    sortHero(hero, 22);
    const WdCamera::Targets before = camera->SetTarget(hero, 0.5f);
    mask->FadeOut(0.25f);
    showHud(false);
    App::mainUI->Run(EaseTint(hero, EaseType::easeOutQuad, dark, white, 2));
    for (int i = 0; i < circles; ++i) {
        addCircle(*hero);
        co_await realSeconds((duration - 0.3) / circles);
    }
    co_await realSeconds(0.6);

    mask->FadeIn(0.25f);
    App::mainUI->Run(EaseTint(hero, EaseType::easeOutQuad, white, dark, 0.25f));
    App::mainUI->Run(App::mainUI->blinkPanel->Blink(0.5f, white, false));
    soundService->PlayFx("powerup");
    // Unless a scene has begun, which looks elsewhere
    if (camera->targets == WdCamera::Targets{Ref<WdICamTarget>(hero)}) camera->SetTargets(before, 0.5f);
    co_await realSeconds(0.3);

    showHud(true);
    sortHero(hero, 10);
    node().setActive(false);
    isPlaying = false;
    if (onDone) onDone();
}
