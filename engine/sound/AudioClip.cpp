#include "engine/sound/AudioClip.hpp"

#include <SDL.h>

#include "engine/sound/Music.hpp"

static Ref<AudioClip> readEffect(const std::string& file) {
    SDL_AudioSpec spec{};
    uint8_t* data = nullptr;
    uint32_t size = 0;
    if (!SDL_LoadWAV(file.c_str(), &spec, &data, &size)) {
        log::error(str("Can't read ", file, ": ", SDL_GetError()));
        return nullptr;
    }
    auto clip = make<AudioClip>();
    clip->rate = spec.freq;
    clip->channels = spec.channels;
    if (spec.format == AUDIO_S16LSB) {
        auto* samples = reinterpret_cast<const int16_t*>(data);
        clip->samples.assign(samples, samples + size / 2);
    } else {
        log::error(file + " doesn't have 16 bits");
    }
    SDL_FreeWAV(data);
    clip->length = float(clip->samples.size() / spec.channels) / float(clip->rate);
    return clip;
}

static Ref<AudioClip> readMusic(const std::string& file) {
    Music music(file);
    if (!music.good()) {
        log::error("Can't read " + file);
        return nullptr;
    }
    auto clip = make<AudioClip>();
    clip->file = file;
    clip->rate = music.rate();
    clip->channels = music.channels();
    clip->length = music.length();
    return clip;
}

AudioClip* AudioClip::find(const std::string& path) {
    static auto& known = *new std::map<std::string, Ref<AudioClip>>;  // outlives every other static object
    if (auto found = known.find(path); found != known.end()) return found->second;
    static bool told = false;
    if (!Files::isFolder(Files::generated() + "/Sound") && !std::exchange(told, true))
        log::info("There are no sounds in " + Files::generated());

    std::string file = Files::generated() + '/' + path;
    const bool effect = Files::exists(file + ".wav");
    if (!effect && !Files::exists(file + ".ogg")) return nullptr;
    Ref<AudioClip>& clip = known[path];  // a damaged one stays none
    clip = effect ? readEffect(file + ".wav") : readMusic(file + ".ogg");
    if (clip) clip->name = path;
    return clip;
}
