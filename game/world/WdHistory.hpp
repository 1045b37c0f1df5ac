#pragma once
// Records of what the player has done.
#include "engine/core/Record.hpp"
#include "game/base/Repository.hpp"
#include "game/world/WdAreaKey.hpp"

/// Things that happen once.
ENUM(WdActionHistoryType, None = 0, BasicTutorial1 = 1, BasicTutorial2 = 2, BasicTutorial3 = 3,
     BasicTutorial5 = 4, GuideBook1 = 7, GuideBook2 = 8, GuideBook3 = 9, Build = 10, Unlock = 11, Deck = 12,
     GuideBook2Page1 = 21, GuideBook2Page3 = 22, FindFriendRequest = 30, FindFriendComplete = 31,
     DiaryOne = 40, DiaryTwo = 50, Land2 = 102, Land3 = 103, Land4 = 104, EventGift = 190, Ending = 200)

struct WdActionHistoryEntity : Object {
    WdActionHistoryType type{};
    int pk() const { return int(type); }
    void fields(rec::Fields& v);
};

/// What happened in one area.
struct WdPlayHistoryEntity : Object {
    WdAreaKey key;
    int play = 0, clear = 0, death = 0, kill = 0;
    int playLevel = 0, clearLevel = 0;  // older names of play and clear
    int pk() const { return key.GetCode(); }
    void fields(rec::Fields& v);
    void afterRead();
};

/// How often a script was played to its end.
struct WdScriptLogEntity : Object {
    int no = 0;  // code of the script
    int count = 0;
    int pk() const { return no; }
    void fields(rec::Fields& v) { v("no", no)("count", count); }
};

/// A whole world in one row. It belongs to the account and outlives the world.
struct WdPlaySummaryDAO : Object {
    int no = 0;
    WorldType type{};
    WdGameMode mode{};
    int playTime = 0;  // real seconds
    int killCount = 0, clearLevel = 0, deathCount = 0;
    int clearCount = 0;  // of the last party floor
    int pk() const { return no; }
    void fields(rec::Fields& v);
    void beforeWrite() { writtenPk_ = no; }

  private:
    int writtenPk_ = 0;  // files carry the key twice
};

class WdActionHistoryRepository : public Repository1<WdActionHistoryEntity> {};
class WdPlayHistoryRepository : public Repository1<WdPlayHistoryEntity> {};
class WdScriptLogRepository : public Repository1<WdScriptLogEntity> {};
class WdPlaySummaryRepository : public Repository1<WdPlaySummaryDAO> {};
