// What the world tells of its heroes: new areas, blows, levels, death.
#include "engine/motion/NavGrid.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/area/WdArea.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WdCamEvo.hpp"
#include "game/presentation/WdHeroFactory.hpp"
#include "game/presentation/WdHeroPresenter.hpp"
#include "game/presentation/WduGamePad.hpp"
#include "game/presentation/WduTouchPad.hpp"
#include "game/units/WdHeroService.hpp"
#include "game/views/WdEffectFactory.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdIScriptPresenter.hpp"
#include "game/world/World.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduUIPresenter.hpp"

// --- Areas

void WdHeroPresenter::OnAreaStart(WdAreaKey, WdAreaKey to, Ref<WdUnit> gate) {
    heroService->RefreshHeroStats();
    movingArea = false;
    // The direction into the last gate means nothing here; WalkIn() sets a new one if he came by a
    // gate.
    wayBack = {};
    const Ref<WdHero> hero = this->hero();
    hero->ClearTarget();
    // The entity already has its place in the new area. The body must follow before ReadyCam()
    // aims the camera at it.
    hero->SetPosition(hero->entity->pos);
    ReadyCam();
    ReadyPad();
    for (const auto& helper : helperActors) helper->hero->ClearTarget();
    hero->TurnInteration(false);  // it stands in a gate, which must not notice it
    runAfter(0.1, [this, gate] {
        // Undoes what OnAreaEnd() turned off. By now returnHelpers() below has run, so in the
        // party village only the main hero is left in the list.
        for (const auto& actor : GetAllActors()) actor->TurnNav(true);
        this->hero()->TurnInteration(true);
        if (gate) {
            WalkIn(gate);
        } else if (world().area->key().IsParty()) {
            placeHelpers(this->hero()->pos() + WdVec(0, 0.6f));  // not in front of him
        }
    });
    // OnAreaEnd() has set the normal range, so only boss areas need a change.
    RefreshAttackRange();
    heroActor->Refresh();
    if (to.IsPartyVillage()) returnHelpers();
}

void WdHeroPresenter::WalkIn(Ref<WdUnit> gate) {
    // Without a gate or a core that has a front anchor he stays where he is, and neither wayBack
    // nor the helpers are touched.
    const Ref<WdUnitActorCore> core = gate ? cast<WdUnitActorCore>(gate->core()) : nullptr;
    if (!core) return;
    // Two of these at once would each give orders to the same actor.
    walkInRoutine.stop();
    // With the gate at (5, 9) and its front at (5, 8), `back` is (0, 1), and the ground tested
    // behind the gate is at (5, 10).
    const WdVec front = core->frontAnchor->position(), back = gate->gatePos() - front;
    const bool steers = pad().isMoving || presenters().ui()->gamePad->isMoving;
    // Round a door there is a wall; past stairs that have closed and holes in the air he walks on.
    const bool passes =
        gate->use() != WdUnitUse::Way && NavGrid::canStand(Cell::at(gate->gatePos() + back), {});
    // Set only if the player is steering as he arrives and the gate would take him back;
    // leadsBack() then ignores that direction until he turns aside or lets go.
    wayBack = steers && !passes ? back : WdVec();
    walkInRoutine = run(walkIn(front));
    if (world().area->key().IsParty()) placeHelpers(gate->pos());
}

Routine<> WdHeroPresenter::walkIn(WdVec to) {
    // Kept for the whole routine, because OnChangeHero() may replace heroActor between two frames.
    // The pool may also give this actor to another hero, hence the comparisons of actor->hero
    // below.
    const Ref<WdHeroActor> actor = heroActor;
    const Ref<WdHero> hero = actor->hero;
    auto walk = make<WdUnitAction>(WdUnitActionType::Walk);
    walk->to = to;
    walk->range = 0.1f;
    walk->irrevocable = true;
    // Otherwise the gate could take him straight back, and bodies near it could hold him up.
    hero->TurnInteration(false);
    actor->TurnCollider(false);
    actor->StopAction();  // what can't be revoked belongs to the area before
    actor->PlayAction(walk);
    // A blow or a story may end it early, and something may stand in the way.
    const double latest = Time::now + 3;
    // Compares the very action, so another order, even another walk, ends the wait too.
    while (actor->hero == hero && actor->currentAction() == walk) {
        // After three seconds the walk is given up, lest he stay without collider and interaction
        // for good.
        if (Time::now > latest) actor->StopAction();
        co_await nextFrame();
    }
    // A dead hero gets no collider back, and an actor that now shows somebody else is left alone.
    if (actor->hero == hero) actor->TurnCollider(!hero->IsDead());
    // The gate that the hero may still stand in notices it now, and must not send it back.
    co_await nextFrame();
    // Belongs to the hero, not to the actor, so it is given back even if the actor has changed
    // hands.
    hero->TurnInteration(true);
}

/// Around a place, or where the hero is if something stands there.
void WdHeroPresenter::placeHelpers(WdVec middle) {
    // The first three lie at distance 1, a third of a circle apart; a fourth helper stands
    // diagonally, and a fifth begins again at the first place. Around (4, 4) the third helper
    // comes to (4, 5).
    constexpr WdVec places[] = {{0.8660254f, -0.5f}, {-0.8660254f, -0.5f}, {0, 1}, {1, 1}};
    size_t i = 0;
    for (const auto& helper : helperActors) {
        const WdVec place = middle + places[i++ % std::size(places)];
        helper->hero->SetPosition(NavGrid::canStand(Cell::at(place), {}) ? place : hero()->pos());
    }
}

void WdHeroPresenter::OnAreaEnd(WdAreaKey, WdAreaKey) {
    // Makes CanMove() false until OnAreaStart(), so no input steers him between the areas.
    movingArea = true;
    // The dead go back to the pool first, so the loops below deal only with those who come along.
    std::erase_if(helperActors, [this](const Ref<WdHeroActor>& actor) {
        const bool dead = actor->hero->IsDead();
        if (dead) goPooler->Return(actor);
        return dead;
    });
    for (const auto& actor : GetAllActors()) {
        actor->TurnNav(false);
        // Takes back the range that RefreshAttackRange() gave for a boss.
        actor->SetRadarRange(actor->hero->rule->attackRange);
    }
    for (const auto& actor : GetAllActors()) StopAction(*actor);
}

// --- Life

void WdHeroPresenter::OnHeroBack() { mainCam().ResetEasing(); }

void WdHeroPresenter::OnHeroDead() {
    mainCam().TurnOffLifeAlert();
    // A routine stopped from outside doesn't reach its last line, so the camera's alert had to be
    // turned off by hand above.
    std::exchange(lifeAlertRoutine, {}).stop();
    // Asked again in UseBonusLife(), as he may be alive by then.
    if (hero()->HasBonusLife()) runAfter(3, [this] { UseBonusLife(); });
}

void WdHeroPresenter::UseBonusLife() {
    if (!hero()->IsDead()) return;  // somebody was quicker
    soundService->PlayFx("powerup");
    hero()->UseBonusLife();
}

void WdHeroPresenter::onFrame() {
    if (heroActor && HasText()) {
        lastText = Time::real;
        // Rewritten every frame while there is a text, so a popup that stays after a talk makes
        // this false, and the next tap on the same unit counts.
        hasTalked = world().isScriptPlaying;
    }
    hidePadFromScenes();
    // One alert at a time; when it has ended, the next drop in health starts another.
    if (App::ready && !lifeAlertRoutine.running() && NeedLifeAlert())
        lifeAlertRoutine = run(LifeAlertRoutine());
}

bool WdHeroPresenter::HasText() const {
    const Ref<WdIScriptPresenter> scripts = presenters().scripts();
    return world().isScriptPlaying || (scripts && scripts->hasMonologue()) || App::mainUI->HasPopup() ||
           App::mainUI->currentCommonAlert;
}

/// Nobody steers in a scene; there the stick would lie over its bars.
void WdHeroPresenter::hidePadFromScenes() {
    const bool playing = heroActor && (world().isScriptPlaying || mainCam().evo->isPlaying);
    // Acts only when a scene begins or ends. Calling ShowPad() every frame would bring the pad
    // back while an interactive menu has it hidden.
    if (std::exchange(padHiddenByScene, playing) == playing) return;
    playing ? HidePad() : ShowPad();
}

bool WdHeroPresenter::NeedLifeAlert() const {
    const Ref<WdHero> hero = this->hero();
    // At 14 the alert runs, at 15 it doesn't. Death ends it as well.
    return hero && !hero->IsDead() && hero->stats()->hp() < 15;
}

Routine<> WdHeroPresenter::LifeAlertRoutine() {
    mainCam().TurnOnLifeAlert();
    soundService->PlayFx("alarm", true);
    while (NeedLifeAlert()) co_await seconds(0.2);
    mainCam().TurnOffLifeAlert();
}

void WdHeroPresenter::OnPotionGet(Ref<WdPotion>) {
    runAfter(1, [this] { hero()->DrinkPotionWhenLessHp(); });
}

void WdHeroPresenter::OnPotionDrink(Ref<WdPotion>) { playHeal(*heroActor); }

void WdHeroPresenter::OnHeal(Ref<WdHero> hero) {
    // Whoever is no helper counts as the main hero.
    Ref<WdHeroActor> healed = heroActor;
    for (const auto& helper : helperActors)
        if (helper->hero == hero) healed = helper;
    playHeal(*healed);
    soundService->PlayFx("heal", true);  // one for the whole company
}

void WdHeroPresenter::playHeal(WdHeroActor& actor) {
    Ref<WdPxEffect> effect = presenters().unitFactory()->effectFactory().GetEffect(WdEffectType::Heal1);
    if (!effect) return;
    // As a child of the actor's node the effect moves along with him.
    effect->node().setParent(&actor.node());
    effect->node().setLocalPosition({0, -0.1f});
    effect->Play();
}

// --- The party

void WdHeroPresenter::OnChangeHero(Ref<WdHero>, Ref<WdHero> hero) {
    // Must precede ReadyCam(), which takes the hero from the new heroActor.
    ReadyHero(*hero);
    ReadyCam();
}

void WdHeroPresenter::OnHelperAdd(Ref<WdHero> helper) {
    const Ref<WdHeroActor> actor = factory().Generate(*helper);
    helperActors.push_back(actor);
    // A quarter of a second later the party may be in another area or the actor may show another
    // hero; then nobody speaks. The area is captured by its key for that comparison.
    runAfter(0.25, [this, actor, helper, area = world().area->key()] {
        if (!(world().area->key() == area) || actor->hero != helper) return;
        heroActor->StopAction();
        hero()->SetState(WdUnitState::Idle);
        actor->PlayTalk(
            sbService->Get(str("hero.birth.", helper->code(), ".", 1 + WdRandom::instance().NextInt(3))));
    });
}

// --- Growth

void WdHeroPresenter::OnHeroStatUpdated() {
    if (heroActor) heroActor->Refresh();
}

void WdHeroPresenter::OnBuilding(Ref<WdBuilding>) { heroService->RefreshHeroStats(); }
void WdHeroPresenter::OnBuildingLevelUp(Ref<WdBuildingEntity>) { heroService->RefreshHeroStats(); }

void WdHeroPresenter::OnLevelUp() {
    heroActor->PlayLevelUp();
    soundService->PlayFx("levelUp");
}

void WdHeroPresenter::PlayLevelUpEffect(WdHeroActor& actor) {
    actor.RefreshCore();
    actor.PlayLevelUp();
    soundService->PlayFx("levelUp");
}

void WdHeroPresenter::OnSkillLevelUp(WdSkillKey key) {
    const Ref<RuleSkill> skill = ruleService->GetSkill(key);
    const Ref<WdHeroActor> actor = GetActor(key.code);
    // Skills of other categories and of heroes who have no actor here show nothing.
    if (!skill || skill->category != WdSkillCategory::Hero || !actor) return;
    const Ref<RuleSkill> main = actor->hero->mainSkill();
    // Once the main skill is at its highest level the company stops for a scene; below that the
    // plain effect is enough.
    if (main && main->IsMaxLevel()) {
        evolve(actor);
    } else {
        PlayLevelUpEffect(*actor);
    }
}

void WdHeroPresenter::evolve(Ref<WdHeroActor> evolving) {
    // Everybody waits, so that nobody walks or fights during the scene; only the evolving one has
    // a jump queued behind his wait.
    for (const auto& actor : GetAllActors()) {
        auto wait = make<WdUnitAction>(WdUnitActionType::Wait);
        wait->irrevocable = true;
        wait->param1 = 3200;
        // Holds the hero himself, since it runs later, when the actor may have been given to
        // another.
        wait->onStart = [hero = actor->hero] { hero->SetState(WdUnitState::Idle); };
        std::vector<Ref<WdUnitAction>> actions{wait};
        if (actor == evolving) {
            auto jump = make<WdUnitAction>(WdUnitActionType::Jump);
            jump->irrevocable = true;
            jump->param1 = 1;
            actions.push_back(jump);
        }
        actor->PlayActions(actions);
    }
    mainCam().evo->Play(evolving->hero, [this, evolving] {
        // The actor may have gone back to the pool while the scene played and then has no hero to
        // show.
        if (evolving->hero) PlayLevelUpEffect(*evolving);
    });
}

// --- Blows and steps

void WdHeroPresenter::OnAttack(Ref<WdDamageSet> damageSet) {
    const auto& damages = damageSet->damages;
    // The test for an empty list must come first, as back() needs an element. Only a blow whose
    // last target is a resource and whose total is 0 counts as not felt.
    const bool felt =
        damages.empty() || damages.back().to.type != WdUnitType::Resource || damageSet->GetTotalDamage() != 0;
    pickAxeZeroAttackCount = felt ? 0 : pickAxeZeroAttackCount + 1;
    // The balloon comes at the third such hit in a row, then at the sixth. Any felt blow or a walk
    // starts the count again.
    if (felt || pickAxeZeroAttackCount % 3 != 0) return;
    heroActor->PlayPickaxeLevelUpBalloon();
    runAfter(0.2, [this] {
        // Without a target and with his action stopped he doesn't go on hacking at what he can't
        // break.
        hero()->ClearTarget();
        StopAction(*heroActor);
    });
}

void WdHeroPresenter::OnChangeState(WdUnitState, WdUnitState to) {
    // A removal still pending from the last stop would otherwise take away the rendering demand
    // while he walks again.
    std::exchange(intervalRoutine, {}).stop();
    if (to == WdUnitState::Walk) {
        pickAxeZeroAttackCount = 0;
        App::mainUI->AddDemandRendering("hero");
    } else {
        // Delayed, so short stops between steps don't switch the demand off and on; walking again
        // within 0.25 seconds cancels it.
        intervalRoutine = runAfter(0.25, [] { App::mainUI->RemoveDemandRendering("hero"); });
    }
}
