/*
 * Gives buildings their menus, their moving parts, their looks and a way into another area. A
 * touch sends the hero to the house and then opens a menu whose entries open the craft popup for
 * one target. The start and end of work switch the moving parts, and on boot these look at the
 * current works, so a house that appears in mid-work already moves. Seasonal endings are added to
 * clip names, so the animators need clips under those names.
 */
#include "game/views/WdUnitDcBuilding.hpp"

#include "engine/animation/Animator.hpp"
#include "game/app/SceneNodeExtensions.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/area/WduCraftTarget.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/views/WdEffectFactory.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/views/WdUnitActorCore.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdUnitDcBuildingMenu);
REGISTER(WdUnitDcTableSaw);
REGISTER(WdUnitDcAnvil);
REGISTER(WdUnitDcFurnace);
REGISTER(WdUnitDcBuildingSkin);
REGISTER(WdUnitDcEventAnim);
REGISTER(WdUnitDcBuildingGate);

// --- Workshops

void WdUnitDcBuildingMenu::OnTouch(WdHero& hero) {
    // The hero stops half a width from the unit: a width of 3 gives a range of 1.5.
    const float range = float(building()->rule->width) * 0.5f;
    walkHere(hero, range, [this] {
        presenters().popups()->OpenPopup(WduPopupType::BuildingMenu, Ref<BuildingMenuProvider>(this));
    });
}

bool WdUnitDcBuildingMenu::working() const {
    const Ref<WdBuilding> house = building();
    return house && !house->entity->works.empty();
}

BuildingMenuSet WdUnitDcBuildingMenu::GetBuildingMenu() {
    BuildingMenuSet set{unit->code(), {}};
    for (int code : materials) set.menus.push_back(NewMatMenu(code));
    return set;
}

BuildingMenu WdUnitDcBuildingMenu::NewMatMenu(int code) {
    const Ref<RuleUnlock> unlock = ruleService->GetUnlockRule(WdResourceType::Material, code);
    const bool known = !unlock || worldService->world->player()->IsUnlockedInScenario(unlock->no);
    return {known ? sbService->Get(str("mat.name.", code)) : "???",
            spritePooler->GetMaterial(known ? code : 0), known, craft(WdResourceType::Material, code)};
}

BuildingMenu WdUnitDcBuildingMenu::NewPickaxeMenu(int level) {
    return {sbService->Get(str("px.name.", level)), spritePooler->GetPickaxe(1), true,
            craft(WdResourceType::Pickaxe, level)};
}

std::function<void(IPopupPanel&)> WdUnitDcBuildingMenu::craft(WdResourceType type, int code) {
    return [this, target = WduCraftTarget{building(), type, code}](IPopupPanel&) {
        presenters().popups()->OpenPopup(WduPopupType::Craft, target);
    };
}

void WdUnitDcBuildingMenu::fields(rec::Fields& v) { v("materials", materials); }

void WdUnitDcTableSaw::show(bool working) {
    SceneNodeExtensions::SetState(core().node().getInChildren<Animator>(),
                                  (working ? "Play" : "Idle") + GetAnimPostfix());
}

BuildingMenuSet WdUnitDcAnvil::GetBuildingMenu() {
    BuildingMenuSet set = WdUnitDcTableSaw::GetBuildingMenu();
    // At level 3 this offers level 4, ahead of the materials; at maxPickaxeLevel there is no next
    // one and the list stays as it was.
    const int next = worldService->world->player()->pickaxeLevel + 1;
    if (next <= ruleService->maxPickaxeLevel) set.menus.insert(set.menus.begin(), NewPickaxeMenu(next));
    return set;
}

void WdUnitDcFurnace::fields(rec::Fields& v) {
    WdUnitDcBuildingMenu::fields(v);
    v("working", working);
}

/// The fire covers the house, so it dresses up with it.
void WdUnitDcFurnace::burn(bool on) {
    working->setActive(on);
    if (Animator* fire = on ? working->get<Animator>() : nullptr)
        SceneNodeExtensions::SetState(fire, "Play" + GetAnimPostfix());
}

// --- Looks

void WdUnitDcBuildingSkin::OnBoot() {
    if (!building()) return;
    listen(this, unit->ws().eventBus->onBuildingLevelUp, &WdUnitDcBuildingSkin::OnBuildingLevelUp);
    RefreshSkin();
}

void WdUnitDcBuildingSkin::RefreshSkin() {
    // Level 2 gives "Lv2", or in December "Lv2_XM" if useSeasonalEvent is set.
    SceneNodeExtensions::SetState(
        animator, str("Lv", building()->entity->level, useSeasonalEvent ? GetAnimPostfix() : ""));
}

void WdUnitDcBuildingSkin::OnBuildingLevelUp(Ref<WdBuildingEntity> record) {
    // The event is not bound to this house, so the record's number is compared first.
    if (record->no == building()->entity->no) runAfter(0.25, [this] { PlayLevelUp(); });
}

void WdUnitDcBuildingSkin::PlayLevelUp() {
    if (building()->actor) building()->actor->PlayBornAnim();
    // Dust and new look come together 0.1 seconds after the born clip starts, 0.35 after the
    // event; until then the old level stays visible.
    runAfter(0.1, [this] {
        presenters().unitFactory()->effectFactory().PlayEffect(WdEffectType::ImpactDust1,
                                                               levelUpEffectAnchor->position());
        RefreshSkin();
    });
}

void WdUnitDcBuildingSkin::fields(rec::Fields& v) {
    v("animator", animator)("levelUpEffectAnchor", levelUpEffectAnchor)("useSeasonalEvent", useSeasonalEvent);
}

void WdUnitDcEventAnim::OnBoot() {
    const WdSeasonalEventType now = GetSeasonalEvent();
    const auto found = std::ranges::find(data, now, &SeasonalEventData::type);
    // A season that data does not list leaves the animator as it is; None may be listed, too.
    if (found != data.end()) SceneNodeExtensions::SetState(animator, found->anim);
}

void WdUnitDcEventAnim::fields(rec::Fields& v) { v("animator", animator)("data", data); }

// --- Ways

void WdUnitDcBuildingGate::OnTouch(WdHero& hero) {
    hero.actor->PlayActions({enterArea(WdAreaKey::From(building()->rule->area), 0)});
}
