#pragma once
#include <functional>
#include <string>

/// The audio device and what comes out of it.
class Sound {
  public:
    /// Opens the device. Without one the game goes on in silence, after one message; sounds then only take
    /// their time.
    static void open();
    static void close();
    /// Once per frame.
    static void update();
    /// While the game is in the background.
    static void pauseAll(bool paused);

    /// For tests: gets the name of each clip that starts.
    static inline std::function<void(const std::string&)> onPlay;
};
