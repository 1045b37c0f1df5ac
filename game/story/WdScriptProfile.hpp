#pragma once
// Scripts as they are authored, one file each in resources/Script: talks and scenes are lists of blocks that
// WdScriptPresenter plays one after the other.
//
// A unit's key names heroes and people by their number, everything else by its code. A marker is such a key
// ("Npc-3"), a marker of the area or the number of a room.
#include "game/app/WduIPopups.hpp"
#include "game/area/WdAreaEntity.hpp"
#include "game/base/BlockProfile.hpp"
#include "game/base/Ease.hpp"
#include "game/units/WdObjectValues.hpp"
#include "game/world/WdHistory.hpp"
#include "game/world/WdUnitAction.hpp"

ENUM(ScriptSequence, Sequential, Random)
ENUM(WdScIfCondition, LastMenu = 0, Material = 2, ActionHistory = 3, ScriptHistory = 4, Standalone = 6)
ENUM(WdScIfValueCondition, Equal, Lt, Le, Ge, Gt, Has, NotExist)
ENUM(WdScMenuActionType, Popup, URL)
ENUM(WdScMenuConditionType, None, WorldType, Language, Standalone)

struct WdScBlock : Block {};

struct WdScriptProfile : BlockProfile<WdScBlock> {
    std::vector<WdUnitKey> talkers;  // of WdScSeqTalk
    void fields(rec::Fields& v);
};

// --- What is said. Messages, menus and talks are keys of texts.

struct WdScTalk : WdScBlock {
    WdUnitKey talker;
    ScriptSequence sequence{};
    std::vector<std::string> messages;
    void fields(rec::Fields& v);
};
struct WdScSeqTalkData {
    int no = 0;  // who of the script's talkers
    std::string message;
    void fields(rec::Fields& v);
};
struct WdScSeqTalk : WdScBlock {
    std::vector<WdScSeqTalkData> messages;
    void fields(rec::Fields& v);
};
struct WdScMenuItem {
    std::string menu, talk;
    void fields(rec::Fields& v);
};
/// Questions and their answers.
struct WdScMenuTalk : WdScBlock {
    WdUnitKey talker;
    std::vector<WdScMenuItem> menus;
    bool recursive = false;  // asks again until the player has had enough
    void fields(rec::Fields& v);
};
struct WdScMenuInfo {
    std::string menu;
    WdScMenuActionType type{};
    std::string value1;  // a kind of popup or a web address
    WdScMenuConditionType conditionType{};
    std::string conditionValue;
    void fields(rec::Fields& v);
};
/// Things to do. The last one shown does nothing.
struct WdScMenu : WdScBlock {
    std::vector<WdScMenuInfo> menus;
    void fields(rec::Fields& v);
};
struct WdScMenuPopupItem {
    std::string menu;
    WduPopupType popupType{};
    void fields(rec::Fields& v);
};
struct WdScMenuPopup : WdScBlock {
    std::vector<WdScMenuPopupItem> menus;
    void fields(rec::Fields& v);
};
struct WdScMonologue : WdScBlock {
    ScriptSequence sequence{};
    std::vector<std::string> messages;
    void fields(rec::Fields& v);
};

// --- What is shown. Durations are seconds.

struct WdScSetPosition : WdScBlock {
    WdUnitKey target;
    std::string marker;
    WdVec offset;
    void fields(rec::Fields& v);
};
struct WdScWalkTo : WdScBlock {
    WdUnitKey target;
    std::string marker;
    WdVec offset;
    bool waitToDone = true;
    WdUnitFaceSide lastFaceSide{};
    void fields(rec::Fields& v);
};
struct WdScCamTarget : WdScBlock {
    std::vector<WdUnitKey> targets;
    float easing = 0;
    void fields(rec::Fields& v);
};
/// Black bars above and below; `height` stays free between them.
struct WdScScreenCrop : WdScBlock {
    bool show = true;
    int height = 840;
    float duration = 1;
    void fields(rec::Fields& v);
};
struct WdScFadeScreen : WdScBlock {
    Color color{0, 0, 0, 1};
    float fromAlpha = 1;
    EaseType easeType = EaseType::easeOutQuad;
    float duration = 1, toAlpha = 1;
    void fields(rec::Fields& v);
};
struct WdScFaceSide : WdScBlock {
    WdUnitKey target;
    WdUnitFaceSide side = WdUnitFaceSide::Left;
    void fields(rec::Fields& v);
};
struct WdScJump : WdScBlock {
    WdUnitKey target;
    int count = 0;
    std::string soundFx;
    void fields(rec::Fields& v);
};
struct WdScDoing : WdScBlock {
    WdUnitKey target;
    std::string soundFx;
    void fields(rec::Fields& v);
};
struct WdScAnimation : WdScBlock {
    WdUnitKey target;
    WdUnitState state{};
    int count = 0;
    std::string soundFx;
    bool waitForDone = true, stayAnim = false;
    void fields(rec::Fields& v);
};
/// The hero holds up a material.
struct WdScCarry : WdScBlock {
    int code = 0;
    void fields(rec::Fields& v);
};
struct WdScCarryHide : WdScBlock {
    void fields(rec::Fields& v) {}
};
struct WdScWait : WdScBlock {
    float duration = 0;
    void fields(rec::Fields& v);
};
/// No rain, and the sun stands high, until the hero leaves.
struct WdScNoon : WdScBlock {
    void fields(rec::Fields& v) {}
};
struct WdScSoundEffect : WdScBlock {
    std::string sound;
    void fields(rec::Fields& v);
};
/// As if the hero had touched it.
struct WdScTouch : WdScBlock {
    WdUnitKey target;
    void fields(rec::Fields& v);
};
struct WdScSetStateData {
    float delay = 0;
    WdUnitState state{};
    void fields(rec::Fields& v);
};
struct WdScSetState : WdScBlock {
    WdUnitKey target;
    std::vector<WdScSetStateData> states;
    void fields(rec::Fields& v);
};

// --- What changes the world. Areas are codes.

struct WdScChangeArea : WdScBlock {
    int area = 0;
    void fields(rec::Fields& v);
};
struct WdScMoveNpc : WdScBlock {
    WdUnitKey target;
    int area = 1;
    std::string marker;
    WdVec offset;
    void fields(rec::Fields& v);
};
struct WdScNewNpc : WdScBlock {
    int code = 0;
    std::string marker;
    WdVec offset;
    void fields(rec::Fields& v);
};
struct WdScRemoveNpc : WdScBlock {
    int code = 0;
    void fields(rec::Fields& v);
};
struct WdScNewPet : WdScBlock {
    int code = 0;
    std::string marker;
    WdVec offset;
    void fields(rec::Fields& v);
};
struct WdScRemoveMaterial : WdScBlock {
    int code = 0;
    void fields(rec::Fields& v);
};
struct WdScHistory : WdScBlock {
    WdActionHistoryType history{};
    void fields(rec::Fields& v);
};
struct WdScAddAreaFlag : WdScBlock {
    WdAreaFlag flag{};
    void fields(rec::Fields& v);
};
struct WdScPopup : WdScBlock {
    WduPopupType type{};
    void fields(rec::Fields& v);
};
struct WdScReadScroll : WdScBlock {
    int code = 0;
    void fields(rec::Fields& v);
};
struct WdScBackUp : WdScBlock {
    void fields(rec::Fields& v) {}
};
struct WdScReward : WdScBlock {
    WdReward reward;
    void fields(rec::Fields& v);
};
/// The target asks for something: the row of quests with the script's code says for what.
struct WdScQuest : WdScBlock {
    WdUnitKey target;
    void fields(rec::Fields& v);
};
struct WdScQuestComplete : WdScBlock {
    int code = 0;
    void fields(rec::Fields& v);
};
struct WdScRecoverHero : WdScBlock {
    void fields(rec::Fields& v) {}
};
struct WdScOpenPortal : WdScBlock {
    int code = 0;
    WdPortalValue value;
    void fields(rec::Fields& v);
};
struct WdScNewGame : WdScBlock {
    void fields(rec::Fields& v) {}
};
struct WdScReview : WdScBlock {
    void fields(rec::Fields& v) {}
};

// --- What is played. Branches are flat: a condition that fails skips everything up to the next EndIf, other
// conditions included.

struct WdScIfData {
    WdScIfCondition condition{};
    WdScIfValueCondition valueCondition{};
    std::string param;
    int value = 0;
    void fields(rec::Fields& v);
};
struct WdScIf : WdScBlock, WdScIfData {
    void fields(rec::Fields& v) { WdScIfData::fields(v); }
};
struct WdScIfAll : WdScBlock {
    std::vector<WdScIfData> conditions;
    void fields(rec::Fields& v);
};
struct WdScEndIf : WdScBlock {
    void fields(rec::Fields& v) {}
};
/// Ends the script, also from inside a part of it.
struct WdScStop : WdScBlock {
    void fields(rec::Fields& v) {}
};
/// Plays another script as a part of this one.
struct WdScSubScript : WdScBlock {
    int code = 0;  // counted as played; 0: none
    Ref<WdScriptProfile> subScript;
    void fields(rec::Fields& v);
};
