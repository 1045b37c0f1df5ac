/*
 * Ticks small behaviour trees whose leaves log their name and return a status set by the test,
 * then compares the whole log. Each tick first adds a '|', so the text shows which leaves ran in
 * which tick. Changing the answers between ticks leads the same tree through resuming, falling
 * back and starting anew.
 */
#include <gtest/gtest.h>

#include "game/units/BehaviorTree.hpp"

using enum BTStatus;

struct BehaviorTreeTest : testing::Test {
    std::string ran;  // the names of all nodes that ran, in order
    std::map<char, BTStatus> answers;

    template <class Builder>
    auto leaf(char name) {
        return [this, name](Builder& b) {
            b.action(std::string(1, name), [this, name] {
                ran += name;
                return answers[name];
            });
        };
    }
    BTStatus tick(BehaviorTree& tree, float dt = 0.0625f) {
        Time::dt = dt;
        ran += '|';
        return tree.Tick();
    }
};

TEST_F(BehaviorTreeTest, resumesWhereItStoppedAndStartsAnewAfterAnyOtherEnd) {
    using B = BehaviorTreeBuilder;
    auto tree = B().selector()
                    .sequence()
                    .splice(leaf<B>('a'))
                    .splice(leaf<B>('b'))
                    .splice(leaf<B>('c'))
                    .end()
                    .splice(leaf<B>('d'))
                    .end()
                    .build(nullptr);
    // Tick 1 stops at b and tick 2 asks b alone; then b succeeds, c fails the sequence and d saves
    // the selector. As that run has ended, the last tick begins at a again.
    answers = {{'a', Success}, {'b', Continue}, {'c', Failure}, {'d', Success}};
    EXPECT_EQ(tick(*tree), Continue);
    EXPECT_EQ(tick(*tree), Continue);
    answers['b'] = Success;
    EXPECT_EQ(tick(*tree), Success);
    answers['d'] = Failure;
    EXPECT_EQ(tick(*tree), Failure);
    EXPECT_EQ(ran, "|ab|b|bcd|abcd");
}

TEST_F(BehaviorTreeTest, pausesBetweenDecisionsButNotInThem) {
    using B = BehaviorTreeBuilder;
    auto tree = B().selector().pause(0.1f).splice(leaf<B>('a')).end().build(nullptr);
    answers['a'] = Success;
    // Two ticks make 0.125, which is past the pause of 0.1, so a runs in every second tick; once
    // it returns Continue, it runs in each.
    for (int i = 0; i < 4; ++i) tick(*tree);
    answers['a'] = Continue;
    for (int i = 0; i < 4; ++i) tick(*tree);
    EXPECT_EQ(ran, "||a||a||a|a|a");
}

TEST_F(BehaviorTreeTest, refusesUnbalancedTrees) {
    EXPECT_THROW(BehaviorTreeBuilder().selector().build(nullptr), std::logic_error);
    EXPECT_THROW(BehaviorTreeBuilder().end(), std::logic_error);
}
