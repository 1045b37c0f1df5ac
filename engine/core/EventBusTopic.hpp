#pragma once
#include <array>
#include <cstring>
#include <memory>
#include <vector>

#include "engine/core/Object.hpp"

/// One event with its handlers in the order in which they were added. A handler is an object and one of
/// its methods, so one built anew removes the old. A scene component doesn't live longer for listening and
/// is skipped once dead; any other object is kept alive by its subscription.
template <class... Args>
class EventBusTopic {
    struct Handler {
        Ref<Object> receiver;
        std::array<char, 16> method;
        void (*call)(Object*, const char* method, Args...);
        bool same(const Handler& o) const { return receiver.get() == o.receiver.get() && method == o.method; }
    };
    using Handlers = std::vector<Handler>;
    std::shared_ptr<const Handlers> handlers_ = std::make_shared<Handlers>();

    template <class T, class Class, class Result, class... Params>
    static Handler bind(T* receiver, Result (Class::*method)(Params...)) {
        static_assert(sizeof(method) <= 16);
        Handler h{
            Ref<Object>(static_cast<Object*>(receiver)), {}, [](Object* o, const char* bytes, Args... args) {
                Result (Class::*m)(Params...);
                std::memcpy(&m, bytes, sizeof m);
                (static_cast<Class*>(static_cast<T*>(o))->*m)(args...);
            }};
        std::memcpy(h.method.data(), &method, sizeof method);
        return h;
    }

  public:
    template <class T, class Method>
    void Add(T* receiver, Method method) {
        auto next = std::make_shared<Handlers>();
        next->reserve(handlers_->size() + 1);
        for (const Handler& h : *handlers_)
            if (h.receiver) next->push_back(h);
        next->push_back(bind(receiver, method));
        handlers_ = next;
    }

    /// Takes out the handler added last that equals this one; none is no error.
    template <class T, class Method>
    void Remove(T* receiver, Method method) {
        Handler gone = bind(receiver, method);
        auto next = std::make_shared<Handlers>(*handlers_);
        for (size_t i = next->size(); i-- > 0;) {
            if (!(*next)[i].same(gone)) continue;
            next->erase(next->begin() + i);
            break;
        }
        handlers_ = next;
    }

    /// Adds or removes.
    template <class T, class Method>
    void Switch(bool on, T* receiver, Method method) {
        on ? Add(receiver, method) : Remove(receiver, method);
    }

    /// Walks the list as it stands now, whatever the handlers do to it. An error ends the walk.
    void Fire(Args... args) const {
        auto now = handlers_;
        for (const Handler& h : *now)
            if (Object* receiver = h.receiver.get()) h.call(receiver, h.method.data(), args...);
    }

    /// For the owner that goes: breaks the circle of an event hub and its listeners.
    void Clear() { handlers_ = std::make_shared<Handlers>(); }
    size_t size() const { return handlers_->size(); }
};
