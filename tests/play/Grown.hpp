#pragma once
#include "game/area/WdArtifactService.hpp"
#include "game/units/WdPet.hpp"
#include "game/units/WdPetService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "tests/play/Adventurer.hpp"

/// What a player of ordinary diligence has when he beats an act, and so when he comes to the next one.
struct Grown {
    int pickaxe;
    std::map<int, int> buildings;  // code and level
    std::vector<int> trades;       // learned after those of the act before
    std::vector<int> artifacts;    // worn

    static const Grown& after(int act) {
        static const std::vector<Grown> acts{
            {1, {}, {}, {}},
            {1, {{1, 1}, {2, 1}, {6, 1}, {9, 1}}, {1, 6, 9, 2, 93, 32, 10}, {201}},
            {2,
             {{1, 1}, {2, 1}, {6, 1}, {9, 1}, {3, 1}, {10, 1}, {4, 1}},
             {4, 3, 94, 96, 95, 33, 70},
             {201, 205, 213, 216}},
            {3,
             {{1, 1}, {2, 1}, {6, 2}, {9, 1}, {3, 1}, {10, 1}, {4, 1}, {12, 1}, {5, 1}, {8, 1}},
             {64, 12, 5, 98, 8, 71, 42},
             {201, 205, 213, 216, 214, 202}},
            {4,
             {{1, 1}, {2, 1}, {6, 2}, {9, 2}, {3, 1}, {10, 2}, {4, 1}, {12, 1}, {5, 1}, {8, 1}, {11, 1}},
             {65, 11, 74},
             {201, 205, 213, 216, 214, 202}}};
        return acts.at(size_t(act));
    }
};

/// Begins at home, on the evening before any way down, with what he has by then.
class Homecomer : public Adventurer {
  public:
    Homecomer() { scenes = false; }
    static int lastFloor(int act) { return act == 1 ? 5 : act == 4 ? 8 : 6; }
    void openVillage(int act) {
        openArea(WdAreaKey::village);
        WdPlayerEntity& player = *world().player();
        const Grown& grown = Grown::after(act);
        player.pickaxeLevel = grown.pickaxe;
        for (int i = 0; i <= act; ++i)
            for (int no : Grown::after(i).trades) player.AddUnlockedInScenario(no);
        WdVec place(6, 20);
        for (const auto& [code, level] : grown.buildings)
            BeanContainer::GetBean<WdBuildingService>()
                ->NewBuilding(WdAreaKey::village, code, place = place + WdVec(4, 0))
                ->level = level;
        for (int code : grown.artifacts) {
            if (!BeanContainer::GetBean<WdArtifactService>()->GetArtifact(code))
                BeanContainer::GetBean<WdArtifactService>()->NewArtifact(code);
            BeanContainer::GetBean<WdPlayerService>()->EquipArtifact(code);
        }
        if (act > 0) {
            auto scud = make<WdPet>(BeanContainer::GetBean<WdPetService>()->NewPet(1, 1, 1, hero().pos()));
            scud->Boot(world());
            hero().entity->AddPet(scud->no());
            world().AddPet(scud);
        }
        // All that opens doors
        for (int code : {424, 425, 426, 427, 831, 832, 833, 834, 835, 836, 837, 838})
            materials->AddToChest(code, 1, false);
    }
};
