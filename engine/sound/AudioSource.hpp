#pragma once
#include "engine/scene/SceneNode.hpp"
#include "engine/sound/AudioClip.hpp"

/// Plays a clip. Falls silent when its node is deactivated or destroyed. Where more is to be heard than there
/// are voices, the oldest effect stops, never what loops.
class AudioSource : public Component {
  public:
    Ref<AudioClip> clip;
    // These may change while it plays.
    float volume = 1;
    float pitch = 1;
    bool loop = false;

    /// From the start. Without clip: silence.
    void play();
    void stop();
    void pause();
    void resume();
    /// Also while paused.
    bool playing() const;
    /// In seconds; 0 while it doesn't play.
    float position() const;
    void setPosition(float seconds);

    void onDisable() override { stop(); }
    void fields(rec::Fields& v) override;

  private:
    uint32_t voice_ = 0;
};
