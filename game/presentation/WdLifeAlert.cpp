#include "game/presentation/WdLifeAlert.hpp"

#include "game/app/TweenExtensions.hpp"

REGISTER(WdLifeAlert);

void WdLifeAlert::onCreate() {
    canvas = get<Canvas>();
    cg = get<CanvasGroup>();
    canvas->setEnabled(false);
}

void WdLifeAlert::TurnOnLifeAlert() {
    colorRoutine.stop();
    colorRoutine = run(LifeAlertRoutine());
    canvas->setEnabled(true);
}

void WdLifeAlert::TurnOffLifeAlert() {
    colorRoutine.stop();
    colorRoutine = run(
        TweenExtensions::AlphaTo(cg, EaseType::easeOutQuad, 0.25f, 0, [this] { canvas->setEnabled(false); }));
}

Routine<> WdLifeAlert::LifeAlertRoutine() {
    while (true) {
        co_await TweenExtensions::AlphaTo(cg, EaseType::easeOutQuad, 0.5f, 1);
        co_await TweenExtensions::AlphaTo(cg, EaseType::easeOutQuad, 0.5f, 0);
    }
}
