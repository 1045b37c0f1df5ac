#include "game/scenery/WdTutorialPresenter.hpp"

#include "game/app/UIPresenterBase.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/area/WdArea.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduPopups.hpp"
#include "game/worldui/WduTutorialMessage.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WdTutorialPresenter);

void WdTutorialPresenter::fields(rec::Fields& v) { v("messageBox", messageBox); }

void WdTutorialPresenter::Boot(World& world) {
    this->world = &world;
    if (!world.area->key().IsTutorialDungeon()) return;
    world.eventBus->onHeroTarget.Add(this, &WdTutorialPresenter::OnHeroTarget);
    world.eventBus->onAreaEnd.Add(this, &WdTutorialPresenter::OnAreaEnd);
}

void WdTutorialPresenter::OnAreaEnd(WdAreaKey from, WdAreaKey to) {
    world->eventBus->onHeroTarget.Remove(this, &WdTutorialPresenter::OnHeroTarget);
    world->eventBus->onAreaEnd.Remove(this, &WdTutorialPresenter::OnAreaEnd);
    ClearTutorialRoutine();
}

void WdTutorialPresenter::OnHeroTarget(Ref<WdUnit> from, Ref<WdUnit> to) {
    struct Lesson {
        WdUnitType unit;
        int code;  // 0: any
        WdActionHistoryType type;
        float threshold;
        bool needPopup;
    };
    static constexpr Lesson lessons[] = {
        {WdUnitType::Resource, 31, WdActionHistoryType::BasicTutorial1, 2, true},
        {WdUnitType::Enemy, 0, WdActionHistoryType::BasicTutorial2, 4, true},  // who stands still hits it
        {WdUnitType::Object, 223, WdActionHistoryType::BasicTutorial3, 3, true},
        {WdUnitType::Object, 305, WdActionHistoryType::BasicTutorial5, 3, false},
    };
    if (!world->area->key().IsTutorialDungeon()) return;
    if (!to) return hideMessage();
    for (const Lesson& lesson : lessons) {
        if (to->type() != lesson.unit || (lesson.code && to->code() != lesson.code)) continue;
        ClearTutorialRoutine();
        tutorialRoutine = run(RunTutorial(lesson.type, to, lesson.threshold, lesson.needPopup));
        return;
    }
}

void WdTutorialPresenter::ClearTutorialRoutine() {
    tutorialRoutine.stop();
    hideMessage();
}

void WdTutorialPresenter::hideMessage() {
    if (messageBox && messageBox->isShown()) messageBox->Hide();
}

namespace {
/// The world stands still as long as this lives, however the routine ends that holds it.
struct PausedWorld {
    Ref<World> world;
    explicit PausedWorld(Ref<World> world) : world(world) { world->SetState(WorldState::Pause, key); }
    PausedWorld(const PausedWorld&) = delete;
    ~PausedWorld() {
        if (world) world->SetState(WorldState::Play, key);
    }
    static constexpr const char* key = "TutorialPresenter";
};
}  // namespace

Routine<> WdTutorialPresenter::RunTutorial(WdActionHistoryType type, Ref<WdUnit> target, float threshold,
                                           bool needPopup) {
    if (historyService->HasActionHistory(type)) co_return;
    while (WdUnitUtil::GetDistance(*target, *world->hero) >= threshold) co_await nextFrame();
    co_await seconds(0.25);
    if (needPopup) {
        PausedWorld pause(world);
        co_await worldService->presenters->popups()->OpenPopupWait(WduPopupType::Tutorial, type);
    }
    if (type == WdActionHistoryType::BasicTutorial2) co_return;  // a word of its own follows
    const Ref<WduUIPresenter> ui = worldService->presenters->ui();
    while (ui->popups->IsOpened(WduPopupType::TutorialMessage)) co_await nextFrame();
    messageBox->Display();
    while (!isActing()) co_await seconds(0.1);
    hideMessage();
}

bool WdTutorialPresenter::isActing() const {
    const WdHero& hero = *world->hero;
    const WdUnitState state = hero.state();
    const bool isAbout = hero.actor && (hero.actor->HasAction(WdUnitActionType::Attack1) ||
                                        hero.actor->HasAction(WdUnitActionType::Pickaxe));
    return isAbout || state == WdUnitState::Mining || state == WdUnitState::Attack1 ||
           App::mainUI->HasPopup();
}
