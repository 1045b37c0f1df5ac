#pragma once
#include <functional>
#include <string>

#include "game/base/BeanContainer.hpp"

/// Named events for whoever measures how the game is played. Without a receiver they are dropped.
class AnalyticsService : public Object {
  public:
    std::function<void(const std::string& key, const std::string& subKey, const std::string& subValue)> app;

    void LogEvent(const std::string& key) { LogEvent(key, "", ""); }
    void LogEvent(const std::string& key, const std::string& subKey, const std::string& subValue) {
        if (app) app(key, subKey, subValue);
    }
};
