/*
 * Turns codes of the data tables into cells of icon sheets. The lookups by sheet end in find(),
 * which logs a miss only when the caller hands it a complaint; GetEnemy instead searches by the
 * code as a name. Materials, items, pickaxes, unlocks and faces share the sheet "Material", kept
 * apart by the offsets in namespace cell.
 */
#include "game/views/WdSpritePooler.hpp"

#include "engine/core/Log.hpp"
#include "game/views/AtlasPooler.hpp"

BEAN(Module, AtlasPooler);
BEAN(Module, WdSpritePooler);

// Cells of the icon sheet "Material"; materials, items and artifacts have those of their own codes.
namespace cell {
constexpr int pickaxe = 390, unlock = 510, face = 680, noFace = 690;
}

static Ref<Sprite> find(const char* sheet, int cell, const std::string& complaint = "") {
    Ref<Sprite> found = Sprites::cell(sheet, cell);
    if (!found && !complaint.empty()) log::error(complaint);
    return found;
}

Ref<Sprite> WdSpritePooler::GetMaterial(int code) const {
    return find("Material", code, str("No Material Sprite for ", code));
}
Ref<Sprite> WdSpritePooler::GetItem(int code) const {
    return find("Material", code, str("No Item Sprite for ", code));
}
Ref<Sprite> WdSpritePooler::GetPickaxe(int level) const {
    return find("Material", cell::pickaxe + level, str("No Pickaxe Sprite for ", level));
}
Ref<Sprite> WdSpritePooler::GetUnlock(int no) const {
    return find("Material", cell::unlock + no, str("No Unlock Sprite for ", no));
}
// The sheet holds 21 cells for each level, and levels count from 1: code 5 at level 3 is cell 5 +
// 2 * 21 = 47.
Ref<Sprite> WdSpritePooler::GetBuilding(int code, int level) const {
    return find("Building", code + (level - 1) * 21, str("No Building Sprite for ", code));
}
Ref<Sprite> WdSpritePooler::GetWaypoint(int code) const {
    return find("Waypoint", code, str("No Waypoint Sprite for ", code));
}
Ref<Sprite> WdSpritePooler::GetEnemy(int code) const { return Sprites::find(str(code)); }

// Code 0 gets cell 690 without a complaint; code 7 looks in cell 687 and, if that is empty, logs
// and falls back to 690.
Ref<Sprite> WdSpritePooler::GetHeroFace(int code) const {
    const Ref<Sprite> none = find("Material", cell::noFace);
    if (code == 0) return none;
    const Ref<Sprite> face = find("Material", cell::face + code, str("Can not find hero face:", code));
    return face ? face : none;
}

Ref<Sprite> WdSpritePooler::GetPartyHeroSkillEvo(int code) const { return find("EvolvedSkill", code); }

Ref<Sprite> WdSpritePooler::GetSkill(int code, bool maxLevel) const {
    if (code == 0) return find("Material", cell::noFace);
    const Ref<Sprite> evolved = maxLevel ? GetPartyHeroSkillEvo(code) : nullptr;
    return evolved ? evolved : find("Skill", code);
}

// Skill rewards share one code range: from 100 up it is a skill, below that a hero, shown by face.
Ref<Sprite> WdSpritePooler::GetReward(const WdReward& reward) const {
    if (reward.type == WdRewardType::Material) return GetMaterial(reward.code);
    if (reward.type == WdRewardType::Skill)
        return reward.code >= 100 ? GetSkill(reward.code, false) : GetHeroFace(reward.code);
    return GetMaterial(0);
}

// Cards start at code 10, so code 12 is cell 2.
Ref<Sprite> WdSpritePooler::GetPartyCard(int code) const {
    return find("PartyCard", code == 0 ? 0 : code - 10);
}
