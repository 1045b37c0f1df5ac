/*
 * Carries questions to the device that hosts the game and brings its answers back. Questions go
 * out by method name through NativeAndroid::host; a late answer comes in through OnNative as JSON
 * and goes to the runner, which files it under its key for the waiting coroutine to find. On a
 * desktop the function desktop takes the place of the host and delivers its message during the
 * call.
 */
#include "game/base/NativeService.hpp"

#include <cstdlib>

#include "engine/core/Files.hpp"
#include "engine/core/Log.hpp"
#include "game/base/AnalyticsService.hpp"
#include "game/base/PersistenceUtil.hpp"

BEAN(Service, NativeService);

void NativeMessage::fields(rec::Fields& v) { v("key", key)("value", value)("code", code); }

namespace {
/// Of a locale such as ko_KR.UTF-8.
std::string countryOfLocale() {
    for (const char* name : {"LC_ALL", "LANG"}) {
        const char* value = std::getenv(name);
        std::string locale = value ? value : "";
        // In ko_KR.UTF-8 the line is at 2, so the two letters from 3 on are KR. A value such as C
        // has none, and the next variable is tried.
        size_t line = locale.find('_');
        if (line != locale.npos && locale.size() >= line + 3) return locale.substr(line + 1, 2);
    }
    return "";
}
}  // namespace

std::string NativeAndroid::desktop(const std::string& method) {
    if (method == "getLocale") return countryOfLocale();
    if (method == "googleLogin") {
        std::string line;
        const bool known = Files::read(URL::localSignIn(), line) && !line.empty();
        // known becomes the code, 1 or 0, which GoogleLogin checks.
        BeanContainer::GetBean<NativeService>()->runner->OnNativeMessage(
            {"GoogleLogin", known ? line : "there is no sign-in on this device", known});
    }
    return "";
}

std::string NativeAndroid::GetCountryCode() const {
    std::string country = host("getLocale");
    return country.empty() ? "UN" : country;
}

/// Waits for as long as the player takes.
Routine<std::string> NativeAndroid::GoogleLogin() {
    host("googleLogin");
    while (!messages.contains("GoogleLogin")) co_await realSeconds(0.1);
    NativeMessage answer = messages["GoogleLogin"];
    // Otherwise the next login would take this old answer for its own.
    messages.erase("GoogleLogin");
    if (answer.code == 1) co_return answer.value;
    log::error(answer.value);
    co_return "";
}

Routine<bool> NativeAndroid::RevokeOAuth(OAuthType type) {
    if (type == OAuthType::Google) host("googleLogout");
    co_return true;
}

void NativeService::PostInitialize() {
    // A repeated call must not ready the metrics again.
    if (ready) return;
    ready = true;
    analyticsService->ReadyMetrics(GetCountryCode());
}

void NativeService::OnNative(const std::string& message) {
    NativeMessage answer;
    try {
        rec::fromJson(message, answer);
    } catch (const std::exception& e) {
        // The message is dropped, so a login that waits for it keeps waiting.
        return log::error(std::string("a message of the host can't be read: ") + e.what());
    }
    runner->OnNativeMessage(answer);
}
