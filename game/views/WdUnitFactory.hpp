#pragma once
#include "engine/scene/Component.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/world/WdUnitAction.hpp"

class WdBuildingFactory;
class WdDropItemFactory;
class WdDropMaterialFactory;
class WdEffectFactory;
class WdEnemyFactory;
class WdHeroFactory;
class WdNpcFactory;
class WdObjectFactory;
class WdPetFactory;
class WdProjectileAgency;
class WdResourceFactory;
class WorldService;

/// Where the world gets all its views from. Root of the scene "Factory".
class WdUnitFactory : public Component {
    AutoWired<WorldService> worldService;

  public:
    Ref<Component> hero, pet, enemy, dropMaterial, dropItem, resource, npc, object, building, effect;
    std::vector<Ref<Component>> projectileAgencies;

    WdHeroFactory& heroFactory() const;
    WdPetFactory& petFactory() const;
    WdEnemyFactory& enemyFactory() const;
    WdDropMaterialFactory& dropMaterialFactory() const;
    WdDropItemFactory& dropItemFactory() const;
    WdResourceFactory& resourceFactory() const;
    WdNpcFactory& npcFactory() const;
    WdObjectFactory& objectFactory() const;
    WdBuildingFactory& buildingFactory() const;
    WdEffectFactory& effectFactory() const;
    /// Of one side. None, and a line in the log, where there is none.
    Ref<WdProjectileAgency> GetProjectileAgency(WdUnitType type) const;

    void onCreate() override;
    void fields(rec::Fields& v) override;

    /// The last one made.
    static inline Ref<WdUnitFactory> instance;

  private:
    std::map<WdUnitType, Ref<WdProjectileAgency>> prjAgencies;
};
