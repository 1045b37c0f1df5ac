#pragma once
#include <set>

#include "game/areagen/BpSketchOption.hpp"
#include "game/areagen/Triangulation.hpp"

/// Draws the floor of a dungeon: rooms on a spiral, corridors between them, and what grows in between. The
/// same option with a seed gives the same map for ever, so the order of all draws stays as it is.
class BluePrintSketcher {
    static constexpr int width = 128, height = 128;

    struct DgRoomEdge {
        Ref<BpRoom> from, to;
        float distance = 0;
        int key() const { return from->no * 1000 + to->no; }
    };

    Ref<BpSketchOption> option;
    WdRandom random{0};
    Ref<BpMap> map;
    Ref<Grid<int>> corMap;  // of a corridor tile: the room it leads to
    std::vector<Vec2> roomSeeds;
    std::vector<Ref<BpRoom>> rooms;
    std::vector<Ref<BpCorridor>> corridors;
    std::vector<DgRoomEdge> delaunay, mst;
    std::vector<DgRoomEdge> edges;  // those that become corridors
    std::set<int> edgeKeys;

  public:
    /// None when no attempt succeeds. An option without a seed gets up to 32 attempts.
    Ref<BluePrint> Build(Ref<BpSketchOption> option);

  private:
    void Reset(int attempt);
    bool Roll(float rate) { return random.NextFloat(1) < rate; }

    void GenerateRoomSeed();
    std::vector<Vec2> SelectRoomSeed();
    void BuildRoom(const std::vector<Vec2>& seeds);
    RectInt FindPlace(Vec2 seed) const;
    void ExtendRooms(bool cutCorners);
    void AddRoomNoise();
    RectInt RandomPart(RectInt strip);
    bool IsFree(RectInt rect) const;
    void Fill(RectInt rect, int no, bool cutCorners);

    void BuildTree();
    void SelectLine();
    bool AddEdge(const DgRoomEdge& edge);
    void BuildCorridor();
    void AddCorridorNoise();
    void CellularAutomataSmoothing();

    Ref<BluePrint> Finish();
    /// The rectangle of all tiles in use, and of the middle.
    RectInt GetUsed() const;
    RectInt GetCrop() const;
    static void ClassifyGroup(BpMap& map);
    static void FillGroup(BpMap& map, const std::vector<int>& groups);
};
