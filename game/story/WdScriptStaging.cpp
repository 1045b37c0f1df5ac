// The player of scripts: who stands where and does what, and how it is seen.
#include "engine/motion/Agent.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/presentation/WdHeroAttachments.hpp"
#include "game/scenery/WdAreaLightBox.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/story/WdSceneShot.hpp"
#include "game/story/WdScriptPresenter.hpp"
#include "game/story/WduMonologue.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdNpc.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdPet.hpp"
#include "game/views/WdNpcActor.hpp"
#include "game/views/WdUnitActorCore.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"

// handle is given nothing but the method, so the parameter of the method says which block it
// plays. A new staging block needs its line here.
void WdScriptPresenter::handleStaging() {
    handle(&WdScriptPresenter::PlaySetPosition);
    handle(&WdScriptPresenter::PlayWalkTo);
    handle(&WdScriptPresenter::PlayCamTarget);
    handle(&WdScriptPresenter::PlayScreenCrop);
    handle(&WdScriptPresenter::PlayFadeScreen);
    handle(&WdScriptPresenter::PlayFaceSide);
    handle(&WdScriptPresenter::PlayJump);
    handle(&WdScriptPresenter::PlayDoing);
    handle(&WdScriptPresenter::PlayAnimation);
    handle(&WdScriptPresenter::PlayCarry);
    handle(&WdScriptPresenter::PlayCarryHide);
    handle(&WdScriptPresenter::PlayWait);
    handle(&WdScriptPresenter::PlayNoon);
    handle(&WdScriptPresenter::PlaySoundEffect);
    handle(&WdScriptPresenter::PlayTouch);
    handle(&WdScriptPresenter::PlaySetState);
}

// The result may be none, so callers have to check. A missing unit is logged as an error unless
// the script was broken off.
Ref<WdUnit> WdScriptPresenter::target(WdUnitKey key, const char* trouble) const {
    const Ref<WdUnit> unit = FindTargetUnit(key);
    if (!unit && !brokenOff) log::error(trouble + key.ToString());
    return unit;
}

// The sound starts before the unit acts, and not at all when the unit is missing.
Ref<WdUnit> WdScriptPresenter::actorOf(WdUnitKey key, const std::string& soundFx) {
    const Ref<WdUnit> unit = target(key, "can not found talker: ");
    if (unit && !soundFx.empty()) soundService->PlayFx(soundFx, true);
    return unit;
}

// --- Places

Routine<> WdScriptPresenter::PlaySetPosition(Ref<WdScSetPosition> block) {
    const Ref<WdUnit> unit = target(block->target);
    if (!unit) co_return;
    // The easing is reset before the hero is put elsewhere; other units leave the camera alone.
    if (unit->type() == WdUnitType::Hero) mainCam().ResetEasing();
    unit->SetPosition(GetPos(block->marker, block->offset));
}

// None stays None: it stands for no wish at all, and WalkTo then leaves the face as it is.
static WdUnitFaceSide opposite(WdUnitFaceSide side) {
    if (side == WdUnitFaceSide::None) return side;
    return side == WdUnitFaceSide::Left ? WdUnitFaceSide::Right : WdUnitFaceSide::Left;
}

Routine<> WdScriptPresenter::PlayWalkTo(Ref<WdScWalkTo> block) {
    // Looked up directly and not through target(), so a missing walker is a debug message and not
    // an error.
    const Ref<WdUnit> unit = FindTargetUnit(block->target);
    if (!unit) {
        log::debug("can not found target: " + block->target.ToString());
        co_return;
    }
    const bool isPet = unit->type() == WdUnitType::Pet, isHero = unit->type() == WdUnitType::Hero;
    WdVec offset = block->offset;
    // Pets and the hero may be sent to another side of the marker than the authored one. All
    // others take the offset as it is.
    if (isPet) offset = freeSide(block->marker, offset);
    if (isHero) offset = sideInSight(block->marker, offset);
    const WdVec to = GetPos(block->marker, offset);
    unit->WalkTo(to);
    if (isHero) world->GatherPets(to);
    // The face has to follow a change of side. Offset (1, 0) with Left as the last side, moved to
    // (-1, 0), ends with Right. A change of y alone leaves x equal and the face as authored.
    const bool stays = offset.x == block->offset.x;
    // Asked again at each step of the walk, since the marker may be a unit that moves. The marker
    // and the offset are copied into the lambda.
    const auto goal = [this, marker = block->marker, offset] { return GetPos(marker, offset); };
    // The walk starts here in either case. Without waitToDone it goes on beside the blocks that
    // follow.
    Handle<> walk = run(WalkTo(unit, goal, stays ? block->lastFaceSide : opposite(block->lastFaceSide)));
    if (block->waitToDone) co_await walk;
}

/// A gate or a lamp that stands nearer to us covers that place.
static bool isCovered(const WdArea& area, WdVec place) {
    // Takes the picture of an object as a box that stands on its position: half its width to both
    // sides and its full height upwards. An object at (5, 5) with size 2 by 3 covers (5.5, 6), but
    // not (5.5, 4), which lies in front of it. Objects without such a core cover nothing.
    return std::ranges::any_of(area.objects, [place](const auto& entry) {
        const auto core = cast<WdUnitActorCore>(entry.second->core());
        const WdVec behind = place - entry.second->pos();
        return core && behind.y >= 0 && behind.y < core->targetSize.y &&
               std::abs(behind.x) < core->targetSize.x / 2;
    });
}

/// Neither house nor tree nor lamp hides who stands there.
static bool isSeen(const World& world, WdVec place) {
    return WdNpcActor::IsInSight(place) && !isCovered(*world.area, place);
}

WdVec WdScriptPresenter::freeSide(const std::string& marker, WdVec offset) const {
    // A marker with a dash is the key of a unit. That unit is handed to IsTaken as the host, so
    // that it doesn't count as the one who takes the place.
    const bool isUnit = marker.find('-') != std::string::npos;
    const Ref<WdUnit> host = isUnit ? FindTargetUnit(WdUnitKey::From(marker)) : nullptr;
    const float x = offset.x, y = offset.y;
    // The order is the preference. For the offset (1, 0) it tries (1, 0), (-1, 0), (0, -1), (-2,
    // 0) and (2, 0), and the first free one wins.
    for (const WdVec side : {offset, WdVec{-x, y}, WdVec{0, -1}, WdVec{-2 * x, y}, WdVec{2 * x, y}}) {
        const WdVec place = GetPos(marker, side);
        const bool isFree = NavGrid::canStand(Cell::at(place), {}) && !world->IsTaken(place, host) &&
                            !isCovered(*world->area, place);
        // The hero needs room as well, so the place must be more than 0.8 away from him. If no
        // side passes, the authored offset is used after all.
        if (isFree && (place - world->hero->pos()).Len() > 0.8f) return side;
    }
    return offset;
}

/// Where an enemy falls nobody knows beforehand: at its one side may be a gate, or nothing to stand on.
WdVec WdScriptPresenter::sideInSight(const std::string& marker, WdVec offset) const {
    if (!marker.starts_with("Enemy-")) return offset;
    const Cell hero = Cell::at(world->hero->pos());
    // Tuples compare from left to right and false is less than true. So a place that can't be
    // reached is the worst, a covered one comes next and one out of sight weighs least.
    const auto trouble = [&](WdVec side) {
        const WdVec place = GetPos(marker, side);
        const bool isReached = NavGrid::distance(Cell::at(place), hero, {}) >= 0;
        return std::tuple(!isReached, isCovered(*world->area, place), !WdNpcActor::IsInSight(place));
    };
    const float x = offset.x, y = offset.y;
    // Of equal sides the first wins, so the authored one stays unless another is truly better. If
    // it is covered and the mirrored one merely out of sight, the mirrored one is taken.
    return std::ranges::min({offset, WdVec{-x, y}, WdVec{x, -y}, WdVec{-x, -y}}, {}, trouble);
}

/// The order is given again and again: the target may move, and who has just come in doesn't listen at once.
Routine<> WdScriptPresenter::WalkTo(Ref<WdUnit> unit, std::function<WdVec()> goal, WdUnitFaceSide lastSide) {
    // Seconds between two orders, seconds without progress until it gives up, and the distance
    // that counts as progress.
    constexpr float step = 0.1f, patience = 3, stride = 0.3f;
    const Ref<WdArea> area = world->area;
    // Off for the walk and on again below. All ways out of the loop are breaks, so that line is
    // reached from each of them.
    TurnCollider(*unit, false);
    WdVec last = unit->pos();
    float stuck = 0;
    for (;;) {
        // The wait comes before the first check: the caller has already given an order, and the
        // unit has this long to begin. Without that order the state wouldn't be Walk and the loop
        // would end at once.
        co_await seconds(step);
        // Ends when the area was left, when the unit stopped or does something else, or when
        // patience has run out.
        if (world->area != area || unit->state() != WdUnitState::Walk || stuck > patience) break;
        stuck += step;  // who only sways before an obstacle gets nowhere, too
        // Measured from the last place that counted, not from the step before, so slow walkers add
        // up: 0.1 per step passes 0.3 after a few steps and sets the clock back to 0.
        if ((unit->pos() - last).Len() > stride) stuck = 0, last = unit->pos();
        unit->WalkTo(goal());
    }
    if (stuck > patience) unit->WalkTo(unit->pos());  // it never gets there
    TurnCollider(*unit, true);
    // In another area the wish is out of date, so the face is left alone.
    if (lastSide != WdUnitFaceSide::None && world->area == area) unit->SetFaceSide(lastSide);
}

// How far to the left or right of the talker the hero stands in a talk.
static constexpr float talkDistance = 1.3f;

/// A few steps apart, without a long way round.
static bool isNear(WdVec place, WdVec origin) {
    // The distance is that of the way on foot, and a negative one means there is no way. Hence the
    // check for 0, which is a fine distance in itself.
    const float steps = NavGrid::distance(Cell::at(place), Cell::at(origin), {});
    return steps >= 0 && steps < 6;
}

/// How far to the right of `spot` the hero finds room; 0: nowhere.
static float sideFor(const World& world, WdVec spot) {
    // The result is -1.3, 1.3 or 0, where a negative one puts the hero to the left of the spot.
    std::vector<float> sides{-talkDistance, talkDistance};
    const WdVec hero = world.hero->pos();
    // A side drops out when the hero can't get there within a few steps or somebody stands on it.
    std::erase_if(sides, [&](float x) {
        const WdVec place = spot + WdVec(x, 0);
        return !isNear(place, hero) || world.IsTaken(place);
    });
    if (sides.empty()) return 0;
    // Being seen counts before being near: a visible side 3 away beats a hidden one 1 away. At a
    // tie the left side wins.
    return *std::ranges::min_element(sides, {}, [&](float x) {
        const WdVec place = spot + WdVec(x, 0);
        return std::pair(!isSeen(world, place), (place - hero).Len());
    });
}

/// The nearest place where two are seen side by side.
static WdVec placeInSight(const World& world, WdVec from) {
    // Searches a square of 9 by 9 places, but the limit of 4.5 cuts its corners: (4, 2) is about
    // 4.47 away and still counts, (4, 3) is 5 away and doesn't.
    constexpr int farthest = 4;
    WdVec best = from;
    float least = farthest + 0.5f;
    for (int x = -farthest; x <= farthest; ++x)
        for (int y = -farthest; y <= farthest; ++y) {
            const WdVec place = from + WdVec(float(x), float(y));
            const float way = (place - from).Len();
            // The length is compared first, which spares the search for a way wherever a nearer
            // place is already known. The place itself has length 0, so it wins whenever it fits.
            if (way >= least || !isSeen(world, place) || !isNear(place, from)) continue;
            const float side = sideFor(world, place);
            // Both the talker and the hero beside him must be seen. If no place offers that, the
            // result is where the search began.
            if (side != 0 && isSeen(world, place + WdVec(side, 0))) best = place, least = way;
        }
    return best;
}

/// Nobody comes strolling through a talk, or stands before those who talk.
void WdScriptPresenter::stopStrollers(const Ref<WdNpc>& talker) {
    constexpr float beside = 2, aside = 3;
    const WdVec hero = world->hero->pos();
    for (const auto& [no, npc] : world->area->npcs) {
        // Those without an ai don't stroll, and the talker is placed by stepAside.
        if (!npc->ai || npc == talker) continue;
        const WdVec place = npc->pos();
        // First choice is the side that leads away from the hero: who stands to his left goes
        // further left.
        const float away = place.x < hero.x ? -aside : aside;
        WdVec to = place;
        // Without a talker nobody steps aside; they merely stop.
        if (talker && std::min((place - hero).Len(), (place - talker->pos()).Len()) < beside)
            for (const WdVec way : {WdVec(away, 0), WdVec(-away, 0), WdVec(0, -aside)})
                if (to == place && isNear(place + way, place) && !world->IsTaken(place + way))
                    to = place + way;
        // Given to those who stay as well: the order to walk to one's own place is what stops
        // them.
        npc->WalkTo(to);
    }
}

Routine<> WdScriptPresenter::stepAside(Ref<WdNpc> talker) {
    // Taken once at the beginning. Both may walk later, and what follows still judges by where
    // they met.
    const WdVec met = talker->pos(), hero = world->hero->pos(), apart = hero - met;
    // Side by side means more than 1.1 apart in x and less than 0.7 in y: the hero at (1.3, 0.2)
    // from the talker will do, at (0.5, 1) he won't. If the talker can move, the hero must be
    // seen, too.
    const bool beside = std::abs(apart.x) > talkDistance - 0.2f && std::abs(apart.y) < 0.7f &&
                        (!talker->ai || isSeen(*world, hero));
    // A talker without an ai keeps his place in any case; then it is up to the hero to move.
    const bool stays = !talker->ai || (beside && isSeen(*world, met));
    const WdVec spot = stays ? met : placeInSight(*world, met);
    talker->WalkTo(spot);  // at least it stops
    if (beside && spot == met) co_return;
    // With 0 there is no room on either side, and the hero stays where he is.
    if (const float side = sideFor(*world, spot)) {
        const WdUnitFaceSide towards = side < 0 ? WdUnitFaceSide::Right : WdUnitFaceSide::Left;
        const auto place = [to = spot + WdVec(side, 0)] { return to; };  // the other one may still be walking
        // The first order has to come from here, since WalkTo gives up on a unit that isn't
        // walking.
        world->hero->WalkTo(place());
        co_await run(WalkTo(world->hero, place, towards));
    }
    // The talker gets at most about 2 seconds more to arrive, so a blocked one can't hold up the
    // talk.
    for (int i = 0; i < 20 && talker->state() == WdUnitState::Walk; ++i) co_await seconds(0.1f);
    // Comes last, so that he turns to where the hero really ended up.
    talker->LookAt(world->hero->pos());
}

void WdScriptPresenter::TurnCollider(WdUnit& unit, bool on) {
    // Generic, because the actors are of different types. A unit without an actor is passed over.
    auto turn = [on](const auto& actor) {
        if (actor) actor->TurnCollider(on);
    };
    if (const auto hero = WdUnitUtil::ToHero(&unit)) turn(hero->actor);
    if (const auto pet = WdUnitUtil::ToPet(&unit)) turn(pet->actor);
    if (const auto npc = WdUnitUtil::ToNpc(&unit)) turn(npc->actor);
    if (const auto enemy = WdUnitUtil::ToEnemy(&unit)) turn(enemy->actor);
}

Routine<> WdScriptPresenter::PlayFaceSide(Ref<WdScFaceSide> block) {
    if (const Ref<WdUnit> unit = target(block->target)) unit->SetFaceSide(block->side);
    co_return;
}

// --- Picture and sound

Routine<> WdScriptPresenter::PlayCamTarget(Ref<WdScCamTarget> block) {
    std::vector<Ref<WdUnit>> found;
    for (const WdUnitKey key : block->targets)
        if (const Ref<WdUnit> unit = target(key, "can not found target ")) found.push_back(unit);
    // With nobody found the picture stays as it was, and so does the old stage.
    if (found.empty()) co_return;
    stage = std::move(found);
    show(stage.front(), block->easing);
}

void WdScriptPresenter::show(Ref<WdUnit> first, float easing) {
    const float zoom = worldService->presenters->areaPresenter()->currentZoom();
    const auto next = make<WdSceneShot>();
    // The first one is in the picture whether or not he fits; the others join as far as there is
    // room.
    next->people = {first};
    next->Frame(mainCam(), zoom, _cropBox->freePart);
    for (const Ref<WdUnit>& unit : stage) {
        if (unit == first) continue;
        next->people.push_back(unit);
        // When Frame says no, the one just added is taken out and the shot is framed again, as it
        // was last worked out with him in it. The search goes on, since a later one may still fit.
        if (next->Frame(mainCam(), zoom, _cropBox->freePart)) continue;
        next->people.pop_back();
        next->Frame(mainCam(), zoom, _cropBox->freePart);
    }
    // Sorted, so that the comparison looks at who is in the picture and not at who came first: A
    // with B is the same shot as B with A.
    std::ranges::sort(next->people, {}, &WdUnit::key);
    const bool same = shot && shot->people == next->people;
    if (!same || shot->zoom != next->zoom) mainCam().Zoom(EaseType::easeInOutQuad, easing, next->zoom);
    // For the same people the camera keeps its target and the old shot just takes over the new
    // zoom.
    if (same) {
        shot->zoom = next->zoom;
        return;
    }
    shot = next;
    mainCam().SetTarget(Ref<WdSceneShot>(shot), easing);
}

void WdScriptPresenter::leaveStage() {
    // Without a shot the zoom wasn't changed from here, so there is nothing to take back. The
    // camera returns to the hero in either case.
    if (shot)
        mainCam().Zoom(EaseType::easeInOutQuad, 0.5f,
                       worldService->presenters->areaPresenter()->currentZoom());
    mainCam().SetTarget(world->hero, 0.5f);
    stage.clear();
    shot = nullptr;
}

Routine<> WdScriptPresenter::PlayScreenCrop(Ref<WdScScreenCrop> block) {
    // Doesn't wait for the bars: the next block starts while they still move. The height matters
    // for showing alone.
    if (block->show) {
        _cropBox->Show(block->height, block->duration);
    } else {
        _cropBox->Hide(block->duration);
    }
    co_return;
}

Routine<> WdScriptPresenter::PlayFadeScreen(Ref<WdScFadeScreen> block) {
    const Ref<BlinkPanel> panel = App::mainUI->blinkPanel;
    // Sets the color and the starting alpha before the fade. Unlike the bars, the fade holds up
    // the script until it is done.
    panel->Begin(block->color, block->fromAlpha);
    co_await panel->Fade(block->easeType, block->duration, block->toAlpha);
}

Routine<> WdScriptPresenter::PlayWait(Ref<WdScWait> block) { co_await seconds(block->duration); }

Routine<> WdScriptPresenter::PlayNoon(Ref<WdScNoon>) {
    if (WdAreaLightBox::instance) WdAreaLightBox::instance->ShowNoon();
    co_return;
}

Routine<> WdScriptPresenter::PlaySoundEffect(Ref<WdScSoundEffect> block) {
    soundService->PlayFx(block->sound, true);
    co_return;
}

// --- Doings

Routine<> WdScriptPresenter::PlayJump(Ref<WdScJump> block) {
    const Ref<WdUnit> unit = actorOf(block->target, block->soundFx);
    if (!unit) co_return;
    auto jump = make<WdUnitAction>(WdUnitActionType::Jump);
    jump->param1 = block->count;
    unit->PlayAction(jump);
    // Waits as long as all jumps take: 3 jumps of 0.5 seconds make 1.5 seconds. Without a core
    // there is no length to ask for, and the script goes on at once.
    if (const auto core = unit->core())
        co_await seconds(core->GetAnimLen(WdUnitState::Jump) * float(block->count));
}

Routine<> WdScriptPresenter::PlayDoing(Ref<WdScDoing> block) {
    const Ref<WdUnit> unit = actorOf(block->target, block->soundFx);
    if (!unit) co_return;
    // Shared with the action, which may outlive this routine when the time runs out first and may
    // still call onDone then.
    const auto done = std::make_shared<bool>(false);
    auto doing = make<WdUnitAction>(WdUnitActionType::Doing);
    doing->onDone = [done] { *done = true; };
    unit->PlayAction(doing);
    // An order that was refused or replaced never gets done.
    const auto core = unit->core();
    // The longest wait is one second more than the animation takes: 1.8 seconds for one of 0.8.
    const double end = Time::now + 1 + (core ? core->GetAnimLen(WdUnitState::Doing) : 0);
    while (!*done && Time::now < end) co_await nextFrame();
}

Routine<> WdScriptPresenter::PlayAnimation(Ref<WdScAnimation> block) {
    const Ref<WdUnit> unit = actorOf(block->target, block->soundFx);
    if (!unit) co_return;
    // Runs on its own without waitForDone, so the next blocks may play beside it.
    Handle<> animation = run(PlayAnim(unit, block));
    if (block->waitForDone) co_await animation;
}

Routine<> WdScriptPresenter::PlayAnim(Ref<WdUnit> unit, Ref<WdScAnimation> block) {
    const Ref<WdIUnitActorCore> core = unit->core();
    if (!core) co_return;
    // A count of 2 with an animation of 0.5 seconds takes one second. With 0 the state isn't
    // shown, and the unit goes straight to Idle unless stayAnim is set.
    for (int i = 0; i < block->count; ++i) {
        core->SetAnimation(block->state, 0);
        co_await seconds(core->GetAnimLen(block->state));
    }
    if (!block->stayAnim) core->SetAnimation(WdUnitState::Idle, 0);
}

Routine<> WdScriptPresenter::PlayCarry(Ref<WdScCarry> block) {
    cast<WdHeroCarry>(world->hero->actor->carry())->Show(block->code);
    // The pose stays after this block has ended; PlayCarryHide puts the hero back to Idle.
    world->hero->core()->SetAnimation(WdUnitState::CarryIdle, 0);
    co_await seconds(1);
}

Routine<> WdScriptPresenter::PlayCarryHide(Ref<WdScCarryHide>) {
    co_await seconds(0.5);
    cast<WdHeroCarry>(world->hero->actor->carry())->Hide();
    world->hero->core()->SetAnimation(WdUnitState::Idle, 0);
    co_await seconds(0.5);
}

Routine<> WdScriptPresenter::PlayTouch(Ref<WdScTouch> block) {
    const Ref<WdUnit> unit = FindTargetUnit(block->target);
    if (!unit) co_return;
    if (unit->type() == WdUnitType::Npc) {
        // Not awaited: the talk waits until nothing plays any more, and this script is what plays.
        // Waiting for it here would hold up both.
        run(talkAfterwards(unit));
    } else {
        unit->OnTarget(*world->hero);
    }
}

/// Nobody begins to talk while something plays.
Routine<> WdScriptPresenter::talkAfterwards(Ref<WdUnit> unit) {
    const Ref<WdArea> area = world->area;
    while (isPlaying()) co_await nextFrame();
    // If the hero has changed the area meanwhile, the touch is dropped.
    if (world->area == area) unit->OnTarget(*world->hero);
}

Routine<> WdScriptPresenter::PlaySetState(Ref<WdScSetState> block) {
    const Ref<WdUnit> unit = FindTargetUnit(block->target);
    if (!unit) {
        log::error("can not find set state target");
        co_return;
    }
    for (const WdScSetStateData& next : block->states) {
        // Delays add up, as each one starts after the state before it: 1 and 2 seconds give
        // changes at 1 and 3. With 0 the state follows at once, without a frame between.
        if (next.delay > 0) co_await seconds(next.delay);
        unit->SetState(next.state);
    }
}
