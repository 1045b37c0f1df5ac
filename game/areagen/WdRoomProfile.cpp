/*
 * Reads the text grids in room profiles and turns them into map cells, room rectangles and packs
 * of enemies. Both kinds of grid go through Trim and Split, but GetCells turns the lines over so
 * that row 0 is the lowest, while Parse keeps their order. Faulty cells throw, whereas a faulty
 * formation is logged and yields fewer marks or none. GetEnemies builds on Parse and gives each
 * mark an enemy code. The second half lists the fields of the blocks and registers them by name.
 */
#include "game/areagen/WdRoomProfile.hpp"

#include <charconv>

#include "game/base/BlockMenu.hpp"

// Answers a view into the same characters, so the text has to outlive it. Text of nothing but
// blanks gives an empty view.
static std::string_view Trim(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n\f\v";
    size_t first = text.find_first_not_of(blanks);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

/// Pieces between the separators, also empty ones.
static std::vector<std::string_view> Split(std::string_view text, std::string_view separators) {
    std::vector<std::string_view> pieces;
    for (size_t begin = 0;;) {
        // Each separator counts by itself: "1  2" with two blanks gives "1", an empty piece and
        // "2". Empty text gives one empty piece, so callers can count on at least one.
        size_t end = text.find_first_of(separators, begin);
        // For the last piece `end` is npos; the length is then far too large and substr cuts it at
        // the end of the text.
        pieces.push_back(text.substr(begin, end - begin));
        if (end == text.npos) return pieces;
        begin = end + 1;
    }
}

std::map<int, WdApSimpleTile> TilesByCode(const std::vector<WdApSimpleTile>& tiles) {
    std::map<int, WdApSimpleTile> byCode;
    // emplace leaves an entry that is already there alone and answers false, which is how a
    // repeated code shows.
    for (const WdApSimpleTile& tile : tiles)
        if (!byCode.emplace(tile.code, tile).second)
            throw std::invalid_argument(str("tile code ", tile.code, " is there twice"));
    return byCode;
}

// --- Grids of cells

std::vector<std::vector<int>> WdRpTilemapCells::GetCells() const {
    std::vector<std::vector<int>> rows;
    // Trimming first lets the text start and end with line breaks. A blank line in the middle
    // still throws, as does text without any numbers, because Split then hands on one empty piece.
    for (std::string_view line : Split(Trim(lines), "\n")) {
        auto& row = rows.emplace_back();
        // Trimming the line also takes off the '\r' of a Windows line break, which would otherwise
        // stick to the last number.
        for (std::string_view piece : Split(Trim(line), " \t")) {
            int value = 0;
            auto [end, error] = std::from_chars(piece.data(), piece.data() + piece.size(), value);
            // The number has to fill the whole piece: "3x" stops early, "+3" doesn't parse and a
            // value too large for int sets the error. Two blanks in a row give an empty piece and
            // are refused as well.
            if (piece.empty() || error != std::errc{} || end != piece.data() + piece.size())
                throw std::invalid_argument(
                    str("line ", rows.size(),
                        " of the cells: expected whole numbers and single blanks, found \"", piece, '"'));
            row.push_back(value);
        }
    }
    // After this rows[y][x] has y growing upwards: "0 1" above "2 0" gives rows[0] = {2, 0}. It
    // has to follow the loop, since the message takes its line number, counted from the top, from
    // rows.size().
    std::reverse(rows.begin(), rows.end());
    return rows;
}

RectInt WdRpTilemapCells::GetRoomRect() const {
    // A rectangle from the profile, or from an earlier call, wins over the cells. After a change
    // to `lines` the old one would still be answered until its width is set back to 0.
    if (rect.width >= 1) return rect;
    // The lower bounds start above and the upper ones at the bottom of what a grid is expected to
    // hold, so the first cell found sets them. The grid needs at least one cell other than 0 for a
    // usable rectangle.
    int x0 = 999, y0 = 999, x1 = 0, y1 = 0;
    auto rows = GetCells();
    for (int y = 0; y < int(rows.size()); ++y) {
        for (int x = 0; x < int(rows[y].size()); ++x) {
            // Numbers below 0 count as part of the room here, though GetCellsIn doesn't draw on
            // them.
            if (rows[y][x] == 0) continue;
            x0 = std::min(x0, x);
            y0 = std::min(y0, y);
            x1 = std::max(x1, x);
            y1 = std::max(y1, y);
        }
    }
    // Both ends belong to the room, hence the + 1: cells from x = 2 to x = 5 make a width of 4.
    return rect = {x0, y0, x1 - x0 + 1, y1 - y0 + 1};
}

std::map<int, WdApSimpleTile> WdRpTilemap::GetTiles() const { return TilesByCode(tiles); }

std::vector<WdVecInt> WdRpTilemap::GetCellsIn(const BpRoom& room) const {
    // The grid's own corner lies on the room's corner, so empty columns and rows at its edge count
    // too. In a room at (10, 20) the grid cell (2, 1) lands on (12, 21).
    const WdVecInt origin = room.rect.leftBottom().Round();
    const auto rows = GetCells();
    std::vector<WdVecInt> drawn;
    for (int y = 0; y < int(rows.size()); ++y)
        for (int x = 0; x < int(rows[y].size()); ++x)
            if (rows[y][x] > 0) drawn.push_back(origin + WdVecInt{x, y});
    return drawn;
}

// --- Formations

std::vector<WdRpEnemyMark> WdRpEnemyFormation::Parse() const {
    constexpr size_t size = 7;
    std::vector<WdRpEnemyMark> marks;
    // A line break has to be a single character. With "\r\n" there would be an empty piece between
    // every two lines, so 7 lines would come out as 13 pieces and be refused.
    auto rows = Split(Trim(formation.lines), "\n\r");
    if (rows.size() != size) {
        log::error("invalid formation: " + key);
        return marks;
    }
    for (size_t y = 0; y < size; ++y) {
        // The line isn't trimmed by itself, so a blank at the end of an inner line makes an eighth
        // piece.
        auto pieces = Split(rows[y], " \t");
        if (pieces.size() != size) {
            log::error("invalid formation: " + key);
            // The marks of the lines before this one are still returned.
            return marks;
        }
        for (size_t x = 0; x < size; ++x) {
            // Only the first character counts, and an empty piece between two blanks stands for
            // nobody.
            char mark = pieces[x].empty() ? '0' : pieces[x].front();
            // The mark '1' becomes 0 and '2' becomes 1. The position is column and line, from 0 to
            // 6, with the first line at y = 0.
            if (mark != '0') marks.push_back({mark - '1', {float(x), float(y)}});
        }
    }
    return marks;
}

static int CountKinds(const std::vector<WdRpEnemyMark>& marks) {
    std::set<int> kinds;
    for (const WdRpEnemyMark& mark : marks) kinds.insert(mark.codeHolder);
    return int(kinds.size());
}

int WdRpEnemyFormation::GetUnitCount() const { return CountKinds(Parse()); }

std::vector<WdRpEnemyFormation::Enemy> WdRpEnemyFormation::GetEnemies(const std::vector<int>& codes,
                                                                      int maxMainCount,
                                                                      WdRandom& random) const {
    const auto marks = Parse();
    const int kinds = CountKinds(marks), count = int(codes.size());
    if (count == 0) throw std::invalid_argument("no enemies for formation " + key);
    std::map<int, int> codeOf;  // of a mark
    // With a single kind of mark any of the codes may be drawn, and all marks get the same one.
    // Only index 0 is filled, so that kind has to be the mark 1.
    if (kinds == 1) {
        codeOf[0] = codes[size_t(random.NextInt(count))];
    } else {
        // A formation without marks has 0 kinds and comes here as well, so it needs two codes too.
        if (count < 2) throw std::invalid_argument("one kind of enemy is too few for formation " + key);
        codeOf[0] = codes[0];
        // Drawn once for the whole pack, from all codes but the first. With codes 7, 8 and 9 the
        // marks 1 become 7 and the marks 2 all become 8 or all become 9.
        codeOf[1] = codes[size_t(1 + random.NextInt(count - 1))];
    }
    std::vector<Enemy> enemies;
    int mainCount = 0;
    for (WdRpEnemyMark mark : marks) {
        // A mark 3 is left out here when there are two codes. With three codes it gets past this
        // check and throws below, because codeOf has only the entries 0 and 1.
        if (mark.codeHolder >= count) {
            log::error("Not enough enemy code list");
            continue;
        }
        // Marks 1 beyond the limit turn into marks 2, in the order Parse found them: with a limit
        // of 1, three marks 1 give one main enemy and two others. With one kind codeOf has no
        // entry 1, so the limit doesn't hold then.
        if (mark.codeHolder == 0 && kinds > 1 && mainCount >= maxMainCount) mark.codeHolder = 1;
        if (mark.codeHolder == 0) ++mainCount;
        auto code = codeOf.find(mark.codeHolder);
        if (code == codeOf.end())
            throw std::invalid_argument("formations have the marks 1 and 2, not " + key);
        enemies.push_back({code->second, mark.pos});
    }
    return enemies;
}

const WdRpEnemyFormationSet::Formations* WdRpEnemyFormationSet::GetFormation(int count) const {
    // The order has to match the numbers, since count - 1 is the index. The answer points into
    // this set and is good only as long as the set lives.
    const Formations* sets[] = {&formation1, &formation2,  &formation3,  &formation4,
                                &formation5, &formation6,  &formation7,  &formation8,
                                &formation9, &formation10, &formation11, &formation12};
    return count >= 1 && count <= 12 ? sets[count - 1] : nullptr;
}

// --- Fields

void WdRoomProfile::fields(rec::Fields& v) {
    v("id", id)("hasTorch", hasTorch)("hasBaseObstacle", hasBaseObstacle)("hasBaseResource", hasBaseResource);
    v("hasBaseBarrel", hasBaseBarrel)("blocks", blocks);
}
void WdApSimpleTile::fields(rec::Fields& v) { v("code", code)("tile", tile); }
void WdApTile::fields(rec::Fields& v) { v("code", code)("group", group)("tilemap", tilemap)("tile", tile); }
void WdApRoomCondition::fields(rec::Fields& v) { v("type", type)("v1", v1)("v2", v2)("v3Str", v3Str); }

void WdRpTilemapCells::fields(rec::Fields& v) { v("lines", lines)("rect", rect); }
void WdRpResourceSet::fields(rec::Fields& v) { v("minCount", minCount)("maxCount", maxCount); }
void WdRpObstacle::fields(rec::Fields& v) { v("code", code)("rarity", rarity); }
void WdRpObstacleSet::fields(rec::Fields& v) {
    v("obstacles", obstacles)("minCount", minCount)("maxCount", maxCount);
}
void WdRpBarrelReward::fields(rec::Fields& v) {
    // The reward's own fields come from the base; without this call only the rarity would be
    // listed.
    WdUnitRewardValue::fields(v);
    v("rarity", rarity);
}
void WdRpBarrel::fields(rec::Fields& v) { v("code", code)("rewards", rewards)("rarity", rarity); }
void WdRpBarrelSet::fields(rec::Fields& v) {
    v("barrels", barrels)("minCount", minCount)("maxCount", maxCount);
}

void WdRpRoom::fields(rec::Fields& v) { v("markers", markers)("cells", cells); }
void WdRpTilemap::fields(rec::Fields& v) {
    v("tiles", tiles)("tilemap", tilemap)("cells", cells)("keepsFree", keepsFree);
}
void WdRpEdgeTile::fields(rec::Fields& v) { v("tile", tile)("minCount", minCount)("maxCount", maxCount); }

void WdRpObject::fields(rec::Fields& v) {
    v("code", code)("pos", pos)("conditions", conditions)("score", score);
}
void WdRpObjects::fields(rec::Fields& v) { v("objects", objects); }
void WdRpPackObject::fields(rec::Fields& v) { v("code", code)("pos", pos)("value", value); }
void WdRpPackObjects::fields(rec::Fields& v) { v("objects", objects); }
void WdRpDiceObject::fields(rec::Fields& v) { v("rate", rate)("target", target); }
void WdRpRandomObject::fields(rec::Fields& v) { v("objects", objects); }
void WdRpTrap::fields(rec::Fields& v) { v("code", code)("pos", pos)("value", value); }
void WdRpTraps::fields(rec::Fields& v) { v("traps", traps); }
void WdRpSwitch::fields(rec::Fields& v) { v("code", code)("pos", pos)("switchValue", switchValue); }
void WdRpDropMaterial::fields(rec::Fields& v) { v("code", code)("pos", pos); }

void WdRpGate::fields(rec::Fields& v) {
    v("gate", gate)("keyRequired", keyRequired)("ignoreEnterCheck", ignoreEnterCheck)("direction", direction);
    v("hasWings", hasWings)("target", target)("area", area);
}
void WdRpGateDownStair::fields(rec::Fields& v) {
    v("gate", gate)("keyRequired", keyRequired)("ignoreEnterCheck", ignoreEnterCheck)("area", area)("pos",
                                                                                                    pos);
    v("target", target);
}
void WdRpGateUpStair::fields(rec::Fields& v) {
    // The place is called `position` here and `pos` in the down stair, so data can't be moved
    // between the two as it is.
    v("gate", gate)("autoPosition", autoPosition)("isLocked", isLocked)("position", position)("area", area);
    v("target", target);
}
void WdRpGatePortal::fields(rec::Fields& v) {
    v("gate", gate)("value", value)("pos", pos)("conditions", conditions);
}
void WdRpGateWaypoint::fields(rec::Fields& v) { v("gate", gate)("area", area)("pos", pos); }
void WdRpBossGateInside::fields(rec::Fields& v) { v("gate", gate)("pos", pos); }
void WdRpBossGateOutside::fields(rec::Fields& v) { v("gate", gate)("keyRequired", keyRequired); }

void WdRpGoldChestValue::fields(rec::Fields& v) { v("from", from)("to", to); }
void WdRpPartyGates::fields(rec::Fields& v) { v("hasWall", hasWall); }
void WdRpPartyRewardsPlate::fields(rec::Fields& v) { v("code", code); }
void WdRpPartyFinalChest::fields(rec::Fields& v) { v("gold", gold); }
void WdRpChestValue::fields(rec::Fields& v) {
    WdUnitRewardValue::fields(v);
    v("dropRate", dropRate);
}
void WdRpChest::fields(rec::Fields& v) {
    v("code", code)("pos", pos)("rewards", rewards)("receiveAll", receiveAll)("rewardMin", rewardMin);
    v("rewardMax", rewardMax)("locked", locked)("conditions", conditions)("canLeaf", canLeaf);
}
void WdRpChests::fields(rec::Fields& v) { v("chests", chests)("selectOne", selectOne); }
void WdRpGoldChest::fields(rec::Fields& v) { v("code", code)("pos", pos)("reward", reward); }

void WdRpResources::fields(rec::Fields& v) { v("resourceSet", resourceSet); }
void WdRpResourceCtReward::fields(rec::Fields& v) { v("code", code)("pos", pos)("rewards", rewards); }
void WdRpRegenResources::fields(rec::Fields& v) { v("resources", resources); }
void WdRpObstacles::fields(rec::Fields& v) { v("obstacles", obstacles); }
void WdRpBarrels::fields(rec::Fields& v) { v("barrels", barrels); }

void WdRpEnemy::fields(rec::Fields& v) { v("code", code)("pos", pos)("lifeBoost", lifeBoost); }
void WdRpEnemies::fields(rec::Fields& v) { v("enemies", enemies); }
void WdRpBoss::fields(rec::Fields& v) { v("bosses", bosses); }
void WdRpFormation::fields(rec::Fields& v) { v("lines", lines); }
void WdRpEnemyFormation::fields(rec::Fields& v) { v("key", key)("formation", formation); }
// One more size would need a member, an entry here, and both an entry and a higher limit in
// GetFormation.
void WdRpEnemyFormationSet::fields(rec::Fields& v) {
    v("formation1", formation1)("formation2", formation2)("formation3", formation3)("formation4", formation4);
    v("formation5", formation5)("formation6", formation6)("formation7", formation7)("formation8", formation8);
    v("formation9", formation9)("formation10", formation10)("formation11", formation11);
    v("formation12", formation12);
}
void WdRpRandomEnemyFormation::fields(rec::Fields& v) { v("formations", formations); }
void WdRpNpc::fields(rec::Fields& v) { v("code", code)("condition", condition)("pos", pos); }
void WdRpNpcs::fields(rec::Fields& v) { v("npcs", npcs); }
void WdRpBuilding::fields(rec::Fields& v) { v("code", code)("pos", pos)("condition", condition); }
void WdRpBuildings::fields(rec::Fields& v) { v("buildings", buildings); }

PROFILES(WdRoomProfile, "World/Act/Room");

// The names don't follow the classes: WdRpRoom goes by "Static/Room" and WdRpRandomObject by
// "RandomObjects". Renaming a class therefore doesn't call for another text here.
BLOCK(WdRpRoom, "Static/Room");
BLOCK(WdRpTilemap, "Tilemap");
BLOCK(WdRpEdgeTile, "EdgeTile");
BLOCK(WdRpObjects, "Objects");
BLOCK(WdRpPackObjects, "Pack Objects");
BLOCK(WdRpDiceObject, "DiceObject");
BLOCK(WdRpRandomObject, "RandomObjects");
BLOCK(WdRpTraps, "Traps");
BLOCK(WdRpSwitch, "Switch");
BLOCK(WdRpDropMaterial, "DropMaterial");
BLOCK(WdRpGate, "Gate");
BLOCK(WdRpGateDownStair, "GateDownStair");
BLOCK(WdRpGateUpStair, "GateUpStair");
BLOCK(WdRpGatePortal, "GatePortal");
BLOCK(WdRpGateWaypoint, "GateWaypoint");
BLOCK(WdRpBossGateInside, "BossGateInside");
BLOCK(WdRpBossGateOutside, "BossGateOutside");
BLOCK(WdRpPartyGates, "WdRpPartyGates");
BLOCK(WdRpPartyRewardsPlate, "WdRpPartyRewardsPlate");
BLOCK(WdRpPartyFinalChest, "PartyFinalChest");
BLOCK(WdRpChests, "Chests");
BLOCK(WdRpGoldChest, "GoldChest");
BLOCK(WdRpResources, "Resources");
BLOCK(WdRpResourceCtReward, "ResourceCtReward");
BLOCK(WdRpRegenResources, "RegenResources");
BLOCK(WdRpObstacles, "Obstacles");
BLOCK(WdRpBarrels, "Barrels");
BLOCK(WdRpEnemies, "Enemies");
BLOCK(WdRpBoss, "Boss");
BLOCK(WdRpEnemyFormation, "EnemyFormation");
BLOCK(WdRpEnemyFormationSet, "EnemyFormationSet");
BLOCK(WdRpRandomEnemyFormation, "RandomEnemyFormation");
BLOCK(WdRpNpcs, "Npcs");
BLOCK(WdRpBuildings, "Buildings");
