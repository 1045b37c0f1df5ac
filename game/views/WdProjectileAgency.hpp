#pragma once
#include "game/views/WdProjectile.hpp"

class PxLineDrawer;

/// Shows for a moment where a shot will go.
class WdProjectileGuide : public GoItem {
    AutoWired<GoPooler> goPooler;
    AutoWired<WorldService> worldService;

  public:
    Ref<PxLineDrawer> line;
    float alpha = 0.5f;

    Ref<WdUnit> owner, target;
    float guideSec = 0;
    std::function<void(Vec2)> onUpdateGuide;  // told the point that is aimed at

    void Play(WdUnit& owner, WdUnit& target, float guideSec, std::function<void(Vec2)> onUpdateGuide);
    void OnGoingIntoPool() override;
    void fields(rec::Fields& v) override;

  private:
    Routine<> guide();
    void Arrange();
    bool isHere(const Ref<WdUnit>& unit) const;
};

/// The projectiles of one side, by their codes: its direct children, which are all hidden.
class WdProjectileAgency : public Component {
    AutoWired<GoPooler> goPooler;
    AutoWired<WorldService> worldService;

  public:
    WdUnitType _unitType{};
    Ref<WdProjectileGuide> _guideMold;
    std::map<int, Ref<WdProjectile>> projectiles;

    WdUnitType unitType() const { return _unitType; }
    /// A copy to be fired. An unknown code gets the one of code 0; without that: none, and a line in the log.
    Ref<WdProjectile> Get(int skillCode);
    /// Of an enemy's special skill.
    Ref<WdProjectile> GetSkill(int skillCode) { return Get(skillCode + 10000); }
    Ref<WdProjectileGuide> GetGuide();

    void onCreate() override;
    void fields(rec::Fields& v) override;
};
