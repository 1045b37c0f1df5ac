#pragma once
#include "engine/draw/Sprite.hpp"
#include "game/base/BeanContainer.hpp"
#include "game/world/WdReward.hpp"

/// Icons by the codes of the data tables. None, and mostly a line in the log, where there is no picture.
class WdSpritePooler : public Object {
  public:
    bool Initialize() { return true; }  // the engine has read all pictures before
    Ref<Sprite> GetMaterial(int code) const;
    Ref<Sprite> GetItem(int code) const;
    Ref<Sprite> GetPickaxe(int level) const;
    Ref<Sprite> GetUnlock(int no) const;
    Ref<Sprite> GetBuilding(int code, int level) const;
    Ref<Sprite> GetWaypoint(int code) const;
    Ref<Sprite> GetEnemy(int code) const;
    /// An unknown hero has the face of code 0.
    Ref<Sprite> GetHeroFace(int code) const;
    Ref<Sprite> GetPartyHeroSkillEvo(int code) const;
    Ref<Sprite> GetSkill(int code, bool maxLevel) const;
    Ref<Sprite> GetReward(const WdReward& reward) const;
    Ref<Sprite> GetPartyCard(int code) const;
};
