#pragma once
// The bars at the bottom of the HUD.
#include "game/app/WduIPopups.hpp"
#include "game/base/BeanContainer.hpp"

class SoundService;
class WdHistoryService;
class WdMaterialService;
class WduBuildButton;
class WduDeckButton;
class WduHeroButton;
class WduSkillButton2;
class WduUnlockButton;
class World;
class WorldService;

class WduNavBar : public Component {
  public:
    AutoWired<WorldService> worldService;
    AutoWired<WdHistoryService> historyService;
    AutoWired<SoundService> soundService;
    Ref<UiRect> anchor;  // off the screen while the bar is disabled
    void SetEnable(bool enable);
    void fields(rec::Fields& v) override;

  protected:
    /// For its buttons: after a talk they come up under a thumb that still taps it on.
    bool isMeant() const;
    Routine<> OpenPopup(WduPopupType popup, PopupParam param = {});
    /// Closes the topmost popup if it is one of these.
    void hideTop(std::initializer_list<WduPopupType> kinds);
    Ref<World> world;
};

/// Building, unlocking and the deck.
class WduNavVillage : public WduNavBar {
  public:
    AutoWired<WdMaterialService> materialService;
    Ref<WduBuildButton> buildButton;
    Ref<WduUnlockButton> unlockButton;
    Ref<WduDeckButton> deckButton;

    void Boot(World& world);
    void SetEnable(bool enable);
    void Fold() { slide(folded); }
    void Unfold() { slide(unfolded); }
    void OnClickBuilding();
    void OnClickUnlock();
    void OnClickDeck();
    void fields(rec::Fields& v) override;

  private:
    static constexpr float folded = -150, unfolded = 25;
    bool inVillage() const;
    void slide(float y);
    Routine<> constructDeck();
    void OnButtonX(bool canMove);
    void OnButtonB(bool canMove);
    void OnButtonY(bool canMove);
    Handle<> moveRoutine;
};

/// Hero and skills.
class WduNavDungeon : public WduNavBar {
  public:
    Ref<WduHeroButton> heroButton;
    Ref<WduSkillButton2> skillButton2;
    Ref<SceneNode> gymIcon;

    void Boot(World& world);
    void SetEnable(bool enable);
    void OnClickHero();
    void OnClickSkill2();
    void OnClickGym();
    void fields(rec::Fields& v) override;

  private:
    bool listens() const;
    void open(WduPopupType popup);
    void OnButtonX(bool canMove);
    void OnButtonB(bool canMove);
};
