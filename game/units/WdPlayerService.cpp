/*
 * Changes the player's record and tells the event bus about it. A purchase runs in a fixed order:
 * refuse what can't be had, take the price, write the record, fire the event. Paying is the last
 * step that can fail, so a refusal costs nothing, and listeners to the purchase find the record
 * already changed. ReduceCoin fires its own event earlier, before the purchase is written. The
 * methods that change the record need it to exist, and those that fire events need a current
 * world.
 */
#include "game/units/WdPlayerService.hpp"

#include "game/area/WdArtifactService.hpp"
#include "game/base/NativeService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"

BEAN(Repository, WdPlayerRepository);
BEAN(Service, WdPlayerService);

WdEventBus& WdPlayerService::eventBus() const { return *worldService->world->eventBus; }
int WdPlayerService::variable(WdVariableKey key) const {
    return ruleService->GetVariable(key)->GetIntValue();
}

// --- The record

Ref<WdPlayerEntity> WdPlayerService::NewPlayer(int worldNo) {
    // Comes with its defaults and with number 1, under which GetPlayer finds it.
    auto player = make<WdPlayerEntity>();
    player->pickaxeLevel = 1;
    player->level = 1;
    player->asset.coin = 300;
    player->leaves = worldNo == 1 ? GetStartingLeaves() : 0;
    // Worlds from 2 on, except the party's, start with two nodes open. They go straight into the
    // record, so no point is spent and no event fired.
    if (worldNo >= 2 && worldNo != WorldService::partyWorldNo) {
        player->AddUnlockedInScenario(4);
        player->AddUnlockedInScenario(18);
    }
    repository->Create(player);
    return player;
}

int WdPlayerService::GetStartingLeaves() const {
    std::string country = nativeService->GetCountryCode();
    // Any other answer, an empty one too, gives 50.
    return country == "CN" || country == "RU" ? 150 : 50;
}

void WdPlayerService::Migrate() {
    auto player = GetPlayer();
    if (player && player->asset.coin == 0) player->asset.coin = 500;
}

// --- Unlocks and levels

void WdPlayerService::AddWaypoint(WdAreaKey key) {
    auto player = GetPlayer();
    // The record keeps silent about repeats, so this test limits the event to the first visit.
    if (player->IsVisited(key)) return;
    player->AddWaypoint(key);
    eventBus().onNewWaypoint.Fire(key);
}

void WdPlayerService::UnlockInScenarioPaid(const RuleUnlock& rule) {
    auto player = GetPlayer();
    if (player->remainUnlockPoint <= 0) {
        log::error("no remain unlock count");
        return;
    }
    // Both the node and the count change before either event, so listeners see them together.
    player->AddUnlockedInScenario(rule.no);
    --player->remainUnlockPoint;
    eventBus().onUnlockPointUpdate.Fire();
    eventBus().onUnlock.Fire(rule.no);
}

void WdPlayerService::UnlockInScenarioFree(int no) {
    GetPlayer()->AddUnlockedInScenario(no);
    eventBus().onUnlock.Fire(no);
}

void WdPlayerService::UnlockInParty(int no) {
    GetPlayer()->AddUnlockedInParty(no);
    // Party codes go out through the same event as the story's nodes, so the number alone doesn't
    // tell a listener which list it is in.
    eventBus().onUnlock.Fire(no);
}

void WdPlayerService::RefreshPlayerExp() {
    auto player = GetPlayer();
    // Experience is a running total and isn't spent here. At level 1 with 45, and rows of 10, 30
    // and 60 for levels 2 to 4, two rows lie below: the level becomes 3 and two unlock points are
    // added. The rows must rise with the level, since the loop counts on past one that is out of
    // reach.
    int gained = 0;
    // The last level of the table is never reached.
    for (int level = player->level + 1; level < ruleService->maxPlayerLevel; ++level)
        if (ruleService->playerExp.at(level)->exp < player->exp) ++gained;
    if (gained == 0) return;
    player->level += gained;
    player->remainUnlockPoint += gained;
    eventBus().onUnlockPointUpdate.Fire();
}

bool WdPlayerService::ReqPickaxeLevelUp() {
    auto player = GetPlayer();
    int next = player->pickaxeLevel + 1;
    // Tested before the lookup, so that no row past the highest level is asked for.
    if (next > ruleService->maxPickaxeLevel) return false;
    if (!materialService->ReduceMaterialAtChest(ruleService->pickaxes.at(next)->recipe)) return false;
    player->pickaxeLevel = next;
    eventBus().onPickaxeLevelUp.Fire();
    return true;
}

// --- Artifacts

int WdPlayerService::countEquipped(WdArtifactCategory category) const {
    const auto& codes = GetPlayer()->artifacts;
    int count = 0;
    // The set counts a code once however often it is listed, and codes without a rule are left
    // out. Codes 3, 3 and 7 of one category make 2.
    for (int code : std::set<int>(codes.begin(), codes.end())) {
        const auto& rule = ruleService->artifacts.find(code);
        if (rule && rule->category == category) ++count;
    }
    return count;
}

int WdPlayerService::GetRemainSlot(WdArtifactCategory category) const {
    // Zero, not less, when more are equipped than there are slots.
    return std::max(0, artifactService->GetSlotCount(category) - countEquipped(category));
}

void WdPlayerService::EquipArtifact(int code) {
    auto& equipped = GetPlayer()->artifacts;
    // The first reason found wins. Whether the artifact is there is tested first, so its rule is
    // looked up only after that.
    const char* refusal = nullptr;
    if (!artifactService->GetArtifact(code)) {
        refusal = "no artifact ";
    } else if (std::find(equipped.begin(), equipped.end(), code) != equipped.end()) {
        refusal = "already attached ";
    } else if (countEquipped(ruleService->artifacts.at(code)->category) >= 5) {
        refusal = "no empty place ";
    }
    if (refusal) {
        log::error(str(refusal, code));
        return;
    }
    equipped.push_back(code);
    eventBus().onEquipArtifact.Fire(code);
}

void WdPlayerService::DetachArtifact(int code) {
    auto& equipped = GetPlayer()->artifacts;
    auto found = std::find(equipped.begin(), equipped.end(), code);
    // erase must not be given end(), so a code that isn't equipped leaves the list as it is.
    if (found != equipped.end()) equipped.erase(found);
    eventBus().onDetachArtifact.Fire(code);
}

// --- Purchases

bool WdPlayerService::ReduceCoin(int amount) {
    auto player = GetPlayer();
    // The exact amount is enough: 300 coins pay a price of 300 and leave 0.
    if (player->asset.coin < amount) return false;
    player->asset.coin -= amount;
    eventBus().onCoinUpdated.Fire();
    return true;
}

bool WdPlayerService::PartyUpgrade(int code) {
    auto player = GetPlayer();
    // The price and the limit are those of the level to be reached, which is 1 for an upgrade
    // never bought.
    WdSkillKey next{code, player->GetPartyUpgrade(code).level + 1};
    if (next.level > ruleService->partyUpgrades.at(code)->maxLevel) return false;
    if (!ReduceCoin(ruleService->GetPartyUpgrade(next)->cost)) return false;
    player->SetPartyUpgrade(code, next.level);
    eventBus().onPartyUpgrade.Fire(next);
    return true;
}

int WdPlayerService::GetHeroPurchaseCost() const {
    // The hero that every player has isn't counted. With a price of 500 and a growth of 200, the
    // owner of three heroes pays 500 + 2 * 200 = 900 for the next.
    int further = int(GetPlayer()->partyHeroes.size()) - 1;
    return variable(WdVariableKey::HeroPrice) + variable(WdVariableKey::HeroPriceGrowth) * further;
}

int WdPlayerService::GetHeroLevelUpCost(int level) const {
    // Takes the level to be reached, not the current one. With a price of 100 and a growth of 50,
    // level 3 costs 100 + 2 * 50 = 200, while level 1 is where a hero starts.
    if (level == 1) return 0;
    return variable(WdVariableKey::HeroLvUpPrice) +
           (level - 1) * variable(WdVariableKey::HeroLvUpPriceGrowth);
}

bool WdPlayerService::PurchaseHero(int code) {
    auto player = GetPlayer();
    // Ownership is tested first, so no coins are taken for a hero already there. The price is
    // worked out before the hero is added, as each hero raises the next price.
    if (player->IsInPartyHero(code) || !ReduceCoin(GetHeroPurchaseCost())) return false;
    player->AddPartyHero(code);
    player->AddUnlockedInParty(code);
    eventBus().onPartyPurchaseHero.Fire(code);
    return true;
}

bool WdPlayerService::UpgradeHeroStartingLevel(int code) {
    auto player = GetPlayer();
    int next = player->GetPartyHeroStartingLv(code) + 1;
    // As in PurchaseHero, the test for ownership must stay ahead of the payment.
    if (!player->IsInPartyHero(code) || !ReduceCoin(GetHeroLevelUpCost(next))) return false;
    player->SetPartyHeroStartingLv(code, next);
    eventBus().onPartyStartingLevelUpdated.Fire(code);
    return true;
}
