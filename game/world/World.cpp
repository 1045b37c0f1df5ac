/*
 * Runs one play-through. Boot restores the clock, heroes, helpers and pets from the saved record
 * and enters an area; after that OnTick moves the units and the area, advances the clock and
 * carries out a pending change of area. Deaths arrive through the event bus and are passed on to
 * the history, the experience and the pet records. The active hero, the helpers' codes and the
 * play time live in the entity, and Boot starts from them.
 */
#include "game/world/World.hpp"

#include "game/area/WdArea.hpp"
#include "game/base/SettingService.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/units/WdPet.hpp"
#include "game/units/WdPetService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WdUtil.hpp"

BEAN(Repository, WorldRepository);

void WorldEntity::fields(rec::Fields& v) {
    v("no", no)("type", type)("mode", mode)("lastPlay", lastPlay)("playTime", playTime)(
        "realPlayTime", realPlayTime)("version", version)("activeArea", activeArea)("activeHero", activeHero)(
        "helpers", helpers);
}

// Making the bus needs the full WdEventBus, which is included here.
WdISharedRes::WdISharedRes() : eventBus(make<WdEventBus>()) {}
WdISharedRes::~WdISharedRes() = default;

World::World(Ref<WorldEntity> entity) : entity(entity) {
    // The seed is the server's time, so the TimeService bean must be there before a world is made.
    random = WdRandom(WdUtil::CurrentTimeMillis());
    eventBus->onHeroDead.Add(this, &World::OnHeroDead);
    eventBus->onEnemyDead.Add(this, &World::OnEnemyDead);
    eventBus->onPetDead.Add(this, &World::OnPetDead);
}

Ref<WdPlayerEntity> World::player() const { return playerService->GetPlayer(); }

// --- Boot

void World::Boot(Ref<WdWorldTickHelper> tickHelper) {
    this->tickHelper = tickHelper;
    // A new world with play time 0 starts the clock at 22 hours.
    time.SetPlayTime(entity->playTime + firstHour * time.hourSec);
    // The order matters. Unknown heroes go before ReadyHero looks up the active one, redundant
    // pets go before ReadyPets would bring them to life, and helpers and pets need the main hero
    // for their positions.
    DropUnknownHeroes();
    ClearRedundantPets();
    if (!player()) playerService->NewPlayer(entity->no);
    ReadyHero();
    ReadyHelpers();
    ReadyPets();

    WdAreaEntranceMethod& handedOver = settingService->value->shared.nextMethod;
    WdAreaEntranceMethod method = handedOver;
    // Without a method handed over, or in the tutorial dungeon, the play time decides: 0 means a
    // fresh world, which is entered through the gate.
    if (method == WdAreaEntranceMethod::None || activeArea().IsTutorialDungeon())
        method = entity->playTime != 0 ? WdAreaEntranceMethod::Boot : WdAreaEntranceMethod::Gate;
    // Cleared through the reference, so the method serves for one boot only.
    handedOver = WdAreaEntranceMethod::None;
    settingService->Sync(false);
    SafeSetArea({activeArea(), method, {}});
}

/// Saves may come from a version with other heroes.
void World::DropUnknownHeroes() {
    auto isUnknown = [this](int code) { return !ruleService->hero.contains(code); };
    // The substitute is hero 11 in the party world and 1 elsewhere. Unknown helpers are dropped
    // without one.
    if (isUnknown(entity->activeHero)) entity->activeHero = firstHero(type());
    std::erase_if(entity->helpers, isUnknown);
}

void World::ClearRedundantPets() {
    if (IsPartyWorld()) return;
    // Also set for pets of the party and pets without a rule: they are kept, and the Clear at the
    // end would take them too.
    bool anyPermanent = false;
    for (const Ref<WdPetEntity>& pet : petService->ReadAll()) {
        Ref<RulePet> rule = ruleService->pets.find(pet->code);
        if (pet->IsOfParty() || !rule || rule->type == WdPetType::Permanent) {
            anyPermanent = true;
            continue;
        }
        petService->Delete(pet->no);
        // The owner's list must lose the number as well, because ReadyPetsOf takes a number
        // without a record for a pet code.
        if (auto owner = heroService->GetHero(pet->owner)) owner->RemovePet(pet->no);
    }
    if (!anyPermanent) petService->Clear();
}

void World::ReadyHero() {
    Ref<WdHeroEntity> record = heroService->GetHero(entity->activeHero);
    if (record) {
        heroService->PutInOrder(*record);
        heroService->RefreshHeroStats();
    } else {
        record = heroService->NewHero(entity->activeHero, WdVec::zero);
    }
    // When heroes change, the new one appears where the old one stood. At boot there is no old
    // one, and the record keeps its own position.
    if (hero) {
        hero->OnRemoved();
        record->pos = hero->entity->pos;
    }
    hero = make<WdHero>(record);
    hero->Boot(*this);
}

void World::ReadyHelpers() {
    if (!IsPartyWorld()) return;
    for (int code : entity->helpers) {
        Ref<WdHeroEntity> record = heroService->GetHero(code);
        if (!record) record = heroService->NewHero(code, hero->pos());
        heroService->PutInOrder(*record);
        // Covers new records as well as old ones that have no weapon.
        if (!record->equips.contains(WdEquipSlotType::Weapon)) heroService->EquipStartingItem(*record);
        helpers.push_back(make<WdHero>(record));
        helpers.back()->Boot(*this);
    }
}

void World::ReadyPets() {
    ReadyPetsOf(*hero);
    for (const Ref<WdHero>& helper : helpers) ReadyPetsOf(*helper);
}

void World::ReadyPetsOf(WdHero& owner) {
    // A reference, so that the number assigned below reaches the owner's record.
    for (int& no : owner.entity->pets) {
        Ref<WdPetEntity> record = petService->Get(no);
        // An entry is the number of a pet record or, if no such record exists, the code of a pet
        // still to be made.
        if (!ruleService->pets.contains(record ? record->code : no)) continue;  // of another version
        if (!record) {
            record = petService->NewPet(no, hero->code(), 1, owner.pos() + WdVec(0, 0.5f));
            no = record->no;  // or the next boot would make yet another one
        }
        auto pet = make<WdPet>(record);
        pet->Boot(*this);
        AddPet(pet);
    }
}

void World::AddPet(Ref<WdPet> pet) {
    // The pet joins the list before the event, so listeners find it there.
    pets.push_back(pet);
    petService->RefreshPetStat(pet->no());
    eventBus->onNewPet.Fire(pet);
}

// --- Tick

void World::OnTick(float dt, float unscaledDeltaTime) {
    if (state == WorldState::Pause || !player()) return;
    // An error of one stops neither the others nor the way out of the area.
    std::exception_ptr trouble;
    auto tick = [&](auto unit) {
        try {
            unit->OnTick(time);
        } catch (...) {
            // Only the first error is kept; it is thrown again once the time has passed.
            if (!trouble) trouble = std::current_exception();
        }
    };
    // Units see the time at which the frame began and the length of the frame before.
    if (hero) tick(hero);
    // Ticks go over copies, because a unit's tick may change the lists, as OnPetDead does with
    // pets, and that would break the loop.
    for (const Ref<WdHero>& helper : std::vector(helpers)) tick(helper);
    for (const Ref<WdPet>& pet : std::vector(pets)) tick(pet);
    if (area) tick(area);
    PassTime(dt, unscaledDeltaTime);
    if (trouble) std::rethrow_exception(trouble);
}

void World::PassTime(float dt, float unscaledDeltaTime) {
    entity->playTime += dt;
    if (unscaledDeltaTime < 1) entity->realPlayTime += unscaledDeltaTime;  // not the time in the background
    int hour = time.hour;
    time.OnTick(dt);
    // Fires at most once a frame, even if a long dt skips several hours.
    if (time.hour != hour) eventBus->onTimeChange.Fire();

    if (nextArea) {
        remainToNextArea -= dt;
        if (remainToNextArea <= 0) {
            // The destructor clears the pending change even when the entry throws; otherwise every
            // later frame would try it again.
            struct Done {
                World& world;
                ~Done() {
                    if (world.remainToNextArea > 0) return;  // the arrival led on to yet another area
                    world.nextArea.reset();
                    world.remainToNextArea = 0;
                }
            } done{*this};
            // Hands over a copy, since the arrival may replace nextArea while the entrance is
            // still in use.
            SafeSetArea(WdAreaEntrance(*nextArea));
        }
    }
    // Looks at the area after a possible change, so this frame's dt goes to the area just entered.
    if (area && area->key().IsDungeon())
        if (Ref<WdBattleBook> book = player()->battleBook) book->battleTime += dt;
}

void World::SetState(WorldState state, const std::string& key) {
    // A pause would stop the countdown in PassTime, so calls are dropped, resumes included, until
    // the arrival is over.
    if (IsMovingArea()) return;
    this->state = state;
    eventBus->onChangeState.Fire();
    if (state == WorldState::Pause) {
        Time::scale = 0.001f;
        // Names form a set: pausing twice under one name takes a single resume.
        pausedList.insert(key);
    } else {
        pausedList.erase(key);
        // With two names in the set, the first resume leaves the scale at 0.001 and the second
        // restores it.
        if (pausedList.empty()) Time::scale = 1;
    }
}

// --- Heroes

void World::ChangeHero(int code) {
    // ReadyHero overwrites hero, and the listeners get both.
    Ref<WdHero> previous = hero;
    entity->activeHero = code;
    ReadyHero();
    // Empties the record's list only; pets already in the world stay in it.
    if (area && area->key().IsParty()) hero->entity->pets.clear();
    eventBus->onChangeHero.Fire(previous, hero);
}

void World::EquipSkill(int code) {
    WdSkillKey key = heroService->EquipSkill(*hero, code);
    eventBus->onSkillLevelUp.Fire(key);
    eventBus->onSkillUpdated.Fire(key);
}

// The code names both the hero and the skill to learn. The main hero or a helper who is already
// there learns it; anyone else joins as a new helper.
void World::AddHelper(int code, WdVec pos) {
    if (hero && hero->code() == code) return EquipSkill(code);
    for (const Ref<WdHero>& helper : helpers) {
        if (helper->code() != code) continue;
        WdSkillKey key = heroService->EquipSkill(*helper, code);
        eventBus->onSkillLevelUp.Fire(key);
        eventBus->onSkillUpdated.Fire(key);
        return heroService->RefreshHeroStats();
    }
    entity->helpers.push_back(code);
    // An old record of this hero goes first, so the newcomer starts afresh.
    heroService->Delete(code);
    Ref<WdHeroEntity> record = heroService->NewHero(code, pos);
    record->pets.clear();
    auto helper = make<WdHero>(record);
    record->ClearDungeon();
    // A starting level of 3 equips the skill three times, 0 not at all.
    for (int i = player()->GetPartyHeroStartingLv(code); i > 0; --i) heroService->EquipSkill(*helper, code);
    helpers.push_back(helper);
    if (hero) {
        // The newcomer also gets the support skills the main hero has already learnt.
        for (const WdSkillKey& key : hero->entity->skills)
            if (auto rule = ruleService->GetSkill(key); rule && rule->category == WdSkillCategory::Support)
                record->AddSkill(key);
    }
    heroService->EquipStartingItem(*record);
    // Runs after skills and equipment are complete, so the stats can count them; booting and the
    // event follow, so listeners meet a finished helper.
    heroService->RefreshHeroStats();
    helper->Boot(*this);
    eventBus->onHelperAdd.Fire(helper);
}

Ref<WdHero> World::GetHero(int code) {
    if (hero && hero->code() == code) return hero;
    for (const Ref<WdHero>& helper : helpers)
        if (helper->code() == code) return helper;
    return {};
}

std::vector<Ref<WdHero>> World::GetAllHeroes() {
    std::vector<Ref<WdHero>> all = helpers;
    // The main hero comes last and may be an empty reference, which is why OnPetDead checks each
    // one.
    all.push_back(hero);
    return all;
}

// --- Events

void World::OnHeroDead() {
    // With a bonus life the death is neither recorded nor does it end the battle.
    if (hero->HasBonusLife()) return;
    if (area) historyService->AddDeathHistory(area->key());
    EvaluateBattle();
}

void World::OnEnemyDead(Ref<WdEnemy>) {
    if (!area) return;
    const WdAreaKey key = area->key();
    // Kills count in every area, experience does not.
    historyService->AddKillHistory(key);
    if (!key.IsParty() && !key.IsGym()) ++player()->exp;  // or sparring would teach everything
}

void World::OnPetDead(Ref<WdPet> pet) {
    // The pet has to leave three places: its record, the owners' lists and the running pets.
    petService->Delete(pet->no());
    for (const Ref<WdHero>& owner : GetAllHeroes())
        if (owner) owner->entity->RemovePet(pet->no());
    std::erase(pets, pet);
}

// --- What protects heroes

float World::damageDown(float& known, WdVariableKey variable) {
    // The caller's field is the cache, and 0 means not read yet. A value of 0, a missing row or a
    // failed read is therefore looked up again at the next call.
    if (known != 0) return known;
    try {
        if (Ref<RuleVariable> row = ruleService->GetVariable(variable)) known = row->GetFloatValue();
    } catch (const std::exception& e) {
        // An error is logged and the result stays 0, so the caller can go on.
        log::error(e.what());
    }
    return known;
}
float World::partyHeroDamageDown() {
    return damageDown(partyHeroDamageDown_, WdVariableKey::PartyHeroDamageDown);
}
float World::partyHeroDamageDownBoss() {
    return damageDown(partyHeroDamageDownBoss_, WdVariableKey::PartyHeroDamageDownBoss);
}
float World::storyHeroDamageDownBoss() {
    return damageDown(storyHeroDamageDownBoss_, WdVariableKey::StoryHeroDamageDownBoss);
}
