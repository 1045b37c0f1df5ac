#include "game/units/WdHeroEntity.hpp"

void WdHeroEntity::fields(rec::Fields& v) {
    v("no", no)("code", code)("pos", pos)("stats", stats)("equips", equips);
    v("skills", skills)("nextSkills", nextSkills)("level", level)("exp", exp)("skillPoint", skillPoint);
    v("pets", pets)("hasNewItem", hasNewItem)("deadCount", deadCount);
}

void WdHeroEntity::Equip(WdEquipSlotType slot, int no) { equips[slot] = no; }

WdEquipSlotType WdHeroEntity::FindSlot(const WdItemEntity& item) const {
    for (auto [slot, no] : equips)
        if (no == item.no) return slot;
    return WdEquipSlotType::None;
}

std::vector<int> WdHeroEntity::GetEquippedItems() const {
    std::vector<int> items;
    for (auto [slot, no] : equips) items.push_back(no);
    return items;
}

WdSkillKey WdHeroEntity::EquipSkill(int code) {
    WdSkillKey* skill = GetSkill(code);
    if (!skill) skill = &skills.emplace_back(code, 0);
    ++skill->level;
    nextSkills.clear();
    return *skill;
}

WdSkillKey* WdHeroEntity::GetSkill(int code) {
    for (WdSkillKey& key : skills)
        if (key.code == code) return &key;
    return nullptr;
}

void WdHeroEntity::AddPet(int no) {
    if (std::find(pets.begin(), pets.end(), no) == pets.end()) pets.push_back(no);
}

void WdHeroEntity::ClearDungeon() {
    hasNewItem = false;
    skills.clear();
    nextSkills.clear();
    equips.clear();
    skillPoint = 0;
    deadCount = 0;
    level = 1;
    exp = 0;
}
