#include "engine/animation/Clip.hpp"

#include "engine/core/Yaml.hpp"

void ClipEvent::fields(rec::Fields& v) { v("at", at)("call", call)("text", text); }

void ClipTrack::fields(rec::Fields& v) {
    v("node", node)("sprite", sprite)("position", position)("scale", scale)("angle", angle)("color", color);
    v("visible", visible);
}

float ClipTrack::end() const {
    float last = 0;
    auto take = [&](const auto& keys) {
        if (!keys.empty()) last = std::max(last, keys.rbegin()->first);
    };
    take(sprite), take(position), take(scale), take(angle), take(color), take(visible);
    return last;
}

void Clip::show(const std::vector<Ref<Sprite>>& sprites, int ms) {
    ClipTrack track;
    int at = 0;
    for (const auto& s : sprites) {
        track.sprite[float(at) / 1000] = s;
        if (!s->event.empty()) events.push_back({float(at) / 1000, "OnAnimEvent", s->event});
        at += ms > 0 ? ms : s->ms;
    }
    length = std::max(length, float(at) / 1000);
    tracks.push_back(std::move(track));
}

Clip* ClipSet::find(std::string_view state) const {
    for (const auto& c : clips)
        if (c->name == state) return c;
    return nullptr;
}

float ClipSet::length(std::string_view state) const {
    const Clip* clip = find(state);
    return clip ? clip->length : 0;
}

// --- Where they come from

namespace {
/// A clip as its file writes it.
struct WrittenClip {
    bool loop = false;
    std::string sprites;
    int ms = 0;
    float length = 0;
    std::vector<ClipTrack> keys;
    std::vector<ClipEvent> events;
    void fields(rec::Fields& v) {
        v("loop", loop)("sprites", sprites)("ms", ms)("length", length)("keys", keys)("events", events);
    }
};

auto& sets = *new std::map<std::string, Ref<ClipSet>, std::less<>>;

/// "enemy/100,105/Attack1" names two.
std::vector<std::string> eachOf(const std::string& clips) {
    const size_t from = clips.find('/') + 1, to = std::max(from, clips.rfind('/'));
    std::vector<std::string> all;
    for (size_t at = from, end; at <= to; at = end + 1) {
        end = std::min(clips.find(',', at), to);
        all.push_back(clips.substr(0, from) + clips.substr(at, end - at) + clips.substr(to));
    }
    return all;
}

/// What is heard of the art's clips, see sounds.yaml: of "hero/15/Walk" itself, or else of all "hero/Walk".
const std::vector<ClipEvent>& soundsOf(const std::string& art, const std::string& state) {
    static const auto all = [] {
        std::map<std::string, std::vector<ClipEvent>> read;
        const std::string file = Files::resources() + "/Clips/sounds.yaml";
        if (!Files::exists(file)) return read;
        for (const auto& entry : rec::loadYaml(file))
            for (const std::string& clip : eachOf(entry.first.Scalar()))
                for (const auto& sound : entry.second)
                    read[clip].push_back({sound.first.as<float>(), "OnSoundFx", sound.second.Scalar()});
        return read;
    }();
    static const std::vector<ClipEvent> none;
    auto found = all.find(art + '/' + state);
    if (found == all.end()) found = all.find(art.substr(0, art.find('/') + 1) + state);
    return found == all.end() ? none : found->second;
}

/// What stands or walks goes on doing so; all else happens once.
bool repeats(std::string_view clip) {
    for (std::string_view state : {"Idle", "Walk", "Doing", "CarryIdle"})
        if (clip.starts_with(state)) return true;
    return false;
}

Ref<ClipSet> fromArt(const std::string& name) {
    Ref<ClipSet> set = make<ClipSet>();
    std::map<std::string, std::vector<Ref<Sprite>>> pictures;
    for (const auto& s : Sprites::under(name)) {
        size_t from = name.size() + 1, to = s->name.find('/', from);
        if (to != s->name.npos) pictures[s->name.substr(from, to - from)].push_back(s);
    }
    for (const auto& [state, sprites] : pictures) {
        Ref<Clip> clip = make<Clip>();
        clip->name = state;
        clip->loop = repeats(state);
        clip->show(sprites);
        for (const ClipEvent& sound : soundsOf(name, state)) clip->events.push_back(sound);
        std::ranges::stable_sort(clip->events, {}, &ClipEvent::at);
        set->clips.push_back(clip);
    }
    return set->clips.empty() ? nullptr : set;
}

Ref<Clip> build(const rec::YamlReader& reader, const std::string& name, const YAML::Node& yaml) {
    WrittenClip written;
    reader.read(yaml, written);
    Ref<Clip> clip = make<Clip>();
    clip->name = name;
    clip->loop = written.loop;
    clip->events = written.events;
    if (!written.sprites.empty()) {
        std::vector<Ref<Sprite>> sprites = Sprites::under(written.sprites);
        if (sprites.empty())
            reader.fail(yaml["sprites"], "there are no pictures under \"" + written.sprites + '"');
        clip->show(sprites, written.ms);
    }
    for (const ClipTrack& track : written.keys) {
        clip->length = std::max(clip->length, track.end());
        clip->tracks.push_back(track);
    }
    std::stable_sort(clip->events.begin(), clip->events.end(),
                     [](const ClipEvent& a, const ClipEvent& b) { return a.at < b.at; });
    if (!clip->events.empty()) clip->length = std::max(clip->length, clip->events.back().at);
    if (written.length > 0) clip->length = written.length;
    return clip;
}

Ref<ClipSet> fromFile(const std::string& file) {
    rec::YamlReader reader{.file = file, .refer = {}, .special = {}, .ignores = {}};
    YAML::Node yaml = rec::loadYaml(file);
    if (!yaml.IsMap()) reader.fail(yaml, "clips by their names expected");
    Ref<ClipSet> set = make<ClipSet>();
    for (const auto& entry : yaml) {
        const std::string& key = entry.first.Scalar();
        if (key == "base") {
            Ref<ClipSet> base = ClipSet::byName(entry.second.Scalar());
            if (!base) reader.fail(entry.second, "there are no clips \"" + entry.second.Scalar() + '"');
            set->clips.insert(set->clips.begin(), base->clips.begin(), base->clips.end());
            continue;
        }
        std::erase_if(set->clips, [&](const Ref<Clip>& c) { return c->name == key; });
        set->clips.push_back(build(reader, key, entry.second));
    }
    return set;
}
}  // namespace

Ref<ClipSet> ClipSet::byName(std::string_view name) {
    if (auto known = sets.find(name); known != sets.end()) return known->second;
    std::string path(name), file = Files::resources() + "/Clips/" + path + ".yaml";
    if (path.empty()) return nullptr;
    Ref<ClipSet> set = Files::exists(file) ? fromFile(file) : fromArt(path);
    if (!set) return nullptr;
    set->name = path;
    return sets[path] = set;
}

void ClipSet::clear() { sets.clear(); }
