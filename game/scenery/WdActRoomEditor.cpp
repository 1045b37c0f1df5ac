#include "game/scenery/WdActRoomEditor.hpp"

#include "engine/input/Input.hpp"
#include "engine/motion/NavGrid.hpp"
#include "engine/scene/Action.hpp"
#include "engine/scene/Scenes.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/area/WdBuilding.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/units/WdDropMaterial.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdNpc.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdResource.hpp"
#include "game/views/WdBuildingFactory.hpp"
#include "game/views/WdDropFactory.hpp"
#include "game/views/WdEnemyFactory.hpp"
#include "game/views/WdNpcFactory.hpp"
#include "game/views/WdObjectFactory.hpp"
#include "game/views/WdResourceFactory.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdFreeView);
REGISTER(WdActRoomEditor);
CALLABLE(WdActRoomEditor, OnClickRefresh);
CALLABLE(WdActRoomEditor, OnClickPlay);

// --- The view

void WdFreeView::fields(rec::Fields& v) { v("cam", cam); }

void WdFreeView::Zoom(float to, float duration) {
    zoom = to;
    cam->Zoom(EaseType::easeOutQuad, duration, to);
}

void WdFreeView::onFrame() {
    const Camera& eye = *cam->cam;
    Vec2 way = Input::move() * (eye.orthographicSize * 2 * Time::realDt);
    const Vec2 pointer = Input::pointer();
    if (Input::pointerHeld() && !Input::pointerWentDown())
        way += eye.screenToWorld(lastPointer) - eye.screenToWorld(pointer);
    lastPointer = pointer;
    cam->node().setLocalPosition(cam->node().localPosition().xy() + way);
    if (const float steps = Input::wheel().y; steps != 0)
        Zoom(std::clamp(zoom * std::pow(1.2f, steps), 0.1f, 4.f), 0.1f);
}

// --- Start and end

void WdActRoomEditor::fields(rec::Fields& v) {
    UIPresenterBase::fields(v);
    v("act", act)("level", level)("type", type)("center", center)("hour", hour)("seed", seed);
    v("zoomBase", zoomBase)("autoCam", autoCam)("rewards", rewards);
    v("objectBucket", objectBucket)("npcBucket", npcBucket)("resourceBucket", resourceBucket);
    v("buildingBucket", buildingBucket)("enemyBucket", enemyBucket);
    v("painter", painter)("lightBox", lightBox)("weatherPresenter", weatherPresenter);
    v("cam", cam)("view", view)("navMeshes", navMeshes);
}

void WdActRoomEditor::onCreate() { run(start()); }

Routine<> WdActRoomEditor::start() {
    co_await StartBeans(LogType::Info);
    Initialize(true);
    App::ready = true;
    takeWish();
    Scenes::load("Factory", LoadMode::Beside);
    co_await endOfFrame();
    Refresh();
}

void WdActRoomEditor::takeWish() {
    if (!wish) return;
    const WdTrial::Place place = *std::exchange(wish, {});
    if (!place.key.IsEmpty()) {
        act = place.key.act;
        level = place.key.level;
        type = place.key.type;
    }
    if (place.hour >= 0) hour = place.hour;
    if (place.seed != 0) seed = place.seed;
    zoomBase *= place.zoom;
}

void WdActRoomEditor::OnClickPlay() {
    AutoWired<WdAreaRepository>()->Clear();
    AutoWired<WdObjectRepository>()->Clear();
    AutoWired<WdEnemyRepository>()->Clear();
    AutoWired<WdNpcRepository>()->Clear();
    AutoWired<WdBuildingRepository>()->Clear();
    Scenes::load("Intro");
}

Ref<WdUnitFactory> WdActRoomEditor::factory() { return WdUnitFactory::instance; }

// --- The area

void WdActRoomEditor::Refresh() {
    const WdAreaKey key = WdAreaKey::Build(act, level, type);
    const Ref<WdAreaProfile> profile = areaService->GetAreaProfile(key);
    if (!profile) return log::error("There is no area " + key.ToString() + ".");
    if (!Build(key, *profile)) return;
    ReadyWorld(key.GetWorldType());

    auto record = make<WdAreaEntity>();
    record->bp = buildResult->bp;
    record->key = key;
    record->painterIndex = buildResult->painterIndex;
    record->weather = buildResult->weather;
    area = make<WdArea>(record, profile);
    painter->Paint(*area);
    lightBox->Boot(*area);
    ReadyActors();
    weatherPresenter->Refresh(buildResult->weather);

    cam->node().setLocalPosition(middleOf(size_t(center)));
    runNextFrame([this] {
        for (const Ref<NavSurface>& surface : navMeshes) surface->build();
    });
    hourRoutine.stop();
    hourRoutine = run(HourRoutine());
    autoCamRoutine.stop();
    if (autoCam) autoCamRoutine = run(AutoCam());
    view->Zoom(GetCurrentZoom(*profile), 0);
}

/// Keeps what was there when it fails.
bool WdActRoomEditor::Build(WdAreaKey key, const WdAreaProfile& profile) {
    if (seed != 0) WdTrial::SetSeed(profile, seed);
    WdAreaBuildOption option;
    option.rewards = rewards;
    FillOption(key, option);
    try {
        Ref<WdAreaBuildResult> result = areaService->Build(WdAreaKey::empty, key, option);
        if (const auto layout = profile.GetBlock<WdApBpSketchStatic>())
            for (size_t i = 1; i < layout->option->profiles.size(); ++i)
                result->Merge(*areaService->BuildSubArea(key, layout->option->profiles[i]->id));
        buildResult = result;
        return true;
    } catch (const std::exception& e) {
        log::error("The area can't be built: " + std::string(e.what()));
        return false;
    }
}

void WdActRoomEditor::FillOption(WdAreaKey to, WdAreaBuildOption& option) {
    make<World>(make<WorldEntity>())->FillOption(to, option);
    const auto& room = ruleService->partySurvivalRoom.find(to.level);
    if (option.duration > 0 && room) option.duration = room->duration;
}

float WdActRoomEditor::GetCurrentZoom(const WdAreaProfile& profile) const {
    return WdAreaPresenter::GetResolutionZoom(settingService->value->resolution) * profile.zoom * zoomBase;
}

// --- Who is there

/// One that stands still, in place of the one before and all that was in it.
void WdActRoomEditor::ReadyWorld(WorldType type) {
    goPooler->Return(cores, true);
    WdWorldObject::EndAll();
    worldService->world = make<World>(make<WorldEntity>());
    worldService->world->entity->type = type;
    worldService->world->time.hour = firstHour;
}

void WdActRoomEditor::ReadyActors() {
    worldService->world->ForceSetArea(area);
    WdUnitFactory& views = *factory();
    const WdAreaBuildResult& all = *buildResult;
    ReadyActors<WdObject>(all.objects, views.objectFactory(), objectBucket);
    ReadyActors<WdNpc>(all.npcs, views.npcFactory(), npcBucket);
    ReadyActors<WdBuilding>(all.buildings, views.buildingFactory(), buildingBucket);
    ReadyActors<WdResource>(all.resources, views.resourceFactory(), resourceBucket);
    ReadyActors<WdEnemy>(all.enemies, views.enemyFactory(), enemyBucket);
    const size_t before = cores.size();
    ReadyActors<WdDropMaterial>(all.dropMaterials, views.dropMaterialFactory(), resourceBucket);
    for (size_t i = before; i < cores.size(); ++i) {
        cores[i]->node().setLocalScale({0.9f, 0.9f, 0.9f});
        cores[i]->spriteRenderer()->sprite = spritePooler->GetMaterial(cores[i]->unit->code());
    }
}

/// A code without a core is told in the log and left out.
template <class Unit, class Record, class Factory>
void WdActRoomEditor::ReadyActors(const std::vector<Ref<Record>>& records, Factory& factory,
                                  const Ref<SceneNode>& bucket) {
    for (const Ref<Record>& record : records) {
        auto unit = make<Unit>(record);
        unit->Boot(*worldService->world);
        const Ref<WdUnitActorCore> core = factory.NewCore(record->code, bucket);
        if (!core) continue;
        core->node().setPosition(record->pos);
        core->Boot(*unit);
        cores.push_back(core);
    }
}

// --- What goes on

Vec2 WdActRoomEditor::middleOf(size_t room) const {
    const std::vector<Ref<BpRoom>>& rooms = buildResult->bp->rooms;
    return rooms.at(std::min(room, rooms.size() - 1))->rect.center();
}

/// An hour a second, when it isn't always the same.
Routine<> WdActRoomEditor::HourRoutine() {
    if (hour >= 0) {
        lightBox->ResetLight(hour, false);
        co_return;
    }
    for (int now = firstHour + 1;; ++now) {
        co_await seconds(1);
        lightBox->ResetLight(now % 24, true);
    }
}

Routine<> WdActRoomEditor::AutoCam() {
    camTarget = 0;
    while (true) {
        co_await seconds(2);
        camTarget = (camTarget + 1) % buildResult->bp->rooms.size();
        co_await TweenExtensions::MoveTo(&cam->node(), EaseType::easeInOutQuad, 2, middleOf(camTarget));
    }
}
