// Saves survive whatever happens to the game or the disk.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/ptrace.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <map>
#include <set>

#include "game/area/WdArtifactService.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/units/WdHeroEntity.hpp"
#include "game/units/WdItemService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/World.hpp"
#include "game/world/WorldSaveService.hpp"
#include "tests/Scratch.hpp"

namespace {
struct Save : testing::Test {
    Scratch scratch{"data"};
    AutoWired<WorldSaveService> saves;
    AutoWired<AccountService> accounts;
    AutoWired<WorldRepository> worlds;
    AutoWired<WdChestMaterialRepository> chest;

    void SetUp() override {
        Files::data = scratch.folder;
        Files::makeFolder(URL::localRoot());
        restart();
    }
    /// The game ends and begins again.
    void restart() {
        BeanContainer::Reset();
        accounts->Load();
        saves->Load();
        accounts->PostInitialize();
    }
    // Stamps one number on the world and on every material, so that a mixture of two saves shows
    // in read(). Generation 2 means lastPlay 2 and 2 of each material. It changes only the tables
    // in memory; a save has to follow.
    void write(int generation, int materials = 3) {
        auto world = make<WorldEntity>();
        world->no = 1;
        world->lastPlay = generation;
        worlds->CreateOrUpdate(world);
        for (int i = 1; i <= materials; ++i) chest->CreateOrUpdate(WdMaterialEntity::Build(i, generation));
    }
    /// The world that was played last can't start, so often.
    void fail(int times) {
        for (int i = 0; i < times; ++i) {
            saves->OnWorldFailed();
            saves->Load();
        }
    }
    /// The generation that the tables hold, all of one piece; 0 for none.
    int read() {
        auto world = worlds->Read(1);
        int generation = world ? int(world->lastPlay) : 0;
        // Without a world the generation is 0, so materials left behind by a world that is gone
        // are noticed too.
        for (const auto& material : chest->ReadAll()) EXPECT_EQ(material->amount, generation);
        return generation;
    }
    /// Runs something in a process of its own.
    template <class Action>
    static void inChild(Action action) {
        // The child has a copy of the memory but shares the disk, so only its files reach the
        // test. It must leave by _exit, or it would run the rest of the tests a second time.
        const pid_t child = fork();
        if (child == 0) {
            action();
            _exit(0);
        }
        waitpid(child, nullptr, 0);
    }
    /// The same, and then the game begins again with each of the states in which its files have been: it
    /// might have been killed before or after any call of the system.
    template <class Action, class Check>
    void killedAtEachCall(Action action, Check check) {
        const pid_t child = fork();
        if (child == 0) {
            // The stop gives the parent a first look at the files before the action begins. If
            // tracing is refused there is no stop, no state is gathered, and the check of their
            // number below fails.
            if (ptrace(PTRACE_TRACEME) == 0) raise(SIGSTOP);
            action();
            _exit(0);
        }
        std::vector<Folder> states;
        // The child halts at the entry and at the return of each system call, and every halt is a
        // moment at which it might have been killed. The loop ends when the child has exited.
        for (int status = 0; waitpid(child, &status, 0) == child && WIFSTOPPED(status);) {
            Folder now = folder();
            // Compared with the last state only, so the states stay in the order of time and one
            // that comes back later is tried again.
            if (states.empty() || now != states.back()) states.push_back(std::move(now));
            ptrace(PTRACE_SYSCALL, child, nullptr, nullptr);
        }
        EXPECT_GT(states.size(), 1u) << "nothing was written, or nobody may trace here";
        for (const Folder& state : states) {
            // The folder is emptied first, since a file that didn't exist yet in this state must
            // be missing now.
            Files::remove(URL::localRoot());
            Files::makeFolder(URL::localRoot());
            for (const auto& [name, text] : state) Files::write(URL::localRoot() + '/' + name, text);
            SCOPED_TRACE("killed with " + testing::PrintToString(Files::list(URL::localRoot())));
            restart();
            check();
        }
    }

  private:
    using Folder = std::map<std::string, std::string>;  // texts by the names of their files
    static Folder folder() {
        Folder texts;
        // texts[name] makes the entry before the file is read, so an empty file belongs to the
        // state as well.
        for (const std::string& name : Files::list(URL::localRoot()))
            Files::read(URL::localRoot() + '/' + name, texts[name]);
        return texts;
    }
};
}  // namespace

TEST_F(Save, KeepsTwoGenerations) {
    EXPECT_EQ(saves->all->slots.size(), 1u);
    write(1);
    std::string first = saves->Save();
    write(2);
    saves->Save();
    const std::string before = PersistenceUtil::LoadTextFile(URL::localSlotsPrev());
    // The returned text ends with its closing bracket, where the file goes on with the sum; so the
    // last character is left out of the comparison.
    EXPECT_THAT(before, testing::StartsWith(first.substr(0, first.size() - 1)));  // a sum follows
    restart();
    EXPECT_EQ(read(), 2);
    saves->Clear();
    EXPECT_FALSE(Files::exists(URL::localSlots()) || Files::exists(URL::localSlotsPrev()));
    restart();
    EXPECT_EQ(read(), 0);
}

TEST_F(Save, SurvivesBeingKilledAtAnyMoment) {
    std::vector<int> loaded;
    auto save = [&](int generation) {
        write(generation, 1000);
        saves->Save();
    };
    for (int generation : {1, 2}) save(generation);
    // Generation 3 is written in the child alone. The parent can find it only in the files, whose
    // states it loads one after the other.
    killedAtEachCall([&] { save(3); }, [&] { loaded.push_back(read()); });
    // Both must turn up: 2 before the new save counts and 3 after it. A 0 or 1 would mean that a
    // moment exists in which the last whole save is lost.
    EXPECT_THAT(std::set(loaded.begin(), loaded.end()), testing::ElementsAre(2, 3));
    // Once a state gives 3, no later one may give 2 again.
    EXPECT_TRUE(std::ranges::is_sorted(loaded)) << "the last one wasn't killed";
}

TEST_F(Save, SurvivesAFullDisk) {
    write(1, 3000);
    saves->Save();
    accounts->account->partyOpen = true;
    accounts->Save();
    // A process of its own, because a lowered hard limit can't be raised again without privileges
    // and would hold for the tests that follow.
    inChild([&] {
        // By default this signal ends the process at the first write beyond the limit. Ignored, it
        // lets the write fail with an error, as on a full disk.
        signal(SIGXFSZ, SIG_IGN);
        rlimit limit{20, 20};
        setrlimit(RLIMIT_FSIZE, &limit);
        // Three attempts, one more than the generations that are kept: if a failed save moved the
        // files along, generation 1 would be pushed out.
        for (int generation : {2, 3, 4}) {
            write(generation, 3000);
            saves->Save();
            accounts->Save();
        }
    });
    restart();
    EXPECT_EQ(read(), 1);
    EXPECT_TRUE(accounts->account->partyOpen);
}

TEST_F(Save, DamagedFilesFallBackToTheGenerationBefore) {
    write(1);
    std::string good = saves->Save();
    // Some of these are no JSON, others are JSON of the wrong shape or with wrong types. The many
    // brackets try the depth of the parser, and the last text needs its length of 10 because it
    // holds a zero byte.
    const std::string damaged[] = {"",
                                   "{",
                                   good.substr(0, good.size() / 2),
                                   "null",
                                   "[]",
                                   R"({"last":0,"slots":[]})",
                                   R"({"last":0,"slots":[null]})",
                                   R"({"last":0,"slots":[{"worlds":5}]})",
                                   R"({"last":0,"slots":[{"worlds":[null]}]})",
                                   R"({"last":0,"slots":[{"materials":[{"code":"many"}]}]})",
                                   std::string(100'000, '['),
                                   std::string("\xff\x00\x80garbage", 10)};
    for (const std::string& text : damaged) {
        // First only the newest file is damaged, so generation 1 must come from the one before.
        Files::write(URL::localSlots(), text);
        Files::write(URL::localSlotsPrev(), good);
        restart();
        EXPECT_EQ(read(), 1) << text.substr(0, 80);
        EXPECT_EQ(PersistenceUtil::LoadTextFile(URL::localSlots() + ".damaged"), text);
        write(2);
        saves->Save();
        restart();
        EXPECT_EQ(read(), 2) << text.substr(0, 80);

        Files::write(URL::localSlots(), text);
        Files::write(URL::localSlotsPrev(), text);
        restart();
        // With both files damaged only the half of the good save still yields generation 1. The
        // empty text and "{" are beginnings of it as well, hence the length; the brackets are long
        // enough but no beginning of it.
        EXPECT_EQ(read(), text.size() > 100 && good.starts_with(text) ? 1 : 0) << text.substr(0, 80);
        // It may be of a newer version: saving on must not end it.
        saves->Save();
        // Two saves replace both generations, so the damaged text can survive only in the copy put
        // aside.
        saves->Save();
        EXPECT_EQ(PersistenceUtil::LoadTextFile(URL::localSlots() + ".damaged"), text);
        // Takes the copies put aside along, so that the next text starts without those of this
        // one.
        saves->Clear();
    }
    EXPECT_THAT(Files::list(URL::localRoot()), testing::Each(testing::StartsWith("account")));
}

TEST_F(Save, AWrongDigitIsNoticed) {
    for (int generation : {1, 2}) {
        write(generation);
        saves->Save();
    }
    std::string text = PersistenceUtil::LoadTextFile(URL::localSlots());
    // Still valid JSON of the same length, so nothing but the sum can tell that it was changed.
    text.replace(text.find("\"lastPlay\":2"), 12, "\"lastPlay\":7");
    Files::write(URL::localSlots(), text);
    restart();
    EXPECT_EQ(read(), 1);
    EXPECT_EQ(PersistenceUtil::LoadTextFile(URL::localSlots() + ".damaged"), text);

    std::string other = text;
    other.replace(other.find("\"lastPlay\":7"), 12, "\"lastPlay\":8");
    Files::write(URL::localSlots(), text);
    // Now neither sum is right. The newest file is taken all the same, and since ".damaged" is in
    // use, the other one goes to ".damaged2".
    Files::write(URL::localSlotsPrev(), other);
    restart();
    EXPECT_EQ(worlds->Read(1)->lastPlay, 7) << "better than nothing";
    EXPECT_EQ(PersistenceUtil::LoadTextFile(URL::localSlots() + ".damaged2"), other);

    Files::write(URL::localSlots(), text);
    Files::remove(URL::localSlotsPrev());
    restart();
    EXPECT_EQ(worlds->Read(1)->lastPlay, 7);
}

TEST_F(Save, WithoutItsBeginningASaveStillHoldsTheRest) {
    write(1);
    auto player = make<WdPlayerEntity>();
    player->no = 7;  // there is only one, whatever his number has become
    player->asset.coin = 55;
    AutoWired<WdPlayerRepository>()->Create(player);
    std::string text = saves->Save();
    // Overwrites all but the last 9 characters before the players with zero bytes and keeps the
    // length, as if the first part of the file had never reached the disk.
    text.replace(0, text.find("\"players\"") - 9, text.find("\"players\"") - 9, '\0');
    // Both files get the same text, so there is no whole generation to fall back on.
    for (const std::string& path : {URL::localSlots(), URL::localSlotsPrev()}) Files::write(path, text);
    restart();
    ASSERT_TRUE(AutoWired<WdPlayerRepository>()->Read(1));
    EXPECT_EQ(AutoWired<WdPlayerRepository>()->Read(1)->asset.coin, 55);
    EXPECT_EQ(chest->ReadAll().size(), 3u);
}

TEST_F(Save, AWrongLetterInPlaceOfABracketCostsNoList) {
    write(1);
    AutoWired<WdItemRepository> items;
    auto item = make<WdItemEntity>();
    item->no = 1;
    items->Create(item);
    const std::string whole = saves->Save();
    // The run of the other world has lists of the same names; the last slot is the one in use.
    for (const char* place : {"],\"items\":[", "[{\"no\":0,\"worlds\":"}) {
        std::string text = whole;
        // Only the first character of the place is changed: once the end of the list before the
        // items, once the start of the list of slots. at() throws if the place isn't found.
        text.at(text.find(place)) = ':';
        Files::write(URL::localSlots(), text);
        restart();
        EXPECT_TRUE(items->Read(1)) << place;
    }
}

TEST_F(Save, SomebodyElsesFileIsNotMissing) {
    write(1);
    saves->Save();
    ::chmod(URL::localSlots().c_str(), 0);
    const uid_t user = ::geteuid();
    if (user == 0) ASSERT_EQ(::seteuid(65534), 0);  // who may read everything
    // Taking the file for missing would begin a new game, whose saves would then replace the one
    // that can't be read.
    EXPECT_THROW(saves->Load(), std::runtime_error);
    // The rights must come back, for the tests that follow run in the same process.
    if (user == 0) ASSERT_EQ(::seteuid(user), 0);
}

TEST_F(Save, AFaultOfTheDiskIsNoMissingSave) {
    ASSERT_EQ(::symlink("/proc/self/mem", URL::localSlots().c_str()), 0);  // each read of it fails
    EXPECT_THROW(saves->Load(), std::runtime_error);
    EXPECT_THROW(saves->Load(), std::runtime_error) << "there is nothing else";
    // The fault has been met twice by now, and there is an older generation to turn to, so the
    // restart doesn't throw any more. The text has no sum and is accepted without one.
    Files::write(URL::localSlotsPrev(), R"({"slots":[{"worlds":[{"no":1,"lastPlay":4}]}]})");
    restart();
    EXPECT_EQ(read(), 4);
    saves->Save();
    restart();
    // The save has put the unreadable file aside; here it takes the place of the newest again.
    Files::rename(URL::localSlots() + ".damaged", URL::localSlots());
    EXPECT_THROW(saves->Load(), std::runtime_error) << "a new fault may pass, too";
}

TEST_F(Save, AFaultOfTheDiskCostsNoWorldThatCantStart) {
    for (int generation : {1, 2}) {
        write(generation);
        saves->Save();
    }
    // The first failure lets the same generation be tried again, the second turns to the one
    // before. No load comes between, so what is read next is still open.
    for (int i = 0; i < 2; ++i) saves->OnWorldFailed();
    Files::remove(URL::localSlotsPrev());
    // The older file becomes unreadable just when it is needed, yet generation 1 must come, out of
    // what was read earlier.
    ASSERT_EQ(::symlink("/proc/self/mem", URL::localSlotsPrev().c_str()), 0);
    saves->Load();
    EXPECT_EQ(read(), 1) << "it was read before";
    fail(1);
    EXPECT_EQ(read(), 2) << "the trouble may have passed";
    // After both generations have failed an empty game is offered. Only its successful start puts
    // the old files aside.
    fail(1);
    EXPECT_EQ(read(), 0);
    saves->OnWorldStarted();
    EXPECT_TRUE(Files::exists(URL::localSlots() + ".damaged2")) << "it may be read later";
}

TEST_F(Save, WhatCantBeReplacedIsToldAndTriedAgain) {
    static std::string heard;
    // The handler clears the way and returns true, which asks for another attempt. It captures
    // nothing, so what it hears goes to a static string.
    PersistenceUtil::onLoss = [](const std::string& why, const std::string&) {
        heard += why + ' ';
        return Files::remove(URL::localSlots());
    };
    // A file can't be renamed onto a folder, so the save fails until the handler has removed it.
    Files::makeFolder(URL::localSlots() + "/inside");
    write(1);
    saves->Save();
    PersistenceUtil::onLoss = nullptr;
    // One report and no more: the second attempt went through.
    EXPECT_EQ(heard, "save.failed ");
    restart();
    EXPECT_EQ(read(), 1);
}

TEST_F(Save, ADataFolderBelongsToOneProgram) {
    const std::string lock = scratch.folder + "/lock";
    inChild([&] { Files::claim(lock); });
    EXPECT_TRUE(Files::claim(lock)) << "who has died holds nothing";
    EXPECT_FALSE(Files::claim(lock));
    // The folder doesn't exist, so no lock can be made there; that alone must not keep the game
    // from starting.
    EXPECT_TRUE(Files::claim(scratch.folder + "/nowhere/lock"));
}

TEST_F(Save, ADamagedAccountFallsBackToo) {
    const std::string good = R"({"killCounts":{"102":3,"103":4},"partyOpen":true})";
    for (auto [text, kills] : {std::pair{std::string("null"), 3},
                               {"[]", 3},
                               {"{", 3},
                               {"{}", 3},
                               {R"({"last":0,"slots":[]})", 3},  // another file
                               {R"({"killCounts":{"102":5,"many":7},"partyOpen":true})", 5}}) {
        // The newest account is useless in all but the last case, so the 3 kills come from the one
        // before. In the last only one key is wrong, and the 5 beside it is kept.
        Files::write(URL::localAccount(), text);
        Files::write(URL::localAccountPrev(), good);
        restart();
        EXPECT_EQ(accounts->account->GetKillCount(102), kills) << text;
        EXPECT_TRUE(accounts->account->partyOpen) << text;
    }
}

/// As when a record in it breaks the start of the world.
TEST_F(Save, WhatCantStartGivesWayToTheGenerationBefore) {
    auto text = [](const std::string& path) { return PersistenceUtil::LoadTextFile(path); };
    auto passOver = [&] {
        write(7);  // half started
        saves->OnWorldFailed();
        // Must write nothing: the tables hold a world that never started, and its 7 would replace
        // a generation that may still be good.
        saves->Save();
        saves->Load();
        saves->ChangeType(WorldType::Scenario);  // at the title
    };
    write(1);
    saves->Save();
    write(2);
    saves->Save();
    restart();
    saves->ChangeType(WorldType::Scenario);  // at the title
    const std::string good = text(URL::localSlotsPrev()), bad = text(URL::localSlots());
    // The same generation gets a second chance, then the two take turns, then comes an empty game,
    // and after that it begins again with the newest.
    for (int generation : {2, 1, 2, 1, 0, 2}) {
        passOver();
        EXPECT_EQ(read(), generation) << "nothing is passed over that hasn't just failed";
    }
    // Not even a new game started: then it isn't the save's fault, and a repaired game finds all of it.
    EXPECT_EQ(text(URL::localSlots()), bad);
    EXPECT_EQ(text(URL::localSlotsPrev()), good);

    passOver();
    passOver();
    write(3);
    // The start of the new game is what settles the matter. It writes generation 3 without a call
    // of Save, puts the failed file aside and leaves the older one in its place.
    saves->OnWorldStarted();
    EXPECT_EQ(text(URL::localSlots() + ".damaged"), bad);
    EXPECT_EQ(text(URL::localSlotsPrev()), good);
    restart();
    EXPECT_EQ(read(), 3);
}

TEST_F(Save, AWorldThatCantStartCostsTheOtherNothing) {
    auto party = make<WorldEntity>();
    party->no = 9999;
    party->type = WorldType::Party;
    worlds->Create(party);
    for (int generation : {1, 2}) {
        write(generation);
        saves->Save();
    }
    restart();
    saves->ChangeType(WorldType::Party);
    const std::string newest = PersistenceUtil::LoadTextFile(URL::localSlots());
    // The answer runs one step ahead of the tables: after BeginsAnew the party is loaded once
    // more, and only the load after the third failure leaves it out.
    for (WorldFailure next : {WorldFailure::Ask, WorldFailure::BeginsAnew, WorldFailure::TryOn}) {
        EXPECT_TRUE(worlds->Read(9999));
        EXPECT_EQ(saves->OnWorldFailed(), next);
        saves->Load();
    }
    EXPECT_FALSE(worlds->Read(9999)) << "it begins anew";
    EXPECT_EQ(read(), 2);
    EXPECT_EQ(PersistenceUtil::LoadTextFile(URL::localSlots()), newest);
    fail(1);
    // The party was left out only in memory, as the files haven't changed; so it can be there
    // again.
    saves->ChangeType(WorldType::Scenario);
    EXPECT_TRUE(worlds->Read(9999));
    EXPECT_EQ(read(), 2);

    // Whatever fails later, what couldn't start once is still there for a repaired game.
    saves->ChangeType(WorldType::Party);
    // Each round lets the party fail, then starts another game and saves it. The second round must
    // not replace what the first has put aside.
    for (int game : {3, 4}) {
        fail(3);
        write(game);
        worlds->CreateOrUpdate(party);
        saves->OnWorldStarted();
    }
    // Puts the copy back in place of the newest save; it must be the first one that failed, with
    // generation 2.
    Files::rename(URL::localSlots() + ".damaged", URL::localSlots());
    restart();
    EXPECT_EQ(read(), 2);
    saves->Clear();
    EXPECT_THAT(Files::list(URL::localRoot()), testing::Each(testing::StartsWith("account")));
}

TEST_F(Save, WhatCantStartSurvivesBeingKilledAtAnyMoment) {
    auto party = make<WorldEntity>();
    party->no = 9999;
    party->type = WorldType::Party;
    // The mark by which the party that can't start is recognized in the files later.
    party->lastPlay = 77;
    worlds->Create(party);
    write(1);
    saves->Save();
    saves->ChangeType(WorldType::Party);
    fail(3);
    auto beginAnew = [&] {
        saves->OnWorldStarted();
        saves->Save();
    };
    // In every state the story must load as generation 1, and the mark must stand in some file.
    // Which one doesn't matter, so all texts are joined before the search.
    killedAtEachCall(beginAnew, [&] {
        EXPECT_EQ(read(), 1);
        std::string all;
        for (const std::string& name : Files::list(URL::localRoot()))
            all += PersistenceUtil::LoadTextFile(URL::localRoot() + '/' + name);
        EXPECT_THAT(all, testing::HasSubstr("\"lastPlay\":77"));
    });
}

TEST_F(Save, ANewStoryKeepsTheParty) {
    auto hero = [](int code) {
        auto record = make<WdHeroEntity>();
        record->no = record->code = code;
        return record;
    };
    AutoWired<WdHeroRepository> heroes;
    // Hero 1 goes with the story and hero 11 stays with the party, so the codes alone must tell
    // them apart.
    for (int code : {1, 11}) heroes->Create(hero(code));
    write(1);
    auto party = make<WorldEntity>();
    party->no = 9999;
    party->type = WorldType::Party;
    worlds->Create(party);
    saves->NewScenario();
    EXPECT_FALSE(heroes->Read(1));
    EXPECT_TRUE(heroes->Read(11));
    EXPECT_FALSE(worlds->Read(1));
    EXPECT_TRUE(worlds->Read(9999));
    EXPECT_TRUE(chest->ReadAll().empty());
}

// --- Account

namespace {
// A server in memory that keeps the last body it was sent. Each answer takes a frame, so the
// routines under test really wait, and a test must step the scheduler as answer() does. The code
// can be changed to play a failing server.
struct Server : Object, AccountServer {
    std::string user = "me/you", stored;
    std::vector<std::string> urls;
    int code = 200;
    std::string oauthId() const override { return user; }
    Routine<Answer> Get(std::string url) override {
        co_await nextFrame();
        urls.push_back(url);
        co_return Answer{code, stored};
    }
    Routine<Answer> Post(std::string url, std::string body) override {
        co_await nextFrame();
        urls.push_back(url);
        // A request without a body leaves the stored account as it was.
        if (!body.empty()) stored = body;
        co_return Answer{code, ""};
    }
    void SignOut() override { user = ""; }
};

// Steps frames until the routine has ended and gives its result; one that is still running after
// 20 frames counts as false.
bool answer(Routine<bool> task) {
    bool result = false;
    struct Wait {
        // A function with parameters, because these are copied into the frame of the coroutine,
        // while the captures of a lambda stay in the lambda.
        static Routine<> go(Handle<bool> task, bool* result) { *result = co_await task; }
    };
    auto done = run(nullptr, Wait::go(run(nullptr, std::move(task)), &result));
    for (int i = 0; i < 20 && done.running(); ++i) Scheduler::stepFrame(0.02f);
    return result;
}
}  // namespace

TEST_F(Save, FirstAccountFile) {
    // Nobody has called Save: the restart in SetUp wrote this file. The names, order and defaults
    // of all fields are fixed here, so a new field changes the text and its sum.
    EXPECT_EQ(PersistenceUtil::LoadTextFile(URL::localAccount()),
              R"({"oauthId":"","oauthType":0,"artifacts":[],"killCounts":{},"playSummary":[],"slots":"",)"
              R"("partyOpen":false,"timestamp":0,"sum":864905316})");
}

TEST_F(Save, AccountTravelsThroughTheServer) {
    auto server = make<Server>();
    accounts->server = server;
    EXPECT_FALSE(answer(accounts->BackUp()));  // another user's account
    accounts->account->oauthId = server->user;
    auto artifact = make<WdArtifactDAO>();
    artifact->code = 7;
    AutoWired<WdArtifactRepository> artifacts;
    artifacts->Create(artifact);
    accounts->account->killCounts = {{102, 3}};
    write(5);
    EXPECT_TRUE(answer(accounts->BackUp()));
    // The slash in the user's name is escaped, or it would split the name into two parts of the
    // path.
    EXPECT_EQ(server->urls.back(), URL::apiHost + "/account/save/me%2Fyou");

    // What can't be read changes nothing, nor what is nobody's or another player's account.
    write(6);
    std::string good = server->stored;
    for (const std::string text : {"null", "{", R"({"oauthId":"me/you","slots":"{"})", "{}",
                                   R"({"message":"no such account"})", R"({"oauthId":"you"})"}) {
        server->stored = text;
        EXPECT_FALSE(answer(accounts->Import())) << text;
        EXPECT_EQ(read(), 6);
        EXPECT_EQ(accounts->account->GetKillCount(102), 3);
    }
    server->stored = good;
    // With the account gone from memory, what is found after the import can only come from the
    // server. The game is 5 again, as it was at the time of the backup, not 6.
    accounts->DeleteLocalAccount();
    EXPECT_TRUE(artifacts->ReadAll().empty());
    EXPECT_TRUE(answer(accounts->Import()));
    EXPECT_EQ(read(), 5);
    EXPECT_TRUE(artifacts->Read(7));
    EXPECT_EQ(accounts->account->GetKillCount(102), 3);

    // An account without a game leaves the one that is played.
    server->stored = R"({"oauthId":"me/you","killCounts":{"102":4},"slots":""})";
    EXPECT_TRUE(answer(accounts->Import()));
    EXPECT_EQ(accounts->account->GetKillCount(102), 4);
    EXPECT_EQ(read(), 5);

    server->code = 500;
    // A refusal by the server must not sign the player out; only the second answer may empty the
    // user and the oauthId.
    EXPECT_FALSE(answer(accounts->DeleteAccount()));
    server->code = 200;
    EXPECT_TRUE(answer(accounts->DeleteAccount()));
    EXPECT_EQ(server->user, "");
    EXPECT_EQ(accounts->account->oauthId, "");
}

TEST_F(Save, AnImportIsWholeOrNotAtAll) {
    auto server = make<Server>();
    auto play = [&](int game) {
        write(game);
        accounts->account->oauthId = server->user;
        accounts->account->killCounts = {{102, game}};
    };
    /// Which game and account there are; -1: one of the one and one of the other.
    auto found = [&] { return accounts->account->GetKillCount(102) == read() ? read() : -1; };
    auto next = [&] {
        restart();
        accounts->server = server;
        return found();
    };
    accounts->server = server;
    play(5);
    ASSERT_TRUE(answer(accounts->BackUp()));
    play(8);
    // A folder that isn't empty can't be replaced by a file, so writing to this path fails until
    // it is removed.
    auto inTheWay = [](const std::string& path) {
        Files::makeFolder(path + "/inside");
        return path;
    };
    const std::string file = inTheWay(URL::localAccountImported() + ".fresh.new");
    EXPECT_FALSE(answer(accounts->Import()));
    Files::remove(file);
    // Game 8 was only in memory and no line here saved it, so the import itself must have done so
    // before it failed.
    EXPECT_EQ(next(), 8);

    EXPECT_TRUE(answer(accounts->Import()));
    EXPECT_EQ(next(), 5) << "even if the game ends before its first start";
    const std::string save = inTheWay(URL::localSlots() + ".fresh.new");
    // The import is there but the game can't be saved, so the start is refused. The failure that
    // follows brings back game 8, and SaveAll must not mix the two.
    EXPECT_THROW(accounts->OnWorldStarted(), std::runtime_error);
    accounts->OnWorldFailed();
    Files::remove(save);
    accounts->SaveAll();  // on the way out
    EXPECT_EQ(next(), 8);

    EXPECT_TRUE(answer(accounts->Import()));
    Files::remove(URL::localAccount());
    const std::string account = inTheWay(URL::localAccount());
    accounts->OnWorldStarted();
    Files::remove(account);
    // The imported file has to outlive a start that was only half written, so that the next one
    // can supply the missing account.
    EXPECT_EQ(next(), 5) << "the game is saved, its account isn't";
    accounts->OnWorldStarted();

    std::set<int> games;
    accounts->server = server;
    play(8);
    accounts->SaveAll();
    auto import = [&] {
        ASSERT_TRUE(answer(accounts->Import()));
        accounts->OnWorldStarted();
    };
    // Each state may give 5 or 8 but never -1. The check also starts the world, so an import cut
    // off halfway is carried to its end from there.
    killedAtEachCall(import, [&] {
        games.insert(found());
        accounts->OnWorldStarted();
    });
    EXPECT_THAT(games, testing::ElementsAre(5, 8));
    EXPECT_EQ(next(), 5);
    // Once game and account are both written the imported file must be gone, or a later start
    // would bring the import back over newer play.
    EXPECT_FALSE(Files::exists(URL::localAccountImported()));
}
