/*
 * Runs coroutines cooperatively on one thread. A started fiber is stepped at once until it waits;
 * after that, the frame passes resume it when its wait is due, or the ready queue does when a
 * handle it awaits has ended. The fiber, scheduler and host share intrusive links and a manual
 * reference count, so ending a fiber means unlinking it, destroying its frames and waking its
 * waiters in a fixed order. Frames are also linked to the object they use as `this`, so killing
 * that object reaches routines run by others.
 */
#include "engine/core/Routine.hpp"

#include "engine/core/Log.hpp"

namespace routine_memory {
#if __has_feature(address_sanitizer)  // a recycled frame would hide a use after free
void* take(size_t bytes) { return std::malloc(bytes); }
void give(void* p, size_t) { std::free(p); }
#else
// Classes 1 to 32 cover blocks up to 2048 bytes; anything larger goes straight to malloc. 100
// bytes give (100 + 63) / 64 = 2, a block of 128.
constexpr size_t classes = 33;
static void* freeLists[classes];

void* take(size_t bytes) {
    size_t c = (bytes + 63) / 64;
    if (c >= classes) return std::malloc(bytes);
    void* p = freeLists[c];
    if (!p) return std::malloc(c * 64);
    // A free block stores the pointer to the next one in its own first bytes.
    freeLists[c] = *static_cast<void**>(p);
    return p;
}

void give(void* p, size_t bytes) {
    size_t c = (bytes + 63) / 64;
    if (c >= classes) return std::free(p);
    *static_cast<void**>(p) = freeLists[c];
    freeLists[c] = p;
}
#endif
}  // namespace routine_memory

void Scheduler::start(Fiber* f) {
    all_.push_back(f);
    step(f);
}

void Scheduler::step(Fiber* f) {
    Fiber* outer = std::exchange(current, f);
    f->running = true;
    f->wait = Wait::None;
    f->next = f->leaf;
    // Keeps f valid until the last line, even if the resumed code leads to the list's reference
    // being dropped.
    ++f->refs;
    // Awaiting a routine sets next to the child, and a finished child sets it to its parent. A
    // real wait leaves it null and ends the loop.
    while (f->next && !f->stopped) {
        f->leaf = std::exchange(f->next, nullptr);
        f->leaf->handle.resume();
    }
    f->running = false;
    current = outer;
    if (f->stopped || f->root->handle.done()) finish(f);
    unref(f);
}

void Scheduler::unlink(Fiber* f) {
    if (!f->host) return;
    if (f->previousOfHost) {
        f->previousOfHost->nextOfHost = f->nextOfHost;
    } else {
        f->host->fibers_ = f->nextOfHost;
    }
    if (f->nextOfHost) f->nextOfHost->previousOfHost = f->previousOfHost;
    f->host = nullptr;
    f->previousOfHost = f->nextOfHost = nullptr;
}

void Scheduler::finish(Fiber* f) {
    if (f->done) return;
    f->done = true;
    ++finished_;
    unlink(f);
    // The result lives in the root's promise, so it must be moved out before the frame is
    // destroyed.
    if (!f->error && !f->stopped && f->takeValue) f->takeValue(f);
    auto root = f->root->handle;
    // The innermost frames go first: an awaited routine sits in the frame that awaits it.
    f->root = f->leaf = f->next = nullptr;
    root.destroy();
    if (f->error && f->waiters.empty()) log::exception(f->error);
    // Each waiter carries a reference taken when it began to wait. It passes to ready_, and
    // drainReady releases it.
    for (Fiber* waiter : f->waiters) {
        if (waiter->done) {
            unref(waiter);
        } else {
            waiter->wait = Wait::Ready;
            ready_.push_back(waiter);
        }
    }
    f->waiters.clear();
}

void Scheduler::stop(Fiber* f) {
    if (!f || f->done || f->stopped) return;
    unlink(f);
    f->stopped = true;
    // A running frame can't be destroyed under its own code; step finishes it once it suspends.
    if (!f->running) finish(f);
}

void Scheduler::drainReady() {
    // By index, because a step may append further waiters.
    for (size_t i = 0; i < ready_.size(); ++i) {
        Fiber* f = ready_[i];
        if (!f->done && f->wait == Wait::Ready) step(f);
        unref(f);
    }
    ready_.clear();
}

bool Scheduler::due(const Fiber* f, bool frameEnd) {
    if (f->wait == Wait::FrameEnd) return frameEnd;
    // A wait begun in this frame is never due in it: seconds(0) asked in frame 7 is refused until
    // the frame number has moved on.
    if (frameEnd || f->waitingSince >= Time::frame) return false;
    switch (f->wait) {
        case Wait::Frame:
            return true;
        case Wait::Time:
            return Time::now >= f->due;
        case Wait::Real:
            return Time::real >= f->due;
        default:
            return false;
    }
}

void Scheduler::pass(bool frameEnd) {
    drainReady();
    // Routines started during the pass are appended behind this bound and have already had their
    // first step.
    const size_t startedBefore = all_.size();
    for (size_t i = 0; i < startedBefore; ++i) {
        Fiber* f = all_[i];
        if (f->done || !due(f, frameEnd)) continue;
        step(f);
        if (!ready_.empty()) drainReady();
    }
    if (finished_ == 0) return;
    size_t kept = 0;
    for (Fiber* f : all_) {
        if (f->done) {
            unref(f);
        } else {
            all_[kept++] = f;
        }
    }
    all_.resize(kept);
    finished_ = 0;
}

void Scheduler::resumeDue() { pass(false); }
void Scheduler::resumeFrameEnd() { pass(true); }

void Scheduler::stepFrame(float realSeconds) {
    Time::advance(realSeconds);
    resumeDue();
    resumeFrameEnd();
    life::collect();
}

void Scheduler::shutdown() {
    // The size is read anew each round, so routines started while others are being stopped end
    // too.
    for (size_t i = 0; i < all_.size(); ++i) stop(all_[i]);
    drainReady();
    for (Fiber* f : all_) unref(f);
    all_.clear();
    finished_ = 0;
    life::collect();
}

void Host::adopt(Fiber* f) {
    f->host = this;
    f->nextOfHost = fibers_;
    if (fibers_) fibers_->previousOfHost = f;
    fibers_ = f;
}

// Ends because stop unlinks even a running fiber at once.
void Host::stopRoutines() {
    while (fibers_) Scheduler::stop(fibers_);
}

void Host::onKill() {
    stopRoutines();
    while (RoutineFrame* frame = frames_) {
        if (frame->fiber && !frame->fiber->done && !frame->fiber->stopped) Scheduler::stop(frame->fiber);
        // If the head has changed, the frame was destroyed and has unlinked itself.
        if (frames_ != frame) continue;
        // Still running: it lives on without its object until its next wait.
        frames_ = frame->nextOfSelf;
        if (frames_) frames_->previousOfSelf = nullptr;
        frame->self = nullptr;
        frame->previousOfSelf = frame->nextOfSelf = nullptr;
    }
}

void RoutineFrame::bind(Object& object) {
    if (auto* host = dynamic_cast<Host*>(&object)) {
        self = host;
        nextOfSelf = host->frames_;
        if (nextOfSelf) nextOfSelf->previousOfSelf = this;
        host->frames_ = this;
    } else {
        // A plain object is kept alive by reference; a Host is only linked, so its routines don't
        // prolong its life.
        keep = Ref<Object>(&object);
    }
}

RoutineFrame::~RoutineFrame() {
    if (!self) return;
    if (previousOfSelf) {
        previousOfSelf->nextOfSelf = nextOfSelf;
    } else {
        self->frames_ = nextOfSelf;
    }
    if (nextOfSelf) nextOfSelf->previousOfSelf = previousOfSelf;
}

static Routine<> callAfter(double delay, bool scaled, std::function<void()> action) {
    if (scaled) {
        co_await seconds(delay);
    } else {
        co_await realSeconds(delay);
    }
    action();
}

static Routine<> callNextFrame(std::function<void()> action) {
    co_await nextFrame();
    action();
}

Handle<> runAfter(Host* host, double delay, std::function<void()> action, bool scaled) {
    if (delay <= 0) {
        action();
        return {};
    }
    return run(host, callAfter(delay, scaled, std::move(action)));
}

Handle<> runNextFrame(Host* host, std::function<void()> action) {
    return run(host, callNextFrame(std::move(action)));
}
