#include "tests/play/Player.hpp"

class RunTest : public Player {};

TEST_F(RunTest, FromTheTitleToADungeonAndBack) {
    openTitle();
    picture("1_title");
    tap("Story");
    ASSERT_TRUE(until([] {
        const Ref<World> world = BeanContainer::GetBean<WorldService>()->world;
        return world && world->hero && world->hero->actor;
    }, 20));
    seconds(3);
    picture("2_cellar");
    ASSERT_FALSE(area().resources.empty());
    const WdVec rubble = area().resources.begin()->second->gatePos();
    EXPECT_TRUE(use(rubble, [&] { return area().resources.empty(); })) << "the way is dug free";
    picture("3_dug");
    ASSERT_FALSE(area().enemies.empty());
    const Ref<WdEnemy> drib = area().enemies.begin()->second;
    for (int i = 0; i < 20 && !area().enemies.empty(); ++i) {
        closePopups();
        walkTo(drib->pos(), 2.5f, 5);
        seconds(0.5f);
        if (i == 1) picture("4_fight");
    }
    EXPECT_TRUE(area().enemies.empty()) << "the hero shoots by himself";
    const Ref<WdObject> lamp = object(305);
    use(lamp->gatePos(), [&] { return false; }, 5);
    picture("5_lamp");
    const Ref<WdObject> drain = object(223);
    closePopups();
    walkTo(drain->gatePos(), 1.2f);
    seconds(1); closePopups(); seconds(1);
    press(PadButton::A);
    for (int i = 0; i < 8; ++i) { seconds(0.5f); std::cerr << hero().pos().x << ' ' << hero().pos().y << " state " << int(hero().state()) << " top " << popups().GetTopKey() << " area " << world().area->key().code() << " canmove " << presenters().heroPresenter()->CanMove() << "\n"; }
    use(drain->gatePos(), [&] { return popups().IsOpened(WduPopupType::WrapUp) || world().area->key().act == 0; }, 10);
    seconds(2);
    picture("6_wrapup");
    std::cerr << "top " << popups().GetTopKey() << '\n';
    closePopups();
    until([&] { return world().area->key().act == 0; });
    seconds(3);
    picture("7_village");
    std::cerr << "area " << world().area->key().code() << '\n';
    for (auto& [no, o] : area().objects) std::cerr << "object " << o->code() << ' ' << o->pos().x << ',' << o->pos().y << '\n';
    const Ref<WdObject> gate = object(226);
    EXPECT_TRUE(walkTo(gate->gatePos(), 1.2f));
    press(PadButton::A);
    seconds(2);
    picture("8_gate");
    std::cerr << "top " << popups().GetTopKey() << '\n';
    closePopups();
    until([&] { return world().area->key().act == 1; });
    seconds(3);
    picture("9_floor");
    std::cerr << "area " << world().area->key().code() << " enemies " << area().enemies.size() << '\n';
    float hp = 1; int killed = 0, left = int(area().enemies.size());
    for (int i = 0; i < 60 * 120 && !hero().IsDead() && !area().enemies.empty(); ++i) {
        fight();
        if (!popups().opened.empty()) closePopups();
        if (i == 600) picture("91_fight");
        if (int(area().enemies.size()) != left) { left = int(area().enemies.size()); ++killed; std::cerr << i / 60.f << "s killed " << killed << " hp " << hero().hpRate() << "\n"; }
        (void)hp;
    }
    picture("92_end");
    std::cerr << "hp " << hero().hpRate() << " enemies " << area().enemies.size() << " coins " << world().player()->battleBook->coin << '\n';
}
