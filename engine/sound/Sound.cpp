#include "engine/sound/Sound.hpp"

#include <SDL.h>
#include <dlfcn.h>

#include "engine/sound/Mixer.hpp"

REGISTER(AudioSource);

// --- Device

/// ALSA, which SDL uses, tells ten lines of its own about a missing device.
static void ignore(const char*, int, const char*, int, const char*, ...) {}
static void silenceAlsa() {
    void* alsa = dlopen("libasound.so.2", RTLD_LAZY);
    using SetHandler = int (*)(decltype(&ignore));
    if (auto set = alsa ? reinterpret_cast<SetHandler>(dlsym(alsa, "snd_lib_error_set_handler")) : nullptr)
        set(ignore);
}

void Sound::open() {
    if (Mixer::device) return;
    silenceAlsa();
    SDL_AudioSpec wanted{};
    wanted.freq = Mixer::rate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 1024;
    wanted.callback = [](void*, uint8_t* to, int bytes) {
        Mixer::mix(reinterpret_cast<float*>(to), size_t(bytes) / (2 * sizeof(float)));
    };
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0)
        Mixer::device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (Mixer::device) {
        SDL_PauseAudioDevice(Mixer::device, 0);
    } else {
        log::error(str("There is no sound: ", SDL_GetError()));
    }
}

void Sound::close() {
    if (Mixer::device) SDL_CloseAudioDevice(std::exchange(Mixer::device, 0));
    Mixer::voices_.clear();
}

void Sound::pauseAll(bool paused) {
    if (Mixer::device) SDL_PauseAudioDevice(Mixer::device, paused);
}

void Sound::update() {
    Mixer::Lock lock;
    for (const auto& v : Mixer::voices_) {
        if (AudioSource* source = v->source) {
            if (!v->stopping) v->follow(*source);
        } else {
            v->stopping = true;
        }
        if (!Mixer::device && !v->paused) v->skip(Time::realDt);
        if (v->stopping && (v->paused || !Mixer::device)) v->ended = true;
    }
    std::erase_if(Mixer::voices_, [](const auto& v) { return v->ended; });
}

// --- Source

void AudioSource::play() {
    stop();
    if (clip && Sound::onPlay) Sound::onPlay(clip->name);
    voice_ = Mixer::start(*this);
}
void AudioSource::stop() {
    Mixer::Lock lock;
    if (Voice* v = Mixer::voice(voice_)) v->stopping = true;
    voice_ = 0;
}
void AudioSource::pause() {
    Mixer::Lock lock;
    if (Voice* v = Mixer::voice(voice_)) v->paused = true;
}
void AudioSource::resume() {
    Mixer::Lock lock;
    if (Voice* v = Mixer::voice(voice_)) v->paused = false;
}
bool AudioSource::playing() const {
    Mixer::Lock lock;
    return Mixer::voice(voice_);
}
float AudioSource::position() const {
    Mixer::Lock lock;
    Voice* v = Mixer::voice(voice_);
    return v ? float((v->before + v->at) / v->clip->rate) : 0;
}
void AudioSource::setPosition(float seconds) {
    if (!std::isfinite(seconds)) return;
    Mixer::Lock lock;
    if (Voice* v = Mixer::voice(voice_)) v->seek(seconds);
}
void AudioSource::fields(rec::Fields& v) { v("volume", volume)("pitch", pitch)("loop", loop); }
