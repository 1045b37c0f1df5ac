#pragma once
#include <algorithm>
#include <cmath>

/// The world's clock. Its day of 720 seconds begins at midnight.
class WdTime {
  public:
    double timestamp = 0;  // seconds of game time; set it through SetPlayTime
    float deltaTime = 0;   // length of the last tick
    int hour = 0;
    int daySec, hourSec;

    explicit WdTime(int daySec) : daySec(daySec), hourSec(daySec / 24) {}
    void SetPlayTime(double time) {
        timestamp = time;
        hour = std::min(23, int(std::floor(float(std::fmod(time, double(daySec)) / hourSec))));
    }
    void OnTick(float dt) {
        deltaTime = dt;
        SetPlayTime(timestamp + dt);
    }
    int days() const { return int(timestamp / daySec); }

    static bool IsDawn(int hour) { return hour >= 4 && hour <= 6; }
    static bool IsDay(int hour) { return hour >= 7 && hour <= 18; }
    static bool IsSunset(int hour) { return hour >= 19 && hour <= 21; }
    static bool IsNight(int hour) { return hour < 4 || hour > 21; }
};
