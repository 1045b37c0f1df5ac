#pragma once
#include <string>
#include <vector>

/// The audio device and what comes out of it.
class Sound {
  public:
    /// Opens the device. Without one the game goes on in silence, after one message.
    static void open();
    static void close();
    /// Once per frame: volumes and sounds that have ended.
    static void update();
    /// True while the game is in the background.
    static void pauseAll(bool paused);

    /// For tests: no device; sounds run by the game's real time, and their names are written down.
    static void openSilent();
    static inline std::vector<std::string> played;
};
