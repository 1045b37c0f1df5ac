#include "engine/draw/Silhouette.hpp"
#include "game/area/WdArea.hpp"
#include "game/presentation/WdHeroActor.hpp"

REGISTER(WdHeroActorCore);

void WdHeroActorCore::fields(rec::Fields& v) { v("mainRenderer", mainRenderer)("evoMaterial", evoMaterial); }

void WdHeroActorCore::Boot(WdHero& hero) {
    this->hero = &hero;
    // Of all heroes the player looks for one.
    if (auto* silhouette = get<Silhouette>(); silhouette && !hero.main) silhouette->setEnabled(false);
    Refresh();
}

void WdHeroActorCore::Refresh() {
    const Ref<WdArea> area = hero->ws().area;
    const Ref<RuleSkill> skill = hero->mainSkill();
    const bool evolved = area && area->key().IsDungeon() && skill && skill->IsMaxLevel();
    // The renderer's own copy: its colour and tint belong to the moment.
    mainRenderer->material.outlineColor = evolved ? evoMaterial.outlineColor : Color{0, 0, 0, 0};
}
