/*
 * Runs the generators of an area: one regrows resources by the clock, two send the enemies of
 * party floors. The enemy generators keep a queue ordered by playTime, and each tick takes out
 * what is due and spawns it. Progress stands in the shared WdAreaPulsarValue, while the queues
 * live only in memory and are planned anew. Boot has to come before the first OnTick, because it
 * sets the start time, rules or graves that the ticks use. Once a floor is done, EndFloor marks it
 * and later ticks return at once.
 */
#include "game/area/WdAreaPulsar.hpp"

#include "game/area/WdArea.hpp"
#include "game/base/Shuffle.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdEnemyService.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdResource.hpp"
#include "game/units/WdResourceService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdUtil.hpp"

static constexpr float interval = 0.333f;  // between two enemies

static void Spawn(WdISharedRes& ws, WdEnemyService& enemyService, const WdPartyGenSchedule& entry) {
    WdArea& area = *ws.area;
    auto record = enemyService.NewEnemy(area.key(), entry.code, area.key().level, 0.5f, entry.pos, false);
    // Without a record the entry is lost, though the battle pulsar still counts it as sent.
    if (!record) return;
    auto enemy = make<WdEnemy>(record);
    enemy->Boot(ws);
    enemy->SetFoundHero(false);
    area.AddEnemy(enemy, true);
}

static std::vector<Ref<WdUnit>> FindObjects(WdISharedRes& ws, WdObjectType type) {
    std::vector<Ref<WdUnit>> found;
    for (const auto& [no, object] : ws.area->objects)
        if (object->rule->type == type) found.push_back(object);
    return found;
}

/// Takes out the entries whose time has come.
template <class Use>
static void TakeDue(std::deque<WdPartyGenSchedule>& schedules, float playTime, Use use) {
    // Only the front is looked at, so the queue has to be sorted by time. After a long frame
    // several entries can come out in one tick.
    while (!schedules.empty() && playTime > schedules.front().time) {
        WdPartyGenSchedule entry = schedules.front();
        schedules.pop_front();
        use(entry);
    }
}

static void EndFloor(WdISharedRes& ws, WdAreaPulsarValue& value, std::deque<WdPartyGenSchedule>& schedules) {
    // Set before the event, so listeners already find the floor finished, and the next tick can't
    // fire it again.
    value.isDone = true;
    schedules.clear();
    ws.eventBus->onPartySurvivalDone.Fire();
}

// --- Resources

void WdAreaResourcePulsar::Boot(WdUnitAgency& agency) {
    this->agency = &agency;
    // Zero stands for a value that was not used yet. The random phase keeps pulsars with equal
    // intervals from coming due together.
    if (value->lastRegenTime == 0) value->lastRegenTime = WdEngineRandom::NextFloat(meta.interval);
}

void WdAreaResourcePulsar::OnTick(const WdTime& time) {
    // An interval of zero turns regrowth off and would break the division below.
    if (WdUtil::Approximately(meta.interval, 0)) return;
    const float elapsed = float(time.timestamp - double(value->lastRegenTime));
    if (elapsed < meta.interval) return;
    // With an interval of 10 and 35 elapsed, steps is 3 and lastRegenTime moves on by 30, so the
    // remaining 5 count towards the next step. The steps are used up even when no place is free,
    // so growth isn't made up later.
    const int steps = int(elapsed / meta.interval);
    value->lastRegenTime += meta.interval * float(steps);

    const WdBluePrint& bp = agency->bp();
    const WdArea& area = *agency->ws().area;
    const int r = meta.radius;
    int existing = 0;
    std::vector<WdVecInt> candidates;
    for (int dy = -r; dy <= r; ++dy) {
        for (int dx = -r; dx <= r; ++dx) {
            // Keeps a disc out of the square: with r = 2, the offset (1,1) stays, but (2,1) goes,
            // since 5 > 4.
            if (dx * dx + dy * dy > r * r) continue;
            WdVecInt cell = meta.center + WdVecInt{dx, dy};
            if (auto taken = area.occupied.find(cell); taken != area.occupied.end()) {
                const Ref<WdUnit>& unit = taken->second;
                // A taken cell is no candidate, whatever stands there, but only a resource of this
                // code counts against the limit.
                existing += unit->type() == WdUnitType::Resource && unit->code() == meta.code;
            } else if (bp.Contains(cell) && area.IsFree(cell) &&
                       std::find(meta.targetCode.begin(), meta.targetCode.end(), bp.map->At(cell).code) !=
                           meta.targetCode.end()) {
                candidates.push_back(cell);
            }
        }
    }
    // With a limit of 5, 3 existing, 4 steps and 6 free cells, 2 grow. The result is negative when
    // more stand there than the limit allows, hence the test below.
    const int count = std::min({meta.count - existing, steps, int(candidates.size())});
    if (count <= 0) return;
    Shuffle(candidates);
    for (int i = 0; i < count; ++i) {
        WdVec pos = candidates[size_t(i)].ToWdVec() + WdVec::half;
        auto resource =
            make<WdResource>(resourceService->NewResource(agency->ws().area->key(), meta.code, pos));
        resource->Boot(agency->ws());
        agency->AddResource(resource, true);
    }
}

// --- Battle floors

void WdPartyBattlePulsar::Boot(WdUnitAgency&) {
    // IsDone, Stop and the ticks read this rule without a check.
    rule = ruleService->partyBattleRoom.at(ws->area->key().level);
}

bool WdPartyBattlePulsar::IsDone() const { return value->genCount >= rule->packCount * rule->unitCount; }
// Lifts the counter to the total, so the next tick ends the floor the usual way, with queue
// cleared and event fired.
void WdPartyBattlePulsar::Stop() { value->genCount = rule->packCount * rule->unitCount; }

void WdPartyBattlePulsar::OnTick(const WdTime& time) {
    if (value->isDone) return;
    if (IsDone()) return EndFloor(*ws, *value, schedules);
    // ReadyCrack comes last, as it may search all objects. It must hold before AddSchedule,
    // because NewEnemies draws from the cracks.
    if (nextScheduleCheck < time.timestamp && NeedSchedule() && ReadyCrack()) {
        AddSchedule();
        // About the time one pack takes to come out: 6 units give roughly 2.
        nextScheduleCheck = time.timestamp + double(float(rule->unitCount) * interval);
    }
    Generate();
}

bool WdPartyBattlePulsar::ReadyCrack() {
    // An empty result is looked up again on the next call; once cracks are found, the list is
    // kept.
    if (cracks.empty()) cracks = FindObjects(*ws, WdObjectType::Crack);
    return !cracks.empty();
}

/// So many enemies that a floor has room for.
static int Capacity(const RulePartyBattleRoom& rule) { return rule.unitCount * (rule.roomCount - 2); }

bool WdPartyBattlePulsar::NeedSchedule() const {
    const int pending = int(schedules.size());
    // With 6 units and 5 rooms the capacity is 18, and planning pauses from 15 enemies on, alive
    // or queued.
    if (ws->area->AliveEnemyCount() + pending >= Capacity(*rule) - rule->unitCount / 2) return false;
    // Queued enemies count towards the total too. AddSchedule fills by room and not by this total,
    // so the queue may hold more than is left; EndFloor drops the rest.
    return pending + value->genCount < rule->packCount * rule->unitCount;
}

void WdPartyBattlePulsar::AddSchedule() {
    const auto& packs = ruleService->partyBattleEnemies.find(rule->enemyKey);
    if (!packs) {
        log::error("no partyBattleEnemy rule");
        return;
    }
    // Whole packs are added, so the last may overshoot: with capacity 18 and 4 alive, need is 14,
    // and three packs of 6 queue 18.
    int need = Capacity(*rule) - ws->area->AliveEnemyCount() - int(schedules.size());
    float time = ws->area->entity->playTime;
    while (need > 0) {
        // Continuing behind the last entry keeps the queue sorted and the enemies apart, also
        // across packs.
        if (!schedules.empty()) time = schedules.back().time + interval;
        auto entries = NewEnemies(*packs, time);
        // A unitCount of zero yields no entries, and need would not shrink any more.
        if (entries.empty()) break;
        schedules.insert(schedules.end(), entries.begin(), entries.end());
        need -= int(entries.size());
    }
}

std::vector<WdPartyGenSchedule> WdPartyBattlePulsar::NewEnemies(const IRuleAreaEnemies& packs, float time) {
    const int formation = WdEngineRandom::NextInt(100) < 25 ? 1 : 2;
    const auto& pack = WdRandomUtil::Next(*packs.GetEnemies(formation), &ws->random);
    auto codes = GetEnemyCodesFromPack(*pack);
    Shuffle(codes, ws->random);
    std::vector<WdPartyGenSchedule> entries;
    for (int code : codes) {
        float x = WdEngineRandom::Range(-1.f, 1.f), y = WdEngineRandom::Range(-1.f, 1.f);
        const auto& crack = cracks[size_t(WdEngineRandom::NextInt(int(cracks.size())))];
        // Each enemy draws its own crack and lands up to 1.25 away from it on either axis.
        entries.push_back({time, GetEnemyCode(code), crack->pos() + WdVec(x, y) * 1.25f});
        time += interval;
    }
    return entries;
}

/// One kind of enemy, or some main enemies with one kind of companions.
std::vector<int> WdPartyBattlePulsar::GetEnemyCodesFromPack(const RuleAreaEnemy& pack) const {
    const size_t count = size_t(std::max(0, rule->unitCount));
    auto choose = [&](size_t from) {
        // The pack needs more than `from` codes, or there is nothing to draw.
        return pack.codes.at(from + size_t(WdEngineRandom::NextInt(int(pack.codes.size() - from))));
    };
    if (pack.formation == 1) return std::vector<int>(count, choose(0));
    size_t mains = std::min(count, size_t(WdEngineRandom::Range(1, pack.maxMainCount + 1)));
    std::vector<int> codes(mains, pack.code1);
    // The companions are drawn once and then repeated: with 6 units and 2 mains, the other 4 are
    // of one kind.
    codes.resize(count, choose(1));
    return codes;
}

int WdPartyBattlePulsar::GetEnemyCode(int code) const {
    const int elite = ruleService->enemies.at(code)->elite;
    if (elite == 0) return code;
    const auto& act = ruleService->acts.find(ws->area->key().act);
    // An act without a rule has a chance of 0, so the ordinary code stays.
    return WdEngineRandom::NextFloat(1) < (act ? act->eliteRate / 100 : 0) ? elite : code;
}

void WdPartyBattlePulsar::Generate() {
    if (schedules.empty()) return;
    const float playTime = ws->area->entity->playTime;
    TakeDue(schedules, playTime, [&](const WdPartyGenSchedule& entry) {
        Spawn(*ws, *enemyService, entry);
        // Counts enemies sent, not killed, so the floor can be done while some still live.
        ++value->genCount;
    });
    value->lastRegenTime = playTime;
}

// --- Survival and boss floors

void WdPartySurvivalPulsar::Boot(WdUnitAgency&) {
    maximumEnemyCount = ruleService->GetVariable(WdVariableKey::MaximumUnitCount)->GetIntValue();
    // Collected only here, so the objects must already be in the area.
    graves = FindObjects(*ws, WdObjectType::Grave);
    WdArea& area = *ws->area;
    const auto& room = ruleService->partySurvivalRoom.find(area.key().level);
    // On a boss floor IsDone is true while bossCount is 0, so bosses have to be counted before
    // Boot, or nothing is planned.
    if (!room || value->isDone || IsDone()) return;
    std::vector<WdPartyGenSchedule> entries;
    for (const auto& bpRoom : area.bp().rooms)
        for (const WdPartyGenSchedule& entry : BuildSchedule(*bpRoom, room->duration))
            entries.push_back(entry);
    // Rooms and theme rows overlap in time, while TakeDue relies on one sorted queue.
    std::sort(entries.begin(), entries.end(), [](const auto& a, const auto& b) { return a.time < b.time; });
    schedules.assign(entries.begin(), entries.end());
}

std::vector<WdPartyGenSchedule> WdPartySurvivalPulsar::BuildSchedule(const BpRoom& room, float duration) {
    std::vector<WdPartyGenSchedule> entries;
    auto grave = std::find_if(graves.begin(), graves.end(),
                              [&](const auto& unit) { return room.rect.Contains(unit->pos().Round()); });
    // A room without a grave sends nothing.
    if (grave == graves.end()) return entries;
    for (const auto& row : ruleService->partySurvivalTheme.find(ws->area->entity->theme)) {
        if (!row->keys.empty() && !row->keys.contains(room.no)) continue;
        // Start 10, end 40 and interval 15 give last = 2, so enemies come at 10, 25 and 40; a
        // boost of 2 makes that 5, 12.5 and 20. Without an interval there is one, at the start.
        const int last = row->interval > 0 ? int(std::floor((row->end - row->start) / row->interval)) : 0;
        for (int i = 0; i <= last; ++i) {
            float time = row->start / boost + row->interval / boost * float(i);
            // Leaves out what an earlier visit already went through, and what would come only
            // after the floor's time.
            if (time < value->lastRegenTime || time >= duration) continue;
            float distance = 1 + WdRandom::instance().NextFloat(1.5f);
            float angle = WdRandom::instance().NextFloat(6.2831855f);
            entries.push_back({time, row->code, (*grave)->pos() + WdVec(distance, 0).Rotate(angle)});
        }
    }
    return entries;
}

bool WdPartySurvivalPulsar::IsDone() const {
    const WdArea& area = *ws->area;
    const WdPartyAreaType type = area.key().type;
    const bool isBossFloor = type == WdPartyAreaType::MiddleBoss || type == WdPartyAreaType::Boss;
    return value->isDone || area.entity->remainTime() <= 0 || (isBossFloor && area.bossCount == 0);
}

// Leaves no remaining time, so IsDone turns true and the next tick ends the floor.
void WdPartySurvivalPulsar::Stop() { ws->area->entity->duration = ws->area->entity->playTime; }

void WdPartySurvivalPulsar::OnTick(const WdTime&) {
    if (value->isDone) return;
    if (IsDone()) return EndFloor(*ws, *value, schedules);
    if (schedules.empty()) return;
    const float playTime = ws->area->entity->playTime;
    TakeDue(schedules, playTime, [&](const WdPartyGenSchedule& entry) {
        // On a full floor the entry is dropped, not postponed, as TakeDue has already removed it.
        if (ws->area->AliveEnemyCount() < maximumEnemyCount) Spawn(*ws, *enemyService, entry);
    });
    // Boot skips entries before this time when it plans the queue again.
    value->lastRegenTime = playTime;
}
