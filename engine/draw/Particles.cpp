/*
 * Emits, moves and draws many short-lived pictures. While particles are alive or being emitted,
 * onFrame calls step, which first emits what is due and then ages each particle: it flies on,
 * turns into a landed one or goes. collect registers the flying and the landed ones apart, and
 * draw is called with a part that tells which of them to show.
 */
#include "engine/draw/Particles.hpp"

#include "engine/core/Random.hpp"
#include "engine/core/Time.hpp"
#include "engine/draw/TileLayer.hpp"

REGISTER(Particles);

void Particles::fields(rec::Fields& v) {
    v("order", order)("rate", rate)("burst", burst)("duration", duration)("playOnEnable", playOnEnable)(
        "area", area)("most", most)("life", life)("speed", speed)("angle", angle)("gravity", gravity)(
        "drag", drag)("local", local)("sprites", sprites)("colors", colors)("sizes", sizes)("turned", turned)(
        "material", material)("landing", landing)("landingTime", landingTime)("landingChance", landingChance)(
        "landingOrder", landingOrder)("landsOn", landsOn)("shelters", shelters);
}

void Particles::onEnable() {
    Drawable::onEnable();
    // Enabling starts afresh: particles left from before would otherwise appear again where they
    // stopped.
    clear();
    playing_ = false;
    if (playOnEnable) play();
}

void Particles::play() {
    playing_ = true;
    time_ = due_ = 0;
    for (int i = 0; i < burst; ++i) emit();
}

void Particles::stop() { playing_ = false; }
void Particles::clear() { particles_.clear(); }

void Particles::advance(float seconds) {
    // In steps, so that those born on the way are as old as they should be.
    for (; seconds > 0; seconds -= 0.05f) step(std::min(seconds, 0.05f));
}

void Particles::onFrame() {
    if (alive()) step(Time::dt);
}

void Particles::emit() {
    if (int(particles_.size()) >= most) return;
    auto between = [](Vec2 v) { return Random::range(v.x, v.y); };
    constexpr float radian = 3.14159265f / 180;
    Vec2 at{Random::range(-0.5f, 0.5f) * area.x, Random::range(-0.5f, 0.5f) * area.y};
    // Local particles store their distance from the node and draw adds its position; the others
    // store their place in the world.
    if (!local) at += node().position();
    Vec2 velocity = Vec2{between(speed), 0}.rotated(between(angle) * radian);
    // The least life of 0.01 keeps draw from dividing by zero.
    particles_.push_back({at, velocity, 0, std::max(0.01f, between(life)), false});
}

void Particles::step(float dt) {
    time_ += dt;
    if (playing_ && duration > 0 && time_ >= duration) playing_ = false;
    if (playing_) {
        // Parts of a particle are carried over: at a rate of 10 and steps of 0.05 each step adds
        // 0.5, so every second one emits. The limit stops a long frame from piling up more than
        // could ever be shown.
        due_ = std::min(due_ + rate * dt, float(most));
        for (; due_ >= 1; --due_) emit();
    }
    for (size_t i = 0; i < particles_.size();) {
        Particle& p = particles_[i];
        p.age += dt;
        if (p.age < p.life) {
            // Held at 0, since a strong drag in a long step would otherwise turn the flight
            // around.
            p.velocity = (p.velocity + gravity * dt) * std::max(0.f, 1 - drag * dt);
            if (!p.landed) p.position += p.velocity * dt;
            ++i;
        } else if (!p.landed && !landing.empty() && Random::range(0.f, 1.f) < landingChance &&
                   canLand(p.position)) {
            // The index stays, so the loop meets this particle again in the same step, now as a
            // landed one with its own life.
            p.landed = true;
            p.age = 0;
            p.life = landingTime;
        } else {
            // The last one fills the gap, which is quick but changes the order. The index stays so
            // that the moved one gets its turn, too.
            p = particles_.back();
            particles_.pop_back();
        }
    }
}

bool Particles::canLand(Vec2 at) const {
    const Cell cell = Cell::at(local ? at + node().position() : at);
    auto hasTile = [cell](const Ref<TileLayer>& layer) { return layer && layer->get(cell.x, cell.y); };
    return (landsOn.empty() || std::ranges::any_of(landsOn, hasTile)) &&
           std::ranges::none_of(shelters, hasTile);
}

void Particles::collect(View& view) {
    if (particles_.empty()) return;
    view.add(*this, node().position().y);
    if (!landing.empty()) view.addGround(*this, landingOrder, 1);
}

void Particles::draw(const View& view, Batch& batch, uint32_t landed) {
    Vec2 base = local ? node().position() : Vec2{};
    for (const Particle& p : particles_) {
        if (p.landed != bool(landed)) continue;
        Vec2 at = p.position + base;
        if (!Rect{view.area.x - 2, view.area.y - 2, view.area.w + 4, view.area.h + 4}.contains(at)) continue;
        // Kept below 1 so that the index of the picture stays in range: with 4 pictures, 0.9999
        // gives 3.
        float t = std::min(p.age / p.life, 0.9999f);
        const auto& pictures = p.landed ? landing : sprites;
        Sprite& sprite = pictures.empty() ? *Sprites::white() : *pictures[size_t(t * float(pictures.size()))];
        Color color{1, 1, 1, 1};
        if (!colors.empty()) {
            // Those that landed keep the last colour.
            float place = (p.landed ? 1 : t) * float(colors.size() - 1);
            size_t i = std::min(size_t(place), colors.size() - 1);
            color = lerp(colors[i], colors[std::min(i + 1, colors.size() - 1)], place - float(i));
        }
        float scale = p.landed ? 1 : lerp(sizes.x, sizes.y, t);
        // The unit vector of the flight serves as cosine and sine of the rotation.
        Vec2 way = turned && !p.landed ? p.velocity.normalized() : Vec2{1, 0};
        at = view.pixel(at);
        batch.sprite(sprite, {way.x * scale, way.y * scale, -way.y * scale, way.x * scale, at.x, at.y},
                     {-std::floor(sprite.pivot.x), -std::floor(sprite.pivot.y), sprite.size.x, sprite.size.y},
                     Batch::Paint(color, material));
    }
}
