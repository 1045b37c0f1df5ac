/*
 * Lists, for each part of an area profile, the members that rec can reach by name, and registers
 * the block types under menu paths. Each fields method hands pairs of name and member to the
 * visitor. Nested parts such as the torch or the rooms list their own members, so a profile is
 * covered level by level. A new member has to be added to its fields method, or rec won't get it
 * from there.
 */
#include "game/areagen/WdAreaProfile.hpp"

#include "game/base/BlockMenu.hpp"
#include "game/world/RuleAreaTypes.hpp"

void WdApTorch::fields(rec::Fields& v) { v("wall", wall)("ground", ground); }

void WdAreaProfile::fields(rec::Fields& v) {
    v("areaType", areaType)("type", type)("bgm", bgm)("levelDisplay", levelDisplay)("enemyLevel", enemyLevel);
    v("showMinimap", showMinimap)("autoRug", autoRug)("isStaring", isStaring)("multiDecorate", multiDecorate);
    v("zoom", zoom)("floor", floor)("torch", torch)("baseResource", baseResource)("baseObstacle",
                                                                                  baseObstacle);
    v("baseBarrel", baseBarrel)("fromKey", fromKey)("partyCoinDropRate", partyCoinDropRate);
    // The blocks are what GetBlock and GetBlocks search by type when the rooms are decorated.
    v("lockedTalk", lockedTalk)("blocks", blocks);
}

void WdApBpSketchCave::fields(rec::Fields& v) { v("option", option); }
void BpStaticOption::fields(rec::Fields& v) {
    v("width", width)("height", height)("seed", seed)("profiles", profiles)("cliffs", cliffs);
}
void WdApBpSketchStatic::fields(rec::Fields& v) { v("option", option); }

void WdApLight::fields(rec::Fields& v) {
    v("cam", cam)("lightDawn", lightDawn)("lightDay", lightDay)("lightSunset", lightSunset);
    v("lightNight", lightNight);
}
void WdPaintProfileInfo::fields(rec::Fields& v) { v("profile", profile)("score", score); }
void WdApPainters::fields(rec::Fields& v) { v("profiles", profiles); }
// cost is also what rate() returns, the number offered for the weighted draw of the weather.
void WdApWeatherData::fields(rec::Fields& v) { v("type", type)("cost", cost); }
void WdApWeather::fields(rec::Fields& v) { v("weathers", weathers); }

void WdApRoomFundamental::fields(rec::Fields& v) { v("profile", profile)("order", order)("index", index); }
void WdApRoomNormal::fields(rec::Fields& v) {
    v("profile", profile)("rarity", rarity)("rarityStandalone", rarityStandalone);
}
void WdApRoomOptional::fields(rec::Fields& v) { v("profile", profile)("rarity", rarity); }
void WdApRoomFundamentals::fields(rec::Fields& v) { v("rooms", rooms); }
void WdApRoomOptionals::fields(rec::Fields& v) {
    v("conditions", conditions)("rooms", rooms)("minCount", minCount)("maxCount", maxCount);
}
void WdApRoomNormals::fields(rec::Fields& v) { v("rooms", rooms); }

// Each class derived from WdApBlock has its line here; plain parts such as WdApTorch have none, as
// they sit inside a profile or block.
BLOCK(WdApBpSketchCave, "Profile/BpSketch");
BLOCK(WdApBpSketchStatic, "Profile/BpStatic");
BLOCK(WdApLight, "Light");
BLOCK(WdApPainters, "Painters");
BLOCK(WdApRoomFundamentals, "Room/Fundamentals");
BLOCK(WdApRoomOptionals, "Room/Optionals");
BLOCK(WdApRoomNormals, "Room/Normals");
BLOCK(WdApWeather, "Weather");
