#pragma once
#include "engine/draw/Drawable.hpp"

class TileLayer;

/// Many small pictures: rain, snow, dust, sparks. What a kind looks like is authored.
class Particles : public Drawable {
  public:
    // Where and when they begin
    float rate = 10;     // each second
    int burst = 0;       // at once with play()
    float duration = 0;  // seconds of emission; 0: until stopped
    bool playOnEnable = true;
    Vec2 area;        // size of the box around the node that they begin in
    int most = 1000;  // at the same time

    // How they fly. Two numbers: one between them by chance.
    Vec2 life{1, 1};  // seconds
    Vec2 speed{1, 1};
    Vec2 angle{0, 360};  // degrees, against the clock from the right
    Vec2 gravity;        // added to the velocity each second
    float drag = 0;      // share of the velocity lost each second
    bool local = false;  // they move with the node afterwards

    // How they look
    std::vector<Ref<Sprite>> sprites;         // shown one after another over the life; none: a pixel
    std::vector<Color> colors{{1, 1, 1, 1}};  // evenly spread over the life
    Vec2 sizes{1, 1};                         // at the begin and at the end
    bool turned = false;                      // towards where they fly
    Material material;
    std::vector<Ref<Sprite>> landing;  // shown where one ends: splashes
    float landingTime = 0.3f;
    float landingChance = 1;  // how many of them leave one
    int landingOrder = -1;
    std::vector<Ref<TileLayer>> landsOn;   // only where one of them has a tile; none: everywhere
    std::vector<Ref<TileLayer>> shelters;  // never where one of these has a tile

    void play();
    /// No new ones; those in the air go on.
    void stop();
    void clear();
    /// Lets time pass at once.
    void advance(float seconds);
    bool playing() const { return playing_; }
    bool alive() const { return playing_ || !particles_.empty(); }

    void onEnable() override;
    void onFrame() override;
    void collect(View& view) override;
    void draw(const View& view, Batch& batch, uint32_t part) override;
    void fields(rec::Fields& v) override;

  private:
    struct Particle {
        Vec2 position, velocity;
        float age, life;
        bool landed;
    };
    void emit();
    bool canLand(Vec2 at) const;
    void step(float dt);

    std::vector<Particle> particles_;
    float due_ = 0, time_ = 0;
    bool playing_ = false;
};
