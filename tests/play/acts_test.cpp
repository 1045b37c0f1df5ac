// The acts after the first, played by somebody who has grown as far as their story takes him.
#include "game/area/WdArtifactService.hpp"
#include "game/units/WdPet.hpp"
#include "game/units/WdPetService.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/world/WdHistoryService.hpp"
#include "tests/play/Adventurer.hpp"

namespace {
struct Grown {
    int act;
    int pickaxe;
    std::map<int, int> buildings;  // code and level
    std::vector<int> trades;       // learned
    std::vector<int> artifacts;    // worn
};

/// Who hurts the hero how much, for who looks after the balance.
struct Toll : Object {
    WdUnitKey hero;
    std::map<std::string, int> by;
    void OnAttack(Ref<WdDamageSet> hit) {
        for (const WdDamage& damage : hit->damages) {
            if (damage.to != hero) continue;
            const Ref<WdUnit> from =
                BeanContainer::GetBean<WorldService>()->world->area->GetUnit(damage.from);
            by[from ? str(from->key().type, '-', from->code()) : "effects"] += int(damage.amount);
        }
    }
};

class ActsTest : public Adventurer, public testing::WithParamInterface<Grown> {
  public:
    Ref<Toll> toll = make<Toll>();
    ActsTest() { scenes = false; }

    /// REST=1: drinks something before he goes on, to see the last floors more often.
    void onCleared() override {
        if (std::getenv("REST")) hero().entity->stats.RecoverAll();
    }
    void run() {
        toll->by.clear();
        Adventurer::run();
        std::cout << "hurt by";
        for (const auto& [who, amount] : toll->by) std::cout << ' ' << who << ':' << amount;
        std::cout << std::endl;
    }
    /// At home, the evening before the first way down.
    void openVillage(const Grown& grown) {
        if (const char* seed = std::getenv("SEED")) Random::seed(uint64_t(std::atoi(seed)));
        openArea(WdAreaKey::village);
        world().eventBus->onAttack.Add(toll.get(), &Toll::OnAttack);
        toll->hero = hero().key();
        WdPlayerEntity& player = *world().player();
        player.pickaxeLevel = grown.pickaxe;
        for (int no : grown.trades) player.AddUnlockedInScenario(no);
        WdVec place(6, 20);
        for (const auto& [code, level] : grown.buildings) {
            BeanContainer::GetBean<WdBuildingService>()
                ->NewBuilding(WdAreaKey::village, code, place = place + WdVec(4, 0))
                ->level = level;
        }
        for (int code : grown.artifacts) {
            if (!BeanContainer::GetBean<WdArtifactService>()->GetArtifact(code))
                BeanContainer::GetBean<WdArtifactService>()->NewArtifact(code);
            BeanContainer::GetBean<WdPlayerService>()->EquipArtifact(code);
        }
        auto scud = make<WdPet>(BeanContainer::GetBean<WdPetService>()->NewPet(1, 1, 1, hero().pos()));
        scud->Boot(world());
        hero().entity->AddPet(scud->no());
        world().AddPet(scud);
        // All that opens doors
        for (int code : {424, 425, 426, 427, 831, 832, 833, 834, 835, 836, 837, 838})
            materials->AddToChest(code, 1, false);
    }
};
}  // namespace

/// FAIR=1 RUNS=5 SEED=2: how far does he get by himself, and who stops him?
TEST_P(ActsTest, CanBePlayedToTheEnd) {
    Engine::renderInterval = 0;
    const bool fair = std::getenv("FAIR");
    const int runs = std::getenv("RUNS") ? std::atoi(std::getenv("RUNS")) : 1;
    for (int i = 0; i < runs && !HasFatalFailure(); ++i) {
        openVillage(GetParam());
        bottomless = !fair;
        enter(GetParam().act, 1);
        run();
    }
    if (!fair) EXPECT_EQ(deepest, GetParam().act == 1 ? 5 : GetParam().act == 4 ? 8 : 6);
    Engine::renderInterval = 1;
}

INSTANTIATE_TEST_SUITE_P(
    Story, ActsTest,
    testing::Values(
        Grown{1, 1, {{1, 1}}, {1}, {}},
        Grown{2,
              2,
              {{1, 1}, {2, 1}, {6, 1}, {10, 1}, {9, 1}, {3, 1}},
              {1, 6, 4, 2, 9, 5, 32, 10, 64, 3, 33},
              {201, 205}},
        Grown{3,
              3,
              {{1, 1}, {2, 1}, {6, 2}, {10, 2}, {9, 1}, {3, 1}, {5, 1}, {4, 1}, {12, 1}},
              {1, 6, 4, 2, 9, 5, 32, 10, 64, 3, 33, 12, 8, 93, 94, 95, 96, 70, 71},
              {201, 205, 216, 213}},
        Grown{4,
              4,
              {{1, 1}, {2, 1}, {6, 2}, {10, 2}, {9, 2}, {3, 1}, {5, 1}, {4, 1}, {12, 2}, {11, 1}, {8, 1}},
              {1,  6,  4,  2,  9,  5,  32, 10, 64, 3,  33, 12, 8, 42,
               11, 93, 94, 95, 96, 70, 71, 98, 76, 77, 65, 80, 74},
              {201, 205, 216, 213, 214, 212}}),
    [](const auto& about) { return str("Act", about.param.act); });
