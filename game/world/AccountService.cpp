/*
 * Loads, saves, backs up and replaces the player's account, in step with the save of the worlds.
 * Text passes through parseAccount() into a record, use() installs it and hands its lists to the
 * repositories, and refresh() collects them again before anything is written. The flag isImported_
 * steers the flow: while it is set, the account came from the separate import file, and Save()
 * writes no file until OnWorldStarted() clears it. Initialize() has to run before
 * PostInitialize(), which relies on the flag and the account that Load() left behind.
 */
#include "game/world/AccountService.hpp"

#include "engine/core/Salvage.hpp"
#include "game/area/WdArtifactService.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/base/TimeService.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldSaveService.hpp"

BEAN(Service, AccountService);

// --- The record

void Account::fields(rec::Fields& v) {
    v("oauthId", oauthId)("oauthType", oauthType)("artifacts", artifacts)("killCounts", killCounts)(
        "playSummary", playSummary)("slots", slots)("partyOpen", partyOpen)("timestamp", timestamp);
}

int Account::GetKillCount(int code) const {
    // Looks up with find() because operator[] would add the enemy and so make it known. An enemy
    // known but never killed also gives 0.
    auto kills = killCounts.find(code);
    return kills == killCounts.end() ? 0 : kills->second;
}
int Account::GetScenarioCount() const {
    return int(std::count_if(playSummary.begin(), playSummary.end(),
                             [](const auto& row) { return row->type == WorldType::Scenario; }));
}
Ref<WdPlaySummaryDAO> Account::GetSummary(WorldType type) const {
    // Searches from the back, so the row added last wins: of two Scenario rows at positions 0 and
    // 2, the one at 2 is returned. Without a match the result is null.
    for (auto row = playSummary.rbegin(); row != playSummary.rend(); ++row)
        if ((*row)->type == type) return *row;
    return {};
}

/// Changes nothing else. What names neither a user nor kills is no account and counts as torn.
static Ref<Account> parseAccount(const std::string& text, rec::Damage& damage) {
    auto account = make<Account>();
    // Torn until proven otherwise, so empty text yields a blank account that Load() doesn't
    // mistake for an imported one.
    damage = {{}, true};
    if (text.empty()) return account;
    damage = rec::salvage(text, *account);
    for (const std::string& fault : damage.faults) log::error("the account is damaged: " + fault);
    // Searches the raw text, since a missing field and one with its default value look alike in
    // the record. One of the two names is enough.
    const auto names = [&](const char* field) { return text.find(field) != text.npos; };
    if (!names("\"oauthId\"") && !names("\"killCounts\"")) damage = {{"no account"}, true};
    return account;
}

// --- The file

bool AccountService::Initialize() {
    onImport.Clear();
    Load();
    return true;
}

/// The game of an imported account comes with it, in place of the one that was loaded.
void AccountService::PostInitialize() {
    if (isImported_) worldSaveService->Replace(account->slots);
}

void AccountService::Load() {
    rec::Damage damage;
    const Ref<Account> imported =
        parseAccount(PersistenceUtil::LoadTextFile(URL::localAccountImported()), damage);
    isImported_ = !damage.isTorn;
    // Leaves before the player's own files are read or written, so they survive as the way back.
    if (isImported_) return use(imported);
    PersistenceUtil::LoadGeneration(URL::localAccount(), URL::localAccountPrev(),
                                    [this](const std::string& text) {
                                        rec::Damage damage;
                                        // Each text handed over is installed at once, torn or not,
                                        // and a later one replaces it. The returned damage tells
                                        // the loader how the reading went.
                                        use(parseAccount(text, damage));
                                        return damage;
                                    });
    Save();
}

void AccountService::use(Ref<Account> account) {
    this->account = account;
    // The repositories must change together with the account, or the next refresh() would export
    // the former account's artifacts and summaries into this one.
    artifactRepository->Import(account->artifacts);
    summaryRepository->Import(account->playSummary);
}

void AccountService::refresh() {
    historyService->Summary();
    account->artifacts = artifactRepository->Export();
    account->playSummary = summaryRepository->Export();
}

void AccountService::Save() {
    // Fires before refresh(), so that what listeners change in the repositories still gets into
    // the exported lists.
    onSave.Fire();
    refresh();
    // The repositories are exported by now, but an imported account must not overwrite the
    // player's own file before a world of it has started.
    if (isImported_) return;
    // The import file goes only after the write has succeeded. If it fails, the next Load() can
    // still read the import.
    if (PersistenceUtil::SaveGeneration(URL::localAccount(), URL::localAccountPrev(), rec::toJson(*account)))
        PersistenceUtil::DeleteFile(URL::localAccountImported());  // or it would come in place of this one
}

void AccountService::SaveAll() {
    const auto attempt = [](const char* what, auto save) {
        try {
            save();
        } catch (const std::exception& e) {
            log::error(str("saving the ", what, ": ", e.what()));
        }
    };
    attempt("account", [&] { Save(); });
    attempt("worlds", [&] { worldSaveService->Save(); });
}

void AccountService::DeleteLocalAccount() {
    use(make<Account>());  // the next one begins without artifacts
    PersistenceUtil::DeleteGenerations(URL::localAccount(), URL::localAccountPrev());
    PersistenceUtil::DeleteFile(URL::localAccountImported());
    isImported_ = false;
}

// --- The server

Routine<bool> AccountService::BackUp() {
    // The account must already carry the id of the signed-in user. One whose id is still empty is
    // refused too.
    if (!server || server->oauthId().empty() || server->oauthId() != account->oauthId) co_return false;
    refresh();
    // Slots and time are set before Save(), so that the record saved here and the one posted below
    // both carry them.
    account->slots = worldSaveService->Save();
    account->timestamp = timeService->GetServerUnixTime();
    Save();
    auto answer = co_await server->Post(URL::apiAccountSave(account->oauthId), rec::toJson(*account));
    co_return answer.IsSuccess();
}

Routine<bool> AccountService::Import() {
    if (!server || server->oauthId().empty()) co_return false;
    auto answer = co_await server->Get(URL::apiAccountLoad(server->oauthId()));
    if (!answer.IsSuccess() || answer.value.empty() || answer.value == "null") co_return false;
    rec::Damage damage;
    Ref<Account> imported = parseAccount(answer.value, damage);
    if (damage.isTorn || imported->oauthId != server->oauthId()) co_return false;  // "{}" is no account
    // Checked before anything is written. Empty slots pass, because the current game is put in
    // their place further down.
    if (!imported->slots.empty() && !WorldSaveService::CanImport(imported->slots)) co_return false;
    // Brings the player's own account file up to date while it is still the current account, since
    // a failed import falls back on it.
    Save();
    const std::string own = worldSaveService->Save();
    if (imported->slots.empty()) imported->slots = own;  // this game goes on
    // One file, so that nothing can come between the account and its game.
    if (!worldSaveService->IsSaved() ||
        !PersistenceUtil::SaveGeneration(URL::localAccountImported(), "", rec::toJson(*imported)))
        co_return false;
    // Same order as at startup: Load() reads the file just written and sets isImported_, then
    // PostInitialize() replaces the worlds. Listeners come last and see both.
    Load();
    PostInitialize();
    onImport.Fire();
    co_return true;
}

void AccountService::OnWorldStarted() {
    worldSaveService->OnWorldStarted();
    if (!isImported_) return;
    // Throws while isImported_ is still set, so the player's own account isn't replaced by one
    // whose game is not saved.
    if (!worldSaveService->IsSaved()) throw std::runtime_error("the imported game can't be saved");
    // Has to precede Save(), which would otherwise return early. That Save() makes the imported
    // account the player's own and removes the import file.
    isImported_ = false;
    Save();
}

WorldFailure AccountService::OnWorldFailed() {
    if (!isImported_) return worldSaveService->OnWorldFailed();
    // With the import file gone, the next Load() falls back on the player's own account. The flag
    // stays set until then, so Save() can't write the failed account over it.
    PersistenceUtil::DeleteFile(URL::localAccountImported());
    worldSaveService->Withhold();
    return WorldFailure::Ask;
}

Routine<bool> AccountService::DeleteAccount() {
    // An account without an id is only local, so no server has to agree.
    if (account->oauthId.empty()) {
        DeleteLocalAccount();
        co_return true;
    }
    if (!server) co_return false;
    auto answer = co_await server->Post(URL::apiAccountDelete(account->oauthId), "");
    // A refusal leaves the local account as it is; only after the server's consent are the files
    // deleted and the user signed out.
    if (!answer.IsSuccess()) co_return false;
    DeleteLocalAccount();
    server->SignOut();
    co_return true;
}
