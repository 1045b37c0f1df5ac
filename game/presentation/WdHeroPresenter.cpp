/*
 * Boots the main hero and his helpers as actors, aims the camera at him and turns stick, taps and
 * buttons into orders for him. Input first goes to whoever listens for it; only if CanMove() still
 * holds, and a press wasn't for a text, does it reach the hero. A tap is resolved from what is
 * seen at the place, through loot, to what is marked. Boot must make the actors before anything
 * else, since hero() is read from heroActor and most methods use it unchecked.
 */
#include "game/presentation/WdHeroPresenter.hpp"

#include "engine/input/Input.hpp"
#include "engine/motion/Motion.hpp"
#include "game/app/Bec.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/app/WduUITarget.hpp"
#include "game/area/WdArea.hpp"
#include "game/areagen/WdAreaProfile.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WdCamEvo.hpp"
#include "game/presentation/WdHeroFactory.hpp"
#include "game/presentation/WdTouchEffectBox.hpp"
#include "game/presentation/WduGamePad.hpp"
#include "game/presentation/WduTouchPad.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/views/WdDropActor.hpp"
#include "game/views/WdEffectFactory.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/views/WdUnitRadar.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdIScriptPresenter.hpp"
#include "game/world/World.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WdHeroPresenter);

// What happens to heroes is in WdHeroPresenterEvents.cpp.

void WdHeroPresenter::fields(rec::Fields& v) { v("uiTarget", uiTarget)("touchEffectBox", touchEffectBox); }

// These accessors dereference without a test, so they need a world and its presenters. IsDungeon()
// tests for itself and may be asked earlier.
IWorldPresenter& WdHeroPresenter::presenters() const { return *worldService->presenters; }
WdCamera& WdHeroPresenter::mainCam() const { return *presenters().mainCam(); }
WduTouchPad& WdHeroPresenter::pad() const { return *presenters().ui()->touchPad; }
World& WdHeroPresenter::world() const { return *worldService->world; }
WdHeroFactory& WdHeroPresenter::factory() const { return presenters().unitFactory()->heroFactory(); }

void WdHeroPresenter::onStart() {
    if (!App::ready) return;
    settingService->onSettingUpdate.Add(this, &WdHeroPresenter::OnSettingUpdate);
    inputService->onDeviceChange.Add(this, &WdHeroPresenter::OnDeviceChange);
}
void WdHeroPresenter::onDestroy() {
    if (!App::ready) return;
    settingService->onSettingUpdate.Remove(this, &WdHeroPresenter::OnSettingUpdate);
    inputService->onDeviceChange.Remove(this, &WdHeroPresenter::OnDeviceChange);
}

// --- Boot

void WdHeroPresenter::Boot(World& world) {
    // Comes first: the camera, the attack range and the handlers added by listen() all reach the
    // hero through heroActor.
    ReadyHero(*world.hero);
    ReadyHelper(world.helpers);
    bootPads();
    listen(*world.eventBus);
    // The first area began before anybody listened.
    ReadyCam();
    ReadyPad();
    RefreshAttackRange();
    heroService->RefreshHeroStats();
    // For 0.8 seconds no gate or thing notices him. Then he walks in from the last gate, if there
    // is one, during which walkIn() turns this off and on again itself.
    hero()->TurnInteration(false);
    runAfter(0.8, [this] {
        hero()->TurnInteration(true);
        if (Ref<WdUnit> gate = this->world().lastGate) WalkIn(gate);
    });
    // OnHeroDead() runs only on the event, so a hero who is dead already at boot gets his bonus
    // life from here.
    if (hero()->IsDead() && hero()->HasBonusLife()) runAfter(2, [this] { UseBonusLife(); });
    if (uiTarget) uiTarget->onUpdateTarget.Add(this, &WdHeroPresenter::OnNavigate);
}

void WdHeroPresenter::bootPads() {
    // Stick and touch pad share these two. They differ in the press: a tap brings a place with it,
    // while the button can only mean what is marked.
    auto move = [this](Vec3 to) { OnTouchPadMove(to); };
    auto done = [this] { OnTouchPadDone(); };
    pad().Boot(move, done, [this](Vec2 local, Vec2 place) { OnTouch(local, place); });

    auto events = make<WduGamePadEvent>();
    events->onMove = move;
    events->onDone = done;
    events->onTouch = [this] { OnButtonA(); };
    events->onButtonB = [this] { inputEvent->FireOnButtonB(CanMove()); };
    events->onButtonX = [this] { inputEvent->FireOnButtonX(CanMove()); };
    events->onButtonY = [this] { inputEvent->FireOnButtonY(CanMove()); };
    events->onButtonMenu = [this] { inputEvent->FireOnButtonMenu(CanMove()); };
    presenters().ui()->gamePad->Boot(events);
}

void WdHeroPresenter::listen(WdEventBus& bus) {
    bus.onAreaStart.Add(this, &WdHeroPresenter::OnAreaStart);
    bus.onAreaEnd.Add(this, &WdHeroPresenter::OnAreaEnd);
    bus.onHeroBack.Add(this, &WdHeroPresenter::OnHeroBack);
    bus.onHeroDead.Add(this, &WdHeroPresenter::OnHeroDead);
    bus.onInteractiveMenuStart.Add(this, &WdHeroPresenter::HidePad);
    bus.onInteractiveMenuDone.Add(this, &WdHeroPresenter::ShowPad);
    bus.onHeroLevelUp.Add(this, &WdHeroPresenter::OnLevelUp);
    bus.onSkillLevelUp.Add(this, &WdHeroPresenter::OnSkillLevelUp);
    bus.onAttack.Add(this, &WdHeroPresenter::OnAttack);
    bus.onPotionDrink.Add(this, &WdHeroPresenter::OnPotionDrink);
    bus.onHeal.Add(this, &WdHeroPresenter::OnHeal);
    bus.onPotionGet.Add(this, &WdHeroPresenter::OnPotionGet);
    bus.onHeroAuraUpdated.Add(this, &WdHeroPresenter::OnHeroAuraUpdated);
    bus.onHeroStatUpdated.Add(this, &WdHeroPresenter::OnHeroStatUpdated);
    bus.onBuildingBorn.Add(this, &WdHeroPresenter::OnBuilding);
    bus.onBuildingDead.Add(this, &WdHeroPresenter::OnBuilding);
    bus.onBuildingLevelUp.Add(this, &WdHeroPresenter::OnBuildingLevelUp);
    bus.onChangeHero.Add(this, &WdHeroPresenter::OnChangeHero);
    bus.onHelperAdd.Add(this, &WdHeroPresenter::OnHelperAdd);
}

void WdHeroPresenter::ReadyHero(WdHero& hero) {
    // The actor of the hero before goes back to the pool, so that a change of hero doesn't leave
    // two on the scene.
    if (heroActor) goPooler->Return(heroActor);
    heroActor = factory().Generate(hero);
    RefreshAura();
    heroActor->onChangeState.Add(this, &WdHeroPresenter::OnChangeState);
}

void WdHeroPresenter::ReadyHelper(const std::vector<Ref<WdHero>>& helpers) {
    returnHelpers();
    for (const auto& helper : helpers) helperActors.push_back(factory().Generate(*helper));
}

void WdHeroPresenter::returnHelpers() {
    // The list is emptied before the first actor goes back, so helperActors holds none that the
    // pool already owns.
    for (const auto& actor : std::exchange(helperActors, {})) goPooler->Return(actor);
}

void WdHeroPresenter::ReadyCam() { mainCam().SetTarget(hero(), 0); }

void WdHeroPresenter::ReadyPad() {
    if (!heroActor) return;  // the settings may change before there is a world
    const float opacity = float(settingService->value->padOpacity) / 100;
    const bool tutorial = world().area && world().area->key().IsTutorialDungeon();
    const bool touches = inputService->type == WdInputType::None;
    pad().SetShownAlpha(opacity);
    // With a pad opacity of 80 the shown stick has alpha 0.8 and the hidden one 0.5 in the
    // tutorial dungeon, elsewhere 0.05. With 30 the tutorial gives 0.3, as hidden is never
    // stronger than shown there. With another input device the hidden stick vanishes altogether.
    pad().SetHiddenAlpha(!touches ? 0 : tutorial ? std::min(opacity, 0.5f) : 0.05f);
}

void WdHeroPresenter::RefreshAttackRange() {
    const WdAreaType type = world().area->profile->areaType;
    // Other areas need nothing here, since OnAreaEnd() puts everybody back to the normal range.
    if (type != WdAreaType::Boss && type != WdAreaType::MultiBoss) return;
    for (const auto& actor : GetAllActors()) actor->SetRadarRange(actor->hero->rule->attackRangeBoss);
}

void WdHeroPresenter::RefreshAura() {
    if (heroActor) heroActor->ShowAura(settingService->value->heroAura);
}

// --- Who is there

std::vector<Ref<WdHeroActor>> WdHeroPresenter::GetAllActors() const {
    // A copy, so callers may change helperActors while they walk through it. The main actor is
    // added even if it is null, hence ReadyHero() must have run.
    std::vector<Ref<WdHeroActor>> all = helperActors;
    all.push_back(heroActor);
    return all;
}

Ref<WdHeroActor> WdHeroPresenter::GetActor(int code) const {
    for (const auto& actor : GetAllActors())
        if (actor->hero->code() == code) return actor;
    return nullptr;
}

bool WdHeroPresenter::IsDungeon() const {
    const Ref<World> world = worldService->world;
    return world && world->area && world->area->key().IsDungeon();
}

// --- What the player wants

bool WdHeroPresenter::CanMove() const {
    const Ref<WdIScriptPresenter> scripts = presenters().scripts();
    return !movingArea && !hold && !(scripts && scripts->isPlaying()) && !mainCam().evo->isPlaying &&
           !App::mainUI->HasPopup() && !App::mainUI->currentCommonAlert;
}

// lastText is stamped by onFrame() while a text is up and by press() at the moment of the press,
// in real time, so it runs on when game time doesn't.
bool WdHeroPresenter::IsMeant() const { return !Bec::ReadsOn(lastText); }

void WdHeroPresenter::OnTouchPadMove(Vec3 to) {
    // Asked before the listeners and the monologue get the move, so whatever they open or close
    // counts only from the next move on.
    const bool canMove = CanMove();
    inputEvent->FireOnMove(to, canMove);
    if (auto scripts = presenters().scripts()) scripts->ReadMonologue();
    if (canMove && !leadsBack(to.xy())) hero()->Steer(heroActor->nav->ahead(to.xy() * 0.5f));
}

bool WdHeroPresenter::leadsBack(Vec2 way) {
    constexpr float straight = 0.86f;  // who is steered farther aside passes by the gate
    // For a direction of length 1 this compares the cosine of the angle between them: beyond about
    // 31 degrees the block is lifted. With wayBack (0, 2) and a push of (0.6, 0.8) it is 1.6 <
    // 1.72, so he may go. Once emptied it stays so until the next WalkIn(), and an empty one
    // blocks nothing.
    if (wayBack.dot(way) < straight * wayBack.length()) wayBack = {};
    return wayBack != Vec2{};
}

void WdHeroPresenter::OnTouchPadDone() {
    // Letting go ends the block: a new push the same way is meant and may lead through the gate.
    wayBack = {};
    inputEvent->FireOnDone(CanMove());
    // Asked anew, since a listener may just have opened something that takes the hero out of the
    // player's hands.
    if (CanMove()) StopAction(*heroActor);
}

void WdHeroPresenter::StopAction(WdHeroActor& actor) {
    actor.PlayAction(make<WdUnitAction>(WdUnitActionType::Stop));
}

bool WdHeroPresenter::press() {
    // Must come before the listeners, who may close the text; afterwards HasText() would no longer
    // tell that this press belonged to it.
    if (HasText()) lastText = Time::real;  // this press reads it on
    inputEvent->FireOnButtonA(CanMove());
    hero()->OnPress();
    if (const Ref<WdIScriptPresenter> scripts = presenters().scripts()) scripts->OnTouch();
    // Judged after everybody was told, so a press that opens a popup or starts a script doesn't
    // also move the hero.
    return CanMove() && IsMeant();
}

void WdHeroPresenter::OnButtonA() {
    if (press()) touch(hero()->target);
}

/// Of those whose bodies touch a place the one in front, but nothing useless before something useful.
static Ref<WdUnit> frontmost(Vec2 place, std::initializer_list<WdUnitType> types) {
    auto rank = [](const WdUnit& unit) {
        // The smaller pair wins: first the greater use, where everything above Work counts as
        // Work, then the lower y, which is nearer to the viewer. Of two equally useful units at y
        // 1.5 and 2 the first is taken.
        return std::pair(-int(std::min(unit.use(), WdUnitUse::Work)), unit.pos().y);
    };
    Ref<WdUnit> found;
    for (Collider* near : Motion::overlap(place, 0.25f)) {
        const Ref<WdUnit> unit = WdUnitRadar::UnitOf(*near);
        if (!unit || unit->IsDead() || !std::ranges::count(types, unit->type())) continue;
        if (!found || rank(*unit) < rank(*found)) found = unit;
    }
    return found;
}

/// Who or what is seen at a place: people, who stand higher than the ground their bodies take, before things.
/// Where the hero himself stands the player means what is marked, but for a way on which he stands.
static Ref<WdUnit> unitAt(Vec2 place) {
    using enum WdUnitType;
    // A tap at (3, 2) is tried at (3, 2) and then at (3, 1.5), where the feet are of somebody
    // whose body was tapped.
    for (Vec2 feet : {place, place - Vec2{0, 0.5f}}) {
        // Only the main hero ends the search here; a helper in front is passed over. Returning
        // null lets OnTouch() go on to the loot and the marked unit.
        if (const Ref<WdHero> hero = WdUnitUtil::ToHero(frontmost(feet, {Hero})); hero && hero->main) {
            const Ref<WdUnit> thing = frontmost(place, {Object, Building});
            return thing && thing->use() == WdUnitUse::Way ? thing : nullptr;
        }
        if (const Ref<WdUnit> somebody = frontmost(feet, {Enemy, Npc})) return somebody;
    }
    return frontmost(place, {Object, Resource, Building});
}

/// What lies there and doesn't come to the hero by itself; its picture stands half a cell above its place.
static Ref<WdUnit> lootAt(const WdArea& area, const WdHero& hero, Vec2 place) {
    Ref<WdUnit> nearest;
    // The farthest a tap may miss, and then the best distance so far. A tap at (5, 5.2) is 0.3
    // from the picture of a drop at (5, 5).
    float least = 0.7f;
    const auto look = [&](const auto& drops) {
        for (const auto& [no, drop] : drops) {
            const float away = (Vec2(drop->pos()) + Vec2{0, 0.5f} - place).length();
            const bool comes = (drop->pos() - hero.pos()).Len() < WdDropActor::reach;
            if (away < least && !comes && !drop->IsDead()) nearest = drop, least = away;
        }
    };
    // Both calls share `nearest` and `least`, so a material replaces an item only if it lies
    // nearer to the tap.
    look(area.dropItems);
    look(area.dropMaterials);
    return nearest;
}

/// Whether a tap on the ground means what is marked. A thumb taps where it rests; but who points with the
/// mouse means a place, and who taps some steps away from somebody has no talk in mind.
static bool mayMean(Vec2 place, const WdHero& hero, const WdUnit& marked) {
    const auto isBeside = [&](Vec2 p) {
        // Measured from the edge of the body: with radius 0.5 a point 1.9 away counts as 1.4 and
        // is still beside it.
        return (Vec2(marked.gatePos()) - p).length() - marked.radius() < 1.5f;
    };
    return (!Input::pointerIsMouse() || isBeside(place)) &&
           (marked.type() != WdUnitType::Npc || isBeside(hero.pos()));
}

/// Means what lies under the finger, or what is marked.
void WdHeroPresenter::OnTouch(Vec2 local, Vec2 place) {
    touchEffectBox->AddEffect(local);
    // The press is told to everybody even if the tap then does nothing in the world.
    if (!press()) return;
    // Read only now, because OnPress() and the listeners have already run.
    const Ref<WdUnit> seen = unitAt(place), marked = hero()->target;
    const Ref<WdUnit> loot = lootAt(*world().area, *hero(), place);
    // Open stairs can wait: whoever goes down leaves behind what lies there
    if (seen && seen->IsUseful() && !(loot && seen->use() == WdUnitUse::Way)) {
        // The order matters: something useful that is seen wins over loot, except a way, and loot
        // wins over what is marked. If something useless is seen and no loot is near, the tap ends
        // without effect, as the marked unit is considered only where nothing is seen.
        touch(seen);
    } else if (loot) {
        // Loot doesn't go through touch() and its tests; he just walks up to it.
        goTo(loot, 1);
    } else if (!seen && marked && mayMean(place, *hero(), *marked)) {
        touch(marked);
    }
}

void WdHeroPresenter::touch(Ref<WdUnit> unit) {
    // A reference may outlive its unit's stay in the area, so the key must still lead to this very
    // unit.
    if (!unit || !unit->IsUseful() || world().area->GetUnit(unit->key()) != unit) return;
    if (unit->type() == WdUnitType::Enemy) {
        // Who stands and shoots at somebody goes on: an order would cost him the shot he aims.
        if (!hero()->CanHit(*unit) || heroActor->HasAction(WdUnitActionType::Walk))
            goTo(unit, hero()->rule->attackRange);
        // Enemies end here in either case and so leave `touched` and `hasTalked` as they were.
        return;
    }
    // Nobody chats while a boss is about
    if (unit->type() != WdUnitType::Resource && hero()->IsBossAbout()) return;
    if (!isOneTooMany(unit->key())) hero()->Choose(unit);
}

void WdHeroPresenter::goTo(Ref<WdUnit> unit, float range) {
    // Chosen first, so that he already has it as his target when the walk begins.
    hero()->Choose(unit);
    auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->target = unit->key();
    walk->to = unit->pos();
    walk->range = range;
    heroActor->PlayAction(walk);
}

bool WdHeroPresenter::isOneTooMany(WdUnitKey unit) {
    constexpr double haste = 2;
    // Both members are replaced whatever the answer, so at most one tap is swallowed. If a talk
    // ends at second 10 and the same unit is touched at 11, that tap is dropped; another at 11.5
    // finds hasTalked false and begins the talk.
    const bool again = std::exchange(touched, unit) == unit;
    return std::exchange(hasTalked, false) && again && Time::real - lastText < haste;
}

void WdHeroPresenter::OnNavigate(Ref<UiRect> rect) {
    if (Ref<IPopupPanel> top = presenters().ui()->popups->GetTop()) top->OnNavigate(rect);
}

void WdHeroPresenter::HidePad() { pad().Hide(); }
void WdHeroPresenter::ShowPad() { pad().Show(); }
