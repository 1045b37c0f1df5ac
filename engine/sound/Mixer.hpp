#pragma once
#include <memory>

#include "engine/sound/AudioSource.hpp"
#include "engine/sound/Music.hpp"

/// One sound that is heard. The device's thread reads and moves on; everything else happens between
/// Mixer::lock and unlock.
struct Voice {
    uint32_t id = 0;
    Ref<AudioSource> source;
    Ref<AudioClip> clip;
    std::unique_ptr<Music> music;
    // Of the clip, or the part of the music that is unpacked at the moment
    const int16_t* samples = nullptr;
    size_t frames = 0;
    std::vector<int16_t> unpacked;

    double at = 0;      // frame among those
    double before = 0;  // frames of the music in front of those
    float volume = 1, heard = 0, pitch = 1;
    bool loop = false, paused = false, stopping = false, ended = false;

    /// Takes over volume, pitch and loop.
    void follow(const AudioSource& source);
    void seek(double seconds);
    /// Adds itself to a stereo buffer.
    void mix(float* to, size_t count, int rate);
    /// The same in silence.
    void skip(double seconds);

  private:
    bool next();
};

class Mixer {
  public:
    static constexpr int rate = 44100;
    static constexpr size_t most = 32;

    static uint32_t start(AudioSource& source);
    /// Something that is still heard, or none.
    static Voice* voice(uint32_t id);
    static void mix(float* to, size_t frames);

    /// Keeps the device's thread out.
    struct Lock {
        Lock();
        ~Lock();
    };
    static inline uint32_t device = 0;

  private:
    friend class Sound;
    static void makeRoom();
    static void limit(float* to, size_t frames);
    static inline std::vector<std::unique_ptr<Voice>> voices_;
};
