#pragma once
#include "engine/sound/AudioSource.hpp"
#include "game/app/GoPooler.hpp"

/// A pooled thing that goes back by itself.
class GoEffect : public GoItem {
  public:
    float lifeTime = 3;  // seconds of game time

    virtual void Play();
    virtual void OnPlay() {}
    void OnGoingIntoPool() override;
    void fields(rec::Fields& v) override;

  private:
    Handle<> deadRoutine;
};

/// Plays one sound and goes back when it ends.
class GoSfx : public GoItem {
  public:
    AudioSource& source() const { return need(get<AudioSource>(), "a sound player without source"); }
    void Play();
    void Stop();
};

/// A loaded sound and when it was heard last.
struct FxClip {
    double fired = -1;  // in real seconds since the start
    size_t row = 0;     // how many came before it without a rest
    Ref<AudioClip> clip;
    float length() const { return clip ? clip->length : 0; }
};
