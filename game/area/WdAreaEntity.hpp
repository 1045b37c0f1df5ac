#pragma once
#include "game/areagen/WdBluePrint.hpp"
#include "game/base/Repository.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdReward.hpp"

enum class WdPartyThemeType : int;
enum class WdWeatherType : int;

/// Marks that the story sets on an area.
ENUM(WdAreaFlag, None, BossStartTalk, BossEndTalk)

/// What a pulsar remembers between visits.
struct WdAreaPulsarValue : Object {
    int key = 0;  // of the resource spawner; 1 for the one of a party floor
    float lastRegenTime = 0;
    bool isDone = false;
    int genCount = 0;
    void fields(rec::Fields& v);
};

/// An area that was entered, as it is saved.
struct WdAreaEntity : Object {
    WdAreaKey key;
    bool waypointOpened = false;
    Ref<WdBluePrint> bp;
    std::vector<WdDropMatInfo> dropMatInfo;
    std::vector<int> unlocked;  // lands of a static area opened so far
    int painterIndex = 0;
    WdWeatherType weather{};
    float playTime = 0;             // seconds spent here
    std::vector<WdReward> rewards;  // that came with the way in
    WdPartyThemeType theme{};
    float duration = 0;  // limit of a party floor, in playTime

    std::vector<BpOverlayTile> laidTiles;  // floor that the player laid in a village

    std::map<int, Ref<WdAreaPulsarValue>> pulsarValuesMap;
    std::set<WdAreaFlag> flags;

    int pk() const { return key.code(); }
    float remainTime() const { return std::max(0.f, duration - playTime); }
    void AddFlag(WdAreaFlag flag) { flags.insert(flag); }
    bool HasFlag(WdAreaFlag flag) const { return flags.contains(flag); }
    /// Made when it isn't there yet.
    Ref<WdAreaPulsarValue> PulsarValue(int key);

    void beforeWrite();
    void afterRead();
    void fields(rec::Fields& v);

  private:
    // The saved form of what stands above
    std::vector<Ref<WdAreaPulsarValue>> pulsarValues;
    std::vector<WdAreaFlag> flagValues;
    float savedRemainTime = 0;
};

class WdAreaRepository : public Repository1<WdAreaEntity> {};
