/*
 * Runs coroutines on hosts and steps the frames by hand, so that each test decides how much time
 * passes. The routines and their guards append words to one shared text, and heard() returns and
 * empties it, which lets a test compare exactly what happened since it last asked. Actor is both
 * the host and the owner of most routines here. The fixture counts exceptions in the log.
 */
#include "engine/core/Routine.hpp"

#include <gtest/gtest.h>

#include "engine/core/Log.hpp"

namespace {
std::string said;
void say(const std::string& word) { said += word + " "; }
std::string heard() { return std::exchange(said, ""); }

// 0.125 has an exact binary form, so two frames make precisely 0.25 seconds.
void frames(int n, float real = 0.125f) {
    for (int i = 0; i < n; ++i) Scheduler::stepFrame(real);
}

// Lives in the frame of a coroutine, so its word shows the moment at which that frame is
// destroyed.
struct Guard {
    std::string name;
    ~Guard() { say("~" + name); }
};

struct Actor : Host {
    std::string name;
    bool active = true;
    std::function<void()> onDone;
    Handle<> own;

    explicit Actor(std::string n) : name(std::move(n)) {}
    bool canRun() const override { return active; }

    Routine<> count(int n) {
        for (int i = 0; i < n; ++i) {
            say(name + std::to_string(i));
            co_await nextFrame();
        }
        say(name + "end");
    }
    Routine<> guarded() {
        Guard guard{name};
        for (;;) co_await nextFrame();
    }
    // The handle must be in own before the second step. Stopping doesn't cut the running step
    // short: "after" is still said, and the routine ends at its next co_await.
    Routine<> stopSelf() {
        Guard guard{name};
        co_await nextFrame();
        own.stop();
        say("after");
        co_await nextFrame();
        say("never");
    }
    Routine<> hideSelf() {
        Guard guard{name};
        co_await nextFrame();
        active = false;
        stopRoutines();
        say("after");
        co_await seconds(0);
        say("never");
    }
    Routine<> inner() {
        co_await nextFrame();
        if (onDone) onDone();
        say("inner");
    }
    Routine<> outer(std::string n) {
        Guard guard{n};
        co_await inner();
        say("outer" + n);
    }
    Routine<int> twice(int v) {
        co_await nextFrame();
        if (v < 0) throw std::runtime_error("negative");
        co_return v * 2;
    }
    Routine<> ask(int v) {
        try {
            say(std::to_string(co_await twice(v)));
        } catch (std::exception& e) {
            say(e.what());
        }
    }
    // The handle is taken by value, so it stays usable after the caller's own is gone.
    Routine<> waitFor(Handle<> h) {
        co_await h;
        say("woke");
    }
};

class RoutineTest : public testing::Test {
  protected:
    int errors = 0;
    Ref<Actor> a = make<Actor>("a"), b = make<Actor>("b");
    void SetUp() override {
        // Guards may speak while the actors of an earlier test are destroyed, so old words are
        // dropped here.
        said.clear();
        log::listener = [this](const LogRecord& r) { errors += r.type == LogType::Exception; };
    }
    // The listener captures this and must not outlive the fixture.
    void TearDown() override { log::listener = nullptr; }
};
}  // namespace

TEST_F(RoutineTest, RunsAtOnceAndThenInStartOrder) {
    // A routine runs up to its first co_await inside run(). Later frames follow the order of
    // starting, b before a.
    run(b.get(), b->count(2));
    run(a.get(), a->count(2));
    EXPECT_EQ(heard(), "b0 a0 ");
    frames(1);
    EXPECT_EQ(heard(), "b1 a1 ");
    frames(3);
    EXPECT_EQ(heard(), "bend aend ");
}

TEST_F(RoutineTest, WaitsOnItsClock) {
    auto scaled = []() -> Routine<> {
        co_await seconds(0.25);
        say("game");
    };
    auto real = []() -> Routine<> {
        co_await realSeconds(0.25);
        say("real");
    };
    auto zero = []() -> Routine<> {
        co_await seconds(0);
        say("zero");
    };
    // Game time now gains 0.000125 seconds a frame, so two frames satisfy the real clock but
    // hardly move the other. With the scale back at 1, two more frames bring game time to 0.25025.
    // A wait of 0 still lasts until the next frame.
    Time::scale = 0.001f;
    run<void>(nullptr, scaled());
    run<void>(nullptr, real());
    run<void>(nullptr, zero());
    EXPECT_EQ(heard(), "");
    frames(1);
    EXPECT_EQ(heard(), "zero ");
    frames(1);
    EXPECT_EQ(heard(), "real ");
    Time::scale = 1;
    frames(2);
    EXPECT_EQ(heard(), "game ");
}

TEST_F(RoutineTest, StopsOrReplacesItselfInTheMiddleOfAStep) {
    a->own = run(a.get(), a->stopSelf());
    frames(2);
    EXPECT_EQ(heard(), "after ~a ");

    run(a.get(), a->hideSelf());
    frames(2);
    EXPECT_EQ(heard(), "after ~a ");
    EXPECT_TRUE(run(a.get(), a->count(1)).done()) << "nothing starts on an inactive host";
    EXPECT_EQ(heard(), "");

    b->onDone = [&] {
        b->onDone = nullptr;
        b->own.stop();
        b->own = run(b.get(), b->outer("2"));
    };
    // In the first frame inner() calls onDone, which stops this routine and starts the second in
    // its place. The old step still says "inner", then its guard goes without "outer1". The second
    // routine finishes a frame later.
    b->own = run(b.get(), b->outer("1"));
    frames(2);
    EXPECT_EQ(heard(), "inner ~1 inner outer2 ~2 ");
}

TEST_F(RoutineTest, WaitersGoOnHoweverTheOtherEnded) {
    for (auto end : {"itself", "stopped", "destroyed"}) {
        auto c = make<Actor>("c");
        Handle<> h = run(c.get(), c->count(1));
        run(a.get(), a->waitFor(h));
        // Drops "c0", which count() said at its start.
        heard();
        if (end == std::string("stopped")) h.stop();
        if (end == std::string("destroyed")) c.kill();
        frames(2);
        // A routine that ended by itself has said "cend" before, so just the end of the text is
        // compared.
        EXPECT_TRUE(heard().ends_with("woke ")) << end;
    }
}

TEST_F(RoutineTest, AnswersResultsAndErrors) {
    run(a.get(), a->ask(4));
    run(a.get(), a->ask(-1));
    // One frame is enough: the waiter goes on in the same frame in which twice() ends.
    frames(1);
    EXPECT_EQ(heard(), "8 negative ");
    EXPECT_EQ(errors, 0);
    run(a.get(), a->twice(-1));
    frames(1);
    EXPECT_EQ(errors, 1) << "an error that nobody waits for is logged";
}

TEST_F(RoutineTest, DiesWithItsObjectOnWhateverHost) {
    // The method belongs to a and the host is b. The death of a ends the routine at once, without
    // a frame.
    run(b.get(), a->guarded());
    a.kill();
    EXPECT_EQ(heard(), "~a ");

    struct Model : Object {
        ~Model() override { say("~model"); }
        Routine<> go() {
            co_await nextFrame();
            say("went");
        }
    };
    run(b.get(), make<Model>()->go());  // a plain object lives as long as its routine
    frames(1);
    EXPECT_EQ(heard(), "went ~model ");
}

TEST_F(RoutineTest, NeedsNoStackForLongChains) {
    // It is static so that sum can use it without a capture; captures would live in the lambda
    // object and not in the coroutine's frame.
    static auto immediate = [](int i) -> Routine<int> { co_return i; };
    auto sum = []() -> Routine<long> {
        long s = 0;
        for (int i = 0; i < 100000; ++i) s += co_await immediate(i);
        co_return s;
    };
    static long result = 0;
    auto store = [](Handle<long> h) -> Routine<> { result = co_await h; };
    // Everything finishes inside run(), with no frame stepped. If each of the 100000 awaits
    // resumed its caller by a nested call, the stack would grow with every round.
    run<void>(nullptr, store(run<long>(nullptr, sum())));
    EXPECT_EQ(result, 4999950000);
}

TEST_F(RoutineTest, RunAfterCallsAtOnceWithoutDelay) {
    runAfter(a.get(), 0, [] { say("now"); });
    EXPECT_EQ(heard(), "now ");
    runAfter(a.get(), 0.2, [] { say("later"); });
    runNextFrame(b.get(), [] { say("first"); });
    runNextFrame(a.get(), [] { say("second"); });
    // After one frame 0.125 of the 0.2 seconds have passed, after two 0.25. The other two calls
    // come in the order of their requests, whatever their host.
    frames(1);
    EXPECT_EQ(heard(), "first second ");
    frames(1);
    EXPECT_EQ(heard(), "later ");
}
