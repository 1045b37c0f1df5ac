#include "game/presentation/WdHeroFactory.hpp"

REGISTER(WdHeroFactory);

Ref<WdHeroActor> WdHeroFactory::Generate(WdHero& hero) {
    Ref<WdHeroActor> actor = goPooler->Get<WdHeroActor>(view, bucket(WdUnitType::Hero));
    Ref<WdUnitActorCore> core = NewCore(hero.code(), actor->anchor());
    actor->Boot(hero, core ? core : NewCore(0, actor->anchor()));
    return actor;
}
