#pragma once
#include <string>
#include <vector>

#include "engine/core/Object.hpp"

/// A sound of the game, found by its path without ending: "Sound/click". Effects lie in memory, music is read
/// from its file while it plays.
class AudioClip : public Object {
  public:
    std::string name;
    float length = 0;  // seconds
    int rate = 44100, channels = 1;
    std::vector<int16_t> samples;  // of an effect
    std::string file;              // of music

    /// None when there is no such sound. Found sounds are kept.
    static AudioClip* find(const std::string& path);
};
