#pragma once
#include "engine/animation/Clip.hpp"
#include "engine/scene/Component.hpp"

class Image;
class SpriteRenderer;

/// Plays clips on its node and those below it. At each activation it starts in its default state, at the
/// speed it was authored with. What a clip moved or hid goes back to its place when another one starts.
class Animator : public Component {
  public:
    Ref<ClipSet> clips;
    std::string defaultState = "Idle";  // where the set has none of that name, its first clip
    float speed = 1;

    /// At once, from a point between 0 (start) and 1 (end); starts anew what already plays. An unknown state
    /// changes nothing and answers false.
    bool play(std::string_view state, float from = 0);
    /// Clips that stand in for those of the same name; none: the own ones again.
    void replace(const Ref<ClipSet>& replacements);
    const Ref<ClipSet>& replacements() const { return replacements_; }
    const std::string& state() const { return state_; }
    /// Length of the clip that a state plays now; 0 without one.
    float length(std::string_view state) const;

    void onCreate() override;
    void onEnable() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;

    /// The animations' part of a frame.
    static void advanceAll(float seconds);

  private:
    /// A node that the present clip changes, and how it was before.
    struct Target {
        const ClipTrack* track;
        Ref<SceneNode> node;
        Ref<SpriteRenderer> renderer;
        Ref<Image> image;
        Vec3 position, scale, angles;
        Color color;
        bool active;
    };
    Clip* find(std::string_view state) const;
    void take(Clip& clip);
    void putBack();
    void advance(float seconds);
    bool raise(float after, float upTo);
    void show();

    Ref<ClipSet> replacements_;
    Ref<Clip> clip_;
    std::vector<Target> targets_;
    std::string state_;
    float time_ = 0, raised_ = -1, authoredSpeed_ = 1;  // events up to raised_ were raised
    uint32_t plays_ = 0;
    int slot_ = -1;
};
