#pragma once
#include "engine/motion/Collider.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdUnit.hpp"

class WorldService;
struct WdEventBus;

/// The units in a circle, by kind, in the order in which they came. Beside a CircleCollider that is a
/// trigger.
class WdUnitRadar : public Component, public WdIUnitRadar, public TriggerHandler {
    AutoWired<WorldService> worldService;

  public:
    using Units = std::vector<Ref<WdUnit>>;

    /// For a new owner: forgets all units and listeners.
    void Boot();
    void SetRange(float radius);
    void Clear();

    EventBusTopic<Ref<WdUnit>>& onUnitEnter() override { return unitEnter; }
    EventBusTopic<Ref<WdUnit>>& onUnitExit() override { return unitExit; }
    const Units& enemies() const override { return of(WdUnitType::Enemy); }
    const Units& heroes() const { return of(WdUnitType::Hero); }
    /// A copy; empty for pets and drops.
    Units GetUnits(WdUnitType type) const { return of(type); }
    Units GetUnits(int types) const override;
    bool Sees(WdVec place) const override;
    /// False for buildings, pets and drops.
    bool IsInRadar(WdUnit& unit) const override;

    // The living unit whose gate is nearest to the point half a unit ahead of `me`; the first one wins ties
    Ref<WdUnit> GetNearestEnemy(WdUnit& me) const override;
    Ref<WdUnit> GetNearestHero(WdUnit& me) const;
    Ref<WdResource> GetNearestResource(WdUnit& me) const override;
    Ref<WdUnit> GetNearestNpc(WdUnit& me) const;
    Ref<WdUnit> GetNearestBuilding(WdUnit& me) const;
    /// `types`: a mask of WdUnitType.
    Ref<WdUnit> GetNearest(WdUnit& me, int types) const;
    Ref<WdHero> GetHero(int no) const;

    void onTriggerEnter(Collider& other) override;
    void onTriggerExit(Collider& other) override;
    void onDisable() override;

    /// The unit that a collider belongs to, or none.
    static Ref<WdUnit> UnitOf(const Collider& collider);

  private:
    static constexpr int kinds = 6;
    static int indexOf(WdUnitType type);
    const Units& of(WdUnitType type) const;
    Ref<WdUnit> nearest(WdUnit& me, const Units& units) const;
    void remove(const Ref<WdUnit>& unit);
    void listen(bool on);
    void OnEnemyActorReturn(Ref<WdEnemy> enemy);
    void OnNpcGone(Ref<WdNpc> npc);
    void OnBuildingDead(Ref<WdBuilding> building);
    void OnObjectDead(Ref<WdObject> object);
    void OnResourceDead(Ref<WdResource> resource);
    void OnAreaTearDown(WdAreaKey area);

    std::array<Units, kinds> units;
    EventBusTopic<Ref<WdUnit>> unitEnter, unitExit;
    int eventRefCount = 0;
    Ref<WdEventBus> bus;  // that it listens to
};

/// Reports heroes that may touch things. Beside a trigger.
class WdHeroRadar : public Component, public TriggerHandler {
  public:
    EventBusTopic<Ref<WdHero>> onHeroEnter, onHeroExit;
    void onTriggerEnter(Collider& other) override;
    void onTriggerExit(Collider& other) override;
};
