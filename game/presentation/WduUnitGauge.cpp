#include "game/presentation/WduUnitGauge.hpp"

#include "engine/input/Input.hpp"
#include "engine/ui/Canvas.hpp"
#include "game/app/TextOutFitter.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/area/WdBuilding.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/World.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduGauge.hpp"

REGISTER(WduUnitHpGauge);
REGISTER(WduHeroHpGauge);
REGISTER(WduBuildingWorkGauge);
REGISTER(WduPartyGateRewardLabel);
REGISTER(WduTotalBossHpGauge);

// --- All that stay with a unit

Vec2 WduUnitGaugeBase::ToCanvas(Vec2 world) {
    const Ref<WdCamera> camera = BeanContainer::GetBean<WorldService>()->presenters->mainCam();
    const float scale = App::mainUI->GetSceneOriginSize().x / Input::screen.x;
    return (camera->cam->worldToScreen(world) - Input::screen * 0.5f) * scale;
}

UiRect& WduUnitGaugeBase::rt() const { return need(get<UiRect>()); }

void WduUnitGaugeBase::Display(WdUnit& target) {
    this->target = &target;
    OnDisplay();
    traceRoutine.stop();
    traceRoutine = run(trace());
}

void WduUnitGaugeBase::OnGoingIntoPool() { target = nullptr; }

Routine<> WduUnitGaugeBase::trace() {
    while (true) {
        OnTrace();
        rt().setAnchoredPosition(GetTargetPosition());
        co_await nextFrame();
    }
}

Vec2 WduUnitGaugeBase::GetTargetPosition() const { return ToCanvas(target->talkBoxPos().xy()); }

// --- Hit points

void WduUnitHpGauge::fields(rec::Fields& v) {
    v("hpGauge", hpGauge)("fixedPosition", fixedPosition)("basePosition", basePosition);
}

void WduUnitHpGauge::OnDisplay() {
    lastHpRate = target->hpRate();
    hpGauge->SetValue(target->totalLife(), target->hp(), false);
}

void WduUnitHpGauge::OnTrace() {
    const float rate = target->hpRate();
    if (WdUtil::Approximately(rate, lastHpRate)) return;
    lastHpRate = rate;
    hpGauge->SetValue(target->totalLife(), target->hp(), true);
}

Vec2 WduUnitHpGauge::GetTargetPosition() const {
    if (fixedPosition) return basePosition;
    constexpr Vec2 outOfSight{0, 1000};
    return WdUtil::Approximately(target->hpRate(), 1) ? outOfSight : WduUnitGaugeBase::GetTargetPosition();
}

void WduHeroHpGauge::OnDisplay() {
    WduUnitHpGauge::OnDisplay();
    resize();
}
void WduHeroHpGauge::OnTrace() {
    WduUnitHpGauge::OnTrace();
    resize();
}

float WduHeroHpGauge::WidthFor(float totalLife) {
    const float more = std::max(0.f, totalLife - 60) * 0.5f;
    return std::min(90.f, 60 + 5 * float(WdUtil::RoundToEven(more / 5)));
}

void WduHeroHpGauge::resize() {
    const float life = target->stats()->totalLife;
    if (life == totalLife) return;
    totalLife = life;
    rt().setSizeDelta({WidthFor(life), 15});
}

// --- Work

void WduBuildingWorkGauge::fields(rec::Fields& v) { v("slider", slider)("icon", icon); }

void WduBuildingWorkGauge::OnDisplay() {
    work = WdUnitUtil::ToBuilding(target)->entity->works.front();
    if (work->type == WdBuildingWorkType::MaterialCrafting)
        icon->sprite = spritePooler->GetMaterial(work->code);
    OnTrace();
}

void WduBuildingWorkGauge::OnTrace() {
    const double done = target->ws().time.timestamp - work->start;
    slider->value = work->duration > 0 ? float(done / work->duration) : 1;
}

// --- What lies behind a gate

void WduPartyGateRewardLabel::fields(rec::Fields& v) { v("rewardName", rewardName); }

void WduPartyGateRewardLabel::onCreate() { cg = get<CanvasGroup>(); }

void WduPartyGateRewardLabel::Display(SceneNode& target, const WdReward& reward, Vec2 offset) {
    Display(target, nameOf(reward), offset);
}

void WduPartyGateRewardLabel::Display(SceneNode& target, const std::string& words, Vec2 offset) {
    this->target = &target;
    this->offset = offset;
    traceRoutine.stop();
    traceRoutine = run(trace());
    rewardName->SetText(words);
    cg->alpha = 0;
    showRoutine.stop();
    showRoutine = run(TweenExtensions::AlphaTo(cg, EaseType::easeOutQuad, 0.25f, 1, {}, false));
}

std::string WduPartyGateRewardLabel::nameOf(const WdReward& reward) const {
    const Ref<RuleSkill> skill = ruleService->GetSkill({reward.code, 1});
    const bool hero = skill && skill->category == WdSkillCategory::Hero;
    return sbService->Get(str(hero ? "hero.name." : "skill2.name.", reward.code));
}

Routine<> WduPartyGateRewardLabel::trace() {
    while (target) {
        need(get<UiRect>()).setAnchoredPosition(WduUnitGaugeBase::ToCanvas(target->position()) + offset);
        co_await nextFrame();
    }
}

void WduPartyGateRewardLabel::Hide(bool easing) {
    if (!easing) {
        pool->Return(this);
        return;
    }
    showRoutine.stop();
    showRoutine = run(
        TweenExtensions::AlphaTo(cg, EaseType::easeOutQuad, 0.25f, 0, [this] { pool->Return(this); }, false));
}

// --- Bosses

void WduTotalBossHpGauge::fields(rec::Fields& v) { v("hpGauge", hpGauge); }

void WduTotalBossHpGauge::Display(std::vector<Ref<WdEnemy>> bosses) {
    node().setActive(true);
    this->bosses = std::move(bosses);
    Refresh(true);
    refreshRoutine.stop();
    refreshRoutine = run(watch());
}

Routine<> WduTotalBossHpGauge::watch() {
    while (true) {
        get<UiRect>()->setAnchoredPosition(place());
        Refresh(false);
        if (std::ranges::all_of(bosses, &WdEnemy::IsDead)) break;
        co_await seconds(0.1);
    }
    co_await seconds(1.5);  // it is seen to run dry
    Hide();
}

/// Between the upper corners; in an upright window, where bosses rise up there, at the foot beside the
/// skills. So it never lies on a face.
Vec2 WduTotalBossHpGauge::place() const {
    if (Input::screen.x > Input::screen.y) return {0, -16};
    return {-60, 116 - App::mainUI->GetSceneOriginSize().y};
}

void WduTotalBossHpGauge::Refresh(bool force) {
    float life = 0, left = 0;
    for (const auto& boss : bosses) {
        life += boss->stats()->totalLife;
        left += float(boss->hp());
    }
    const float rate = life > 0 ? left / life : 0;
    if (!force && WdUtil::Approximately(rate, lastHpRate)) return;
    hpGauge->SetValue(int(life), int(left), !force);
    lastHpRate = rate;
}

void WduTotalBossHpGauge::Hide() { node().setActive(false); }
