/*
 * Leads heroes to another area or out of the world, or tells them why they cannot pass. A touch
 * walks the hero up and ends in OnWalkDone, while the sensor runs whileInside, which calls
 * OnWalkIn on frames where the main hero can move and is bound for the unit. Ways take isOpen from
 * CanEnter and renew it on boot, when an enemy dies and when a party survival ends. targetArea
 * must be set before the first Refresh, as CanEnter asks for it.
 */
#include "game/views/WdUnitDcGate.hpp"

#include "engine/animation/Animator.hpp"
#include "engine/draw/SpriteRenderer.hpp"
#include "game/app/SceneNodeExtensions.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/area/WdBuilding.hpp"
#include "game/base/SettingService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WdHeroPresenter.hpp"
#include "game/scenery/WdAreaLightBox.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleAreaRows.hpp"
#include "game/world/RuleItemRows.hpp"
#include "game/world/WdIScriptPresenter.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdUnitDcGate);
REGISTER(WdUnitDcLockedGate);
REGISTER(WdUnitDcGateOut);
REGISTER(WdUnitDcFloorGate);

// --- What a hero walks into

void WdUnitDcPassage::OnHeroEnter(Ref<WdHero> hero) {
    if (!hero->main) return;
    inside.stop();  // of a hero who was replaced there
    inside = run(whileInside(hero));
}

void WdUnitDcPassage::OnHeroExit(Ref<WdHero> hero) {
    if (hero->main) inside.stop();
}

Routine<> WdUnitDcPassage::whileInside(Ref<WdHero> hero) {
    const auto canMove = [this] { return presenters().heroPresenter()->CanMove(); };
    for (;; co_await nextFrame()) {
        if (!canMove() || !hero->IsBoundFor(*unit)) continue;
        OnWalkIn(*hero);
        // OnWalkIn may leave the hero free or take control away. In the first case the next frame
        // asks again; in the second the loop waits for control to return and then for him to stand
        // still.
        if (canMove()) continue;
        // Asked once, he sets out anew if he still wants to go: who only holds on walks again a frame later.
        while (!canMove()) co_await nextFrame();
        do co_await nextFrame();
        while (hero->IsWalking());
    }
}

// --- All ways

void WdUnitDcWay::fields(rec::Fields& v) { v("maskOverlay", maskOverlay); }

void WdUnitDcWay::OnBoot() {
    // With -INFINITY the last bump lies endlessly far back, so answers() lets the first one speak.
    bumpedAt = -INFINITY;
    if (const Ref<WdBuilding> house = building()) targetArea = WdAreaKey::From(house->rule->area);
    // The gate's own value comes last and wins over the building's rule.
    if (const auto gate = value<WdGateValue>()) targetArea = gate->to;
    listen(this, unit->ws().eventBus->onEnemyDead, &WdUnitDcWay::OnEnemyDead);
    listen(this, unit->ws().eventBus->onPartySurvivalDone, &WdUnitDcWay::OnPartySurvivalDone);
    if (maskOverlay && WdAreaLightBox::instance) maskOverlay->color = WdAreaLightBox::instance->camColor;
    Refresh(true);
}

WdEnterAreaError WdUnitDcWay::CanEnter() const { return area().CanEnterArea(targetArea); }

int WdUnitDcWay::keyRequired() const {
    const auto gate = value<WdGateValue>();
    return gate ? gate->keyRequired : 0;
}

bool WdUnitDcWay::ownsKey() const {
    const int key = keyRequired();
    return key <= 0 || materialService->GetAtChest(key) || materialService->GetAtBag(key);
}

bool WdUnitDcWay::hasKey() {
    if (ownsKey()) return true;
    run(ShowNeedKeyAlert(keyRequired()));
    return false;
}

bool WdUnitDcWay::answers() {
    constexpr double elsewhere = 10;
    // An open way whose key is owned returns before the exchange. Otherwise the call stamps the
    // time: a hero who pushes on from 100 to 103 gets an answer at 100 and none after it, while a
    // return at 115 is 12 seconds after the last push, so he is told again.
    return (isOpen && ownsKey()) || Time::now - std::exchange(bumpedAt, Time::now) > elsewhere;
}

void WdUnitDcWay::OnWalkIn(WdHero& hero) {
    if (!answers()) return;
    hero.actor->PlayAction(make<WdUnitAction>(WdUnitActionType::Stop));  // or he is told again on arrival
    OnWalkDone(hero);
}

Routine<> WdUnitDcWay::ShowNeedKeyAlert(int required) {
    const Ref<WdIScriptPresenter> scripts = presenters().scripts();
    if (!scripts) co_return;
    const std::string key = sbService->GetWithEeGa(str("mat.name.", required));
    co_await scripts->PlaySimpleMonologWait(sbService->Get("enter.area.error.NeedKey", key));
    co_await seconds(0.25);
    // The area's own talk follows only if its profile has one and no enemies are left here.
    const Ref<WdAreaProfile> there = AutoWired<WdAreaService>()->GetAreaProfile(targetArea);
    if (there && !there->lockedTalk.empty() && area().enemies.empty())
        co_await scripts->PlayTalk(unit->ws().hero, sbService->Get(there->lockedTalk));
}

// --- Gates

void WdUnitDcGate::fields(rec::Fields& v) {
    WdUnitDcWay::fields(v);
    v("lockObject", lockObject)("effect", effect);
}

void WdUnitDcGate::Refresh(bool force) {
    const auto gate = value<WdGateValue>();
    const bool open = CanEnter() == WdEnterAreaError::None || (gate && gate->ignoreEnterCheck);
    // Forced on boot, when lockObject and effect may not match isOpen yet. Such a refresh makes no
    // sound, so a gate that is open from the start stays quiet.
    if (!force && open == isOpen) return;
    isOpen = open;
    if (open && !force) soundService->PlayFx("gate", true);
    SceneNodeExtensions::SetActive(lockObject, !open);
    SceneNodeExtensions::SetActive(effect, open);
}

int WdUnitDcGate::GetParam2() const {
    const auto gate = value<WdGateValue>();
    // A lock outranks the ignored check: with both set this is 2, not 1.
    return !gate ? 0 : gate->isLocked ? 2 : gate->ignoreEnterCheck ? 1 : 0;
}

void WdUnitDcGate::OnWalkIn(WdHero& hero) {
    if (area().bossCount > 0) return;  // nobody chats while a boss is about
    if (area().key().IsShelter()) {    // the way to a dungeon begins with a question
        hero.actor->PlayAction(make<WdUnitAction>(WdUnitActionType::Stop));
        return OnWalkDone(hero);
    }
    if (!answers()) return;
    const auto enter = enterArea(targetArea, GetParam2());
    // Unlike OnWalkDone, which passes the action on as enterArea made it, this one drops the
    // target and can be revoked.
    enter->target = {};
    enter->irrevocable = false;
    hero.actor->PlayActions({enter});
}

void WdUnitDcGate::OnTouch(WdHero& hero) {
    walkHere(hero, 0.5f, [this, hero = Ref<WdHero>(&hero)] { OnWalkDone(*hero); });
}

void WdUnitDcGate::OnWalkDone(WdHero& hero) {
    const WdAreaKey here = area().key();
    // Plain entry serves ways out of places that are no shelter, ways to places that are no
    // dungeon, and gyms. What remains is a shelter leading to a dungeon: a village asks by popup,
    // another shelter changes the area at once and hands on the gate's rewards.
    if (!here.IsShelter() || !targetArea.IsDungeon() || targetArea.IsGym())
        return hero.actor->PlayActions({enterArea(targetArea, GetParam2())});
    if (here.IsVillage())
        return presenters().popups()->OpenPopup(
            here.IsParty() ? WduPopupType::StartParty : WduPopupType::StartDungeon, targetArea);
    const auto gate = value<WdGateValue>();
    worldService->world->ChangeArea(
        {targetArea, WdAreaEntranceMethod::Gate, gate ? gate->rewards : std::vector<WdReward>()});
}

// --- Locked gates

void WdUnitDcLockedGate::fields(rec::Fields& v) {
    WdUnitDcWay::fields(v);
    v("animator", animator)("ignoreEnterCheck", ignoreEnterCheck);
}

void WdUnitDcLockedGate::OnBoot() {
    WdUnitDcWay::OnBoot();
    animator->play("Lock");
}

void WdUnitDcLockedGate::Refresh(bool) { isOpen = CanEnter() == WdEnterAreaError::None; }

/// While the hero unlocks it and goes through.
static bool isOpening(const WdHero& hero) { return hero.actor->HasAction(WdUnitActionType::EnterArea); }

void WdUnitDcLockedGate::OnTouch(WdHero& hero) {
    if (isOpening(hero)) return;
    walkHere(hero, 0.5f, [this, hero = Ref<WdHero>(&hero)] { OnWalkDone(*hero); });
}

void WdUnitDcLockedGate::OnWalkDone(WdHero& hero) {
    // Asked again on arrival. hasKey() comes after isOpening(), since it starts a talk when the
    // key is missing, and before CanEnter(), so a missing key is named ahead of other reasons.
    if (isOpening(hero) || !hasKey()) return;
    if (const WdEnterAreaError error = CanEnter(); !ignoreEnterCheck && error != WdEnterAreaError::None)
        return say("enter.area.error." + std::string(rec::enumName(error)));

    const auto show = make<WdUnitAction>(WdUnitActionType::CarryIdle);
    show->param1 = keyRequired();
    show->irrevocable = true;
    show->onDone = [this] {
        soundService->PlayFx("unlock");
        animator->play("Unlock");
    };
    const auto wait = make<WdUnitAction>(WdUnitActionType::Wait);
    wait->param1 = 500;
    wait->irrevocable = true;
    // Sent as one list, so EnterArea is in it from the start and isOpening() already holds during
    // the unlocking.
    hero.actor->PlayActions({show, wait, enterArea(targetArea, ignoreEnterCheck ? 1 : 0)});
}

// --- The way out of the world

void WdUnitDcGateOut::OnTouch(WdHero& hero) {
    walkHere(hero, 0.25f, [this] { OnWalkDone(); });
}

void WdUnitDcGateOut::OnWalkDone() {
    if (std::exchange(doingOpen, true)) return;
    const Ref<SettingService> settings = BeanContainer::GetBean<SettingService>();
    settings->value->shared.nextScene = SceneType::Title;
    settings->Sync(false);
    App::mainUI->SwitchScene(SceneType::Intro);
}

// --- Floors

void WdUnitDcFloorGate::fields(rec::Fields& v) { v("floors", floors)("rd", rd); }

void WdUnitDcFloorGate::OnBoot() {
    const Ref<WdAreaProfile> profile = area().profile;
    // No profile or a negative floor counts as 0. With five sprites, floor 4 takes the last one
    // and floor 5 leaves the sprite as it is.
    const size_t floor = profile ? size_t(std::max(profile->floor, 0)) : 0;
    if (floor < floors.size()) rd->sprite = floors[floor];
}
