#include "engine/sound/Mixer.hpp"

#include <SDL.h>

// --- Voice

void Voice::follow(const AudioSource& source) {
    volume = std::isfinite(source.volume) ? std::clamp(source.volume, 0.0f, 1.0f) : 0;
    pitch = std::isfinite(source.pitch) ? std::clamp(source.pitch, 0.01f, 16.0f) : 1;
    loop = source.loop;
}

void Voice::seek(double seconds) {
    seconds = std::clamp(seconds, 0.0, double(clip->length));
    if (!music) {
        at = seconds * clip->rate;
        return;
    }
    music->seek(seconds);
    before = seconds * clip->rate;
    at = 0;
    frames = 0;
}

/// The next part after the end of this one; false at the very end.
bool Voice::next() {
    at -= double(frames);
    if (!music) return loop && frames > 0;
    before += double(frames);
    frames = music->read(unpacked.data(), unpacked.size() / size_t(clip->channels));
    if (frames == 0 && loop) {
        music->seek(0);
        before = 0;
        frames = music->read(unpacked.data(), unpacked.size() / size_t(clip->channels));
    }
    return frames > 0;
}

void Voice::mix(float* to, size_t count, int rate) {
    const double step = double(clip->rate) / rate * pitch;
    const size_t channels = size_t(clip->channels);
    // Changes of volume must not click, and music isn't cut off when its scene ends.
    const float smooth = stopping && loop ? 0.0005f : 0.01f;
    const float goal = stopping || paused ? 0 : volume;
    for (size_t i = 0; i < count; ++i) {
        while (at >= double(frames))
            if (!next()) {
                ended = true;
                return;
            }
        size_t index = size_t(at), following = index + 1 < frames ? index + 1 : index;
        float part = float(at - double(index));
        heard += (goal - heard) * smooth;
        for (size_t side = 0; side < 2; ++side) {
            size_t channel = std::min(side, channels - 1);
            float here = samples[index * channels + channel], there = samples[following * channels + channel];
            to[2 * i + side] += (here + (there - here) * part) * heard / 32768;
        }
        at += step;
    }
    if (stopping && heard < 0.001f) ended = true;
}

void Voice::skip(double seconds) {
    double all = double(clip->length) * clip->rate;
    at += seconds * clip->rate * pitch;
    if (before + at < all) return;
    ended = !loop || all <= 0;
    at = all > 0 ? std::fmod(before + at, all) : 0;
    before = 0;
}

// --- Mixer

Mixer::Lock::Lock() {
    if (device) SDL_LockAudioDevice(device);
}
Mixer::Lock::~Lock() {
    if (device) SDL_UnlockAudioDevice(device);
}

uint32_t Mixer::start(AudioSource& source) {
    static uint32_t last = 0;
    AudioClip* clip = source.clip;
    if (!clip) return 0;
    auto v = std::make_unique<Voice>();
    v->id = ++last;
    v->source = &source;
    v->clip = clip;
    v->follow(source);
    v->heard = v->volume;
    if (clip->file.empty()) {
        v->samples = clip->samples.data();
        v->frames = clip->samples.size() / size_t(clip->channels);
    } else if (device) {
        v->music = std::make_unique<Music>(clip->file);
        if (!v->music->good()) return 0;
        v->unpacked.resize(4096 * size_t(clip->channels));
        v->samples = v->unpacked.data();
    }
    Lock lock;
    makeRoom();
    voices_.push_back(std::move(v));
    return last;
}

void Mixer::makeRoom() {
    if (voices_.size() < most) return;
    auto effect =
        std::find_if(voices_.begin(), voices_.end(), [](const auto& v) { return !v->loop && !v->music; });
    if (effect != voices_.end()) voices_.erase(effect);
}

Voice* Mixer::voice(uint32_t id) {
    if (id == 0) return nullptr;
    for (const auto& v : voices_)
        if (v->id == id && !v->ended && !v->stopping) return v.get();
    return nullptr;
}

/// Where many sounds meet, all become softer for a moment instead of harsh.
void Mixer::limit(float* to, size_t frames) {
    constexpr float most = 0.9f, recovery = 0.99995f;  // a sample: 3 dB in 0.15 s
    static float loudest = most;
    for (float* end = to + 2 * frames; to < end; to += 2) {
        loudest = std::max({most, loudest * recovery, std::abs(to[0]), std::abs(to[1])});
        to[0] *= most / loudest;
        to[1] *= most / loudest;
    }
}

void Mixer::mix(float* to, size_t frames) {
    std::fill(to, to + 2 * frames, 0.0f);
    for (const auto& v : voices_)
        if (!v->ended && (!v->paused || v->heard > 0.001f)) v->mix(to, frames, rate);
    limit(to, frames);
}
