#pragma once
#include <functional>
#include <string>

#include "game/base/BeanContainer.hpp"

/// Named events for whoever measures how the game is played. Until somebody does they are dropped.
class AnalyticsService : public Object {
  public:
    using Receiver =
        std::function<void(const std::string& key, const std::string& subKey, const std::string& subValue)>;
    /// Starts the measuring and answers who takes the events, or none. On a desktop they only go to the log.
    static Receiver startMetrics();
    static inline std::function<Receiver()> metrics = startMetrics;

    Receiver app;
    bool isReady = false;

    /// Once per process, and never in China.
    void ReadyMetrics(std::string country);
    void LogEvent(const std::string& key) { LogEvent(key, "", ""); }
    void LogEvent(const std::string& key, const std::string& subKey, const std::string& subValue) {
        if (app) app(key, subKey, subValue);
    }
};
