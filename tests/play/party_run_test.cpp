#include "engine/ui/Button.hpp"
#include "game/progression/WduPartyRunPopups.hpp"
#include "tests/play/Player.hpp"

/// Somebody who plays in the theatre.
class PartyRunTest : public Player {
  public:
    /// The door to the next fight, or else any that leads on.
    Ref<WdObject> door() const {
        const auto next = WdAreaKey::Build(101, area().key().level + 1, WdPartyAreaType::Battle);
        if (const Ref<WdObject> fight = doorTo(next)) return fight;
        for (const auto& [key, doors] : area().GetGates())
            if (WdAreaKey::From(key).act == 101) return doors.front();
        return nullptr;
    }
    /// Among many, whoever stands still shoots most.
    void fightOn(float atMost) {
        for (float t = 0; t < atMost && !area().enemies.empty() && !hero().IsDead(); t += frameTime) {
            listen();
            const Ref<WdEnemy> enemy = nearestEnemy();
            const float reach = hero().rule->attackRange - 0.5f;
            const bool reached = !enemy || (distance(enemy->pos()) < reach &&
                                            NavGrid::sees(hero().pos(), enemy->pos(), {}, 0.1f));
            reached ? stand() : steerTo(enemy->pos());
        }
    }
    /// A crate may be in the way.
    void stepAside(float angle) {
        if (const Ref<WdEnemy> enemy = nearestEnemy())
            walkTo(enemy->pos() + WdVec(1.5f, 0).Rotate(angle), 0.2f, 1.5f);
        for (float t = 0; t < 2; t += frameTime) stand();
    }
    void leaveFloor() {
        const int floor = area().key().level;
        const Ref<WdObject> way = door();
        ASSERT_TRUE(way) << "floor " << floor;
        const auto isDone = [&] { return area().key().level != floor || hero().IsDead(); };
        ASSERT_TRUE(use(way, isDone)) << "floor " << floor;
    }
    void clearFloor() {
        for (int i = 0; i < 300 && !area().enemies.empty(); ++i) {
            fightOn(1);
            if (i % 8 == 7) stepAside(float(i));
        }
        seconds(2);
    }
};

TEST_F(PartyRunTest, TheCompanyPlaysUntilItFalls) {
    constexpr int Board = 856, last = 6;
    openArea(WdAreaKey::partyVillage);
    seconds(2);
    const int coins = world().player()->asset.coin;
    ASSERT_TRUE(use(object(Board), [&] { return popups().IsOpened(WduPopupType::StartParty); }));
    listen();
    bottomless = true;
    for (int floor = 1; floor < last; ++floor) {
        ASSERT_TRUE(until([&] { return area().key().act == 101 && area().key().level == floor; }));
        seconds(2);
        clearFloor();
        picture(str("floor", floor));
        leaveFloor();
        if (HasFatalFailure()) return;
    }

    bottomless = false;
    // Some win even so, some get up once more
    const auto isOver = [&] { return popups().IsOpened(WduPopupType::PartyWrapUp); };
    for (int i = 0; i < 200 && !isOver() && !HasFatalFailure(); ++i) {
        if (hero().IsDead()) {
            seconds(1);
        } else if (area().enemies.empty()) {
            leaveFloor();
        } else {
            hero().entity->stats.AddHp(5 - hero().entity->stats.hp());
            fightOn(1);
        }
    }
    ASSERT_TRUE(isOver());
    seconds(1);
    picture("fallen");
    const int earned = world().player()->NeedBattleBook().coin;
    EXPECT_GT(earned, 20) << "a hero costs 300";
    const auto curtain = popups().GetPopup<WduPartyWrapUpPopup>(WduPopupType::PartyWrapUp);
    tap(place(curtain->btnBack->node()));  // wherever the stick has moved the focus
    ASSERT_TRUE(until([&] { return area().key() == WdAreaKey::partyVillage; }));
    EXPECT_NEAR(world().player()->asset.coin, coins + earned, 5) << "some may still have been on their way";
    seconds(4);
    EXPECT_FALSE(hero().IsDead());
    picture("home");
}
