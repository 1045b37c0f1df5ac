#pragma once
// Resumable routines on the main thread.
//
//     Routine<> Hero::blink() {
//         co_await seconds(0.5);  // or nextFrame(), endOfFrame(), realSeconds(s), another routine, a Handle
//     }
//     Handle<> h = run(this, blink());   // runs at once up to the first wait
//
// A routine ends with its host: when the host's node is deactivated or destroyed, or when it is stopped.
// Whoever waits for its handle goes on however it ended. A routine may stop itself or its host in the middle
// of a step: the code runs on to its next wait and only then disappears.
#include <coroutine>
#include <exception>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Object.hpp"
#include "engine/core/Time.hpp"

class Host;
struct RoutineFrame;

enum class Wait : uint8_t { None, Frame, Time, Real, FrameEnd, Handle, Ready };

/// One started routine with everything it awaits: a stack of frames of which only the innermost runs.
struct Fiber {
    uint32_t refs = 1;
    Wait wait = Wait::None;
    bool running = false, stopped = false, done = false;
    double due = 0;
    uint64_t waitingSince = 0;  // frame number
    RoutineFrame* leaf = nullptr;
    RoutineFrame* next = nullptr;
    RoutineFrame* root = nullptr;
    Host* host = nullptr;
    Fiber *previousOfHost = nullptr, *nextOfHost = nullptr;
    std::exception_ptr error;
    std::vector<Fiber*> waiters;
    void* value = nullptr;  // the result, kept for handles
    void (*takeValue)(Fiber*) = nullptr;
    void (*dropValue)(void*) = nullptr;

    ~Fiber() {
        if (value) dropValue(value);
    }
};
inline void unref(Fiber* f) {
    if (--f->refs == 0) delete f;
}

struct Scheduler {
    /// Resumes what is due, in the order in which it was started. Called once per frame.
    static void resumeDue();
    /// Resumes what waits for the end of the frame.
    static void resumeFrameEnd();
    /// A whole frame for code that runs without the main loop: clocks, routines, clean-up.
    static void stepFrame(float realSeconds);
    static void stop(Fiber* f);
    /// Ends every routine and destroys what nobody refers to.
    static void shutdown();

    static void start(Fiber* f);
    static inline Fiber* current = nullptr;

  private:
    static void pass(bool frameEnd);
    static void step(Fiber* f);
    static void finish(Fiber* f);
    static void drainReady();
    static bool due(const Fiber* f, bool frameEnd);
    static void unlink(Fiber* f);
    static inline std::vector<Fiber*> all_, ready_;
    static inline size_t finished_ = 0;
};

/// Whoever can own routines: every scene component, and plain objects that need it.
class Host : public Object {
    friend struct Scheduler;
    friend struct RoutineFrame;
    Fiber* fibers_ = nullptr;
    RoutineFrame* frames_ = nullptr;  // frames that use this object as `this`, whoever runs them

  protected:
    void onKill() override;

  public:
    ~Host() override { Host::onKill(); }
    void adopt(Fiber* f);
    void stopRoutines();
    /// On an inactive host nothing starts.
    virtual bool canRun() const { return true; }
};

/// Free lists for the memory of coroutines, by 64-byte classes.
namespace routine_memory {
void* take(size_t bytes);
void give(void* p, size_t bytes);
}  // namespace routine_memory

struct RoutineFrame {
    std::coroutine_handle<> handle;
    Fiber* fiber = nullptr;
    RoutineFrame* parent = nullptr;
    Host* self = nullptr;
    RoutineFrame *previousOfSelf = nullptr, *nextOfSelf = nullptr;
    Ref<Object> keep;  // a plain object lives as long as its routines

    RoutineFrame() = default;
    ~RoutineFrame();
    void bind(Object& object);
    static void* operator new(size_t n) { return routine_memory::take(n); }
    static void operator delete(void* p, size_t n) { routine_memory::give(p, n); }
};

template <class T>
struct RoutinePromise;

template <class T = void>
class [[nodiscard]] Routine {
  public:
    using promise_type = RoutinePromise<T>;
    RoutinePromise<T>* promise;

    explicit Routine(RoutinePromise<T>* p) : promise(p) {}
    Routine(Routine&& o) noexcept : promise(std::exchange(o.promise, nullptr)) {}
    ~Routine() {
        if (promise) promise->handle.destroy();
    }
    bool await_ready() const noexcept { return false; }
    template <class P>
    void await_suspend(std::coroutine_handle<P> caller) noexcept {
        RoutineFrame& frame = caller.promise();
        promise->fiber = frame.fiber;
        promise->parent = &frame;
        frame.fiber->next = promise;
    }
    T await_resume() {
        if (promise->fiber->error) std::rethrow_exception(std::exchange(promise->fiber->error, nullptr));
        if constexpr (!std::is_void_v<T>) return std::move(*promise->value);
    }
};

struct RoutinePromiseBase : RoutineFrame {
    struct Final {
        bool await_ready() noexcept { return false; }
        template <class P>
        void await_suspend(std::coroutine_handle<P> done) noexcept {
            RoutineFrame& frame = done.promise();
            frame.fiber->next = frame.parent;
        }
        void await_resume() noexcept {}
    };
    std::suspend_always initial_suspend() noexcept { return {}; }
    Final final_suspend() noexcept { return {}; }
    void unhandled_exception() { fiber->error = std::current_exception(); }

    RoutinePromiseBase() = default;
    template <class Self, class... Args>
        requires std::is_convertible_v<Self, const Object&>
    RoutinePromiseBase(Self&& self, Args&&...) {
        const Object& object = self;
        bind(const_cast<Object&>(object));
    }
};

template <class T>
struct RoutinePromise : RoutinePromiseBase {
    std::optional<T> value;
    using RoutinePromiseBase::RoutinePromiseBase;
    Routine<T> get_return_object() {
        handle = std::coroutine_handle<RoutinePromise>::from_promise(*this);
        return Routine<T>(this);
    }
    template <class U = T>
    void return_value(U&& u) {
        value.emplace(std::forward<U>(u));
    }
};

template <>
struct RoutinePromise<void> : RoutinePromiseBase {
    using RoutinePromiseBase::RoutinePromiseBase;
    Routine<void> get_return_object() {
        handle = std::coroutine_handle<RoutinePromise>::from_promise(*this);
        return Routine<void>(this);
    }
    void return_void() {}
};

/// What a routine may take: it outlives its call, so nothing that only points to something.
namespace routine_rules {
template <class A>
constexpr bool allowed =
    !std::is_reference_v<A> && !std::is_same_v<A, std::string_view> &&
    !(std::is_pointer_v<A> && std::is_base_of_v<Object, std::remove_cv_t<std::remove_pointer_t<A>>>);
/// A lambda's class is incomplete while its body is compiled.
template <class R>
concept Closure = std::is_class_v<R> && !requires { sizeof(R); };

template <class T, class Lambda>
struct LambdaPromise : RoutinePromise<T> {
    template <class... Args>
    LambdaPromise(Args&&...) {
        static_assert(std::is_empty_v<Lambda>,
                      "a lambda that is a routine must not capture: pass parameters by value");
    }
};
template <class T, class... Args>
struct PickPromise {
    using type = RoutinePromise<T>;
};
template <class T, class First, class... Args>
struct PickPromise<T, First, Args...> {
    using F = std::remove_cvref_t<First>;
    static_assert(
        (allowed<Args> && ...),
        "a routine takes its parameters by value: no references, no string_view, no raw pointers to "
        "objects (use Ref<T>)");
    static constexpr bool firstAllowed() {
        if constexpr (Closure<F>) {
            return true;
        } else {
            return allowed<First> || std::is_base_of_v<Object, F>;
        }
    }
    static_assert(
        firstAllowed(),
        "a routine is a member of an Object, a free function without reference parameters or a lambda "
        "without captures");
    static auto pick() {
        if constexpr (Closure<F>) {
            return std::type_identity<LambdaPromise<T, F>>{};
        } else {
            return std::type_identity<RoutinePromise<T>>{};
        }
    }
    using type = typename decltype(pick())::type;
};
}  // namespace routine_rules

template <class T, class... Args>
struct std::coroutine_traits<Routine<T>, Args...> {
    using promise_type = typename routine_rules::PickPromise<T, Args...>::type;
};

/// Looks at a started routine: to stop it, to ask whether it ended, to wait for it.
template <class T = void>
class Handle {
    Fiber* fiber_ = nullptr;

  public:
    Handle() = default;
    Handle(std::nullptr_t) {}
    explicit Handle(Fiber* f) : fiber_(f) {
        if (fiber_) ++fiber_->refs;
    }
    Handle(const Handle& o) : Handle(o.fiber_) {}
    Handle(Handle&& o) noexcept : fiber_(std::exchange(o.fiber_, nullptr)) {}
    Handle& operator=(Handle o) {
        std::swap(fiber_, o.fiber_);
        return *this;
    }
    ~Handle() {
        if (fiber_) unref(fiber_);
    }
    /// A result is forgotten; what remains is the running routine.
    operator Handle<void>() const
        requires(!std::is_void_v<T>)
    {
        return Handle<void>(fiber_);
    }

    bool done() const { return !fiber_ || fiber_->done; }
    bool running() const { return !done(); }
    void stop() const {
        if (fiber_) Scheduler::stop(fiber_);
    }

    bool await_ready() const noexcept {
        return done() && !(Scheduler::current && Scheduler::current->stopped);
    }
    template <class P>
    void await_suspend(std::coroutine_handle<P> caller) noexcept {
        RoutineFrame& frame = caller.promise();
        if (done()) return;
        frame.fiber->wait = Wait::Handle;
        ++frame.fiber->refs;
        fiber_->waiters.push_back(frame.fiber);
    }
    /// A routine that was stopped answers the default value.
    T await_resume() {
        if (fiber_ && fiber_->error) std::rethrow_exception(fiber_->error);
        if constexpr (!std::is_void_v<T>)
            return fiber_ && fiber_->value ? *static_cast<T*>(fiber_->value) : T{};
    }
};

/// Starts a routine on its host; without a host it is a free task. Answers an ended handle if the host is
/// inactive.
template <class T>
Handle<T> run(Host* host, Routine<T> routine) {
    if (host && !host->canRun()) return {};
    Fiber* f = new Fiber;
    f->root = f->leaf = routine.promise;
    routine.promise->fiber = f;
    routine.promise = nullptr;
    if constexpr (!std::is_void_v<T>) {
        f->takeValue = [](Fiber* f) {
            f->value = new T(std::move(*static_cast<RoutinePromise<T>*>(f->root)->value));
        };
        f->dropValue = [](void* v) { delete static_cast<T*>(v); };
    }
    if (host) host->adopt(f);
    Handle<T> handle(f);
    Scheduler::start(f);
    return handle;
}

struct Until {
    Wait wait;
    double seconds;
    bool await_ready() const noexcept { return false; }
    template <class P>
    void await_suspend(std::coroutine_handle<P> caller) const noexcept {
        Fiber* f = static_cast<RoutineFrame&>(caller.promise()).fiber;
        f->wait = wait;
        f->waitingSince = Time::frame;
        f->due = (wait == Wait::Time ? Time::now : Time::real) + seconds;
    }
    void await_resume() const noexcept {}
};
inline Until nextFrame() { return {Wait::Frame, 0}; }
inline Until endOfFrame() { return {Wait::FrameEnd, 0}; }
/// Game time: stands almost still while the world is paused. 0 seconds end in the next frame.
inline Until seconds(double s) { return {Wait::Time, s}; }
inline Until realSeconds(double s) { return {Wait::Real, s}; }

/// Calls at once when the delay is 0 or less, and answers an ended handle then.
Handle<> runAfter(Host* host, double delay, std::function<void()> action, bool scaled = true);
/// Calls in the next frame, in the order in which all components asked.
Handle<> runNextFrame(Host* host, std::function<void()> action);
