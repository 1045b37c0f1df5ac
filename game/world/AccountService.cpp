#include "game/world/AccountService.hpp"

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
    auto kills = killCounts.find(code);
    return kills == killCounts.end() ? 0 : kills->second;
}
int Account::GetScenarioCount() const {
    return int(std::count_if(playSummary.begin(), playSummary.end(),
                             [](const auto& row) { return row->type == WorldType::Scenario; }));
}
Ref<WdPlaySummaryDAO> Account::GetSummary(WorldType type) const {
    for (auto row = playSummary.rbegin(); row != playSummary.rend(); ++row)
        if ((*row)->type == type) return *row;
    return {};
}

/// None for a text that is no account. Nothing else changes.
static Ref<Account> parseAccount(const std::string& text) {
    try {
        auto account = make<Account>();
        rec::fromJson(text, *account);
        if (WdArtifactRepository::CanImport(account->artifacts) &&
            WdPlaySummaryRepository::CanImport(account->playSummary))
            return account;
        log::error("the account's lists are damaged");
    } catch (const std::exception& e) {
        log::error(e.what());
    }
    return {};
}

// --- The file

bool AccountService::Initialize() {
    onImport.Clear();
    Load();
    return true;
}

void AccountService::Load() {
    auto read = [this](const std::string& text) {
        Ref<Account> loaded = text.empty() ? Ref<Account>{} : parseAccount(text);
        if (loaded) use(loaded);
        return bool(loaded);
    };
    if (!PersistenceUtil::LoadGeneration(URL::localAccount(), URL::localAccountPrev(), read))
        use(make<Account>());
    Save();
}

void AccountService::use(Ref<Account> account) {
    this->account = account;
    artifactRepository->Import(account->artifacts);
    summaryRepository->Import(account->playSummary);
}

void AccountService::refresh() {
    historyService->Summary();
    account->artifacts = artifactRepository->Export();
    account->playSummary = summaryRepository->Export();
}

void AccountService::Save() {
    onSave.Fire();
    refresh();
    PersistenceUtil::SaveGeneration(URL::localAccount(), URL::localAccountPrev(), rec::toJson(*account));
}

void AccountService::DeleteLocalAccount() {
    use(make<Account>());  // the next one begins without artifacts
    PersistenceUtil::DeleteGenerations(URL::localAccount(), URL::localAccountPrev());
    PersistenceUtil::DeleteFile(URL::localAccountKept());
}

// --- The server

Routine<bool> AccountService::BackUp() {
    if (!server || server->oauthId().empty() || server->oauthId() != account->oauthId) co_return false;
    refresh();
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
    Ref<Account> imported = parseAccount(answer.value);
    if (!imported || (!imported->slots.empty() && !WorldSaveService::CanImport(imported->slots)))
        co_return false;
    refresh();
    PersistenceUtil::SaveTextFile(URL::localAccountKept(), rec::toJson(*account));
    use(imported);
    worldSaveService->Replace(account->slots);
    Save();
    onImport.Fire();
    co_return true;
}

void AccountService::OnWorldStarted() { PersistenceUtil::DeleteFile(URL::localAccountKept()); }

void AccountService::OnWorldFailed() {
    if (!Files::exists(URL::localAccountKept())) return;
    Files::rename(URL::localAccountKept(), URL::localAccount());
    Load();
}

Routine<bool> AccountService::DeleteAccount() {
    if (account->oauthId.empty()) {
        DeleteLocalAccount();
        co_return true;
    }
    if (!server) co_return false;
    auto answer = co_await server->Post(URL::apiAccountDelete(account->oauthId), "");
    if (!answer.IsSuccess()) co_return false;
    DeleteLocalAccount();
    server->SignOut();
    co_return true;
}
