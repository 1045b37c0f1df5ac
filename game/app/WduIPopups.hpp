/*
 * Declares two interfaces through which popups and alerts are opened by type, with an optional
 * parameter. Each offers a plain call and a Routine for callers that want to co_await it.
 */
#pragma once
// How everybody in the world opens its popups and alerts, through WorldService.presenters.
#include "engine/core/Routine.hpp"
#include "game/app/IPopupPanel.hpp"

// Unnumbered entries count on from the one before: BuildingLevelUp is 32, DeckAds 34, Portal 36
// and About 37. An entry put in the middle shifts those behind it up to the next explicit number,
// so add new ones at the end.
ENUM(WduPopupType, None, Bag, Chest, Tile, Hero, Reward, ItemStat, Skill, NewSkill, Building, Build,
     BuildingMenu, Artifact, Stats, SkillStat, Setting, Gym, StartDungeon, Account, WrapUp, Craft, Blueprint,
     Menu, Tutorial, Unlock, UnlockInfo, ArtifactStat, Book1, Book2, Book3, MaterialInfo, BuildingInfo,
     BuildingLevelUp, DeckAds = 34, Portal = 36, About, Credit, Tube, TubeClear, Ending = 42, GameHistory,
     GameHistoryDetail, NewGameModeSelect, DevPassword, EventGift, TutorialMessage, PartyBossKeyAds, Minimap,
     PartyUpgrade, PartyHero, NewSkill2, SkillStat2, StartParty, PartyWrapUp, PartyUnlock, PartyUnlockInfo,
     SkillNewAdmin, HeroParty, PartyHeroDetail, PartyCardBook, PartyUpgradeDetail, PartyHeroLevelUp,
     PartyHeroStatistics, PartyMode = 67, InteractiveMenu, DevCheat, DeckChestAds)
ENUM(WduAlertType, None, System, Material, Default, Craft)

class WduIPopups {
  public:
    // Virtual, so that an implementation can be deleted through the interface.
    virtual ~WduIPopups() = default;
    virtual void OpenPopup(WduPopupType type, PopupParam param = {}) = 0;
    /// Until it is closed.
    virtual Routine<> OpenPopupWait(WduPopupType type, PopupParam param = {}) = 0;
};

class WduIAlerts {
  public:
    virtual ~WduIAlerts() = default;
    virtual void OpenAlert(WduAlertType type, PopupParam param = {}) = 0;
    virtual Routine<> OpenAlertWait(WduAlertType type, PopupParam param = {}) = 0;
};
