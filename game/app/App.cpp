#include "game/app/App.hpp"

#include <set>

#include "engine/app/Engine.hpp"
#include "engine/net/Desktop.hpp"
#include "engine/scene/Scenes.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/base/Utilities.hpp"
#include "game/world/World.hpp"
#include "game/world/WorldService.hpp"

BEAN(Controller, App);

Version::Version(const std::string& text) {
    Version v;
    int end = 0;
    if (std::sscanf(text.c_str(), "%d.%d.%d%n", &v.major, &v.minor, &v.patch, &end) == 3 &&
        end == int(text.size()))
        *this = v;
}

std::string Version::ToString() const { return str(major, '.', minor, '.', patch); }

bool Config::IsFeatureOn(const std::string& feature) const {
    return std::find(features.begin(), features.end(), feature) != features.end();
}

namespace {
/// What the player was told since the last start: an error of every frame is told once.
auto& told = *new std::set<std::string>;
bool telling = false, givenUp = false;

Routine<> tell(std::string message) {
    telling = true;
    try {
        co_await App::mainUI->ShowAlert(message, AlertBoxType::Ok);
    } catch (const std::exception& e) {
        log::error(std::string("the alert failed as well: ") + e.what());
    }
    telling = false;
}

Routine<> tellOfLoss(std::string why, std::string where) {
    // The intro leads on by itself, whatever it shows.
    do co_await realSeconds(0.5);
    while (!App::ready || !App::mainUI || Scenes::active() == "Intro");
    const std::string once = Scenes::active() + why;
    if (!told.insert(once).second) co_return;
    const std::string message = BeanContainer::GetBean<StringBundleService>()->Get(why, where);
    const Ref<World> world =
        Scenes::active() == "World" ? BeanContainer::GetBean<WorldService>()->world : nullptr;
    if (world) world->SetState(WorldState::Pause, why);  // nobody fights while he reads
    const AlertBoxResult answer = co_await App::mainUI->ShowAlert(message, AlertBoxType::Ok);
    if (world) world->SetState(WorldState::Play, why);
    // None: the scene has ended before he could read it. Later it may be another loss.
    if (answer != AlertBoxResult::None) co_await realSeconds(300);
    told.erase(once);
}

/// The window is closing: later is too late. Who plays in a copy knows it, and who has given up isn't asked
/// again.
bool askAtTheEnd(const std::string& why, const std::string& where) {
    if (!PersistenceUtil::lockedFolder.empty() || givenUp) return false;
    const Ref<StringBundleService> texts = BeanContainer::GetBean<StringBundleService>();
    givenUp = true;  // also when the desktop ends before he answers
    givenUp = !Desktop::ask(texts->Get(why, where), texts->Get("ui.retry"), texts->Get("ui.cancel"));
    return !givenUp;
}
}  // namespace

bool App::Initialize() {
    told.clear();
    givenUp = false;
    log::onException = &App::HandleException;
    World::showAlert = [](std::string message) {
        if (mainUI) mainUI->ShowAlert(std::move(message), AlertBoxType::Ok);
    };
    return true;
}

void App::HandleException(const LogRecord& record) {
    const std::string message = StringUtil::Head(record.text + "\n" + record.stack, 512);
    if (!mainUI || telling || !told.insert(message).second) return;
    run(nullptr, tell(message));
}

bool App::TellOfLoss(const std::string& why, const std::string& where) {
    if (Engine::quitting()) return askAtTheEnd(why, where);
    run(nullptr, tellOfLoss(why, where));
    return false;
}
