#pragma once
// The tree of trades: what the player learns with the points of his levels.
#include "engine/ui/Text.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/app/WduPuzzleLock.hpp"
#include "game/progression/WduUnlockPager.hpp"
#include "game/world/RuleStoryRows.hpp"
#include "game/world/WdHistory.hpp"

class RuleService;
class StringBundleService;
class WdHistoryService;
class WdMaterialService;

ENUM(WduUnlockState, Locked, CanSee, Opened, Learned)

/// A node, with an arm to each neighbour that it needs.
class WduUnlockCell : public WduUnlockCellBase {
  public:
    AutoWired<RuleService> ruleService;
    Color colorLocked, colorCanSee, colorOpened, colorLearned;
    Ref<SceneNode> armL, armR, armT, armB;
    Ref<RuleUnlock> rule;
    WduUnlockState state{};

    void Display(Ref<RuleUnlock> rule, float x, float y, std::function<void(Ref<RuleUnlock>)> onClick);
    void OnClickCell();
    void fields(rec::Fields& v) override;

  protected:
    bool UpdateState() override;
    void RefreshUI() override;

  private:
    WduUnlockState stateNow() const;
    void UpdateArm();
    Routine<> appear(float delay);
    std::function<void(Ref<RuleUnlock>)> onClick;
};

/// A word of help, once the player holds the book with the answer.
class WduUnlockHint : public Component {
  public:
    AutoWired<WdMaterialService> materialService;
    AutoWired<StringBundleService> sbService;
    AutoWired<WorldService> worldService;
    void Display();
    void OnClickInfo();
};

/// One page. A lock may cover it until something was reached.
class WduUnlockPage : public Component {
  public:
    using OnClick = std::function<void(Ref<RuleUnlock> rule)>;
    AutoWired<GoPooler> goPooler;
    AutoWired<RuleService> ruleService;
    AutoWired<WdHistoryService> historyService;
    AutoWired<WorldService> worldService;
    Ref<WduUnlockCell> mold;
    int page = 0;
    Ref<UiRect> body;
    Ref<Image> lockBox;                   // or none
    WdActionHistoryType unlockHistory{};  // None: no lock
    Ref<WduPuzzleLock> lockItem;
    Ref<WduUnlockHint> hint;
    std::vector<Ref<WduUnlockCell>> items;

    void Display(bool easing, OnClick onClick);
    Ref<WduUnlockCell> GetCell(int key) const;
    void fields(rec::Fields& v) override;

  private:
    void RefreshItems(bool easing);
    void RefreshLockBox();
    void OnUnlockDone();
    void OnClickCell(Ref<RuleUnlock> rule);
    Routine<> PlayUnlock();
    OnClick onClick;
};

class WduUnlockPageBox : public WduUnlockPager {
  public:
    std::vector<Ref<WduUnlockPage>> pages;
    int selected = 0;  // key of the node that gets the focus

    void Ready() override;
    void Refresh(bool easing) override;
    void OnSelect() override;
    void fields(rec::Fields& v) override;
};

class WduUnlockPopup : public WduUnlockTree {
  public:
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sbService;
    Ref<Text> remainPointText;
    Ref<WduUnlockPageBox> pageBox;
    Ref<Slider> expGauge;

    int GetKey() const override { return int(WduPopupType::Unlock); }
    void fields(rec::Fields& v) override;

  protected:
    WduUnlockPager& pager() const override { return need(pageBox.get()); }
    void OnOpened() override;
    void OnUnlock(int no) override;

  private:
    void RefreshUI();
};
