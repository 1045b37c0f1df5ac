#pragma once
#include <string>

/// What a server answered.
struct NetResult {
    int responseCode = 0;  // 0: nothing
    std::string value;

    /// 304 stands for what is known already.
    static bool IsSuccess(int responseCode) {
        return (responseCode >= 200 && responseCode < 300) || responseCode == 304;
    }
    bool IsSuccess() const { return IsSuccess(responseCode); }
};
