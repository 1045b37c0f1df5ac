#pragma once
#include "game/areagen/BluePrint.hpp"

ENUM(BpMapType, Cave, Room)

/// How a cave is sketched.
struct BpSketchOption : Object {
    BpMapType mapType = BpMapType::Cave;  // Room: plain rectangles
    int roomCount = 12;
    int roomSize = 6;
    float addingLineRate = 0.2f;  // links beyond the necessary ones, as a share of the rooms
    float roomNoiseRate = 0.45f;
    float corridorNoiseRate = 0.5f;
    float emptyRoomRate = 0.25f;
    float roomDistance = 1.45f;  // in room sizes
    bool extendRoom = false;
    int smoothing = 5;
    int mapPadding = 6;
    int seed = 0;  // 0: another map every time
    std::vector<BpCliff> cliffs;
    std::vector<int> fillGroup;  // enclosed regions that become floor

    Ref<BpSketchOption> Clone() const { return make<BpSketchOption>(*this); }
    void fields(rec::Fields& v);
};
