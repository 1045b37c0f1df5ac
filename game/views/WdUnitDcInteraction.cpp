#include "game/views/WdUnitDcInteraction.hpp"

#include "engine/animation/Animator.hpp"
#include "engine/draw/SpriteRenderer.hpp"
#include "game/app/SceneNodeExtensions.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/area/WdArea.hpp"
#include "game/area/WdAreaService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WdCamera.hpp"
#include "game/presentation/WdHeroPresenter.hpp"
#include "game/presentation/WduUnitGaugePresenter.hpp"
#include "game/units/WdBattleBook.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/views/WdEffectFactory.hpp"
#include "game/views/WdPxEffect.hpp"
#include "game/views/WdUnitActorCore.hpp"
#include "game/views/WdUnitDcWaypoint.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdHistory.hpp"
#include "game/world/WdIScriptPresenter.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdUnitDcSign);
REGISTER(WdUnitDcSelect);
REGISTER(WdUnitDcSwitch);
REGISTER(WdUnitDcTalk);
REGISTER(WdUnitDcPlayScript);
REGISTER(WdUnitDcPopup);
REGISTER(WdUnitDcNewBoard);
REGISTER(WdUnitDcTutorialLight);
REGISTER(WdUnitDcScroll);
REGISTER(WdUnitDcDisk);
REGISTER(WdUnitDcAlpha);

// --- Signs

void WdUnitDcSign::fields(rec::Fields& v) { v("text", text); }

void WdUnitDcSign::OnBoot() { listen(this, unit->ws().eventBus->onHeroTarget, &WdUnitDcSign::OnHeroTarget); }

void WdUnitDcSign::OnReturn() {
    WdUnitDcThing::OnReturn();
    OnHeroTarget(unit, nullptr);
}

void WdUnitDcSign::OnHeroTarget(Ref<WdUnit> from, Ref<WdUnit> to) {
    const Ref<WduUnitGaugePresenter> labels = gauges();
    if (!labels) return;
    if (to == unit)
        labels->AddSignLabel(*obj(), node(), text.empty() ? unit->GetName() : sbService->Get(text));
    if (from == unit) labels->RemovePartyGateRewardLabel(*obj(), false);
}

// --- One of several

void WdUnitDcSelect::fields(rec::Fields& v) { v("reward", reward); }

void WdUnitDcSelect::OnBoot() {
    listen(this, unit->ws().eventBus->onObjectDead, &WdUnitDcSelect::OnObjectDead);
}

void WdUnitDcSelect::OnTouch(WdHero& hero) {
    if (!unit->IsDead() && isUnder(hero)) return Take();
    walkTo(hero, unit->pos(), 0.1f, [hero = Ref<WdHero>(&hero)] { hero->SetState(WdUnitState::Idle); });
}

void WdUnitDcSelect::onFrame() {
    const Ref<WdHero> hero = unit ? unit->ws().hero : nullptr;
    if (!hero || !hero->interaction || unit->IsDead() || !hero->IsBoundFor(*unit)) return;
    if (isUnder(*hero)) Take();
}

bool WdUnitDcSelect::isUnder(const WdHero& hero) const {
    return (hero.pos() - unit->pos()).Len2() < 0.45f * 0.45f;
}

void WdUnitDcSelect::Take() {
    unit->Kill();
    if (reward == WdUnitDcSelectReward::Potion1) AddPotion(451);
    if (reward == WdUnitDcSelectReward::Potion2) AddPotion(452);
    if (reward == WdUnitDcSelectReward::SkillPoint) AddSkillPoint();
    run(TweenExtensions::RunEase(EaseType::easeInQuad, 0.15f, [thing = obj(), from = unit->pos()](float v) {
        const WdVec to = thing->ws().hero->pos();
        if (thing->actor) thing->actor->OnSetPosition(WdVec::Lerp(from, to, std::clamp(v, 0.f, 1.f)));
    }));
}

void WdUnitDcSelect::OnObjectDead(Ref<WdObject> obj) {
    if (!unit->IsDead() && obj->rule->type == WdObjectType::Selection) unit->Kill();
}

void WdUnitDcSelect::AddPotion(int code) {
    const Ref<WdBattleBook> run = unit->ws().player()->battleBook;
    if (!run) return;
    const Ref<WdPotion> tea = run->AddPotion(*ruleService->potions.at(code));
    unit->ws().eventBus->onPotionGet.Fire(tea);
    PlayEffect();
    if (const auto scripts = presenters().scripts())
        scripts->PlaySimpleMonolog(sbService->Get("potion.desc", tea->hpRate));
}

void WdUnitDcSelect::AddSkillPoint() {
    if (area().key().IsParty()) return;
    ++unit->ws().hero->entity->skillPoint;
    unit->ws().eventBus->onHeroUpdated.Fire();
    PlayEffect();
}

void WdUnitDcSelect::PlayEffect() {
    const auto effect = presenters().unitFactory()->effectFactory().GetEffect(WdEffectType::Heal2);
    const auto core = cast<WdUnitActorCore>(unit->ws().hero->core());
    if (!effect || !core) return;
    effect->node().setParent(&core->node());
    effect->node().setLocalPosition({0, -0.1f});
    effect->Play();
}

// --- Levers

void WdUnitDcSwitch::fields(rec::Fields& v) { v("animator", animator); }

void WdUnitDcSwitch::OnBoot() { animator->play(use() == WdUnitUse::None ? "On" : "Off"); }

WdUnitUse WdUnitDcSwitch::use() const {
    const auto lever = value<WdSwitchValue>();
    return lever && !WdLands::IsUnlocked(lever->act) ? WdUnitUse::Work : WdUnitUse::None;
}

/// The core goes while the lever still turns: nobody else would give the hero back.
void WdUnitDcSwitch::OnReturn() {
    WdUnitDcThing::OnReturn();
    hold(false);
}

void WdUnitDcSwitch::OnTouch(WdHero& hero) {
    walkHere(hero, 0.5f, [this] { run(OnDone()); });
}

void WdUnitDcSwitch::hold(bool on) {
    if (std::exchange(holding, on) != on) presenters().heroPresenter()->SetHold(on);
}

Routine<> WdUnitDcSwitch::OnDone() {
    const auto lever = value<WdSwitchValue>();
    if (!lever || WdLands::IsUnlocked(lever->act)) co_return;
    animator->play("On");
    for (const char* sound : {"lever", "quake"}) soundService->PlayFx(sound);  // new land comes up
    BeanContainer::GetBean<WdAreaService>()->ExpandArea(WdAreaKey::village, lever->act);
    if (Ref<WdCamera> camera = presenters().mainCam()) camera->PlayShake(1.2f, 1.2f, 36);
    hold(true);
    co_await seconds(0.5);
    unit->ws().eventBus->onLeverOn.Fire();
    say(str("land.open.", lever->act));
    co_await seconds(0.7);
    hold(false);
}

// --- What opens and tells something

void WdUnitDcTalk::fields(rec::Fields& v) { v("messageKey", messageKey); }

void WdUnitDcTalk::OnTouch(WdHero& hero) {
    if (const auto scripts = presenters().scripts()) run(scripts->PlayTalk(unit, sbService->Get(messageKey)));
}

void WdUnitDcPlayScript::fields(rec::Fields& v) { v("profile", profile); }

void WdUnitDcPlayScript::OnTouch(WdHero& hero) {
    walkHere(hero, 0.5f, [this] {
        if (const auto scripts = presenters().scripts()) run(scripts->PlayNoRuleScript(profile));
    });
}

void WdUnitDcPopup::fields(rec::Fields& v) { v("popup", popup); }

void WdUnitDcPopup::OnTouch(WdHero& hero) {
    walkHere(hero, 0.5f, [this, hero = Ref<WdHero>(&hero)] {
        hero->SetState(WdUnitState::Idle);
        presenters().popups()->OpenPopup(popup, unit->key());
    });
}

void WdUnitDcTutorialLight::fields(rec::Fields& v) { v("light", light); }

WdUnitUse WdUnitDcTutorialLight::use() const {
    return light && light->active() ? WdUnitUse::None : WdUnitUse::Work;
}

void WdUnitDcTutorialLight::OnTouch(WdHero& hero) {
    walkHere(hero, 0.5f, [this, hero = Ref<WdHero>(&hero)] {
        core().animator->animator().play("On");
        soundService->PlayFx("fire2");
        SceneNodeExtensions::SetActive(light, true);
        hero->SetState(WdUnitState::Idle);
        presenters().popups()->OpenPopup(WduPopupType::Tutorial, WdActionHistoryType::BasicTutorial5);
    });
}

void WdUnitDcNewBoard::OnTouch(WdHero& hero) {
    walkHere(hero, 0.2f, [this, hero = Ref<WdHero>(&hero)] { run(OpenPopup(hero)); });
}

Routine<> WdUnitDcNewBoard::OpenPopup(Ref<WdHero> hero) {
    hero->SetState(WdUnitState::Idle);
    const Ref<BlinkPanel> black = App::mainUI->blinkPanel;
    black->Begin({0, 0, 0, 1}, 0);
    co_await black->Fade(EaseType::easeOutQuad, 0.2f, 1);
    const bool party = area().key().IsParty();
    presenters().popups()->OpenPopup(
        party ? WduPopupType::StartParty : WduPopupType::StartDungeon,
        party ? WdAreaKey::Build(101, 1, WdPartyAreaType::Battle) : WdAreaKey::Build(1, 1));
    if (!App::mainUI->HasPopup()) black->End();
}

// --- What moves

void WdUnitDcScroll::fields(rec::Fields& v) { v("background", background)("velocity", velocity); }

void WdUnitDcScroll::onFrame() {
    Vec2& offset = background->material.offset;
    offset = {std::fmod(offset.x + velocity.x * Time::realDt, 1.f),
              std::fmod(offset.y + velocity.y * Time::realDt, 1.f)};
}

void WdUnitDcDisk::fields(rec::Fields& v) {
    v("keyPoints", keyPoints)("easeType", easeType)("duration", duration)("loop", loop)("core", moving);
}

void WdUnitDcDisk::OnBoot() {
    points = keyPoints;
    if (loop && !keyPoints.empty()) points.insert(points.end(), keyPoints.rbegin() + 1, keyPoints.rend());
    const auto trap = value<WdTrapValue>();
    offset = trap ? std::optional(trap->offset) : std::nullopt;
}

void WdUnitDcDisk::onFrame() {
    if (!unit || points.size() < 2) return;
    const double t = offset ? unit->ws().time.timestamp + double(*offset) : 0, leg = t / double(duration);
    const size_t from = size_t(std::floor(leg)) % (points.size() - 1);
    const float share = Ease::Run(easeType, 0, 1, float(leg - std::floor(leg)));
    moving->setLocalPosition(lerp(points[from], points[from + 1], std::clamp(share, 0.f, 1.f)));
}

void WdUnitDcAlpha::fields(rec::Fields& v) { v("opacity", opacity); }
