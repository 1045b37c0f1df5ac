#include "engine/animation/Animator.hpp"

#include "engine/draw/SpriteRenderer.hpp"
#include "engine/scene/Action.hpp"
#include "engine/scene/SceneNode.hpp"
#include "engine/ui/Graphic.hpp"

REGISTER(Animator);

static std::vector<Animator*> playing;  // with holes where one was switched off

void Animator::fields(rec::Fields& v) { v("clips", clips)("defaultState", defaultState)("speed", speed); }

void Animator::onCreate() { authoredSpeed_ = speed; }

void Animator::onEnable() {
    slot_ = int(playing.size());
    playing.push_back(this);
    speed = authoredSpeed_;
    if (!play(defaultState) && clips && !clips->clips.empty()) play(clips->clips.front()->name);
}

void Animator::onDisable() {
    if (slot_ >= 0) playing[size_t(slot_)] = nullptr;
    slot_ = -1;
}

Clip* Animator::find(std::string_view state) const {
    Clip* clip = replacements_ ? replacements_->find(state) : nullptr;
    return clip || !clips ? clip : clips->find(state);
}

float Animator::length(std::string_view state) const {
    const Clip* clip = find(state);
    return clip ? clip->length : 0;
}

bool Animator::play(std::string_view state, float from) {
    Clip* clip = find(state);
    if (!clip) return false;
    state_ = state;
    take(*clip);
    time_ = std::clamp(from, 0.f, 1.f) * clip->length;
    raised_ = from > 0 ? time_ : -1;
    show();
    return true;
}

void Animator::replace(const Ref<ClipSet>& replacements) {
    replacements_ = replacements;
    Clip* clip = find(state_);
    if (!clip || clip == clip_.get()) return;
    take(*clip);
    show();
}

void Animator::take(Clip& clip) {
    ++plays_;
    putBack();
    clip_ = &clip;
    for (const ClipTrack& track : clip.tracks) {
        SceneNode* n = track.node.empty() ? &node() : node().nearest(track.node);
        if (!n) continue;
        bool anyPicture = track.node.empty() && !track.sprite.empty();
        Target t{&track,           n,  nullptr,    nullptr, n->localPosition(), n->localScale(),
                 n->localAngles(), {}, n->active()};
        t.renderer = anyPicture ? n->getInChildren<SpriteRenderer>(true) : n->get<SpriteRenderer>();
        if (!t.renderer) t.image = anyPicture ? n->getInChildren<Image>(true) : n->get<Image>();
        t.color = t.renderer ? t.renderer->color : t.image ? t.image->color : Color();
        targets_.push_back(std::move(t));
    }
}

void Animator::putBack() {
    for (const Target& t : std::exchange(targets_, {})) {
        if (!t.node) continue;
        if (!t.track->position.empty()) t.node->setLocalPosition(t.position);
        if (!t.track->scale.empty()) t.node->setLocalScale(t.scale);
        if (!t.track->angle.empty()) t.node->setLocalAngles(t.angles);
        if (!t.track->color.empty() && t.renderer) t.renderer->color = t.color;
        if (!t.track->color.empty() && t.image) t.image->color = t.color;
        if (!t.track->visible.empty()) t.node->setActive(t.active);
    }
}

// --- Time

void Animator::advanceAll(float seconds) {
    for (size_t i = 0, end = playing.size(); i < end; ++i)
        if (Animator* a = playing[i]) a->advance(seconds);
    size_t kept = 0;
    for (Animator* a : playing)
        if (a) playing[size_t(a->slot_ = int(kept++))] = a;
    playing.resize(kept);
}

/// False when a handler started something else or switched the animator off.
bool Animator::raise(float after, float upTo) {
    const uint32_t now = plays_;
    Ref<Clip> clip = clip_;
    for (const ClipEvent& e : clip->events) {
        if (e.at <= after || e.at > upTo) continue;
        try {
            Action::send(node(), e.call, e.text);
        } catch (...) {
            log::exception(std::current_exception(), e.call + " in " + clip->name);
        }
        if (plays_ != now || !live()) return false;
    }
    return true;
}

void Animator::advance(float seconds) {
    if (!clip_) return;
    time_ += seconds * std::max(speed, 0.f);
    const float length = clip_->length;
    if (clip_->loop && length > 0 && time_ >= length) {
        if (!raise(raised_, length)) return;
        time_ = std::fmod(time_, length);
        raised_ = -1;
    }
    time_ = std::min(time_, length);
    show();
    const float from = std::exchange(raised_, time_);
    raise(from, time_);
}

// --- Looks

template <class T>
static const T* jump(const std::map<float, T>& keys, float time) {
    if (keys.empty()) return nullptr;
    auto next = keys.upper_bound(time);
    return next == keys.begin() ? &next->second : &std::prev(next)->second;
}

template <class T>
static std::optional<T> glide(const std::map<float, T>& keys, float time) {
    if (keys.empty()) return std::nullopt;
    auto next = keys.upper_bound(time);
    if (next == keys.begin()) return next->second;
    auto last = std::prev(next);
    if (next == keys.end()) return last->second;
    return lerp(last->second, next->second, (time - last->first) / (next->first - last->first));
}

void Animator::show() {
    // Showing a node may make somebody play something else.
    for (size_t i = 0, now = plays_; i < targets_.size() && plays_ == now; ++i) {
        const Target& t = targets_[i];
        if (!t.node) continue;
        if (auto s = jump(t.track->sprite, time_)) {
            // Mostly it is the same as before; comparing is cheaper than to let go of one and take another.
            if (t.renderer && t.renderer->sprite != *s) t.renderer->sprite = *s;
            if (t.image && t.image->sprite != *s) t.image->sprite = *s;
        }
        if (auto p = glide(t.track->position, time_)) t.node->setLocalPosition({*p, t.position.z});
        if (auto s = glide(t.track->scale, time_)) t.node->setLocalScale({*s, t.scale.z});
        if (auto a = glide(t.track->angle, time_)) t.node->setLocalAngles({t.angles.x, t.angles.y, *a});
        if (auto c = glide(t.track->color, time_)) {
            if (t.renderer) t.renderer->color = *c;
            if (t.image) t.image->color = *c;
        }
        if (auto v = jump(t.track->visible, time_)) t.node->setActive(*v);
    }
}
