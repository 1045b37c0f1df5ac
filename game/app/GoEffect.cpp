#include "game/app/GoEffect.hpp"

#include "game/app/UIPresenterBase.hpp"

REGISTER(GoEffect);
REGISTER(GoSfx);

void GoEffect::fields(rec::Fields& v) { v("lifeTime", lifeTime); }

void GoEffect::Play() {
    deadRoutine.stop();
    if (App::mainUI && pool) deadRoutine = App::mainUI->Run(pool->ReturnWithDelay(this, lifeTime));
    OnPlay();
}

void GoEffect::OnGoingIntoPool() { deadRoutine.stop(); }

void GoSfx::Play() {
    AudioSource& source = this->source();
    source.play();
    runAfter(source.clip ? source.clip->length : 0, [this] {
        if (pool) pool->Return(this);
    });
}

void GoSfx::Stop() {
    source().stop();
    if (pool) pool->Return(this);
}
