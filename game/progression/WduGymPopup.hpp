#pragma once
#include "engine/ui/Text.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/worldui/WduList.hpp"
#include "game/worldui/WduPopup.hpp"

class AccountService;
class AdsService;
class RuleService;
class SettingService;
class StringBundleService;
class WdEnemyService;
class WdObjectService;
class WdSpritePooler;
struct RuleEnemy;

/// An enemy, and how often it was beaten.
struct WduGymUnit {
    int killCount = -1;  // -1: never met
    Ref<RuleEnemy> rule;
    std::function<void(const WduGymUnit&)> onClickEnemy;
};

class WduGymItem : public GoItem {
  public:
    AutoWired<StringBundleService> sb;
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<SettingService> settingService;
    Ref<Image> icon;
    Ref<Text> killCount;
    Ref<SceneNode> adsIcon;
    Ref<Sprite> unknown;  // of who was never met
    WduGymUnit unit;

    void Display(const WduGymUnit& unit);
    void OnClickItem();
    void fields(rec::Fields& v) override;
};

class WduGymList : public WduObjRows<WduGymItem> {};

/// Names an act.
class WduGymPopupTab : public Component {
  public:
    AutoWired<StringBundleService> sbService;
    int key = 0;
    Ref<Text> text;
    void onEnable() override;
    void fields(rec::Fields& v) override;
};

/// Whom the hero wants to meet again in the ring.
class WduGymPopup : public WduPopup {
  public:
    AutoWired<WdEnemyService> enemyService;
    AutoWired<WdObjectService> objectService;
    AutoWired<RuleService> ruleService;
    AutoWired<AccountService> accountService;
    AutoWired<AdsService> adsService;
    Ref<WduGymList> list;
    std::vector<Ref<SceneNode>> selected;  // marks of the acts, from the first, and of the last fight
    int act = 1;

    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void OnSelect() override;
    void OnClickAct(int act);
    int GetKey() const override { return int(WduPopupType::Gym); }
    void fields(rec::Fields& v) override;

  private:
    bool IsValidAct(int code) const;
    std::vector<WduGymUnit> ReadyData();
    void RefreshUI();
    Routine<> OnClickEnemy(WduGymUnit unit);
    void ClearEnemies();
};
