// Orders that lead to people, popups and other areas.
#include "game/app/WduIPopups.hpp"
#include "game/area/WdArea.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/presentation/WdHeroActor.hpp"
#include "game/units/WdNpc.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdIScriptPresenter.hpp"
#include "game/world/World.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduPopups.hpp"
#include "game/worldui/WduUIPresenter.hpp"

namespace {
class WdHaPlaceHandler : public WdIHaHandler {
  protected:
    AutoWired<WorldService> worldService;
    AutoWired<StringBundleService> sb;

    void say(const std::string& key) const {
        if (auto scripts = worldService->presenters->scripts()) scripts->PlaySimpleMonolog(sb->Get(key));
    }
    static PopupParam zero() { return 0; }
};

class WdHaTalkHandler : public WdHaPlaceHandler {
  public:
    Routine<> Run(Ref<WdHeroActor> actor, Ref<WdUnitAction> action) override {
        Ref<WdNpc> npc = WdUnitUtil::ToNpc(worldService->world->area->GetUnit(action->target));
        if (!npc) co_return;
        actor->LookAt(npc->pos());
        npc->LookAt(actor->hero->pos());
        if (auto scripts = worldService->presenters->scripts()) co_await scripts->PlayNpcScript(npc);
    }
};
HERO_ACTION(WdHaTalkHandler, Talk);

class WdHaEnterAreaHandler : public WdHaPlaceHandler {
  public:
    Routine<> Run(Ref<WdHeroActor>, Ref<WdUnitAction> action) override {
        const WdAreaKey to = WdAreaKey::From(action->param1);
        const WdEnterAreaError error = errorOf(*action, to);
        if (error != WdEnterAreaError::None) {
            say("enter.area.error." + std::string(rec::enumName(error)));
            co_return;
        }
        WdAreaEntrance entrance;
        entrance.to = to;
        entrance.method = WdAreaEntranceMethod::Gate;
        entrance.rewards = action->rewards;
        worldService->world->ChangeArea(entrance);
    }

  private:
    WdEnterAreaError errorOf(const WdUnitAction& action, WdAreaKey to) const {
        switch (action.param2) {
            case 0:
                return worldService->world->area->CanEnterArea(to);
            case 2:
                return WdEnterAreaError::Locked;
            default:
                return WdEnterAreaError::None;
        }
    }
};
HERO_ACTION(WdHaEnterAreaHandler, EnterArea);

class WdHaPopupHandler : public WdHaPlaceHandler {
  public:
    Routine<> Run(Ref<WdHeroActor>, Ref<WdUnitAction> action) override {
        worldService->presenters->popups()->OpenPopup(WduPopupType(action->param1), zero());
        co_return;
    }
};
HERO_ACTION(WdHaPopupHandler, Popup);

/// The end of a run: only once nobody is left to fight.
class WdHaWrapUpHandler : public WdHaPlaceHandler {
  public:
    Routine<> Run(Ref<WdHeroActor>, Ref<WdUnitAction>) override {
        World& world = *worldService->world;
        if (!world.area->enemies.empty()) {
            say("enter.area.error.ClearEnemyFirst");
            co_return;
        }
        world.EvaluateBattle();
        worldService->presenters->ui()->popups->HideAll();
        worldService->presenters->popups()->OpenPopup(
            world.area->key().IsParty() ? WduPopupType::PartyWrapUp : WduPopupType::WrapUp, zero());
    }
};
HERO_ACTION(WdHaWrapUpHandler, WrapUp);
}  // namespace
