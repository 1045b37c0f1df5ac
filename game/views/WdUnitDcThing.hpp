#pragma once
#include <optional>

#include "game/base/BeanContainer.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdObjectValues.hpp"
#include "game/views/WdUnitCoreDecorator.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdISharedRes.hpp"

class Animator;
class Collider;
class IWorldPresenter;
class Light2D;
class RuleService;
class SoundService;
class SpriteRenderer;
class StringBundleService;
class WdArea;
class WdMaterialService;
class WdPlayerService;
class WduUnitGaugePresenter;
class WorldService;

/// What the things of an area have in common: they hear the world while they stand there, remember things in
/// their records and send heroes about.
class WdUnitDcThing : public WdUnitCoreDecorator {
  protected:
    AutoWired<WorldService> worldService;
    AutoWired<WdMaterialService> materialService;
    AutoWired<WdPlayerService> playerService;
    AutoWired<StringBundleService> sbService;
    AutoWired<SoundService> soundService;
    AutoWired<RuleService> ruleService;

  public:
    void OnReturn() override;
    void onCreate() override;

  protected:
    /// One walked into its sensor, if it has one.
    virtual void OnHeroEnter(Ref<WdHero> hero) {}
    virtual void OnHeroExit(Ref<WdHero> hero) {}

    IWorldPresenter& presenters() const;
    WdArea& area() const;
    /// What hangs labels over things; none while the world comes or goes.
    Ref<WduUnitGaugePresenter> gauges() const;

    /// Until the core goes back to its pool.
    template <class Self, class... Args, class Method>
    void listen(Self* self, EventBusTopic<Args...>& topic, Method method) {
        topic.Add(self, method);
        heard.push_back([bus = unit->ws().eventBus, &topic, self, method] { topic.Remove(self, method); });
    }

    /// What the thing remembers; none for one that never learned anything.
    template <class Value>
    std::optional<Value> value() const {
        const Ref<WdObject> thing = obj();
        if (!thing || thing->entity->value.empty() || thing->entity->value == "null") return std::nullopt;
        return Value::From(thing->entity->value);
    }
    template <class Value>
    void remember(const Value& value) {
        obj()->entity->value = value.Serialize();
    }

    // Orders and news
    /// To a place instead of the unit itself.
    void walkTo(WdHero& hero, WdVec to, float range, std::function<void()> onDone);
    /// Goes through to another area, whatever comes between. `mode`: 0 asks whether it may be entered, 1
    /// doesn't, 2 says that it is locked.
    Ref<WdUnitAction> enterArea(WdAreaKey to, int mode) const;
    /// The player reads it.
    void say(const std::string& key);
    /// Drops all that the thing holds. Coins are more for a hero with luck in money.
    void handOut(WdHero& hero, std::vector<WdUnitRewardValue> rewards);

  private:
    std::vector<std::function<void()>> heard;  // each ends one subscription
};
