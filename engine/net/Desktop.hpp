#pragma once
#include <functional>
#include <string>

/// What the game asks of the desktop around it.
struct Desktop {
    /// Opens a web page or a letter. Only http, https and mailto; false for anything else.
    static bool openAddress(const std::string& address);
    static void setClipboard(const std::string& text);
    static std::string clipboard();

    /// Asks in a window of its own and waits for the answer, when no scene can ask any more. False where
    /// there is no desktop.
    static bool ask(const std::string& question, const std::string& yes, const std::string& no);

    /// For tests: they get the address or the question in place of the desktop.
    static inline std::function<void(const std::string&)> openedAddress;
    static inline std::function<bool(const std::string&)> asked;
};
