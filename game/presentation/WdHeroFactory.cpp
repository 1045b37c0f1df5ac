#include "game/presentation/WdHeroFactory.hpp"

REGISTER(WdHeroFactory);

Ref<WdHeroActor> WdHeroFactory::Generate(WdHero& hero) {
    Ref<WdHeroActor> actor = goPooler->Get<WdHeroActor>(view, bucket(WdUnitType::Hero));
    actor->Boot(hero, NewCore(hero.code(), actor->anchor()));
    return actor;
}
