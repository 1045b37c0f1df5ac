#pragma once
#include "engine/draw/Silhouette.hpp"
#include "engine/sound/Mixer.hpp"
#include "sound/src/dsp.hpp"
#include "tests/play/Cast.hpp"

/// Of what a body covers, the share that looks clearly different from the same picture without it.
inline float seenShare(SpriteRenderer& body) {
    constexpr float clearly = 0.12f;
    const Renderer::Picture with = Renderer::picture();
    body.setEnabled(false);
    const Renderer::Picture without = Renderer::picture();
    body.setEnabled(true);
    const Camera& camera = *Camera::main();
    const float scale = float(with.width) / Input::screen.x;
    const Rect area = body.cover(0);
    constexpr float pixel = 1 / Sprite::pixelsPerUnit;
    int seen = 0, all = 0;
    for (float x = area.x + pixel / 2; x < area.x + area.w; x += pixel)
        for (float y = area.y + pixel / 2; y < area.y + area.h; y += pixel) {
            if (!body.hides({x, y}, 0)) continue;
            const Vec2 at = camera.worldToScreen({x, y}) * scale;
            const Color a = with.at(int(at.x), int(at.y)), b = without.at(int(at.x), int(at.y));
            seen += std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b)}) > clearly;
            ++all;
        }
    return all > 0 ? float(seen) / float(all) : 1;
}

/// Plays a scene with open eyes and ears. Tells in how many of all moments more than half of the hero was
/// hidden, and how loud it was.
class Witness : public Scene {
  public:
    using Scene::Scene;
    void SetUp() override {
        Scene::SetUp();
        resize(360, 640);    // small pictures are soon drawn
        Mixer::device = 99;  // there is none: he takes what it would play
    }
    void TearDown() override {
        Scene::TearDown();
        Mixer::device = 0;
    }

  protected:
    void act() override {
        Scene::act();
        hear();
        constexpr int often = 60;
        if (++frame % often < often - 3) return;
        if (frame % often != often - 1) return Renderer::render();  // an outline comes within some pictures
        const auto core = cast<WdUnitActorCore>(hero().actor->core());
        ++moments, hidden += seenShare(*core->silhouette->picture) < 0.5f;
    }
    void tell(bool, int) override {
        report(str(moments, ' ', hidden, ' ', sound::measure(heard).average, ' ', int(area().entity->theme)));
    }

  private:
    int frame = 0, moments = 0, hidden = 0;
    std::vector<sound::Samples> heard{2};

    void hear() {
        std::array<float, 2 * size_t(Mixer::rate * frameTime)> out{};
        Mixer::mix(out.data(), out.size() / 2);
        for (size_t i = 0; i < out.size(); ++i) heard[i % 2].push_back(out[i]);
    }
};
