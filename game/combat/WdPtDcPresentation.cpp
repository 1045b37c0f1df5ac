/*
 * Passes a projectile's events on to other decorators, and changes its pictures, particles and
 * collider size. Boot brings the projectile and its attack; OnDead brings neither, so what is
 * needed later is stored in Boot. The groups forward events to whatever members() answers at that
 * moment. Looks and sizes are picked by the attack's opt1 or range, either at Boot or at death.
 * Effects and particles are put into the bucket of the owner's side instead of under the
 * projectile, so they can outlast it.
 */
#include "game/combat/WdPtDcPresentation.hpp"

#include "engine/animation/Animator.hpp"
#include "engine/draw/Particles.hpp"
#include "engine/draw/SpriteRenderer.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/views/WdParticle.hpp"
#include "game/views/WdPxEffect.hpp"
#include "game/world/WdRandom.hpp"

REGISTER(WdPtDcOptional);
REGISTER(WdPtDcParallel);
REGISTER(WdPtDcRandom);
REGISTER(WdPtDcAlert);
REGISTER(WdPtDcAnim);
REGISTER(WdPtDcAnimOpt1);
REGISTER(WdPtDcSpriteOpt1);
REGISTER(WdPtDcFadeOut);
REGISTER(WdPtDcParticle);
REGISTER(WdPtDcParticleOpt1);
REGISTER(WdPtDcPxEffect);
REGISTER(WdPtDcSizing);
REGISTER(WdPtDcSizingBox);

void WdPtDcOptionalEffect::fields(rec::Fields& v) { v("option", option)("mold", mold); }
void WdPtDcSizingData::fields(rec::Fields& v) { v("range", range)("option", option)("animation", animation); }
void WdPtDcAnimOpt1Data::fields(rec::Fields& v) { v("option", option)("state", state); }

// Answers 0 both for None and for a missing attack, so 0 can't be told from an option that is
// really 0.
int WdPtDcOptionOf(WdPtDcOption option, const Ref<WdAttack>& attack) {
    if (option == WdPtDcOption::None || !attack) return 0;
    return option == WdPtDcOption::Opt1 ? attack->opt1 : attack->opt2;
}

// --- Put together

void WdPtDcGroup::Boot(WdProjectile& projectile) {
    // members() is asked anew for each event, so a subclass has to settle its choice before it
    // calls this Boot.
    for (const auto& member : members()) member->Boot(projectile);
}
void WdPtDcGroup::OnHit(bool isDead) {
    for (const auto& member : members()) member->OnHit(isDead);
}
void WdPtDcGroup::OnDead(Ref<WdUnit> unit) {
    for (const auto& member : members()) member->OnDead(unit);
}

void WdPtDcOptional::onCreate() {
    // Collected once. If this decorator were among them it would boot itself without end, which is
    // why target must be another node.
    for (WdPtDcDecorator* child : target->allInChildren<WdPtDcDecorator>()) children.emplace_back(child);
}
void WdPtDcOptional::Boot(WdProjectile& projectile) {
    // Must be stored before the call below, as members() reads it there, and again in OnHit and
    // OnDead.
    attack = projectile.attack;
    WdPtDcGroup::Boot(projectile);
}
std::span<const Ref<WdPtDcDecorator>> WdPtDcOptional::members() const {
    // With type None the option is 0, so a value of 0 lets everything through and any other value
    // nothing.
    if (WdPtDcOptionOf(type, attack) != value) return {};
    return children;
}
void WdPtDcOptional::fields(rec::Fields& v) { v("type", type)("value", value)("target", target); }

void WdPtDcParallel::fields(rec::Fields& v) { v("subDecorators", subDecorators); }

void WdPtDcRandom::Boot(WdProjectile& projectile) {
    // Drawn before the group's Boot, and kept, so OnHit and OnDead reach the same candidate that
    // was booted. There must be at least one candidate.
    active = candidates[size_t(WdRandom::instance().NextInt(int(candidates.size())))];
    WdPtDcGroup::Boot(projectile);
}
void WdPtDcRandom::fields(rec::Fields& v) { v("candidates", candidates); }

// --- Looks

void WdPtDcAlert::Boot(WdProjectile& projectile) {
    WdShotScene::PlayEffect(mold, &WdShotScene::GetBucketFor(projectile.owner->type()), projectile.to);
}
void WdPtDcAlert::fields(rec::Fields& v) { v("mold", mold); }

void WdPtDcAnim::Boot(WdProjectile&) {
    for (const auto& animator : animators) animator->play(state);
}
void WdPtDcAnim::fields(rec::Fields& v) { v("animators", animators)("state", state); }

void WdPtDcLookOpt1::Boot(WdProjectile& projectile) {
    // Kept because OnDead, which may be the one to call Play(), isn't given the projectile.
    option = projectile.attack->opt1;
    if (at == WdPtDcAnimAt::Boot) Play();
}
void WdPtDcLookOpt1::OnDead(Ref<WdUnit>) {
    if (at == WdPtDcAnimAt::Dead) Play();
}
void WdPtDcLookOpt1::fields(rec::Fields& v) { v("at", at); }

void WdPtDcAnimOpt1::Play() {
    auto row = std::find_if(data.begin(), data.end(), [this](const auto& r) { return r.option == option; });
    // The first matching row wins; without one the animator is left as it is.
    if (row != data.end()) animator->play(row->state);
}
void WdPtDcAnimOpt1::fields(rec::Fields& v) {
    WdPtDcLookOpt1::fields(v);
    v("animator", animator)("data", data);
}

void WdPtDcSpriteOpt1::Play() {
    // An option beyond the list keeps the present sprite.
    if (option >= 0 && option < int(sprites.size())) rd->sprite = sprites[size_t(option)];
}
void WdPtDcSpriteOpt1::fields(rec::Fields& v) {
    WdPtDcLookOpt1::fields(v);
    v("rd", rd)("sprites", sprites);
}

void WdPtDcFadeOut::onCreate() {
    sprite = getInChildren<SpriteRenderer>(true);
    // Read before any fade, since the fade changes the alpha; Boot goes back to this color for the
    // next shot.
    baseColor = sprite->color;
}
void WdPtDcFadeOut::Boot(WdProjectile& projectile) {
    node().setActive(true);
    sprite->color = baseColor;
    // Starts so that the fade ends with the life: with a life of 3 and a duration of 0.5 it begins
    // at 2.5.
    runAfter(projectile.life() - duration, [this] {
        run(TweenExtensions::RunEase(EaseType::easeInQuad, duration,
                                     [this](float v) { sprite->color = baseColor.withAlpha(1 - v); }));
    });
}
void WdPtDcFadeOut::fields(rec::Fields& v) { v("duration", duration); }

// --- Particles and effects

void WdPtDcParticle::Boot(WdProjectile& projectile) {
    this->projectile = &projectile;
    // Until fireAt has passed there is no particle, and OnDead must not find the one of an earlier
    // shot.
    particle = nullptr;
    tracer = nullptr;
    // The side is taken now, so that the delayed Play() doesn't have to ask the owner.
    runAfter(fireAt, [this, side = projectile.owner->type()] { Play(side); });
}
void WdPtDcParticle::Play(WdUnitType side) {
    particle = goPooler->Get(chosen(), &WdShotScene::GetBucketFor(side));
    if (!particle) return;
    particle->node().setLocalPosition(target->position());
    if (lifeSync)
        for (Particles* particles : particle->node().allInChildren<Particles>(true)) {
            // Stopped while the duration changes; the Play() below starts them again.
            particles->stop();
            particles->duration = projectile->life();
        }
    particle->Play();
    tracer = particle->get<WdTracer>();
    if (tracer) tracer->Play(*target);
}
// The particle stops but goes back to the pool only after returnDelay, which leaves what is
// already in the air time to vanish. Both references are dropped at once, because the pool may
// hand the particle to someone else.
void WdPtDcParticle::OnDead(Ref<WdUnit>) {
    if (tracer) tracer->Stop();
    if (particle) {
        particle->Stop();
        particle->Return(returnDelay);
    }
    tracer = nullptr;
    particle = nullptr;
}
void WdPtDcParticle::fields(rec::Fields& v) {
    v("mold", mold)("target", target)("fireAt", fireAt)("returnDelay", returnDelay)("lifeSync", lifeSync);
}

Ref<WdParticle> WdPtDcParticleOpt1::chosen() const { return projectile->attack->opt1 == 1 ? mold1 : mold2; }
// Lists the fields itself instead of calling the base, as chosen() here never uses the base's
// mold.
void WdPtDcParticleOpt1::fields(rec::Fields& v) {
    v("mold1", mold1)("mold2", mold2)("target", target)("fireAt", fireAt)("returnDelay", returnDelay)(
        "lifeSync", lifeSync);
}

void WdPtDcPxEffect::Boot(WdProjectile& projectile) {
    this->projectile = &projectile;
    runAfter(fireAt, [this, side = projectile.owner->type()] {
        // The target's position is read when the effect starts, not at Boot, so a projectile that
        // has moved on shows it at its new place.
        particle = WdShotScene::PlayEffect(mold, &WdShotScene::GetBucketFor(side), target->position());
    });
}
void WdPtDcPxEffect::fields(rec::Fields& v) { v("mold", mold)("target", target)("fireAt", fireAt); }

// --- Sizes

WdPtDcSizingData WdPtDcSizingBase::Choose(std::vector<WdPtDcSizingData>& data, float range, int option) {
    // Rows of nearly the same range count as equal, which no ordinary sort allows.
    for (size_t i = 1; i < data.size(); ++i)
        for (size_t k = i; k > 0 && std::nearbyint((data[k].range - data[k - 1].range) * 100) > 0; --k)
            std::swap(data[k], data[k - 1]);
    // Rows now run from the largest range down. For a range of 2.5, rows of 3, 2 and 1 give the
    // one of 2. Rows whose ranges differ by less than about 0.005 keep their given order, so a row
    // for one option must stand before an equal one with option 0 to be picked.
    for (const WdPtDcSizingData& row : data)
        if (row.range <= range && (row.option == 0 || row.option == option)) return row;
    // Nothing fits: the last row, which has the smallest range, is used whatever its option. This
    // needs at least one row, which SetRange() checks.
    return data.back();
}

void WdPtDcSizingBase::SetRange(float range) {
    // baseRange counts only for the collider. With a baseRange of 0.5 and a range of 2 the size is
    // 2.5, but the rows are compared with 2.
    resize(baseRange + range);
    if (data.empty()) return;
    current = Choose(data, range, opt1);
    if (animator) animator->play(current.animation);
}
void WdPtDcSizingBase::fields(rec::Fields& v) {
    v("baseRange", baseRange)("animator", animator)("data", data);
}

void WdPtDcSizing::resize(float size) {
    // size is the diameter, so 2.5 gives a radius of 1.25.
    if (collider2D) collider2D->radius = size / 2;
}
void WdPtDcSizing::Boot(WdProjectile& projectile) {
    // Both values are kept, as the sizing may come after the delay or only at death.
    range = projectile.attack->range;
    opt1 = projectile.attack->opt1;
    if (at == WdPtDcAnimAt::Boot) runAfter(delay, [this] { SetRange(range); });
}
void WdPtDcSizing::OnDead(Ref<WdUnit>) {
    if (at == WdPtDcAnimAt::Dead) runAfter(delay, [this] { SetRange(range); });
}
void WdPtDcSizing::fields(rec::Fields& v) {
    WdPtDcSizingBase::fields(v);
    v("collider2D", collider2D)("at", at)("delay", delay);
}

void WdPtDcSizingBox::resize(float size) {
    // An axis that is switched off keeps the size it has.
    if (sizingX) collider2D->size.x = size;
    if (sizingY) collider2D->size.y = size;
}
void WdPtDcSizingBox::Boot(WdProjectile& projectile) {
    // Has to come before SetRange(), which picks the row by it.
    opt1 = projectile.attack->opt1;
    SetRange(projectile.attack->range);
}
void WdPtDcSizingBox::fields(rec::Fields& v) {
    WdPtDcSizingBase::fields(v);
    v("collider2D", collider2D)("sizingX", sizingX)("sizingY", sizingY);
}
