/*
 * Shows damage as numbers over the units that were hit. The box listens to the world's attacks,
 * adds up each set of damage, and takes a label from the pool with a free place beside the others
 * on that unit. The label then runs two routines: one follows the unit, the other pops, lifts and
 * fades the number and finally gives the label back to the pool.
 */
#include "game/worldui/WduDamageBox.hpp"

#include "game/app/TweenExtensions.hpp"
#include "game/area/WdArea.hpp"
#include "game/presentation/WduUnitGauge.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/World.hpp"

REGISTER(WduDamageLabel);
REGISTER(WduDamageBox);

void WduDamageBox::Boot(World& world) {
    this->world = &world;
    world.eventBus->onAttack.Add(this, &WduDamageBox::OnAttack);
}

void WduDamageBox::OnAttack(Ref<WdDamageSet> set) {
    float sum = 0;
    for (const WdDamage& damage : set->damages) sum += damage.amount;
    // Rounded once, after adding: three hits of 0.4 show as 1, while rounded one by one they would
    // vanish.
    const int amount = WdUtil::RoundToEven(sum);
    // Also catches an empty set, whose sum is 0, so back() below has an element to return.
    if (amount == 0) return;
    // One number stands for the whole set, over the target of its last damage. The unit may be
    // gone from the area already.
    const Ref<WdUnit> unit = world->area->GetUnit(set->damages.back().to);
    if (!unit) return;
    const bool hero = unit->type() == WdUnitType::Hero;
    if (!hero && unit->type() != WdUnitType::Enemy) return;
    const float aside = freePlace(*unit);
    goPooler->Get(hero ? moldHero : moldEnemy, content.get())->Boot(amount, unit, aside);
}

/// Hits of one moment stand side by side, not on each other.
float WduDamageBox::freePlace(const WdUnit& unit) const {
    // Tried in this order: the middle, then right and left in steps of 52. IsAt can compare the
    // floats exactly because a label keeps the very value chosen here.
    constexpr float places[] = {0, 52, -52, 104, -104};
    for (const float place : places)
        if (std::ranges::none_of(content->children(), [&](const Ref<SceneNode>& child) {
                // Inactive labels are passed over, so they don't hold a place.
                const WduDamageLabel* label = child->active() ? child->get<WduDamageLabel>() : nullptr;
                return label && label->IsAt(unit, place);
            }))
            return place;
    // With all five places taken the number goes to the middle, over another.
    return 0;
}

void WduDamageBox::fields(rec::Fields& v) {
    v("moldEnemy", moldEnemy)("moldHero", moldHero)("content", content);
}

std::string WduDamageLabel::Format(int damage) {
    std::string digits = str(damage);
    // Goes from the right in steps of three. For 1234567 commas go in at 4 and then 1, giving
    // "1,234,567". With a minus sign the loop stops one place earlier, so -123 doesn't become
    // "-,123".
    for (int at = int(digits.size()) - 3; at > (damage < 0); at -= 3) digits.insert(size_t(at), 1, ',');
    return digits;
}

void WduDamageLabel::Boot(int damage, Ref<WdUnit> target, float aside) {
    this->target = target;
    this->aside = aside;
    text->text = Format(damage);
    // A label from the pool may still be following its former target.
    traceRoutine.stop();
    traceRoutine = run(trace());
    run(play());
}

Vec2 WduDamageLabel::GetTargetPosition() const {
    const Vec3 place = target->talkBoxPos();
    return WduUnitGaugeBase::ToCanvas({place.x, place.y});
}

Routine<> WduDamageLabel::trace() {
    // Has no end of its own; it runs until it is stopped.
    for (;; co_await nextFrame()) get<UiRect>()->setAnchoredPosition(GetTargetPosition());
}

Routine<> WduDamageLabel::play() {
    // Moves the number inside the label, while trace moves the label itself, so the rise and the
    // following don't overwrite each other.
    const Ref<UiRect> number = text->get<UiRect>();
    const Ref<SceneNode> label = &node();
    number->setAnchoredPosition({aside, 0});
    text->color = fromColor;
    label->setLocalScale({0, 0, 1});
    // Grows from nothing to 1.5 times its size, settles at 1, then rises by 50 while it fades:
    // 0.06, 0.09 and 0.25 seconds, 0.4 in all.
    co_await TweenExtensions::ScaleTo(label, EaseType::easeOutQuad, 0.06f, {1.5f, 1.5f, 1});
    co_await TweenExtensions::ScaleTo(label, EaseType::easeInQuad, 0.09f, {1, 1, 1});
    co_await TweenExtensions::MoveTo(
        number, EaseType::easeInQuad, 0.25f, Vec2{aside, 50}, true,
        [this](float v) { text->color = lerp(fromColor, toColor, std::clamp(v, 0.f, 1.f)); });
    pool->Return(this);
}

void WduDamageLabel::fields(rec::Fields& v) { v("text", text)("fromColor", fromColor)("toColor", toColor); }
