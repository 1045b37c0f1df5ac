#include "game/presentation/WdHeroCamGuide.hpp"

#include "game/presentation/WdCamera.hpp"
#include "game/views/WdUnitRadar.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdHeroCamGuide);

void WdHeroCamGuide::OnBoot() {
    radar = worldService->presenters->mainCam()->radar;
    hero = WdUnitUtil::ToHero(unit);
    filter.Clear();
    run(UpdatePos());
    bus = hero->ws().eventBus;
    bus->onAreaStart.Add(this, &WdHeroCamGuide::OnAreaStart);
}

void WdHeroCamGuide::onDisable() {
    if (bus) bus->onAreaStart.Remove(this, &WdHeroCamGuide::OnAreaStart);
    bus = nullptr;
}

Routine<> WdHeroCamGuide::UpdatePos() {
    while (true) {
        hero->camFocusOffset = filter.Filter(GetCamPos());
        co_await nextFrame();
        co_await nextFrame();
    }
}

Vec3 WdHeroCamGuide::GetCamPos() const {
    Vec2 sum;
    int count = 0;
    for (const Ref<WdUnit>& enemy : radar->enemies()) {
        if (!enemy || enemy->IsDead()) continue;  // bodies stay where they fell
        ++count;
        const Vec2 way = enemy->pos() - hero->pos();
        const float distance = way.length();
        if (distance < 2 * WdUtil::epsilon) continue;
        float weight = std::min(2.f, enemy == hero->target ? distance / 2 : 2 / (distance / 2));
        if (hero->ws().type() == WorldType::Party) weight *= 1.15f;
        sum += way / distance * weight;
    }
    return count ? sum / float(count) : Vec2{};
}
