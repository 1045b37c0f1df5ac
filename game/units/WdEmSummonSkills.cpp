// Skills that call further enemies.
#include "game/area/WdArea.hpp"
#include "game/base/Shuffle.hpp"
#include "game/units/WdEmAttack.hpp"
#include "game/units/WdEmAttackHelpers.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdUtil.hpp"

namespace {
// Each kind differs in its clip and in the events at which it calls. Spawn does the placing and
// the report for them all, and SpawnOneOf picks the kind before it.
class WdEmSummonSkill : public WdEmAttack {
    Ref<WdEmAttackWombHelper> helper;

    // The order of the tests matters: Contains comes first so that At is asked only about cells on
    // the map.
    bool isFree(WdVecInt cell) const {
        WdArea& area = *enemy->ws().area;
        const BpMap& map = *area.bp().map;
        return map.Contains(cell) && map.At(cell).type == BpTileType::Room && area.IsFree(cell);
    }

  public:
    explicit WdEmSummonSkill(WdEnemy& enemy)
        : WdEmAttack(enemy), helper(make<WdEmAttackWombHelper>(enemy.ws())) {}

  protected:
    bool isParty() const { return enemy->ws().type() == WorldType::Party; }

    /// On free cells of the two rows below the enemy. They bring no reward.
    void Spawn(int code, int count) {
        // From a rounded position of (10, 10) the candidates are x 6 to 14 at y 8 and 7, eighteen
        // cells in all.
        WdVecInt center = enemy->pos().Round();
        std::vector<WdVecInt> cells;
        for (int dy : {-2, -3})
            for (int dx = -4; dx <= 4; ++dx) cells.push_back(center + WdVecInt{dx, dy});
        // Without the shuffle the cells would be filled from the left end of the nearer row.
        Shuffle(cells);
        for (WdVecInt cell : cells) {
            // With fewer free cells than `count`, fewer are called, perhaps none, and the skill
            // still reports itself as fired.
            if (count == 0) break;
            if (!isFree(cell)) continue;
            helper->Spawn(code, enemy->level(), 0, cell.ToWdVec() + WdVec::half, true);
            --count;
        }
        notifyFired();
    }
    /// Two of one kind.
    void SpawnOneOf(const std::vector<int>& story, int party) {
        // One draw decides for both, so the two are of the same kind. `story` must not be empty.
        Spawn(isParty() ? party : story[size_t(WdEngineRandom::NextInt(int(story.size())))], 2);
    }
};

class WdEmSkill26 : public WdEmSummonSkill {
  public:
    using WdEmSummonSkill::WdEmSummonSkill;
    Routine<> Run(Ref<WdUnitAction> action) override {
        this->action = action;
        enemy->SetState(attackState());
        co_await waitForClip(attackState());
        idle();
    }
    void OnAnimEvent(const std::string& key) override {
        if (key == "fire") SpawnOneOf({335, 420}, 430);
    }
};

/// Works in the third slot. Its second report lengthens the cool-down.
class WdEmSkill33 : public WdEmSkill26 {
  public:
    using WdEmSkill26::WdEmSkill26;
    Routine<> Run(Ref<WdUnitAction> action) override {
        co_await WdEmSkill26::Run(action);
        notifyFired();
    }
    void OnAnimEvent(const std::string& key) override {
        // The clip's event counts only while the enemy is in the third slot's state, so the same
        // skill in another slot calls nobody.
        if (key == "fire" && enemy->state() == WdUnitState::Skill3) SpawnOneOf({635}, 525);
    }
};

/// Calls what its row names, at every moment that the clip marks.
class WdEmSkill36 : public WdEmSummonSkill {
  public:
    using WdEmSummonSkill::WdEmSummonSkill;
    Routine<> Run(Ref<WdUnitAction> action) override {
        this->action = action;
        co_await attackHero();
        idle();
    }
    void OnAnimEvent(const std::string&) override { SpawnFromRow(2, 3); }

  protected:
    void SpawnFromRow(int story, int party) {
        // The kind comes from the row of the slot in use, so this works in any slot. With v1 at 3,
        // a party world gets three of code `party`. Before Run has stored an action nothing
        // happens, and `at` throws for a slot without a skill.
        if (action) Spawn(WdUtil::Round(enemy->skills.at(action->type)->v1), isParty() ? party : story);
    }
};

class WdEmSkill22 : public WdEmSkill36 {
  public:
    using WdEmSkill36::WdEmSkill36;
    void OnAnimEvent(const std::string&) override { SpawnFromRow(1, 2); }
};

/// Works in the fourth slot.
class WdEmSkill44 : public WdEmSummonSkill {
  public:
    using WdEmSummonSkill::WdEmSummonSkill;
    Routine<> Run(Ref<WdUnitAction> action) override {
        this->action = action;
        co_await playClip(WdUnitState::Sp1);
        // The enemy may have died during the clip. Going on would replace its Death state with the
        // attack.
        if (enemy->IsDead()) co_return;
        enemy->SetState(attackState());
        co_await waitForClip(attackState());
        notifyFired();
        if (enemy->IsDead()) co_return;
        co_await playClip(WdUnitState::Sp3);
        idle();
    }
    void OnAnimEvent(const std::string& key) override {
        if (key == "fire" && enemy->state() == WdUnitState::Skill4) SpawnOneOf({835, 840}, 800);
    }
};
}  // namespace

EM_SKILL(WdEmSkill22, 22);
EM_SKILL(WdEmSkill26, 26);
EM_SKILL(WdEmSkill33, 33);
EM_SKILL(WdEmSkill36, 36);
EM_SKILL(WdEmSkill44, 44);
