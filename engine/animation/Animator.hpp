#pragma once
#include "engine/animation/Clip.hpp"
#include "engine/scene/Component.hpp"

/// Plays clips on its node and those below it. Starts in its default state at each activation.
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

    void fields(rec::Fields& v) override;
    void onEnable() override;
    void onDisable() override;

    /// The animations' part of a frame.
    static void advanceAll(float seconds);

  private:
    Clip* find(std::string_view state) const;
    void advance(float seconds);
    void show();

    Ref<ClipSet> replacements_;
    Ref<Clip> clip_;
    std::string state_;
    float time_ = 0;
};
