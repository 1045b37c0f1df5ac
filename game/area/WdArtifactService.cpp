/*
 * Keeps the collection of owned artifacts, chooses which one may turn up next and turns artifact
 * codes into stats. The rule table is the list of all that exist: a random pick walks it and
 * passes over what is owned, in the bag or on the ground of the active area. A picked code becomes
 * owned through NewArtifact, which stores the record and then tells the event bus.
 */
#include "game/area/WdArtifactService.hpp"

#include "game/units/WdDropMaterialService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"

BEAN(Service, WdArtifactService);
BEAN(Repository, WdArtifactRepository);

// Needs a running world, since nothing is tested for null here, unlike in IsFound and
// GetRandomArtifactCode.
WdEventBus& WdArtifactService::eventBus() const { return *worldService->world->eventBus; }

Ref<WdArtifactDAO> WdArtifactService::NewArtifact(int code) {
    // 0 is what GetRandomArtifactCode gives when nothing is left, so it may be passed on as it is.
    if (code == 0) return nullptr;
    if (auto owned = GetArtifact(code)) {
        log::error(str("you already have this artifact ", code));
        return owned;
    }
    auto artifact = make<WdArtifactDAO>();
    artifact->code = code;
    repository->Create(artifact);
    // Fired after the record is stored, so that a listener who asks for this artifact finds it. A
    // code already owned returns earlier and fires nothing.
    eventBus().onNewArtifact.Fire(code);
    return artifact;
}

std::vector<Ref<WdArtifactDAO>> WdArtifactService::GetArtifacts() const {
    return OnlyKnown(repository->ReadAll(), ruleService->artifacts);
}

bool WdArtifactService::IsFull() const { return GetArtifacts().size() == ruleService->artifacts.size(); }

/// The hero carries it, or it lies before him: a second one would be lost on the way home.
bool WdArtifactService::IsFound(int code) const {
    const Ref<World>& world = worldService->world;
    if (!world) return false;
    if (AutoWired<WdMaterialService>()->GetAtBag(code)) return true;
    return std::ranges::any_of(AutoWired<WdDropMaterialService>()->GetDropMaterials(world->activeArea()),
                               [code](const auto& drop) { return drop->code == code; });
}

int WdArtifactService::GetRandomArtifactCode() const {
    // Special ones come late, or when nothing else is left.
    constexpr size_t unlocksForSpecial = 7;
    const Ref<World>& world = worldService->world;
    Ref<WdPlayerEntity> player = world ? world->player() : nullptr;
    // Strictly more than 7: with 7 unlocks special ones still wait in the reserve, with 8 they
    // compete equally with the rest. No player counts as too early.
    const bool dropsSpecial = player && player->unlocked.size() > unlocksForSpecial;
    std::vector<int> candidates, reserve;
    for (const auto& [code, rule] : ruleService->artifacts) {
        if (GetArtifact(code) || IsFound(code)) continue;
        const bool isLate = rule->category == WdArtifactCategory::Special && !dropsSpecial;
        (isLate ? reserve : candidates).push_back(code);
    }
    if (candidates.empty()) candidates = reserve;
    if (candidates.empty()) {
        log::info("Already full");
        return 0;
    }
    return candidates[size_t(WdRandom::instance().NextInt(int(candidates.size())))];
}

// The first ArtifactSlots rule in the table decides alone, and without a player it counts as
// locked. If no rule governs the slots they are open, so GetSlotCount gives 5.
bool WdArtifactService::IsAdditionalSlotUnlocked() const {
    for (const auto& [no, unlock] : ruleService->unlocks) {
        if (unlock->type != WdResourceType::ArtifactSlots) continue;
        const Ref<World>& world = worldService->world;
        Ref<WdPlayerEntity> player = world ? world->player() : nullptr;
        return player && player->IsUnlockedInScenario(no);
    }
    return true;
}

// A code without a rule yields no stats, so GetAllStats simply passes over it. A code listed twice
// there counts twice.
std::vector<WdStat> WdArtifactService::GetStat(int code) const {
    const auto& rule = ruleService->artifacts.find(code);
    if (!rule) return {};
    return {WdStat(rule->type, rule->minV, rule->maxV, {}, rule->cc)};
}

std::vector<WdStat> WdArtifactService::GetAllStats(const std::vector<int>& codes) const {
    std::vector<WdStat> stats;
    for (int code : codes)
        for (const WdStat& line : GetStat(code)) stats.push_back(line);
    return stats;
}
