/*
 * Plays the reveal of one reward and then waits for a click. OnDisplay keeps the reward, fills in
 * text and icon and starts a routine: the box slides in, then the colour changes and texts and
 * effect appear, the icon swells and settles, and last the close button is shown and selected.
 * displayRoutine guards both ends: no second reveal starts while one runs, and a click cannot
 * close the popup before it is over.
 */
#include "game/progression/WduRewardPopup.hpp"

#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "engine/ui/Ui.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WduRewardPopup);
CALLABLE(WduRewardPopup, OnClickHide);

void WduRewardPopup::OnDisplay(const PopupParam& param) {
    reward = std::any_cast<WdReward>(param);
    node().setActive(true);
    RefreshUI();
    if (displayRoutine.done()) displayRoutine = run(RewardRoutine());
    // Out of reach during the reveal; the routine brings it back as its last step.
    _btnClose->node().setActive(false);
}

void WduRewardPopup::RefreshUI() {
    // Emptied first, so a type without a case below does not keep the text of an earlier reward.
    _desc1->text = _desc2->text = "";
    const int code = reward.code;
    auto show = [&](const std::string& name, Ref<Sprite> icon) {
        _desc1->text = name;
        _icon->sprite = icon;
    };
    switch (reward.type) {
        // Both types share one path; materialName() tells artifacts apart by the category in the
        // rules, not by the type of the reward.
        case WdRewardType::Artifact:
        case WdRewardType::Material:
            return show(materialName(), spritePooler->GetMaterial(code));
        // Shown as a bare amount such as x25 with the sprite of material 1; the code of the reward
        // is not used.
        case WdRewardType::Leaf:
            return show(str('x', reward.amount), spritePooler->GetMaterial(1));
        case WdRewardType::Skill:
            return show(sb->Get(str("skill2.name.", code)), spritePooler->GetSkill(code, false));
        case WdRewardType::Pickaxe:
            return show(sb->Get(str("px.name.", code)), spritePooler->GetPickaxe(code));
        case WdRewardType::Hero:
            return show(sb->Get(str("hero.name.", code)), spritePooler->GetHeroFace(code));
        default:
            log::error(str("Can not found presenter for ", rec::enumName(reward.type)));
    }
}

// The amount counts only for what is not an artifact: 3 appends x3, while 1 gives the bare name.
// The code must have a rule.
std::string WduRewardPopup::materialName() const {
    if (ruleService->materials.at(reward.code)->category == WdResourceCategory::Artifact)
        return sb->Get(str("artifact.name.", reward.code));
    const std::string name = sb->Get(str("mat.name.", reward.code));
    return reward.amount > 1 ? str(name, 'x', reward.amount) : name;
}

Routine<> WduRewardPopup::RewardRoutine() {
    const Ref<SceneNode> icon = &_icon->node();
    auto scale = [icon](EaseType type, float duration, float to) {
        return TweenExtensions::ScaleTo(icon, type, duration, {to, to, 1});
    };
    {
        // Lives to the end of this block, so it is gone before the close button appears.
        const HudHider hider(worldService->presenters->ui()->dashboard, "RewardPopup", 0.1f);
        _background->color = _bgColor1;
        // The start state is set on each run, since an earlier reveal leaves the box at zero and
        // the texts visible.
        _rewardBox->setAnchoredPosition({0, -700});
        icon->setLocalScale({1, 1, 1});
        showReward(false);
        // Slide and shrink are started without waiting and run side by side; the pause after them
        // has the same 0.5 s.
        run(TweenExtensions::MoveTo(_rewardBox, EaseType::easeOutQuad, 0.5f, Vec2{}, false));
        run(scale(EaseType::easeOutQuad, 0.5f, 0.7f));
        co_await seconds(0.5);

        _background->color = _bgColor2;
        showReward(true);
        App::mainUI->Run(App::mainUI->blinkPanel->Blink(0.25f, {}));
        co_await seconds(0.25);
        // Awaited one after the other: the icon grows from 0.7 to 1.25, then settles at 1.
        co_await scale(EaseType::easeInQuad, 0.2f, 1.25f);
        co_await scale(EaseType::easeOutQuad, 0.2f, 1);
        co_await seconds(1);
    }
    _btnClose->node().setActive(true);
    _btnClose->select();
}

void WduRewardPopup::showReward(bool shown) {
    _effect->setActive(shown);
    _desc1->node().setActive(shown);
    _desc2->node().setActive(shown);
}

// Nothing has the focus while the close button is inactive; the routine selects it at the end.
void WduRewardPopup::OnSelect() { UiFocus::clear(); }
void WduRewardPopup::OnBack() { UiFocus::clear(); }
void WduRewardPopup::OnTop() { _btnClose->select(); }

void WduRewardPopup::OnClickHide() {
    if (displayRoutine.done() && Bec::instance.Can()) Hide();
}

void WduRewardPopup::fields(rec::Fields& v) {
    v("_background", _background)("_icon", _icon)("_effect", _effect)("_desc1", _desc1)("_desc2", _desc2)(
        "_rewardBox", _rewardBox)("_bgColor1", _bgColor1)("_bgColor2", _bgColor2)("_btnClose", _btnClose);
}
