/*
 * Paints an area from its profiles: the blocks of its paint first, then those of the rooms, then
 * the strip beyond the map and the tile lights; the music comes last. Blocks reach their painters
 * through two tables keyed by class. onCreate fills these once, and their entries read the current
 * area and room from members when called, so those members must be set before any block is
 * painted. Painting the same area again redraws the tiles but leaves another tune playing.
 */
#include "game/scenery/WdAreaPainter.hpp"

#include "game/app/SoundService.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/scenery/WdTileLights.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdAreaPainter);

void WdAreaPainter::fields(rec::Fields& v) {
    v("floor", floor)("deco", deco)("deck", deck)("bluff", bluff)("wall", wall)("billboard", billboard);
    v("darkArea", darkArea)("surroundings", surroundings)("tileLights", tileLights);
}

/// The entry of a table that calls `paint` with blocks of exactly this class.
template <class Block, class Base, class Paint>
static std::pair<const std::type_index, std::function<void(const Base&)>> Handler(Paint paint) {
    // The cast holds because PaintBlocks looks entries up by the block's own typeid. A class
    // derived from Block has another key and needs its own entry.
    return {typeid(Block), [paint](const Base& block) { paint(static_cast<const Block&>(block)); }};
}

void WdAreaPainter::onCreate() {
    tilemaps = {{WdApTilemap::Floor, floor}, {WdApTilemap::Deco, deco}, {WdApTilemap::Deck, deck},
                {WdApTilemap::Bluff, bluff}, {WdApTilemap::Wall, wall}, {WdApTilemap::Billboard, billboard}};
    // The blueprint is fetched from `area` when a block is painted, not while the tables are
    // filled, so they stay good for later areas.
    auto with = [this](auto paint) {
        return [this, paint](const auto& block) { paint(area->bp(), block, tilemaps); };
    };
    ppPainters = {Handler<WdPpDefaultPaint, WdPpBlock>(with(&WdDefaultAreaPainter::Paint)),
                  Handler<WdPpEdgePaint, WdPpBlock>(with(&WdApEdgePainter::Paint)),
                  Handler<WdPpBillboardPaint, WdPpBlock>(with(&WdApEmptyPainter::Paint)),
                  Handler<WdPpSeaPaint, WdPpBlock>(with(&WdApSeaPainter::Paint)),
                  Handler<WdPpDeckPaint, WdPpBlock>(with(&WdApDeckPainter::Paint))};
    rpPainters = {
        Handler<WdRpTilemap, WdRpBlock>(
            [this](const WdRpTilemap& block) { WdRpTilemapPainter::Paint(*room, block, tilemaps); }),
        Handler<WdRpEdgeTile, WdRpBlock>([this](const WdRpEdgeTile& block) { PaintEdgeTilemap(block); })};
}

void WdAreaPainter::Paint(WdArea& area) {
    // Compared before the member is overwritten. Painting the same area again, as after a pause,
    // only refreshes its music.
    const bool isNew = this->area != &area;
    this->area = &area;
    profile = areaService->GetAreaProfile(area.key());
    PaintArea();
    PaintRooms();
    PaintSurroundings();
    tileLights->Show(*billboard, area.bp().width, area.bp().height);
    isNew ? PlayBgm() : RefreshBgm();
}

Ref<WdPaintProfile> WdAreaPainter::GetPaintProfile(const WdArea& area, const WdAreaProfile& profile) {
    const Ref<WdApPainters> painters = profile.GetBlock<WdApPainters>();
    if (!painters || painters->profiles.empty()) return nullptr;
    size_t index = size_t(area.entity->painterIndex);
    // With three profiles an index of 3 is logged and becomes 0. A negative one turns huge in the
    // cast to size_t and ends here too.
    if (index >= painters->profiles.size()) {
        log::error(str("no paint ", area.entity->painterIndex, " for area ", area.key().ToString()));
        index = 0;
    }
    return painters->profiles[index].profile;
}

template <class Base, class Handlers>
static void PaintBlocks(const std::vector<Ref<Base>>& blocks, const Handlers& painters) {
    for (const Ref<Base>& entry : blocks) {
        // typeid needs the object itself, not its Ref, to find the derived class. Classes without
        // an entry are skipped silently, and later blocks paint over earlier ones.
        const Base& block = *entry;
        if (auto paint = painters.find(typeid(block)); paint != painters.end()) paint->second(block);
    }
}

void WdAreaPainter::PaintArea() {
    // Comes before the check for paint, so that an area without any doesn't keep the last one's
    // tiles.
    Clear();
    const Ref<WdPaintProfile> paint = GetPaintProfile(*area, *profile);
    if (!paint) return;
    PaintBlocks(paint->blocks, ppPainters);
}

void WdAreaPainter::PaintRooms() {
    for (const Ref<BpRoom>& room : area->bp().rooms) {
        if (room->deco.empty()) continue;
        const Ref<WdRoomProfile> roomProfile = areaService->GetRoomProfile(room->deco);
        if (!roomProfile) {
            log::error("no room profile for " + room->deco);
            continue;
        }
        this->room = room;
        PaintBlocks(roomProfile->blocks, rpPainters);
    }
}

/// Water or rock in the corner of the map has no end.
void WdAreaPainter::PaintSurroundings() {
    constexpr int reach = 20;  // of the widest view
    // The corner speaks for the whole rim, so walls and bluffs must be painted by now. With a
    // width of 30, columns -20 to 0 and 29 to 49 are filled, the map's outermost tiles included.
    const Ref<RuleTile> tile = wall->get(1, 1) ? wall->get(1, 1) : bluff->get(1, 1);
    if (!tile) return;
    const int right = area->bp().width - 1, top = area->bp().height - 1;
    for (int y = -reach; y <= top + reach; ++y)
        for (int x = -reach; x <= right + reach; ++x)
            if (x < 1 || y < 1 || x >= right || y >= top) surroundings->set(x, y, tile);
}

void WdAreaPainter::PaintEdgeTilemap(const WdRpEdgeTile& block) {
    const Ref<RuleTile> tile = FindTile(block.tile.tile);
    for (const BpOverlayTile& overlay : area->bp().overlayWalls)
        if (overlay.code == block.tile.code) wall->set(overlay.pos.x, overlay.pos.y, tile);
}

std::string WdAreaPainter::GetBgm() const {
    if (!profile) return "";
    // The first match wins: a party keeps its own tune even at night, and after the ending no
    // village turns to night music.
    if (area->key().IsParty()) return profile->bgm;
    if (historyService->HasActionHistory(WdActionHistoryType::Ending)) return "Bgm/chillout";
    if (IsHomecoming()) return "Bgm/ending";
    const Ref<World> world = worldService->world;
    const bool isNight = world && WdTime::IsNight(world->time.hour);
    return isNight && area->key().IsVillage() ? "Bgm/night" : profile->bgm;
}

/// From the moment when the last cloud gives in until the colours are poured up.
bool WdAreaPainter::IsHomecoming() const {
    static constexpr WdAreaKey underside = WdAreaKey::Build(4, 8);
    if (area->key() == underside) return area->IsCleared();
    return area->key().IsShelter() && historyService->GetClearedLevel(underside) > 0;
}

void WdAreaPainter::PlayBgm() {
    // Kept even when empty: then nothing is played, and RefreshBgm stays idle until a new area is
    // painted.
    lastBgm = GetBgm();
    if (!lastBgm.empty()) soundService->PlayBGM(lastBgm);
}

void WdAreaPainter::RefreshBgm() {
    if (!lastBgm.empty() && soundService->currentBgmPath == lastBgm) PlayBgm();
}

void WdAreaPainter::Clear() {
    for (const auto& [tilemap, layer] : tilemaps) layer->clear();
    darkArea->clear();
    surroundings->clear();
    tileLights->Hide();
}
