/*
 * Gathers the topics through which the parts of a world tell each other what happened, so that a
 * sender needn't know its listeners. The template arguments of a topic are what its listeners
 * receive. Names declared on one line share that signature but are separate topics, and listening
 * to one doesn't bring the others. A topic without arguments only says that something changed; the
 * listener has to look up the new state itself.
 */
#pragma once
// The topics of one world. A new world has a new bus: listeners add themselves when they boot with a world.
#include "engine/core/EventBusTopic.hpp"
#include "game/world/WdAreaKey.hpp"
#include "game/world/WdHistory.hpp"
#include "game/world/WdReward.hpp"
#include "game/world/WdSkillKey.hpp"
#include "game/world/WdVec.hpp"

// Declared only by name, which is enough for Ref arguments here and keeps the unit headers out;
// code that uses the objects must include their headers.
class RuleScript;
class WdBuilding;
class WdBuildingBpDAO;
class WdBuildingEntity;
class WdBuildingWork;
class WdDamageSet;
class WdDropItem;
class WdDropMaterial;
class WdEnemy;
class WdHero;
class WdItemEntity;
class WdNpc;
class WdObject;
class WdPet;
class WdPotion;
class WdQuestEntity;
class WdResource;
class WdUnit;

struct WdEventBus : Object {
    EventBusTopic<> onChangeState, onTimeChange;
    // Both keys have the same type, so the compiler won't notice if sender and listener disagree
    // on their order. The same goes for onChangeHero and onHeroTarget.
    EventBusTopic<WdAreaKey, WdAreaKey> onAreaEnd;
    EventBusTopic<WdAreaKey> onAreaTearDown;
    EventBusTopic<WdAreaKey, WdAreaKey, Ref<WdUnit>> onAreaStart;
    EventBusTopic<WdAreaKey> onAreaExpand;
    EventBusTopic<> onAreaLandUpdate;
    EventBusTopic<Ref<WdHero>, Ref<WdHero>> onChangeHero;
    EventBusTopic<> onPartySurvivalDone;
    EventBusTopic<WdSkillKey> onPartyUpgrade;
    EventBusTopic<int> onPartyPurchaseHero, onPartyStartingLevelUpdated;
    EventBusTopic<WdAreaKey> onNewWaypoint;
    EventBusTopic<> onHeroDead, onHeroBack;
    EventBusTopic<Ref<WdUnit>, Ref<WdUnit>> onHeroTarget;
    EventBusTopic<> onHeroExpUp, onHeroLevelUp, onHeroUpdated, onHeroAuraUpdated, onHeroStatUpdated,
        onBonusLifeFired;
    EventBusTopic<Ref<WdHero>> onHelperAdd, onHelperDead;
    EventBusTopic<Ref<WdPet>> onPetActorReturn;
    // Carries a reference to the damage set, which the target may change in place; a listener that
    // needs the amounts later should copy them.
    EventBusTopic<Ref<WdDamageSet>> onAttack;
    EventBusTopic<Ref<WdEnemy>> onEnemyBorn, onEnemyDead, onEnemyActorReturn;
    EventBusTopic<Ref<WdObject>> onObjectBorn, onObjectDead, onObjectActorReturn;
    EventBusTopic<Ref<WdResource>> onResourceBorn, onResourceDead, onResourceActorReturn;
    // The place travels beside the material at birth, while the topics for its end carry the
    // material alone.
    EventBusTopic<WdVec, Ref<WdDropMaterial>> onDropMaterialBorn;
    EventBusTopic<Ref<WdDropMaterial>> onDropMaterialDead, onDropMaterialActorReturn;
    EventBusTopic<WdVec, Ref<WdDropItem>> onDropItemBorn;
    EventBusTopic<Ref<WdDropItem>> onDropItemDead, onDropItemActorReturn;
    EventBusTopic<Ref<WdNpc>> onNpcBorn, onNpcDead, onNpcRemoved, onNpcActorReturn;
    EventBusTopic<Ref<WdQuestEntity>> onNpcQuestComplete;
    EventBusTopic<> onMaterialUpdate, onItemUpdate;
    // Passes the entity, unlike onItemUpdate, so listeners can tell which item is gone.
    EventBusTopic<Ref<WdItemEntity>> onItemDeleted;
    EventBusTopic<> onPickaxeLevelUp, onUnlockPointUpdate;
    EventBusTopic<int> onUnlock;
    EventBusTopic<Ref<WdPotion>> onPotionGet, onPotionDrink;
    EventBusTopic<Ref<WdHero>> onHeal;
    EventBusTopic<> onCoinUpdated;
    EventBusTopic<WdReward> onRewardReceived;
    EventBusTopic<Ref<WdBuilding>> onBuildingBorn, onBuildingDead, onBuildingActorReturn;
    EventBusTopic<Ref<WdBuilding>, Ref<WdBuildingWork>> onBuildingWorkStart, onBuildingWorkComplete;
    EventBusTopic<Ref<WdBuildingBpDAO>> onNewBuildingBp;
    EventBusTopic<Ref<WdBuildingEntity>> onBuildingLevelUp;
    EventBusTopic<Ref<WdPet>> onNewPet, onPetDead;
    EventBusTopic<Ref<WdItemEntity>> onItemNew, onItemEquip, onItemDetach;
    EventBusTopic<WdSkillKey> onSkillEquip, onSkillUpdated, onSkillLevelUp;
    EventBusTopic<Ref<RuleScript>> onStartSceneScript, onScriptPlayStart, onScriptPlayDone;
    EventBusTopic<> onMonologueStart, onMonologueDone, onInteractiveMenuStart, onInteractiveMenuDone;
    EventBusTopic<WdActionHistoryType> onActionHistory;
    // A bare int carries no type to check, so a number of another kind would compile too.
    EventBusTopic<int> onEquipArtifact, onDetachArtifact, onNewArtifact;
    EventBusTopic<> onLeverOn;
};
