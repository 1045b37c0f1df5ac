#pragma once
#include "game/units/WdQuestService.hpp"
#include "tests/play/Mortal.hpp"

/// Lives in the village between his runs: learns, builds, improves, does errands and wears his curios. He has
/// one wish after the other and saves for the first that he can't pay.
class Settler : public Mortal {
  public:
    using Mortal::Mortal;
    std::set<int> missing;  // raw materials, for the first wish that has to wait

    void settle() {
        gather();
        talkToAll();
        learnAll();
        missing.clear();
        for (const auto& [code, level] : wishes) improve(code, level);
        for (const auto& [no, npc] : area().npcs)
            if (const Ref<RuleQuest> errand = npc->quest ? rules->quests.find(npc->quest->code) : nullptr)
                if (errand->type == WdQuestReqType::Material)
                    provideAll({WdMaterialEntity::Build(errand->v1Int(), errand->v2Int())});
        for (const auto& curio : AutoWired<WdArtifactService>()->GetArtifacts())
            if (!std::ranges::count(world().player()->artifacts, curio->code) &&
                player->GetRemainSlot(rules->artifacts.at(curio->code)->category) > 0)
                player->EquipArtifact(curio->code);
        talkToAll();
        leaveGarden();
        // Who has all the colours sorts them, too
        if (atChest(831) && atChest(837) && !world().pets.empty() && !atChest(427))
            for (int code : {838, 427}) materials->AddToChest(code, 1, false);
    }

  private:
    using Recipe = std::vector<Ref<WdMaterialEntity>>;
    AutoWired<WdPlayerService> player;
    AutoWired<WdBuildingService> builders;

    bool knows(int node) const { return world().player()->IsUnlockedInScenario(node); }
    void learnAll() {
        for (int no : {1,  6,  9,  2,  93, 32, 10, 4,  3,  94, 96, 95, 33, 8,  70, 12, 5, 98,
                       42, 64, 71, 65, 11, 74, 52, 80, 78, 76, 77, 99, 18, 82, 83, 75, 7, 20})
            if (world().player()->remainUnlockPoint > 0 && !knows(no))
                player->UnlockInScenarioPaid(*rules->unlocks.at(no));
    }
    /// Buildings, 0 for the pickaxe, and the level that he wants.
    static constexpr std::pair<int, int> wishes[] = {{1, 1},  {2, 1},  {6, 1},  {9, 1},  {3, 1},  {10, 1},
                                                     {0, 2},  {4, 1},  {12, 1}, {0, 3},  {5, 1},  {6, 2},
                                                     {8, 1},  {10, 2}, {0, 4},  {9, 2},  {11, 1}, {5, 2},
                                                     {12, 2}, {8, 2},  {0, 5},  {11, 2}, {18, 1}, {18, 2}};
    void improve(int code, int level) {
        const auto houses = builders->GetBuildingsByCode(code == 0 ? 3 : code);
        const int now = code == 0        ? world().player()->pickaxeLevel
                        : houses.empty() ? 0
                                         : houses.front()->level;
        if (now != level - 1 || (code == 0 ? houses.empty() : !knows(code))) return;
        const Recipe& price = code == 0    ? rules->pickaxes.at(level)->recipe
                              : level == 1 ? rules->buildings.at(code)->recipe
                                           : rules->GetBuildingLevelUpRule(code, level)->recipe;
        if (!provideAll(price)) return;
        if (code == 0) {
            player->ReqPickaxeLevelUp();
        } else if (level == 2) {
            builders->ReqLevelUpBuilding(*houses.front());
        } else if (materials->ReduceMaterialAtChest(price)) {  // it stands when he comes home again
            const WdVec place(6 + 4 * float(builders->GetAllBuildings().size()), 20);
            builders->NewBuilding(WdAreaKey::village, code, place);
        }
    }
    /// Makes what is missing of all this at once, without the walks to the benches.
    bool provideAll(const Recipe& recipe) {
        std::map<int, int> price;
        for (const auto& line : recipe) {
            const Ref<RuleUnlock> trade = rules->GetUnlockRule(WdResourceType::Material, line->code);
            if (trade && !knows(trade->no)) return false;
            const int lacks = line->amount - atChest(line->code);
            if (lacks > 0)
                for (const auto& [raw, n] : rules->GetRawMat(line->code, lacks)) price[raw] += n;
        }
        // The kiln makes cinders
        if (const int cinders = price[13] - atChest(13);
            cinders > 0 && !builders->GetBuildingsByCode(2).empty())
            price[13] -= cinders, price[21] += 2 * cinders;
        std::set<int> lacks;
        for (const auto& [raw, n] : price) {
            if (n > 0 && missing.contains(raw)) return false;
            if (atChest(raw) < n) lacks.insert(raw);
        }
        if (missing.empty()) missing = lacks;
        if (!lacks.empty()) return false;
        for (const auto& [raw, n] : price)
            if (n > 0) materials->ReduceMaterialAtChest(raw, n);
        for (const auto& line : recipe)
            if (const int made = line->amount - atChest(line->code); made > 0)
                materials->AddToChest(line->code, made, false);
        return true;
    }
};
