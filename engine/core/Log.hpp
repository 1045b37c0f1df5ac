#pragma once
// One line per record on the error stream, and to whoever listens.
#include <functional>
#include <string>

enum class LogType { Debug, Info, Error, Exception };  // Info is the warning level

struct LogRecord {
    LogType type;
    std::string text;
    std::string stack;
};

struct log {
    static void error(const std::string& text) { write(LogType::Error, text); }
    static void info(const std::string& text) { write(LogType::Info, text); }
    static void debug(const std::string& text) { write(LogType::Debug, text); }
    /// An error that reached the main loop: of a routine, a task or a handler.
    static void exception(std::exception_ptr error, const std::string& where = "");

    static void write(LogType type, const std::string& text, const std::string& stack = "");
    /// Called with each record. A listener that logs is not called for its own records.
    static inline std::function<void(const LogRecord&)> listener;
    /// Tells the player; called after `listener`, with exceptions only.
    static inline void (*onException)(const LogRecord&) = nullptr;
    static inline LogType quietBelow = LogType::Debug;
};
