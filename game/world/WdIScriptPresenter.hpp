#pragma once
// How the world lets its people talk and its stories play, through WorldService.presenters.
#include <string>

#include "engine/core/Routine.hpp"

class RuleScript;
class WdNpc;
class WdUnit;
class World;

class WdIScriptPresenter {
  public:
    virtual ~WdIScriptPresenter() = default;
    virtual void Boot(World& world) = 0;
    /// A script or a talk is running. A monologue alone holds nobody up.
    virtual bool isPlaying() const = 0;
    virtual bool hasMonologue() const = 0;
    /// What somebody would tell now, or none.
    virtual Ref<RuleScript> GetScript(WdNpc& npc) const = 0;

    virtual void PlayHeroScript(Ref<RuleScript> rule) = 0;
    virtual Routine<> PlayNpcScript(Ref<WdNpc> npc) = 0;
    /// A script's profile alone, by the path of its file; it leaves no trace in the history.
    virtual Routine<> PlayNoRuleScript(std::string profile) = 0;
    // Texts in the player's language
    virtual Routine<> PlayTalk(Ref<WdUnit> unit, std::string text) = 0;
    virtual void PlaySimpleMonolog(std::string text) = 0;
    virtual Routine<> PlaySimpleMonologWait(std::string text) = 0;

    // The player reads on, by a press or, in a scene, by steering
    virtual void OnTouch() = 0;
    virtual void ReadMonologue() = 0;
};
