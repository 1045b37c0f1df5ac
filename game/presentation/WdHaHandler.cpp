#include "game/presentation/WdHaHandler.hpp"

#include "engine/core/Log.hpp"
#include "game/presentation/WdHeroActor.hpp"

static std::map<WdUnitActionType, WdHaHandler::Maker>& makers() {
    static std::map<WdUnitActionType, WdHaHandler::Maker> all;
    return all;
}

void WdHaHandler::Add(WdUnitActionType type, Maker make) { makers()[type] = make; }

WdHaHandler::WdHaHandler() {
    for (const auto& [type, make] : makers()) handlers[type] = make();
}

Ref<WdIHaHandler> WdHaHandler::find(WdUnitActionType type) const {
    auto found = handlers.find(type);
    if (found != handlers.end()) return found->second;
    log::error("no handler for " + std::string(rec::enumName(type)));
    return nullptr;
}

Routine<> WdHaHandler::PlayAction(Ref<WdHeroActor> actor, Ref<WdUnitAction> action) {
    currentHandler = find(action->type);
    return play(currentHandler, actor, action);
}

Routine<> WdHaHandler::PlaySubAction(Ref<WdHeroActor> actor, Ref<WdUnitAction> action) {
    return play(find(action->type), actor, action);
}

Routine<> WdHaHandler::play(Ref<WdIHaHandler> handler, Ref<WdHeroActor> actor, Ref<WdUnitAction> action) {
    if (!handler) co_return;
    const Ref<WdHero> hero = actor->hero;
    hero->OnActionStart(*action);
    co_await handler->Run(actor, action);
    hero->OnActionDone(*action);
}

void WdHaHandler::OnAnimEvent(const std::string& key) {
    if (Ref<WdIHaHandler> handler = currentHandler) handler->OnAnimEvent(key);
}
