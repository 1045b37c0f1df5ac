/*
 * Ties the script blocks to the names and keys they are authored with. PROFILES and BLOCK register
 * a type under a name, and a fields method hands its visitor pairs of a key and a reference to the
 * member, so one list serves whoever walks over the record. Item types such as WdScMenuItem have
 * fields but no BLOCK line, because they live inside the vector of a block. Blocks without
 * settings have an empty fields method in the header. Nothing is played here; WdScriptService
 * loads the finished profile and the presenter plays it.
 */
#include "game/story/WdScriptProfile.hpp"

#include "game/base/BlockMenu.hpp"

PROFILES(WdScriptProfile, "Script");

// Talkers belong to the whole script, not to a block: the lines of a SeqTalk refer to them by
// number, so a change in their order changes who speaks.
void WdScriptProfile::fields(rec::Fields& v) { v("talkers", talkers)("blocks", blocks); }

// What is said
BLOCK(WdScTalk, "Talk");
BLOCK(WdScSeqTalk, "SeqTalk");
// Some names have a space like this one, others like SeqTalk have none. The text has to stay as
// the scripts spell it.
BLOCK(WdScMenuTalk, "Menu Talk");
BLOCK(WdScMenu, "Menu");
BLOCK(WdScMenuPopup, "Menu Popup");
BLOCK(WdScMonologue, "Monologue");

void WdScTalk::fields(rec::Fields& v) { v("talker", talker)("sequence", sequence)("messages", messages); }
void WdScSeqTalkData::fields(rec::Fields& v) { v("no", no)("message", message); }
void WdScSeqTalk::fields(rec::Fields& v) { v("messages", messages); }
void WdScMenuItem::fields(rec::Fields& v) { v("menu", menu)("talk", talk); }
void WdScMenuTalk::fields(rec::Fields& v) { v("talker", talker)("menus", menus)("recursive", recursive); }
void WdScMenuInfo::fields(rec::Fields& v) {
    // What value1 means hangs on type: a kind of popup for Popup, an address for URL.
    v("menu", menu)("type", type)("value1", value1);
    v("conditionType", conditionType)("conditionValue", conditionValue);
}
void WdScMenu::fields(rec::Fields& v) { v("menus", menus); }
void WdScMenuPopupItem::fields(rec::Fields& v) { v("menu", menu)("popupType", popupType); }
void WdScMenuPopup::fields(rec::Fields& v) { v("menus", menus); }
void WdScMonologue::fields(rec::Fields& v) { v("sequence", sequence)("messages", messages); }

// What is shown
BLOCK(WdScSetPosition, "SetPosition");
BLOCK(WdScWalkTo, "WalkTo");
BLOCK(WdScCamTarget, "CamTarget");
BLOCK(WdScScreenCrop, "ScreenCrop");
BLOCK(WdScFadeScreen, "FadeScreen");
BLOCK(WdScFaceSide, "Face Side");
BLOCK(WdScJump, "Jump");
BLOCK(WdScDoing, "Doing");
BLOCK(WdScAnimation, "Animation");
BLOCK(WdScCarry, "Carry");
BLOCK(WdScCarryHide, "CarryHide");
BLOCK(WdScWait, "Wait");
BLOCK(WdScNoon, "Noon");
BLOCK(WdScSoundEffect, "Sound Effect");
BLOCK(WdScTouch, "Touch");
BLOCK(WdScSetState, "SetState");

void WdScSetPosition::fields(rec::Fields& v) { v("target", target)("marker", marker)("offset", offset); }
void WdScWalkTo::fields(rec::Fields& v) {
    v("target", target)("marker", marker)("offset", offset);
    // The side to face at the end is written for the offset as given; the presenter turns it round
    // when it has to use another side.
    v("waitToDone", waitToDone)("lastFaceSide", lastFaceSide);
}
void WdScCamTarget::fields(rec::Fields& v) { v("targets", targets)("easing", easing); }
void WdScScreenCrop::fields(rec::Fields& v) { v("show", show)("height", height)("duration", duration); }
void WdScFadeScreen::fields(rec::Fields& v) {
    // Both alphas start as 1 in the struct, so a block that leaves them alone goes from 1 to 1. A
    // fade to the clear picture needs toAlpha set to 0.
    v("color", color)("fromAlpha", fromAlpha)("easeType", easeType)("duration", duration)("toAlpha", toAlpha);
}
void WdScFaceSide::fields(rec::Fields& v) { v("target", target)("side", side); }
void WdScJump::fields(rec::Fields& v) { v("target", target)("count", count)("soundFx", soundFx); }
void WdScDoing::fields(rec::Fields& v) { v("target", target)("soundFx", soundFx); }
void WdScAnimation::fields(rec::Fields& v) {
    v("target", target)("state", state)("count", count)("soundFx", soundFx);
    // stayAnim leaves out the return to Idle after the last round.
    v("waitForDone", waitForDone)("stayAnim", stayAnim);
}
void WdScCarry::fields(rec::Fields& v) { v("code", code); }
void WdScWait::fields(rec::Fields& v) { v("duration", duration); }
void WdScSoundEffect::fields(rec::Fields& v) { v("sound", sound); }
void WdScTouch::fields(rec::Fields& v) { v("target", target); }
// The delay comes before its own state and counts from the state before it: delays of 1 and 2
// seconds give changes at 1 and at 3 seconds.
void WdScSetStateData::fields(rec::Fields& v) { v("delay", delay)("state", state); }
void WdScSetState::fields(rec::Fields& v) { v("target", target)("states", states); }

// What changes the world
BLOCK(WdScChangeArea, "ChangeArea");
BLOCK(WdScMoveNpc, "Move Npc");
BLOCK(WdScNewNpc, "NewNpc");
BLOCK(WdScRemoveNpc, "RemoveNpc");
BLOCK(WdScNewPet, "NewPet");
BLOCK(WdScRemoveMaterial, "RemoveMaterial");
BLOCK(WdScHistory, "History");
BLOCK(WdScAddAreaFlag, "Add Area Flag");
BLOCK(WdScPopup, "Popup");
BLOCK(WdScReadScroll, "ReadScroll");
BLOCK(WdScBackUp, "BackUp");
BLOCK(WdScReward, "Reward");
BLOCK(WdScQuest, "Quest");
BLOCK(WdScQuestComplete, "QuestComplete");
BLOCK(WdScRecoverHero, "RecoverHero");
BLOCK(WdScOpenPortal, "OpenPortal");
BLOCK(WdScNewGame, "NewGame");
BLOCK(WdScReview, "Review");

void WdScChangeArea::fields(rec::Fields& v) { v("area", area); }
void WdScMoveNpc::fields(rec::Fields& v) {
    v("target", target)("area", area)("marker", marker)("offset", offset);
}
void WdScNewNpc::fields(rec::Fields& v) { v("code", code)("marker", marker)("offset", offset); }
void WdScRemoveNpc::fields(rec::Fields& v) { v("code", code); }
void WdScNewPet::fields(rec::Fields& v) { v("code", code)("marker", marker)("offset", offset); }
void WdScRemoveMaterial::fields(rec::Fields& v) { v("code", code); }
void WdScHistory::fields(rec::Fields& v) { v("history", history); }
void WdScAddAreaFlag::fields(rec::Fields& v) { v("flag", flag); }
void WdScPopup::fields(rec::Fields& v) { v("type", type); }
void WdScReadScroll::fields(rec::Fields& v) { v("code", code); }
void WdScReward::fields(rec::Fields& v) { v("reward", reward); }
void WdScQuest::fields(rec::Fields& v) { v("target", target); }
void WdScQuestComplete::fields(rec::Fields& v) { v("code", code); }
void WdScOpenPortal::fields(rec::Fields& v) { v("code", code)("value", value); }

// What is played
BLOCK(WdScIf, "If");
BLOCK(WdScIfAll, "IfAll");
BLOCK(WdScEndIf, "End If");
BLOCK(WdScStop, "Stop");
BLOCK(WdScSubScript, "SubScript");

void WdScIfData::fields(rec::Fields& v) {
    v("condition", condition)("valueCondition", valueCondition)("param", param)("value", value);
}
void WdScIfAll::fields(rec::Fields& v) { v("conditions", conditions); }
void WdScSubScript::fields(rec::Fields& v) { v("code", code)("subScript", subScript); }
