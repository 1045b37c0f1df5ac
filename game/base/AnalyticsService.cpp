/*
 * Sends named events to a receiver that is asked for once a country is known, which here writes
 * them as debug log lines.
 */
#include "game/base/AnalyticsService.hpp"

#include <algorithm>
#include <cctype>

#include "engine/core/Log.hpp"

BEAN(Service, AnalyticsService);

AnalyticsService::Receiver AnalyticsService::startMetrics() {
    return [](const std::string& key, const std::string& subKey, const std::string& subValue) {
        log::debug("event " + key + (subKey.empty() ? "" : " " + subKey + "=" + subValue));
    };
}

void AnalyticsService::ReadyMetrics(std::string country) {
    std::transform(country.begin(), country.end(), country.begin(),
                   [](unsigned char c) { return std::toupper(c); });
    if (isReady || country == "CN") return;
    // Set before the receiver is asked for, so a start that yields none isn't tried again.
    isReady = true;
    app = metrics();
    if (!app) return log::error("nobody measures how the game is played");
    LogEvent("login");
}
