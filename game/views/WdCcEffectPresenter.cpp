/*
 * Turns crowd control into a unit's colour, tint, opacity and animation speed. DisplayAll gathers
 * the effects, Mix folds them into one look, and Display weakens the colours and applies them. The
 * look starts from its defaults each time, so effects that ended leave no trace.
 */
#include "game/views/WdCcEffectPresenter.hpp"

#include "game/base/Utilities.hpp"
#include "game/views/WdUnitActor.hpp"
#include "game/world/WdStats.hpp"

// Effects overwrite just the parts they set: SquidInk after Cold changes the colour but keeps the
// blue tint.
WdCcEffectOption WdCcEffectPresenter::Mix(const std::vector<WdCcEffectType>& effects, bool isHero) {
    WdCcEffectOption look;
    for (WdCcEffectType effect : effects) switch (effect) {
            case WdCcEffectType::Cold:
                look.color = {0, 0, 1, 1}, look.tint = {0.3f, 0.5f, 0.9f, 1};
                break;
            case WdCcEffectType::Poison:
                look.color = {0, 1, 0, 1}, look.tint = {0.5f, 0.7f, 0.5f, 1};
                break;
            case WdCcEffectType::Ghost:
                // Heroes alone turn half transparent; for others Ghost changes nothing.
                look.opacity = isHero ? 0.5f : look.opacity;
                break;
            case WdCcEffectType::Blood:
                look.color = ColorUtil::FromHex("ff6b6b"), look.tint = {0.25f, 0, 0, 1};
                break;
            case WdCcEffectType::SquidInk:
                look.color = ColorUtil::FromHex("4B0081");
                break;
            case WdCcEffectType::None:
                break;
        }
    return look;
}

void WdCcEffectPresenter::Display(WdUnitActor& actor, const std::vector<WdCcEffectType>& effects) {
    const WdCcEffectOption look = Mix(effects, actor.unit()->type() == WdUnitType::Hero);
    // At full strength these colours would leave only a silhouette.
    actor.SetBaseColor(lerp(Color{}, look.color, 0.5f));
    actor.SetBaseTint(lerp(Color{0, 0, 0, 1}, look.tint, 0.35f));
    actor.SetOpacity(look.opacity);
    // The speed comes from the unit's stats, not from the effects passed in.
    actor.SetBaseAnimSpeed(actor.unit()->stats()->atkSpdBoost);
}

void WdCcEffectPresenter::DisplayAll(WdUnitActor& actor) {
    std::vector<WdCcEffectType> effects;
    for (const auto& [type, ccs] : actor.unit()->stats()->ccs)
        for (const auto& cc : ccs) effects.push_back(cc->effect);
    Display(actor, effects);
}
