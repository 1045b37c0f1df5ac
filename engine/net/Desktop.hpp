#pragma once
#include <functional>
#include <string>

/// What the game asks of the desktop around it.
struct Desktop {
    /// Opens a web page or a letter. Only http, https and mailto; false for anything else.
    static bool openAddress(const std::string& address);
    static void setClipboard(const std::string& text);
    static std::string clipboard();

    /// For tests: gets the address in place of the desktop.
    static inline std::function<void(const std::string&)> openedAddress;
};
