#pragma once
#include "game/app/GoPooler.hpp"

class Particles;

/// Particles that outlive what they trail behind.
class WdParticle : public GoItem {
    AutoWired<GoPooler> goPooler;

  public:
    void Play();
    void Stop();
    /// Goes back to the pool after some seconds, when the last particles are gone.
    void Return(float returnDelay);

  private:
    Particles& particle();
};

/// Keeps its node on another one.
class WdTracer : public Component {
    Ref<SceneNode> target;

  public:
    void Play(SceneNode& target) { this->target = &target; }
    void Stop() { target = nullptr; }
    void onFrame() override;
    void onDisable() override { Stop(); }
};
