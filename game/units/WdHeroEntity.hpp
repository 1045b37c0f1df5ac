#pragma once
#include "game/units/WdItemEntity.hpp"
#include "game/world/WdSkillKey.hpp"
#include "game/world/WdStats.hpp"
#include "game/world/WdVec.hpp"

/// Everything about a hero that is saved. Level, skills and equipment belong to one run.
struct WdHeroEntity : Object {
    int no = 0;  // equal to the code
    int code = 0;
    WdVec pos;
    WdStats stats{0.5f};
    std::map<WdEquipSlotType, int> equips;  // numbers of items
    std::vector<WdSkillKey> skills;         // the first is the main attack
    std::vector<WdSkillKey> nextSkills;     // offered for the next skill point
    int level = 0, exp = 0;
    int skillPoint = 0;
    std::vector<int> pets;
    bool hasNewItem = false;
    int deadCount = 0;

    int pk() const { return no; }

    void Equip(WdEquipSlotType slot, int no);
    void Detach(WdEquipSlotType slot) { equips.erase(slot); }
    /// None when the item isn't worn.
    WdEquipSlotType FindSlot(const WdItemEntity& item) const;
    bool IsEquipped(const WdItemEntity& item) const { return FindSlot(item) != WdEquipSlotType::None; }
    std::vector<int> GetEquippedItems() const;

    /// Raises the skill by a level or adds it, and drops the pending offer.
    WdSkillKey EquipSkill(int code);
    void AddSkill(WdSkillKey key) { skills.push_back(key); }
    /// None when the hero lacks it.
    WdSkillKey* GetSkill(int code);

    void AddPet(int no);
    void RemovePet(int no) { std::erase(pets, no); }
    void AddDeadCount() { ++deadCount; }
    /// Back to the start of a run. Position, stat block and pets stay.
    void ClearDungeon();
    void fields(rec::Fields& v);
};

class WdHeroRepository : public Repository1<WdHeroEntity> {};
