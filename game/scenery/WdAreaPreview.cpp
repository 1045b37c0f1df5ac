/*
 * Puts one wished area on the screen with a camera that roams freely. Options of the command line
 * fill a wish; Show lets a visitor wait for the world scene, and when that scene loads, the
 * visitor makes a new world from the wish and adds the component that holds the view. Its routine
 * waits for the hero, hides the UI and takes the camera over. Until the routine has finished,
 * onFrame leaves the view alone, because both steer the same camera.
 */
#include "game/scenery/WdAreaPreview.hpp"

#include <filesystem>

#include "engine/draw/Camera.hpp"
#include "engine/input/Input.hpp"
#include "engine/scene/Scenes.hpp"
#include "engine/ui/Canvas.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/presentation/WdHeroPresenter.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WorldSaveService.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WdAreaPreview);

WdAreaKey WdAreaPreview::ReadKey(const std::string& name) {
    WdAreaKey key;
    int end = 0;
    // %n stores how many characters were read and isn't counted in the result. "Act101_3_Battle"
    // gives act 101, level 3 and end 8, so the rest is "_Battle"; for "Act1_2" the rest is empty
    // and the type keeps its default. The "?" stands for a failed read and leads to the throw.
    const int numbers = std::sscanf(name.c_str(), "Act%d_%d%n", &key.act, &key.level, &end);
    const std::string type = numbers == 2 ? name.substr(size_t(end)) : "?";
    if (type.empty() ||
        (type[0] == '_' && rec::readText(type.substr(1), &key.type, rec::typeOf<WdPartyAreaType>())))
        return key;
    throw std::invalid_argument("An area is written like Act1_2 or Act101_3_Battle.");
}

std::string WdAreaPreview::Wish::Read(const std::string& option, const std::string& value) {
    auto read = [&](auto& field) {
        return rec::readText(value, &field, rec::typeOf<std::decay_t<decltype(field)>>());
    };
    if (option == "area") {
        try {
            key = ReadKey(value);
        } catch (const std::invalid_argument& e) {
            return e.what();
        }
        return "";
    }
    // Whatever is neither area, hour nor seed is read as the zoom. Hours run from 0 to 23, so 24
    // is refused.
    const bool isGood = option == "hour"   ? read(hour) && hour >= 0 && hour < 24
                        : option == "seed" ? read(seed)
                                           : read(zoom) && zoom > 0;
    return isGood ? "" : "A number is missing: --" + option + "=…";
}

// Writes into the profile itself, and only for the kinds of sketch that it has; a profile with
// neither keeps its map.
static void SetSeed(const WdAreaProfile& profile, int seed) {
    if (auto layout = profile.GetBlock<WdApBpSketchStatic>()) layout->option->seed = seed;
    if (auto cave = profile.GetBlock<WdApBpSketchCave>()) cave->option->seed = seed;
}

void WdAreaPreview::ReadyWorld(const Wish& wish) {
    AutoWired<WorldService> worldService;
    AutoWired<WdAreaService> areaService;
    const Ref<WdAreaProfile> profile = areaService->GetAreaProfile(wish.key);
    if (!profile) throw std::invalid_argument("There is no area " + wish.key.ToString() + ".");
    if (wish.seed != 0) SetSeed(*profile, wish.seed);

    const WorldType type = wish.key.GetWorldType();
    AutoWired<WorldSaveService>()->Clear();
    AutoWired<WorldSaveService>()->ChangeType(type);
    worldService->world = worldService->NewWorld(type, wish.key);
    if (wish.hour < 0) return;
    // Play time counts from firstHour, so an earlier hour belongs to the following morning. If
    // firstHour were 6, hour 5 would give (5 - 6 + 24) % 24 = 23 hours.
    const int hours = (wish.hour - World::firstHour + 24) % 24;
    worldService->world->entity->playTime = hours * worldService->world->time.hourSec;
}

void WdAreaPreview::ForgetScenes() {
    const WdUnitKey hero{WdUnitType::Hero, 1};
    AutoWired<RuleService>()->scripts.set(hero, make<RuleScriptSet>(hero));
}

namespace {
/// Waits for the world scene and puts the wish into its hands before it starts.
struct Visitor : Object {
    WdAreaPreview::Wish wish;

    void OnLoaded(std::string scene, LoadMode) {
        if (scene != "World") return;
        WdAreaPreview::ForgetScenes();
        WdAreaPreview::ReadyWorld(wish);
        Scenes::root().addChild("Preview")->add<WdAreaPreview>()->zoom = wish.zoom;
    }
};
}  // namespace

void WdAreaPreview::Show(const Wish& wish) {
    Ref<Visitor> visitor = make<Visitor>();
    visitor->wish = wish;
    Scenes::onLoaded.Add(visitor.get(), &Visitor::OnLoaded);
}
std::string WdAreaPreview::dataFolder() {
    return (std::filesystem::temp_directory_path() / "mizzlewick-preview").string();
}

void WdAreaPreview::onStart() { run(takeOver()); }

/// The camera belongs to the hero until he has come in.
Routine<> WdAreaPreview::takeOver() {
    AutoWired<WorldService> worldService;
    while (!worldService->world || !worldService->world->hero) co_await nextFrame();
    co_await seconds(0.3);
    IWorldPresenter& presenters = *worldService->presenters;
    presenters.heroPresenter()->SetHold(true);
    CanvasGroup& ui = need(presenters.ui()->node().add<CanvasGroup>());
    ui.alpha = 0;
    ui.hits = false;
    // The target starts where the camera already is; otherwise the view would jump when it is
    // taken over with no time to glide.
    node().setPosition(presenters.mainCam()->node().position());
    presenters.mainCam()->SetTarget(this, 0);
    presenters.mainCam()->Zoom(EaseType::linear, 0, zoom);
    isReady = true;
}

void WdAreaPreview::onFrame() {
    const Camera* camera = Camera::main();
    if (!isReady || !camera) return;
    // The step grows with the visible height, so the view crosses the screen equally fast at any
    // zoom. Real time keeps it independent of the game's clock.
    Vec2 way = Input::move() * (camera->orthographicSize * 2 * Time::realDt);
    const Vec2 pointer = Input::pointer();
    // In the frame of the press lastPointer is still from before it, and the view would leap.
    // Afterwards old minus new place moves the view against the pointer, so the ground seems to
    // stick to it.
    if (Input::pointerHeld() && !Input::pointerWentDown())
        way += camera->screenToWorld(lastPointer) - camera->screenToWorld(pointer);
    lastPointer = pointer;
    node().setPosition(node().position() + way);

    if (const float steps = Input::wheel().y; steps != 0) {
        // Steps multiply: two of them take a zoom of 1 to 1.44, and two back return to 1.
        zoom = std::clamp(zoom * std::pow(1.2f, steps), 0.1f, 4.f);
        AutoWired<WorldService>()->presenters->mainCam()->Zoom(EaseType::easeOutQuad, 0.1f, zoom);
    }
}
