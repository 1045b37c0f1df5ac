#pragma once
// Services, repositories and other beans: one instance of each for the whole process.
//
//     class WdHeroService : public Object {             // header
//         AutoWired<RuleService> ruleService;            // used like a pointer
//       public:
//         Routine<bool> Initialize();                    // or a plain bool; optional
//         void PostInitialize();                         // optional
//     };
//     BEAN(Service, WdHeroService);                      // source
//
// The order in which beans start is the list in BeanContainer.cpp, whatever the linker does.
#include <functional>
#include <string>
#include <vector>

#include "engine/core/Object.hpp"
#include "engine/core/Record.hpp"
#include "engine/core/Routine.hpp"

enum class BeanKind { Module, Service, Repository, Controller };

/// One bean: how it is made and started.
struct BeanInfo {
    BeanKind kind;
    std::string name;
    Ref<Object> (*make)();
    void (*place)(Object* instance);  // where AutoWired finds it
    Routine<bool> (*initialize)(Ref<Object> instance) = nullptr;
    void (*postInitialize)(Ref<Object> instance) = nullptr;
    Ref<Object> instance = nullptr;
};

class BeanContainer {
  public:
    using Callback = std::function<void(std::string name)>;

    /// Makes every bean on the first call of the process, then starts them one after the other. False when
    /// one answered false; an error of a bean ends the start and reaches the caller.
    static Routine<bool> Initialize(Callback onBeanStart = {}, Callback onBeanSuccess = {},
                                    Callback onBeanFailed = {});
    /// The one instance of a class, made now when the start has not come to it; none for a class that is no
    /// bean.
    template <class T>
    static Ref<T> GetBean() {
        return Ref<T>(find<T>());
    }
    /// Every bean that implements an interface, in the order of the start.
    template <class Interface>
    static std::vector<Ref<Interface>> GetBeans() {
        std::vector<Ref<Interface>> found;
        for (const Ref<Object>& bean : all())
            if (auto* object = dynamic_cast<Interface*>(bean.get())) found.emplace_back(object);
        return found;
    }

    /// For tests: puts an instance, perhaps a double, in the place of the bean T.
    template <class T>
    static Ref<T> Put(Ref<T> instance) {
        put(&Slot<T>::place, instance);
        return instance;
    }
    /// For tests: forgets all instances; the next use makes new ones.
    static void Reset();

    static void add(BeanInfo bean);
    /// Changes whenever an instance comes or goes.
    static inline int generation = 0;

    template <class T>
    static T* find() {
        if (!Slot<T>::instance) create(&Slot<T>::place);
        return Slot<T>::instance;
    }
    template <class T>
    struct Slot {
        static inline T* instance = nullptr;
        static void place(Object* object) { instance = dynamic_cast<T*>(object); }
    };

  private:
    static std::vector<Ref<Object>> all();
    static void create(void (*place)(Object*));
    static void put(void (*place)(Object*), Ref<Object> instance);
};

/// A field that is the bean T. It holds nothing, so units may have as many as they like.
template <class T>
struct AutoWired {
    T* get() const { return BeanContainer::find<T>(); }
    T* operator->() const {
        if (T* bean = get()) return bean;
        throw NoneError("there is no bean " + std::string(rec::typeName<T>()));
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return get() != nullptr; }
    operator Ref<T>() const { return Ref<T>(get()); }
};

/// A field that is every bean with a certain interface, in the order of the start.
template <class Interface>
struct AutoWiredAll {
    const std::vector<Ref<Interface>>& get() const {
        static auto& all = *new std::vector<Ref<Interface>>;
        static int seen = -1;
        if (seen != BeanContainer::generation) {
            all = BeanContainer::GetBeans<Interface>();  // may make beans
            seen = BeanContainer::generation;
        }
        return all;
    }
    auto begin() const { return get().begin(); }
    auto end() const { return get().end(); }
};

template <class T>
struct RegisteredBean {
    RegisteredBean(BeanKind kind, const char* name) {
        BeanInfo bean{kind, name, []() -> Ref<Object> { return make<T>(); }, &BeanContainer::Slot<T>::place};
        if constexpr (requires(T& t) { t.Initialize(); }) bean.initialize = &initialize;
        if constexpr (requires(T& t) { t.PostInitialize(); })
            bean.postInitialize = [](Ref<Object> bean) { cast<T>(bean)->PostInitialize(); };
        BeanContainer::add(std::move(bean));
    }

  private:
    static Routine<bool> initialize(Ref<Object> object) {
        Ref<T> bean = cast<T>(object);
        if constexpr (std::is_same_v<decltype(bean->Initialize()), bool>) {
            co_return bean->Initialize();
        } else {
            co_return co_await bean->Initialize();
        }
    }
};

/// In a source file: makes a class a bean. Kinds: Module, Service, Repository, Controller.
#define BEAN(Kind, Class) static const RegisteredBean<Class> bean_##Class(BeanKind::Kind, #Class)
