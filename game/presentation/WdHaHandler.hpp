#pragma once
// What the orders of a hero look like. Each kind has a handler that makes itself known in its source:
//
//     HERO_ACTION(WdHaJumpHandler, Jump);      // class and WdUnitActionType
#include <map>

#include "engine/core/Routine.hpp"
#include "game/world/WdUnitAction.hpp"

class WdHeroActor;

/// Carries out one kind of order. Each hero's view has one of each; it is used again and again.
class WdIHaHandler : public Host {
  public:
    virtual Routine<> Run(Ref<WdHeroActor> actor, Ref<WdUnitAction> action) = 0;
    /// A named moment of the hero's animation, while this handler is the current one.
    virtual void OnAnimEvent(const std::string& key) {}
};

/// Carries out the orders of one hero.
class WdHaHandler : public Object {
  public:
    std::map<WdUnitActionType, Ref<WdIHaHandler>> handlers;
    Ref<WdIHaHandler> currentHandler;  // of the main order started last, also after its end

    WdHaHandler();
    Routine<> PlayAction(Ref<WdHeroActor> actor, Ref<WdUnitAction> action);
    /// Beside the main order.
    Routine<> PlaySubAction(Ref<WdHeroActor> actor, Ref<WdUnitAction> action);
    void OnAnimEvent(const std::string& key);

    using Maker = Ref<WdIHaHandler> (*)();
    static void Add(WdUnitActionType type, Maker make);

  private:
    Routine<> play(Ref<WdIHaHandler> handler, Ref<WdHeroActor> actor, Ref<WdUnitAction> action);
    Ref<WdIHaHandler> find(WdUnitActionType type) const;
};

template <class T>
struct RegisteredHeroAction {
    explicit RegisteredHeroAction(WdUnitActionType type) {
        WdHaHandler::Add(type, []() -> Ref<WdIHaHandler> { return make<T>(); });
    }
};
#define HERO_ACTION(Class, Type) \
    static const RegisteredHeroAction<Class> heroAction_##Class##_##Type(WdUnitActionType::Type)
