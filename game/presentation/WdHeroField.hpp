#pragma once
// What some skills do around their hero all the time, besides its weapon.
#include "game/app/GoPooler.hpp"
#include "game/units/WdHero.hpp"
#include "game/world/WdAttack.hpp"
#include "game/world/WdEventBus.hpp"

class SoundService;
class WdUnitRadar;
class WorldService;

/// On the view of each hero. Works only while the hero has a skill of its kind.
class WdHeroField : public Component {
  protected:
    AutoWired<GoPooler> goPooler;
    AutoWired<RuleService> ruleService;
    AutoWired<WorldService> worldService;

    /// The row of the hero's first skill of a type; or none.
    Ref<RuleSkill> ruleOf(WdSkillType type) const;
    /// At home, while somebody talks, and once he has fallen: he hurts nobody then.
    bool isTruce() const;
    bool isTalk() const { return hero && hero->ws().isScriptPlaying; }

  public:
    Ref<WdHero> hero;

    /// What the hero's skills make of it now.
    virtual void Refresh() = 0;
    void onFrame() override;

    /// The hero's attack lines and boosts, with the row's numbers.
    static Ref<WdAttack> newAttack(WdHero& hero, const RuleSkill& rule, std::vector<WdStat> lines);
    /// One line that adds the hero's physical attack to the average of another kind.
    static WdStat magicLine(WdHero& hero, const RuleSkill& rule, WdStatType type);
    /// At the last level in the party world everything looks grander.
    static bool isGrand(WdHero& hero, const RuleSkill& rule);
    /// Hurts all enemies that stand in the radar now; false: none does.
    static bool hitAll(WdHero& hero, const WdUnitRadar& radar, WdAttackCalculator& calculator,
                       const std::function<Ref<WdAttack>()>& attack);

  private:
    bool wasTalk = false;
};
