// Every act, played by somebody who has grown as far as the story takes him.
#include "tests/play/Grown.hpp"

class ActsTest : public Homecomer, public testing::WithParamInterface<int> {};

TEST_P(ActsTest, CanBePlayedToTheEnd) {
    const int act = GetParam();
    openVillage(act);
    bottomless = true;
    enter(act, 1);
    run();
    EXPECT_EQ(deepest, lastFloor(act));
}

INSTANTIATE_TEST_SUITE_P(Story, ActsTest, testing::Range(1, 5),
                         [](const auto& about) { return str("Act", about.param); });
