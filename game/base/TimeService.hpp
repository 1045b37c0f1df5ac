#pragma once
#include <cstdint>
#include <string>

#include "game/base/BeanContainer.hpp"

class StringBundleService;

/// The device's time, the game server's, and how long is left of something.
class TimeService : public Object {
  public:
    AutoWired<StringBundleService> sb;
    int64_t serverTimeOffset = 0;  // milliseconds; 0: not known yet

    int64_t GetLocalUnixTimeMilli() const;
    int64_t GetLocalUnixTime() const { return GetLocalUnixTimeMilli() / 1000; }
    int64_t GetServerUnixTimeMilli() const { return GetLocalUnixTimeMilli() + serverTimeOffset; }
    int64_t GetServerUnixTime() const { return GetLocalUnixTime() + serverTimeOffset / 1000; }
    /// Learns the server's time. Once known, it moves by less than ten seconds at a time.
    void SetServerTimeMilli(int64_t milliTime);

    std::string GetRemainTimeTextHMS(int64_t remain) const;
    /// Whole days from one day on.
    std::string GetRemainTimeTextDorHMS(int64_t remain) const;
    std::string GetRemainTimeTextMS(int64_t remain) const;
};
