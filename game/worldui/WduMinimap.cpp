/*
 * Draws the area's map into a texture and keeps a dot for its units above it. Boot subscribes to
 * the world's events and ends in Display, which starts afresh at each area start: it stops the
 * tracing routine, hands the dots back to the pool and, if the area's profile shows a map, draws
 * it and traces again. TraceAll then shifts the map against the hero and moves the dots. Dots are
 * kept by unit key, so a unit has one at most.
 */
#include "game/worldui/WduMinimap.hpp"

#include "engine/draw/Texture.hpp"
#include "engine/scene/Action.hpp"
#include "game/app/Bec.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdObject.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduPopups.hpp"

REGISTER(WduMinimapTag);
REGISTER(WduMinimapTags);
REGISTER(WduMinimap);
CALLABLE(WduMinimap, OnClickMinimap);

// --- Dots

void WduMinimapTag::fields(rec::Fields& v) { v("icon", icon); }

// Whole tiles only, so a dot jumps from tile to tile: a unit at (3.7, 2.2) gets (15, 10).
Vec2 WduMinimapTags::UnitPosInMinimap(const WdUnit& unit) {
    return {tile * std::floor(unit.pos().x), tile * std::floor(unit.pos().y)};
}

void WduMinimapTags::Clear() {
    for (const auto& [key, tag] : tags) goPooler->Return(tag);
    tags.clear();
}

Ref<WduMinimapTag> WduMinimapTags::add(const WdUnitKey& key, const Ref<WduMinimapTag>& mold,
                                       const Ref<SceneNode>& box) {
    // The lookup puts an empty entry in the map for a new key, which the pool then fills. A key
    // that is known keeps its dot, and mold and box go unused.
    Ref<WduMinimapTag>& tag = tags[key];
    if (!tag) tag = goPooler->Get(mold, box.get());
    return tag;
}

void WduMinimapTags::AddHero(WdHero& hero) { add(hero.key(), heroMold, heroBox); }
void WduMinimapTags::AddEnemy(WdEnemy& enemy) { add(enemy.key(), enemyMold, enemyBox); }

void WduMinimapTags::AddEnemies(WdArea& area) {
    for (const auto& [no, enemy] : area.enemies) AddEnemy(*enemy);
}

void WduMinimapTags::AddObjects(WdArea& area) {
    for (const auto& [no, object] : area.objects)
        if (auto look = objectLooks.find(object->rule->type); look != objectLooks.end())
            add(object->key(), objectMold, objectBox)->icon->sprite = look->second;
}

// A key without a dot is fine and changes nothing.
void WduMinimapTags::RemoveTag(const WdUnitKey& key) {
    auto found = tags.find(key);
    if (found == tags.end()) return;
    goPooler->Return(found->second);
    tags.erase(found);
}

void WduMinimapTags::Place(WdArea& area) {
    for (const auto& [key, tag] : tags)
        if (const Ref<WdUnit> unit = area.GetUnit(key))
            tag->get<UiRect>()->setAnchoredPosition(UnitPosInMinimap(*unit));
}

void WduMinimapTags::fields(rec::Fields& v) {
    v("enemyBox", enemyBox)("heroBox", heroBox)("objectBox", objectBox)("enemyMold", enemyMold)(
        "heroMold", heroMold)("objectMold", objectMold)("objectLooks", objectLooks);
}

// --- The map

void WduMinimap::Boot(World& world) {
    // Display reads the stored world, so it has to be set before.
    this->world = &world;
    world.eventBus->onAreaStart.Add(this, &WduMinimap::OnAreaStart);
    world.eventBus->onEnemyDead.Add(this, &WduMinimap::OnEnemyDead);
    world.eventBus->onEnemyBorn.Add(this, &WduMinimap::OnEnemyBorn);
    Display();
}

void WduMinimap::Display() {
    const bool shown = areaService->GetAreaProfile(world->activeArea())->showMinimap;
    get<Canvas>()->setEnabled(shown);
    // The old loop has no end of its own. Without this stop each new area would add one more.
    traceRoutine.stop();
    tags->Clear();
    if (shown) {
        traceRoutine = run(TraceAll());
        RefreshUI();
    }
    // Hero and enemies get their dots even where the map is hidden, but no routine places them
    // there. Objects come only with RefreshUI.
    tags->AddHero(*world->hero);
    floorLabel->text = floorText();
    tags->AddEnemies(*world->area);
}

std::string WduMinimap::floorText() const {
    const WdAreaKey key = world->activeArea();
    if (key.IsTutorialDungeon()) return {};
    // An area's own name is looked up in the bundle first and shown as it stands if there is no
    // entry for it.
    const std::string own = areaService->GetAreaProfile(key)->levelDisplay, ownKey = "common.floor." + own;
    if (!own.empty()) return stringBundleService->Has(ownKey) ? stringBundleService->Get(ownKey) : own;
    const Ref<RuleAct> act = ruleService->acts.find(key.act);
    // Level 3 of an act with 10 levels passes 3 and 10; if the act isn't found, it passes 3 and 3.
    return stringBundleService->Get("common.floor", key.level, act ? act->maxLevel : key.level);
}

void WduMinimap::RefreshUI() {
    const BpMap& map = *world->area->bp().map;
    // One pixel for a tile, stretched by the size of the rectangle: a map of 40 by 30 tiles takes
    // 200 by 150 units, the same scale that the dots use.
    auto texture = make<Texture>(map.width(), map.height());
    for (int y = 0; y < map.height(); ++y)
        for (int x = 0; x < map.width(); ++x) texture->set(x, y, ColorOf(map.At(x, y).type));
    mapImage->texture = texture;
    mapImage->get<UiRect>()->setSize(Vec2(float(map.width()), float(map.height())) * WduMinimapTags::tile);
    tags->AddObjects(*world->area);
}

Color WduMinimap::ColorOf(BpTileType type) {
    switch (type) {
        case BpTileType::Wall:
            return {};
        case BpTileType::Room:
        case BpTileType::Corridor:
        case BpTileType::Gate:
        case BpTileType::Smoothing:
            return {0.5f, 0.5f, 0.5f, 1};
        case BpTileType::None:
            break;
    }
    return {0, 0, 0, 0};
}

Routine<> WduMinimap::TraceAll() {
    // The wait stands in the loop's step, so the first pass places everything without delay.
    for (;; co_await seconds(0.1)) {
        // The map moves against the hero: at tile (12, 7) the anchor goes to (-60, -35).
        anchor->setAnchoredPosition(WduMinimapTags::UnitPosInMinimap(*world->hero) * -1.f);
        tags->Place(*world->area);
    }
}

void WduMinimap::OnEnemyDead(Ref<WdEnemy> enemy) { tags->RemoveTag(enemy->key()); }
void WduMinimap::OnEnemyBorn(Ref<WdEnemy> enemy) { tags->AddEnemy(*enemy); }

void WduMinimap::OnClickMinimap() {
    if (get<Canvas>()->enabled() && Bec::instance.Can())
        worldService->presenters->popups()->OpenPopup(WduPopupType::Minimap);
}

void WduMinimap::fields(rec::Fields& v) {
    v("anchor", anchor)("mapImage", mapImage)("floorLabel", floorLabel)("tags", tags);
}
