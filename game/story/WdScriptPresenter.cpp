/*
 * Plays one script at a time, block after block, and settles what it leaves behind. A request,
 * from the event bus or a caller, sets `script`; PlayScriptLines plays it through playBlocks, and
 * OnScriptDone hands out rewards, records the script and tells the event bus. The block handlers
 * steer this through shared flags: skipFlag passes over a branch, stopFlag ends the script, and
 * brokenOff keeps it from counting as told. Boot has to come first, since it sets the world. The
 * blocks also find their units, places and conditions here.
 */
#include "game/story/WdScriptPresenter.hpp"

#include "game/app/UIPresenterBase.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdBuilding.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/story/WdSceneShot.hpp"
#include "game/story/WduMonologue.hpp"
#include "game/story/WduTalkBox.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdNpc.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdPet.hpp"
#include "game/units/WdRewardService.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldSaveService.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WdScriptPresenter);

namespace {
// For the log only. Where the compiler names a type "9WdScEndIf", as the Itanium ABI does,
// WdScEndIf is left.
std::string_view className(const WdScBlock& block) {
    std::string_view name = typeid(block).name();  // its length comes first
    name.remove_prefix(name.find_first_not_of("0123456789"));
    return name;
}
}  // namespace

void WdScriptPresenter::fields(rec::Fields& v) {
    v("talkBoxPooler", _talkBoxPooler)("cropBox", _cropBox)("monologueBox", _monologueBox);
}

void WdScriptPresenter::onCreate() {
    handleTalks();
    handleStaging();
    handleChanges();
}

void WdScriptPresenter::Boot(World& world) {
    this->world = &world;
    _talkBoxPooler->Boot(world);
    world.eventBus->onAreaStart.Add(this, &WdScriptPresenter::OnAreaStart);
    world.eventBus->onStartSceneScript.Add(this, &WdScriptPresenter::OnStartSceneScript);
    world.eventBus->onEnemyDead.Add(this, &WdScriptPresenter::OnEnemyDead);
    world.eventBus->onHeroDead.Add(this, &WdScriptPresenter::OnHeroDead);
    world.eventBus->onHeroBack.Add(this, &WdScriptPresenter::OnHeroBack);
    worldSaveService->onSave.Add(this, &WdScriptPresenter::grantEarnedRewards);
    accountService->onSave.Add(this, &WdScriptPresenter::grantEarnedRewards);
}

void WdScriptPresenter::onDestroy() {
    worldSaveService->onSave.Remove(this, &WdScriptPresenter::grantEarnedRewards);
    accountService->onSave.Remove(this, &WdScriptPresenter::grantEarnedRewards);
}

WdCamera& WdScriptPresenter::mainCam() const { return *worldService->presenters->mainCam(); }
WduUIPresenter& WdScriptPresenter::ui() const { return *worldService->presenters->ui(); }
bool WdScriptPresenter::hasMonologue() const { return _monologueBox->isPlaying; }

Ref<RuleScript> WdScriptPresenter::GetScript(WdNpc& npc) const {
    if (!ruleService->scripts.find(npc.key())) return nullptr;  // there for one scene only
    const Ref<WdScript> next = scriptService->GetScript(npc);
    return next ? next->rule : nullptr;
}

void WdScriptPresenter::countPlaying(int change) {
    // Only the step from 0 to 1 notes the area; later PlayChangeArea may move it. Scopes may
    // overlap, hence a count: at 0, 1, 2, 1, 0 the world is released only with the last.
    if (!isPlaying()) playedIn = world->activeArea();
    playing += change;
    world->SetScriptPlaying(isPlaying());
}

// --- Who asks for a script

void WdScriptPresenter::PlayHeroScript(Ref<RuleScript> rule) { run(PlayHeroScriptRoutine(rule)); }

Routine<> WdScriptPresenter::PlayHeroScriptRoutine(Ref<RuleScript> rule) {
    // Has to come before `script` is set, which the script that is playing still reads.
    if (isPlaying()) co_return;
    log::debug(str("play script:", rule->code));
    script = scriptService->GetHeroScript(rule);
    co_await PlayScriptLines();
    OnScriptDone();
}

// The hero who asks for a talk stands still as soon as it begins: it must not be his own.
Routine<> WdScriptPresenter::PlayNpcScript(Ref<WdNpc> npc) { co_await run(playScriptOf(npc)); }

Routine<> WdScriptPresenter::playScriptOf(Ref<WdNpc> npc) {
    if (isPlaying()) co_return;
    const Ref<WdScript> next = scriptService->GetScript(*npc);
    if (!next) co_return;
    script = next;
    co_await PlayScriptLines(npc);
    if (!brokenOff) ++npc->entity->talkCount;  // some words wait for just so many talks
    OnScriptDone();
}

Routine<> WdScriptPresenter::PlayNoRuleScript(std::string profile) {
    return PlayNoRuleScript(LoadProfile<WdScriptProfile>(profile));
}

Routine<> WdScriptPresenter::PlayNoRuleScript(Ref<WdScriptProfile> profile) {
    co_await run(playProfile(profile));
}

Routine<> WdScriptPresenter::playProfile(Ref<WdScriptProfile> profile) {
    if (isPlaying()) co_return;
    script = make<WdScript>();
    // PlayScriptLines and OnScriptDone read the rule, so a bare profile gets an empty one.
    script->rule = make<RuleScript>();
    script->profile = profile;
    co_await PlayScriptLines();
    OnScriptDone();
}

/// He may have said yes to a gate just before a scene began: then that of the new area is told instead. The
/// new one may have begun already.
void WdScriptPresenter::OnAreaStart(WdAreaKey, WdAreaKey to, Ref<WdUnit>) {
    // When the areas are equal, the scene has led here itself through PlayChangeArea, or it began
    // here, and it goes on.
    if (isPlaying() && playedIn != to) {
        breakOff();
        run(tellAnother(true));
    }
    _cropBox->Hide(0);
    _monologueBox->Close();  // it was about the area before
    stage.clear();
    shot = nullptr;
}

void WdScriptPresenter::OnEnemyDead(Ref<WdEnemy>) {
    if (world->area->AliveEnemyCount() > 0) return;
    afterFight.stop();  // of two that fell together
    if (const Ref<RuleScript> rule = scriptService->GetCurrentHeroScript())
        afterFight = run(tellAfterFight(rule));
}

Routine<> WdScriptPresenter::tellAfterFight(Ref<RuleScript> rule) {
    const Ref<WdArea> area = world->area;
    co_await seconds(2);
    const auto isReading = [this] { return isPlaying() || hasMonologue() || App::mainUI->HasPopup(); };
    if (isReading()) {  // what a lever did, or the map
        while (isReading()) co_await nextFrame();
        // Whatever was read may have moved the story on, so after a wait the script must still be
        // the one that was due.
        if (scriptService->GetCurrentHeroScript() != rule) co_return;
    }
    if (world->area != area) co_return;
    if (world->hero->IsDead()) {
        // No scene was playing, but OnHeroBack looks at this flag: in a dungeon it then asks for
        // the scene script again.
        brokenOff = true;
        co_return;
    }
    world->hero->PlayAction(make<WdUnitAction>(WdUnitActionType::Stop));
    world->hero->stats()->RemoveAllCc();  // nobody says goodbye frozen, or green with poison
    co_await seconds(0.1);
    // The hero may have left during the last wait, so the area is compared once more.
    if (world->area == area) PlayHeroScript(rule);
}

void WdScriptPresenter::breakOff() {
    // The current block isn't cancelled; playBlocks sees stopFlag before the next one. brokenOff
    // keeps OnScriptDone from recording the script and from earning the remaining rewards.
    brokenOff = stopFlag = true;
    _talkBoxPooler->Clear();
    _monologueBox->Close();
}

/// A shot that was still on its way may end a scene.
void WdScriptPresenter::OnHeroDead() {
    if (isPlaying()) breakOff();
}

/// Who gets up again on the same floor sees the scene from its start.
void WdScriptPresenter::OnHeroBack() { run(tellAnother(brokenOff && world->area->key().IsDungeon())); }

// Waits because a request is dropped while something plays, and because OnScriptDone still needs
// brokenOff. The caller works out `isWanted` beforehand, as the flag is cleared here in either
// case.
Routine<> WdScriptPresenter::tellAnother(bool isWanted) {
    while (isPlaying()) co_await nextFrame();
    brokenOff = false;
    if (isWanted) scriptService->CheckStartSceneScript();
}

// --- Playing

Routine<> WdScriptPresenter::PlayScriptLines(Ref<WdNpc> talker) {
    // Has to come before the lists are emptied: it brings `earned` back to 0, and that count must
    // not exceed the length of `rewards`.
    grantEarnedRewards();  // of a script that never came to its end
    rewards.clear();
    unshown.clear();
    brokenOff = false;
    if (!script->profile) {
        log::error("no script profile");
        co_return;
    }
    {
        const Playing now(*this);
        const HudHider hider(ui().dashboard, "WdScriptPresenter", 0, 0.5f);
        world->eventBus->onScriptPlayStart.Fire(script->rule);
        co_await nextFrame();
        skipFlag = false;
        // Not simply false: the hero may have died or left during the frame above, and the
        // break-off would be lost.
        stopFlag = brokenOff;
        holdRendering();
        stopStrollers(talker);
        if (talker) co_await stepAside(talker);
        world->GatherPets(world->hero->pos());
        co_await playBlocks(script->profile);
    }
    // No wait may be put between here and OnScriptDone: isPlaying can be false by now, and
    // tellAnother clears brokenOff as soon as it sees that.
    leaveStage();
    if (_cropBox->isShown) _cropBox->Hide(0.5f);
    releaseRendering();
}

Routine<> WdScriptPresenter::playBlocks(Ref<WdScriptProfile> profile) {
    for (const Ref<WdScBlock>& block : profile->blocks) {
        const WdScBlock& record = *block;
        if (stopFlag) co_return;
        // Nothing but EndIf is played while skipping, not even Stop or a further If.
        if (skipFlag && !cast<WdScEndIf>(block)) continue;
        const std::string name(className(record));
        const auto handler = handlers.find(typeid(record));
        if (handler == handlers.end()) {
            log::error("Not implemented yet: " + name);
            continue;
        }
        try {
            co_await handler->second(block);
        } catch (const std::exception& e) {
            log::error(str(profile->name, ", ", name, ": ", e.what()));  // the story goes on
        }
    }
}

void WdScriptPresenter::holdRendering() {
    // A release still pending from the last script would otherwise take the demand away while this
    // one plays.
    demandRenderingRoutine.stop();
    App::mainUI->AddDemandRendering("script");
}

void WdScriptPresenter::releaseRendering() {
    demandRenderingRoutine = runAfter(0.25, [] { App::mainUI->RemoveDemandRendering("script"); });
}

// A script told to its end earns all its rewards and is recorded; one broken off gives only what
// was earned on the way. With three rewards, one of them earned, the first is handed out and the
// other two are dropped when the next script starts. The done event is fired in both cases.
void WdScriptPresenter::OnScriptDone() {
    if (!brokenOff) earnRewards();
    grantEarnedRewards();
    if (!brokenOff) {
        scriptService->DoneScript(script->rule->code);
        if (completesQuest()) questService->CompleteQuest(script->rule->code);
    }
    world->eventBus->onScriptPlayDone.Fire(script->rule);
}

/// Also before the world is saved: who leaves now hears the script again, and gets the rest of them then.
void WdScriptPresenter::grantEarnedRewards() {
    // Count and list are settled before anything is handed out, so a save set off by a reward
    // would find nothing to give twice. With A, B, C and `earned` at 2, A and B are handed out, C
    // stays and `earned` is 0.
    const auto end = rewards.begin() + long(std::exchange(earned, 0));
    const std::vector<WdReward> granted(rewards.begin(), end);
    rewards.erase(rewards.begin(), end);
    for (const WdReward& reward : granted) rewardService->ReceiveReward(reward, false);
}

bool WdScriptPresenter::completesQuest() const {
    return script->rule->type == ScriptType::Quest && script->questState == WdQuestState::Complete;
}

void WdScriptPresenter::OnTouch() {
    _monologueBox->Read();
    if (isPlaying()) _talkBoxPooler->NextTalk();
}

void WdScriptPresenter::ReadMonologue() {
    if (isPlaying()) _monologueBox->Read();
}

// --- Units and places

Ref<WdUnit> WdScriptPresenter::FindTargetUnit(WdUnitKey unit) const {
    // Enemies, objects, buildings and pets are sought by code, not by their number in the area; of
    // several with the same code the first one met is taken.
    const WdArea& area = *world->area;
    auto first = [&](const auto& units) -> Ref<WdUnit> {
        for (const auto& [no, candidate] : units)
            if (candidate->code() == unit.no) return candidate;
        return nullptr;
    };
    switch (unit.type) {
        case WdUnitType::Enemy: {
            // The living come first; the fallen can still serve a scene told after the fight.
            if (const Ref<WdUnit> alive = first(area.enemies)) return alive;
            for (const auto& body : area.deadBodies)
                if (body->code() == unit.no) return body;
            return nullptr;
        }
        case WdUnitType::Object:
            return first(area.objects);
        case WdUnitType::Building:
            return first(area.buildings);
        case WdUnitType::Pet:
            for (const auto& pet : world->pets)
                if (pet->code() == unit.no) return pet;
            [[fallthrough]];
        default:
            return area.GetUnit(unit);
    }
}

WdVec WdScriptPresenter::GetPos(const std::string& marker, WdVec offset) const {
    const WdArea& area = *world->area;
    // Tried in turn: a unit key, known by a hyphen after the first character; a marker of the
    // area; the number of a room, for its centre. So a marker named "3" wins over room 3, and "-1"
    // isn't taken for a unit.
    if (const size_t hyphen = marker.find('-'); hyphen != std::string::npos && hyphen > 0)
        return need(FindTargetUnit(WdUnitKey::From(marker)).get(), "a marker that isn't here").pos() + offset;
    if (WdVec pos; area.GetMarkerPos(marker, pos)) return pos + offset;
    return area.entity->bp->rooms.at(size_t(parseCell<int>(marker)))->rect.center() + offset;
}

// --- Conditions

bool WdScriptPresenter::IsSatisfied(const WdScIfData& condition) const {
    // Brings the conditions down to a number, 0 when there is nothing, so that one comparison
    // serves them. With no material owned, Lt with the value 5 holds and Has doesn't.
    auto current = [&]() -> int {
        switch (condition.condition) {
            case WdScIfCondition::LastMenu: {
                const auto menu = ui().popups->GetPopup<WduInteractiveMenu>(WduPopupType::InteractiveMenu);
                return menu ? menu->lastMenuNo : 0;
            }
            case WdScIfCondition::Material: {
                const auto owned = materialService->GetAtChest(parseCell<int>(condition.param));
                return owned ? owned->amount : 0;
            }
            case WdScIfCondition::ActionHistory:
                return historyService->HasActionHistory(parseCell<WdActionHistoryType>(condition.param));
            case WdScIfCondition::ScriptHistory: {
                const auto log = scriptService->GetLog(parseCell<int>(condition.param));
                return log && log->count > 0;
            }
            default:
                return 0;
        }
    };
    // Stands outside the comparison: it holds when the parameter reads as false, and value and
    // valueCondition are ignored.
    if (condition.condition == WdScIfCondition::Standalone) return !parseCell<bool>(condition.param);
    return CheckSatisfied(current(), condition.value, condition.valueCondition);
}

// Has and NotExist ignore `value`. With 3 against 3, Equal, Le and Ge hold, Lt and Gt don't.
bool WdScriptPresenter::CheckSatisfied(int current, int value, WdScIfValueCondition vc) {
    switch (vc) {
        case WdScIfValueCondition::Equal:
            return current == value;
        case WdScIfValueCondition::Lt:
            return current < value;
        case WdScIfValueCondition::Le:
            return current <= value;
        case WdScIfValueCondition::Ge:
            return current >= value;
        case WdScIfValueCondition::Gt:
            return current > value;
        case WdScIfValueCondition::Has:
            return current > 0;
        case WdScIfValueCondition::NotExist:
            return current == 0;
    }
    return false;
}
