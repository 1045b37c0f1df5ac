/*
 * Plays pooled particles and moves a node along with another.
 */
#include "game/views/WdParticle.hpp"

#include "engine/draw/Particles.hpp"

REGISTER(WdParticle);
REGISTER(WdTracer);

Particles& WdParticle::particle() { return need(get<Particles>()); }

void WdParticle::Play() {
    // Clears what an earlier use may have left in the air.
    particle().clear();
    particle().play();
}
void WdParticle::Stop() { particle().stop(); }

void WdParticle::Return(float returnDelay) {
    runAfter(returnDelay, [this] { goPooler->Return(this); });
}

void WdTracer::onFrame() {
    if (target) node().setLocalPosition(target->position());
}
