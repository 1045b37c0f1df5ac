#pragma once
#include "engine/ui/Text.hpp"
#include "game/app/PopupBase.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/world/WdReward.hpp"

class Button;
class RuleService;
class StringBundleService;
class WdSpritePooler;
class WorldService;

/// Reveals a WdReward that the player has got. It only shows: who opens it gives the reward himself.
class WduRewardPopup : public PopupBase {
  public:
    AutoWired<WorldService> worldService;
    AutoWired<WdSpritePooler> spritePooler;
    AutoWired<RuleService> ruleService;
    AutoWired<StringBundleService> sb;
    Ref<Image> _background, _icon;
    Ref<SceneNode> _effect;
    Ref<Text> _desc1, _desc2;
    Ref<UiRect> _rewardBox;
    Color _bgColor1, _bgColor2;  // while the box comes in; from the reveal on
    Ref<Button> _btnClose;
    WdReward reward;

    void OnDisplay(const PopupParam& param) override;
    void OnSelect() override;
    void OnBack() override;
    void OnTop() override;
    void OnClickHide();
    int GetKey() const override { return int(WduPopupType::Reward); }
    void fields(rec::Fields& v) override;

  private:
    void RefreshUI();
    std::string materialName() const;
    void showReward(bool shown);
    Routine<> RewardRoutine();
    Handle<> displayRoutine;
};
