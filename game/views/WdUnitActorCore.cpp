/*
 * Runs the picture of a unit. onCreate() collects the parts once, and Boot() binds them to a unit,
 * which can happen again for another one. SetAnimation() then starts clips and onFrame() times
 * them and reports their end. Events raised by clips arrive through the animator component and
 * become sounds or effects. Colours and tints pass through the decorators before they reach the
 * sprites.
 */
#include "game/views/WdUnitActorCore.hpp"

#include "engine/animation/Animator.hpp"
#include "engine/draw/Light2D.hpp"
#include "engine/draw/Silhouette.hpp"
#include "engine/draw/SpriteRenderer.hpp"
#include "engine/motion/Motion.hpp"
#include "engine/scene/Action.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/base/Utilities.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdResource.hpp"
#include "game/views/WdEffectFactory.hpp"
#include "game/views/WdUnitArt.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdStats.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WdUnitActorCore);
REGISTER(WdUnitActorCoreAnimator);
CALLABLE(WdUnitActorCoreAnimator, OnAnimEvent);
CALLABLE(WdUnitActorCoreAnimator, OnMeleeFx);
CALLABLE(WdUnitActorCoreAnimator, OnMiningFx);
CALLABLE(WdUnitActorCoreAnimator, OnSoundFx);

Animator& WdUnitActorCoreAnimator::animator() const { return need(get<Animator>()); }

void WdUnitActorCore::fields(rec::Fields& v) {
    WdColliderTag::fields(v);
    v("code", code)("codes", codes)("art", art)("overrideController", overrideController)(
        "controllers", controllers)("targetAnchor", targetAnchor)("targetSize", targetSize)(
        "moveMode", moveMode)("deadEffect", deadEffect)("deadSound", deadSound)("allSprites", allSprites);
}

// --- Creation

template <class T>
static std::vector<Ref<T>> below(const SceneNode& node) {
    std::vector<T*> found = node.allInChildren<T>(true);
    return {found.begin(), found.end()};
}

void WdUnitActorCore::onCreate() {
    animator = getInChildren<WdUnitActorCoreAnimator>(true);
    coll2D = getInChildren<Collider>(true);
    silhouette = get<Silhouette>();
    unitRadar = getInChildren<WdUnitRadar>(true);
    // Needs animator and coll2D from above, as it fills in their clips and shape. It must run
    // before findAnchors(), which picks up the nodes it adds.
    if (!art.empty()) WdUnitArt::dress(*this);
    decorators = below<WdUnitCoreDecorator>(node());
    litColliders = below<LightBlocker>(node());
    navMeshObstacles = below<NavObstacle>(node());
    for (SpriteRenderer* sprite : node().allInChildren<SpriteRenderer>(true)) {
        // Kept out of allSprites so that colour and tint pass it by; its authored colour is
        // remembered because SetColor() scales the alpha from it.
        if (sprite->node().name == "Shadow") {
            shadow = sprite;
            shadowColor = sprite->color;
        } else {
            allSprites.push_back(sprite);
        }
    }
    findAnchors();
    if (!animator) return;
    animator->onAnimEvent.Add(this, &WdUnitActorCore::OnAnimEvent);
    animator->onSoundFx.Add(this, &WdUnitActorCore::OnSoundFx);
    animator->onMeleeFx.Add(this, &WdUnitActorCore::OnMeleeFx);
    animator->onMiningFx.Add(this, &WdUnitActorCore::OnMiningFx);
}

// Looks at direct children only. Each anchor starts as the core itself, so users need no null
// check; if two children share a name, the later one wins.
void WdUnitActorCore::findAnchors() {
    const Ref<SceneNode> own = &node();
    bodyAnchor = spawnAnchor = meleeFxAnchor = mainBody = frontAnchor = gateNode = balloonNode = own;
    const std::map<std::string_view, Ref<SceneNode>*> byName{
        {"Body", &bodyAnchor},   {"Core", &mainBody},         {"AnchorBalloon", &balloonNode},
        {"Spawn", &spawnAnchor}, {"MeleeFx", &meleeFxAnchor}, {"Gate", &gateNode},
        {"Front", &frontAnchor}};
    for (const Ref<SceneNode>& child : node().children()) {
        const std::string_view name = child->name;
        if (auto anchor = byName.find(name); anchor != byName.end()) *anchor->second = child;
        // Ten letters and one digit from 1 to 8: "Projectile3" counts, "Projectile9" and
        // "Projectile12" do not. The list follows the order of the children, not the digits.
        if (name == "Projectile" ||
            (name.size() == 11 && name.starts_with("Projectile") && name[10] >= '1' && name[10] <= '8'))
            projAnchors.push_back(child);
    }
    // Never left empty, since prjAnchor() takes the front without asking.
    if (projAnchors.empty()) projAnchors.push_back(own);
}

// --- Binding

void WdUnitActorCore::Boot(WdUnit& unit) {
    // A reused core may still wear the last unit's colours.
    SetBaseTint({0, 0, 0, 1});
    SetColor({1, 1, 1, 1});
    // Bound before the two Ready calls, which both read it.
    this->unit = &unit;
    animOverride.clear();
    currentAnim = WdUnitState::None;
    ReadyAnimator();
    ReadyComponents(true);
    // Comes after ReadyAnimator(), which may replace the clip set. A unit that is already dead at
    // boot is shown that way at once.
    if (unit.IsDead() && animator) animator->animator().play("Death");
    if (silhouette) silhouette->setEnabled(!unit.IsDead());
    for (const auto& decorator : decorators) decorator->Boot(unit);
    if (unitRadar) unitRadar->Boot();
}

void WdUnitActorCore::ReadyAnimator() {
    if (!animator) return;
    animator->unit = unit;
    if (overrideController) animator->animator().replace(overrideController);
}

// A bound unit decides about the collider by being alive, whatever `on` says; light blockers and
// obstacles follow `on`.
void WdUnitActorCore::ReadyComponents(bool on) {
    TurnCollider(unit ? !unit->IsDead() : on);
    for (const auto& blocker : litColliders) blocker->setEnabled(on);
    for (const auto& obstacle : navMeshObstacles) obstacle->setEnabled(on);
}

void WdUnitActorCore::OnGoingIntoPool() {
    for (const auto& decorator : decorators) decorator->OnReturn();
}

// The dead can no longer be hit or seen through things. Light blockers and obstacles stay as they
// are, and the death clip is not started here.
void WdUnitActorCore::OnDead() {
    TurnCollider(false);
    if (silhouette) silhouette->setEnabled(false);
    if (!deadSound.empty()) soundService->PlayFx("Death/" + deadSound, true);
}

void WdUnitActorCore::OnBack() {
    TurnCollider(true);
    if (silhouette) silhouette->setEnabled(true);
    if (animator) animator->animator().play("Idle");
}

void WdUnitActorCore::TurnCollider(bool on) {
    if (coll2D) coll2D->setEnabled(on);
}

void WdUnitActorCore::OnTouch(WdHero& hero) {
    for (const auto& decorator : decorators) decorator->OnTouch(hero);
}
// The lowest enumerator among the decorators wins, so the order in the enum is a ranking. Story is
// the starting value and thus the upper limit.
WdUnitUse WdUnitActorCore::use() const {
    if (decorators.empty()) return WdUnitUse::None;
    WdUnitUse least = WdUnitUse::Story;
    for (const auto& decorator : decorators) least = std::min(least, decorator->use());
    return least;
}
void WdUnitActorCore::OnWorkStart(WdBuildingWork& work) {
    for (const auto& decorator : decorators) decorator->OnWorkStart(work);
}
void WdUnitActorCore::OnWorkDone(WdBuildingWork& work) {
    for (const auto& decorator : decorators) decorator->OnWorkDone(work);
}

// --- Animation

void WdUnitActorCore::SetAnimation(WdUnitState state, float normalizedTimeOffset) {
    if (!animator) return;
    // Units that are Settled or Rooted have no walk. Swapped before anything is stored, so
    // animInfo, currentAnim and the listeners all see Idle.
    if (moveMode != WdUnitMoveMode::Normal && state == WdUnitState::Walk) state = WdUnitState::Idle;
    animator->animator().play(GetAnim(state), normalizedTimeOffset);
    // A fresh record sets the play time to 0 and isDone to false, which arms onAnimDone again.
    animInfo = {state, GetAnimLen(state)};
    currentAnim = state;
    onAnimStart.Fire(animInfo);
}

std::string WdUnitActorCore::GetAnim(WdUnitState state) const {
    auto other = animOverride.find(state);
    return other != animOverride.end() ? other->second : std::string(rec::enumName(state));
}

void WdUnitActorCore::SetAnimOverride(WdUnitState state, const std::string& anim) {
    animOverride[state] = anim;
    // An override for the running state shows at once, from the clip's start; others wait for the
    // next SetAnimation().
    if (state == currentAnim) SetAnimation(state, 0);
}

// Measures the clip named like the state in overrideController, not one set by SetAnimOverride().
// Without a set it is 0, and WaitForAnimDone() returns at once.
float WdUnitActorCore::GetAnimLen(WdUnitState state) const {
    return overrideController ? overrideController->length(rec::enumName(state)) : 0;
}

bool WdUnitActorCore::HasOverrideAnim(WdUnitState state) const {
    return overrideController && overrideController->has(rec::enumName(state));
}

// Needs an animator; an index outside the list throws.
void WdUnitActorCore::SetOverrideController(int index) {
    animator->animator().replace(controllers.at(size_t(index)));
}

void WdUnitActorCore::SetAnimSpeed(float speed) { animator->animator().speed = speed; }
float WdUnitActorCore::GetAnimSpeed() const { return animator->animator().speed; }

void WdUnitActorCore::onFrame() {
    if (!animator || animInfo.state == WdUnitState::None) return;
    animInfo.playTime += Time::dt * GetAnimSpeed();
    // Reports 0.05 s of play time after the clip's end, and once per start. A clip of 0.6 s at
    // speed 2 is done when its play time passes 0.65, after about 0.325 s.
    if (animInfo.isDone || animInfo.playTime - 0.05f <= animInfo.animLen) return;
    // Set before firing: a listener may call SetAnimation(), and the new record must not be marked
    // as done.
    animInfo.isDone = true;
    onAnimDone.Fire(animInfo);
}

Routine<> WdUnitActorCore::WaitForAnimDone(WdUnitState state, float rate) {
    // Counts down by the unit's attack speed, not the animator's. A clip of 0.8 s at rate 0.5
    // leaves 0.4, which a boost of 2 uses up in 0.2 s. The boost is read every frame, so a change
    // takes effect midway.
    float left = GetAnimLen(state) * rate;
    while (left > 0) {
        co_await nextFrame();
        const WdStats* stats = unit ? unit->stats() : nullptr;
        left -= Time::dt * (stats ? stats->atkSpdBoost : 1);
    }
}

// --- Looks

void WdUnitActorCore::SetColor(Color color) {
    // Each decorator gets what the one before it returned, so their order can matter.
    for (const auto& decorator : decorators) color = decorator->OnSetColor(color);
    for (const auto& sprite : allSprites) sprite->color = color;
    // The shadow fades with the body but keeps its hue: its own alpha of 0.5 under a colour of
    // alpha 0.5 becomes 0.25.
    if (shadow) shadow->color = shadowColor.withAlpha(shadowColor.a * color.a);
}

void WdUnitActorCore::SetTint(Color color) {
    for (const auto& decorator : decorators) color = decorator->OnSetTint(color);
    for (const auto& sprite : allSprites) sprite->material.tint = color;
}

void WdUnitActorCore::SetBaseTint(Color color) {
    baseTint = color;
    SetTint(color);  // a running flash covers it again
}

// One flash takes 0.2 s plus a pause of 0.15 s, and calls during these 0.35 s are dropped.
void WdUnitActorCore::Flash() {
    if (flashRoutine.done()) flashRoutine = run(flash());
}

Routine<> WdUnitActorCore::flash() {
    constexpr Color white{1, 1, 1, 1};
    constexpr float length = 0.2f, pause = 0.15f;  // the first half is all white
    co_await TweenExtensions::RunEase(EaseType::linear, length, [this, white](float v) {
        // Up to v = 0.5 the clamp holds it at white; 0.75 is halfway and 1 is the base tint.
        // baseTint is read at each step, so a change during the flash is where it ends.
        SetTint(lerp(white, baseTint, std::clamp(2 * v - 1, 0.f, 1.f)));
    });
    // The routine stays unfinished through the pause, which is what makes Flash() wait.
    co_await seconds(pause);
}

// Writes the sprites directly, past the decorators, and sets their colour along with the outline.
void WdUnitActorCore::SetOutLineColor(Color color) {
    for (const auto& sprite : allSprites) sprite->material.outlineColor = sprite->color = color;
}

// Turns by mirroring the whole core, anchors below it included; scale 1 faces right. Rooted units
// keep their scale.
void WdUnitActorCore::SetSide(WdUnitFaceSide side) {
    if (moveMode == WdUnitMoveMode::Rooted) return;
    node().setLocalScale({side == WdUnitFaceSide::Right ? 1.f : -1.f, 1, 1});
}

void WdUnitActorCore::SetSortingOrder(int order) {
    if (auto* group = get<SortingGroup>()) group->order = order;
}

SpriteRenderer* WdUnitActorCore::spriteRenderer() const {
    return allSprites.empty() ? nullptr : allSprites[0].get();
}

void WdUnitActorCore::PlayPop(float duration) {
    // Two pops at once would both move the core.
    popRoutine.stop();
    popRoutine = run(pop(duration));
}

// Height and time halve with each bounce: for 0.5 s the heights are 0.6, 0.3 and 0.15, and the
// whole takes 0.5 + 0.25 + 0.125 = 0.875 s.
Routine<> WdUnitActorCore::pop(float duration) {
    float height = 1.2f * duration;
    for (int bounce = 0; bounce < 3; ++bounce, height /= 2, duration /= 2) {
        co_await TweenExtensions::MoveTo(&node(), EaseType::easeOutSine, duration / 2, {0, height, 0});
        co_await TweenExtensions::MoveTo(&node(), EaseType::easeInSine, duration / 2, {0, 0, 0});
    }
}

// --- Anchors

std::optional<Vec3> WdUnitActorCore::balloonAnchor() const {
    Vec2 at = balloonNode->position();
    const SpriteRenderer* body = spriteRenderer();
    if (unit && unit->IsDead() && body && body->sprite)  // he has sunk down
        at.y = std::min(at.y, node().position().y + WdUnitArt::height(*body->sprite));
    return Vec3(at);
}
std::optional<Vec3> WdUnitActorCore::gateAnchor() const { return Vec3(gateNode->position()); }

// The index counts in projAnchors; one outside the list gives the core's position.
Vec2 WdUnitActorCore::projAnchor(int index) const {
    return index >= 0 && size_t(index) < projAnchors.size() ? projAnchors[size_t(index)]->position()
                                                            : node().position();
}

// --- What clips call

void WdUnitActorCore::OnSoundFx(std::string key) { soundService->PlayFx(key, true); }

static void playEffect(const WorldService& world, const std::string& key, Vec2 at) {
    world.presenters->unitFactory()->effectFactory().PlayEffect(EnumUtil::To<WdEffectType>(key), at);
}

void WdUnitActorCore::OnMeleeFx(std::string key) {
    playEffect(*worldService, key, meleeFxAnchor->position());
}

void WdUnitActorCore::OnMiningFx(std::string key) {
    Ref<WdUnit> target = unit;
    // A hero's effect belongs on what he digs. Without a mine target, or for other units, it
    // appears at the unit itself, in both cases 0.5 higher than the position.
    if (Ref<WdHero> hero = WdUnitUtil::ToHero<>(unit))
        if (Ref<WdResource> mined = hero->GetMineTarget()) target = mined;
    playEffect(*worldService, key, target->pos() + WdVec(0, 0.5f));
}
