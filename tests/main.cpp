#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/core/Log.hpp"
#include "engine/core/Routine.hpp"
#include "game/world/WdWorldObject.hpp"

/// Each test starts with clocks at rest and leaves no routine and no world behind. Run directly, tests keep
/// the game's log to themselves; LOG=1 shows it.
class CleanCore : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        Time::now = Time::real = 0;
        Time::scale = 1;
        Time::dt = Time::realDt = 0;
        log::quietBelow = std::getenv("LOG") ? LogType::Info : LogType::Exception;
    }
    void OnTestEnd(const testing::TestInfo&) override {
        WdWorldObject::EndAll();
        Scheduler::shutdown();
    }
};

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new CleanCore);
    return RUN_ALL_TESTS();
}
