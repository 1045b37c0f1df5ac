#pragma once
#include <functional>
#include <string>

/// What the game asks of the desktop around it.
struct Desktop {
    /// Opens a web page or a letter. Only http, https and mailto; false for anything else.
    static bool openAddress(const std::string& address);
    /// Text as a part of an address: what means something there is written as %XX.
    static std::string encoded(const std::string& text);
    static void setClipboard(const std::string& text);
    static std::string clipboard();

    /// For tests: gets the address in place of the desktop.
    static inline std::function<void(const std::string&)> openedAddress;
};
