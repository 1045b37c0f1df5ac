#pragma once
#include <typeindex>

#include "game/base/BeanContainer.hpp"
#include "game/scenery/WdAreaPainters.hpp"

class SoundService;
class WdArea;
class WdAreaService;
class WdHistoryService;
class WdTileLights;
class WorldService;

/// Turns the map of the current area into the tile layers of the scene, and starts its music.
class WdAreaPainter : public Component {
    AutoWired<WdAreaService> areaService;
    AutoWired<SoundService> soundService;
    AutoWired<WdHistoryService> historyService;
    AutoWired<WorldService> worldService;

  public:
    Ref<TileLayer> floor, deco, deck, bluff, wall, billboard, darkArea;  // authored
    Ref<TileLayer> surroundings;   // authored: goes on where the map ends
    Ref<WdTileLights> tileLights;  // authored
    Ref<WdArea> area;
    Ref<WdAreaProfile> profile;  // of the area

    void Paint(WdArea& area);
    /// The paint profile that was drawn for the area when it was built. One that doesn't exist any more is
    /// replaced by the first; none for an area without painters.
    static Ref<WdPaintProfile> GetPaintProfile(const WdArea& area, const WdAreaProfile& profile);
    /// Path of the area's music at this hour, or empty.
    std::string GetBgm() const;
    /// The hour has changed, or somebody has fallen. What plays over the area, as a book's tune, goes on.
    void RefreshBgm();
    void Clear();

    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    template <class Block>
    using Handlers = std::map<std::type_index, std::function<void(const Block&)>>;
    void PaintArea();
    void PlayBgm();
    bool IsHomecoming() const;
    void PaintRooms();
    void PaintSurroundings();
    void PaintEdgeTilemap(const WdRpEdgeTile& block);

    WdTilemaps tilemaps;
    Handlers<WdPpBlock> ppPainters;
    Handlers<WdRpBlock> rpPainters;
    Ref<BpRoom> room;     // being painted
    std::string lastBgm;  // that the area has begun
};
