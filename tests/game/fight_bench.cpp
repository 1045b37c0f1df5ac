// What a frame of a fight takes.
#include "engine/core.hpp"
#include "engine/input/Input.hpp"
#include "game/area/WdArea.hpp"
#include "game/scenery/WdProvingGround.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/views/WdProjectile.hpp"
#include "game/views/WdProjectileAgency.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdDamageSet.hpp"
#include "game/world/WdEventBus.hpp"
#include "tests/game/BenchWorld.hpp"

// Listens on the event bus and counts the attacks, as a sign that there really was a fight.
struct Blows : Object {
    int count = 0;
    void OnAttack(Ref<WdDamageSet>) { ++count; }
};

/// Enemies of many kinds around a hero, all at night, and as many shots in the air as wished. Pictures: 0
/// or 1.
static void Fight(benchmark::State& state) {
    BenchWorld game("Act1_3", 23);
    World& world = game.world();
    WdHero& hero = *world.hero;
    const int codes[] = {100, 105, 110, 115, 205, 230, 305, 320, 505, 610};
    std::vector<Ref<WdEnemy>> enemies;
    for (int i = 0; i < int(state.range(0)); ++i) {
        // Places them on a spiral: each is 2.4 radians further round, and the distance grows with
        // the root of i, from 1 for the first to 4.5 for the fiftieth, so that they stand about
        // evenly.
        const WdVec place = hero.pos() + WdVec(std::cos(float(i) * 2.4f), std::sin(float(i) * 2.4f)) *
                                             (1 + 0.5f * std::sqrt(float(i)));
        enemies.push_back(WdProvingGround::Put(world, codes[size_t(i) % std::size(codes)], place));
        enemies.back()->SetFoundHero(true);
    }
    hero.entity->skills = {{1, 1}, {2, 1}, {4, 1}};
    // Has to follow the change of the entity's skills for the hero to use them.
    hero.RefreshSkills();

    auto agency = WdUnitFactory::instance->GetProjectileAgency(WdUnitType::Enemy);
    std::vector<int> kinds;
    for (const auto& [code, mold] : agency->projectiles) kinds.push_back(code);
    auto attack = make<WdAttack>();
    attack->attacks = {WdStat(WdStatType::PhysicalAttack, 1)};
    attack->cool = attack->attackRate = attack->attackBoost = attack->durationBoost = attack->ricochet = 1;
    std::vector<Ref<WdProjectile>> shots(size_t(state.range(1)));
    size_t next = 0;
    float way = 0;
    auto goOn = [&] {
        // About 314 frames make a full circle.
        way += 0.02f;  // the hero runs in a circle, all others after him
        Input::steer({std::cos(way), std::sin(way)});
        // Everybody is healed before each frame, so that nobody dies and the number of fighters
        // stays the same while time is taken.
        hero.stats()->totalLife = 1e6f;
        for (const Ref<WdEnemy>& enemy : enemies) enemy->stats()->RecoverAll();
        hero.stats()->RecoverAll();
        for (Ref<WdProjectile>& shot : shots) {
            // A shot still in the air keeps its slot; an empty slot, or one whose shot has gone
            // back to the pool, gets a new one.
            if (shot && shot->alive() && !shot->isInPool) continue;
            const float angle = float(++next) * 2.4f;
            const WdVec from = hero.pos() + WdVec(std::cos(angle), std::sin(angle)) * 4;
            shot = agency->Get(kinds[next % kinds.size()]);
            // If the agency has none to give, the slot stays empty and is tried again in the next
            // frame. Shots need at least one enemy to fire them, because of the remainder by their
            // number.
            if (shot) shot->Fire(*enemies[next % enemies.size()], attack, from, from + WdVec(3, 0));
        }
    };
    // Brings the enemies close and fills the air before the clock starts; the listener is added
    // afterwards, so blows count measured frames alone.
    for (int i = 0; i < 120; ++i) goOn(), game.frames(1);
    auto blows = make<Blows>();
    world.eventBus->onAttack.Add(blows.get(), &Blows::OnAttack);
    for (auto _ : state) {
        // Steering, healing and refilling of shots are part of the time measured.
        goOn();
        game.frames(1, int(state.range(2)));
    }
    state.counters["blows"] = blows->count;
    state.counters["enemies"] = double(world.area->enemies.size());
    state.counters["flying"] =
        double(std::ranges::count_if(shots, [](auto& s) { return s && !s->isInPool; }));
}
// The arguments are enemies, shots and pictures. The fixed 600 frames make runs cover the same
// stretch of the fight, a little under two circles of the hero.
BENCHMARK(Fight)
    ->Args({50, 0, 0})
    ->Args({100, 300, 0})
    ->Args({50, 0, 1})
    ->Unit(benchmark::kMillisecond)
    ->Iterations(600);
