#pragma once
// What outlives every world: who is signed in, artifacts, kills, one summary per world.
#include <map>
#include <string>

#include "engine/core/EventBusTopic.hpp"
#include "engine/core/Routine.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/base/NativeService.hpp"
#include "game/base/NetResult.hpp"
#include "game/world/WdHistory.hpp"

class TimeService;
class WdArtifactRepository;
class WdHistoryService;
class WorldSaveService;
enum class WorldFailure;
struct WdArtifactDAO;

struct Account : Object {
    std::string oauthId;  // empty until the first backup
    OAuthType oauthType{};
    std::vector<Ref<WdArtifactDAO>> artifacts;
    std::map<int, int> killCounts;  // by enemy code
    std::vector<Ref<WdPlaySummaryDAO>> playSummary;
    std::string slots;  // the save of all worlds at the last backup
    bool partyOpen = false;
    int64_t timestamp = 0;  // of the last backup

    /// Makes an enemy known.
    void FindEnemy(int code) { killCounts.try_emplace(code, 0); }
    void KillEnemy(int code) { ++killCounts[code]; }
    int GetKillCount(int code) const;
    int GetScenarioCount() const;
    Ref<WdPlaySummaryDAO> GetSummary(WorldType type) const;
    void fields(rec::Fields& v);
};

/// The account server and whoever is signed in there, as the account needs them. The online services put
/// theirs into AccountService::server.
class AccountServer {
  public:
    using Answer = NetResult;
    virtual ~AccountServer() = default;
    /// Empty when nobody is signed in.
    virtual std::string oauthId() const = 0;
    /// Both show the waiting panel.
    virtual Routine<Answer> Get(std::string url) = 0;
    virtual Routine<Answer> Post(std::string url, std::string body) = 0;
    virtual void SignOut() = 0;
};

class AccountService : public Object {
  public:
    AutoWired<WorldSaveService> worldSaveService;
    AutoWired<WdArtifactRepository> artifactRepository;
    AutoWired<WdPlaySummaryRepository> summaryRepository;
    AutoWired<WdHistoryService> historyService;
    AutoWired<TimeService> timeService;
    Ref<AccountServer> server;
    Ref<Account> account;
    EventBusTopic<> onSave;    // the last chance to put things in order
    EventBusTopic<> onImport;  // the world scene then starts the game anew

    bool Initialize();
    void PostInitialize();
    void Load();
    void Save();
    /// With all worlds. Trouble with the one keeps nobody from saving the other.
    void SaveAll();
    /// To the server. False when another user is signed in or the server refuses.
    Routine<bool> BackUp();
    /// From the server. Changes nothing when it answers false. The player's own account and game stay in
    /// their files until a world of the imported ones has started, and come back when it can't.
    Routine<bool> Import();
    void OnWorldStarted();
    WorldFailure OnWorldFailed();
    Routine<bool> DeleteAccount();
    void DeleteLocalAccount();

  private:
    void use(Ref<Account> account);
    void refresh();

    bool isImported_ = false;  // and no world of it has started yet
};
