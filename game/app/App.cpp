#include "game/app/App.hpp"

#include <set>

#include "game/app/UIPresenterBase.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/world/World.hpp"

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
bool telling = false;

Routine<> tell(std::string message) {
    telling = true;
    try {
        co_await App::mainUI->ShowAlert(message, AlertBoxType::Ok);
    } catch (const std::exception& e) {
        log::error(std::string("the alert failed as well: ") + e.what());
    }
    telling = false;
}

Routine<> tellOfLoss() {
    // The intro leads on by itself, whatever it shows.
    while (!App::ready || !App::mainUI || App::mainUI->sceneType() == SceneType::Intro)
        co_await realSeconds(0.5);
    co_await App::mainUI->ShowAlertKey("save.failed", AlertBoxType::Ok);
}
}  // namespace

bool App::Initialize() {
    told.clear();
    log::onException = &App::HandleException;
    World::showAlert = [](std::string message) {
        if (mainUI) mainUI->ShowAlert(std::move(message), AlertBoxType::Ok);
    };
    return true;
}

void App::HandleException(const LogRecord& record) {
    std::string message = (record.text + "\n" + record.stack).substr(0, 512);
    if (!mainUI || telling || !told.insert(message).second) return;
    run(nullptr, tell(message));
}

void App::TellOfLoss() {
    PersistenceUtil::onLoss = nullptr;
    run(nullptr, tellOfLoss());
}
