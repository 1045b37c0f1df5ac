/*
 * Turns seconds that remain into clock texts and keeps how far the server's clock is ahead of the
 * device's, in milliseconds.
 */
#include "game/base/TimeService.hpp"

#include <cstdlib>

#include "engine/core/Time.hpp"
#include "game/base/StringBundleService.hpp"

BEAN(Service, TimeService);

static std::string twoDigits(int64_t number) {
    std::string text = std::to_string(std::abs(number));
    if (text.size() < 2) text = "0" + text;
    return number < 0 ? "-" + text : text;
}

int64_t TimeService::GetLocalUnixTimeMilli() const { return int64_t(Time::unixNow() * 1000); }

void TimeService::SetServerTimeMilli(int64_t milliTime) {
    int64_t candidate = milliTime - GetLocalUnixTimeMilli();
    // An offset of 0 counts as not yet set. After that a new one must lie within 9999 ms of it:
    // from 5000, 12000 is taken and 16000 ignored.
    if (serverTimeOffset == 0 || std::abs(serverTimeOffset - candidate) <= 9999) serverTimeOffset = candidate;
}

std::string TimeService::GetRemainTimeTextHMS(int64_t remain) const {
    int64_t hours = remain / 3600;
    // 3725 gives 1, 62 - 60 = 2 and 5: "01:02:05".
    return twoDigits(hours) + ":" + twoDigits(remain / 60 - hours * 60) + ":" + twoDigits(remain % 60);
}
std::string TimeService::GetRemainTimeTextDorHMS(int64_t remain) const {
    if (remain < 86400) return GetRemainTimeTextHMS(remain);
    return std::to_string(remain / 86400) + sb->Get("common.days");
}
std::string TimeService::GetRemainTimeTextMS(int64_t remain) const {
    // Minutes aren't carried into hours: 4000 gives "66:40".
    return twoDigits(remain / 60) + ":" + twoDigits(remain % 60);
}
