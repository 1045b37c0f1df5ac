/*
 * Holds the view factories as plain components and hands them out under their real classes. The
 * getters are templates so that the cast is compiled at the caller, who has included the class by
 * then; here forward declarations are enough. Each getter goes through the(), which checks the
 * class at run time.
 */
#pragma once
#include "game/app/SingletonSceneNode.hpp"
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
class WdUnitFactory : public SingletonSceneNode<WdUnitFactory> {
    AutoWired<WorldService> worldService;

  public:
    // Callers include the class of the factory that they want.
    template <class T = WdHeroFactory>
    T& heroFactory() const {
        // A plain heroFactory() takes T from the default; naming another class has the component
        // checked against that one instead.
        return the<T>(hero);
    }
    template <class T = WdPetFactory>
    T& petFactory() const {
        return the<T>(pet);
    }
    template <class T = WdEnemyFactory>
    T& enemyFactory() const {
        return the<T>(enemy);
    }
    template <class T = WdDropMaterialFactory>
    T& dropMaterialFactory() const {
        return the<T>(dropMaterial);
    }
    template <class T = WdDropItemFactory>
    T& dropItemFactory() const {
        return the<T>(dropItem);
    }
    template <class T = WdResourceFactory>
    T& resourceFactory() const {
        return the<T>(resource);
    }
    template <class T = WdNpcFactory>
    T& npcFactory() const {
        return the<T>(npc);
    }
    template <class T = WdObjectFactory>
    T& objectFactory() const {
        return the<T>(object);
    }
    template <class T = WdBuildingFactory>
    T& buildingFactory() const {
        return the<T>(building);
    }
    template <class T = WdEffectFactory>
    T& effectFactory() const {
        return the<T>(effect);
    }
    /// Of one side. None, and a line in the log, where there is none.
    Ref<WdProjectileAgency> GetProjectileAgency(WdUnitType type) const;

    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    template <class T>
    static T& the(const Ref<Component>& factory) {
        // An empty field and a component of the wrong class both cast to null, so they end in the
        // same message. T must be a complete type here.
        return need(dynamic_cast<T*>(factory.get()), "the scene Factory lacks a factory");
    }
    // Filled through fields(), under these names.
    Ref<Component> hero, pet, enemy, dropMaterial, dropItem, resource, npc, object, building, effect;
    std::vector<Ref<WdProjectileAgency>> projectileAgencies;
    // What lookups use. onCreate copies it from projectileAgencies, so an agency put into that
    // list later isn't found.
    std::map<WdUnitType, Ref<WdProjectileAgency>> prjAgencies;
};
