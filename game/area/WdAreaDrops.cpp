// What the dead leave behind, and what becomes of it when the hero picks it up.
#include "game/area/WdArea.hpp"
#include "game/area/WdBuilding.hpp"
#include "game/area/WdDropItem.hpp"
#include "game/area/WdDropItemService.hpp"
#include "game/areagen/WdAreaProfile.hpp"
#include "game/units/WdDropMaterial.hpp"
#include "game/units/WdDropMaterialService.hpp"
#include "game/units/WdEnemy.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdItemService.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/units/WdResource.hpp"
#include "game/units/WdResourceService.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/World.hpp"

static constexpr int coinCode = 61, heartCode = 471;

// --- Things come to lie on the ground

void WdArea::DropMaterial(int code, int amount, WdVec pos, WdVec from) {
    DropMaterial(dropMaterialService->NewMaterial(key(), code, amount, pos), from);
}

void WdArea::DropMaterial(Ref<WdDropMaterialEntity> record, WdVec from) {
    auto material = make<WdDropMaterial>(record);
    material->Boot(*ws_);
    AddDropMaterial(material, true, from);
}

/// The view shows an item before it is booted.
void WdArea::DropItem(Ref<WdDropItemEntity> record, WdVec from) {
    if (!record) return;
    auto item = make<WdDropItem>(record);
    AddDropItem(item, true, from);
    item->Boot(*ws_);
}

Ref<WdDropItemEntity> WdArea::DropRewardItem(const WdUnitRewardValue& line, WdVec pos, WdVec from) {
    const int level = profile->enemyLevel > 0 ? profile->enemyLevel : key().level;
    const Ref<WdDropItemEntity> record = dropItemService->NewRewardItem(key(), level, line, pos);
    DropItem(record, from);
    return record;
}

int WdArea::GetRandomMaterialCode() const { return WdRandomUtil::Next(entity->dropMatInfo).code; }

/// On the side away from the hero; from all but resources just below the unit.
WdVec WdArea::GetRandomDropPos(WdUnit& unit) const {
    const WdVec hero = ws_->hero->pos(), pos = unit.pos();
    auto away = [](float hero, float unit) {
        return hero >= unit ? WdEngineRandom::Range(-0.5f, 0.f) : WdEngineRandom::Range(0.f, 0.5f);
    };
    const float dx = away(hero.x, pos.x);
    const float dy = unit.type() == WdUnitType::Resource
                         ? away(hero.y, pos.y)
                         : -0.5f * unit.size().y + WdEngineRandom::Range(-0.25f, 0.f);
    return pos + WdVec(dx, dy);
}

// --- Enemies

void WdArea::DropItem(WdEnemy& enemy, bool forceMagic) {
    if (key().IsParty()) return;
    auto record = dropItemService->NewItemFromDeadEnemy(key(), enemy, enemy.pos(), enemy.entity->rewardRate,
                                                        forceMagic);
    if (record) DropItem(record, record->pos);
}

void WdArea::DropCoin(WdEnemy& enemy, bool force, WdVec offset) {
    if (!key().IsParty()) return;
    const float rate = profile->partyCoinDropRate / 100 * ws_->hero->stats()->goldBoost;
    if (!force && WdEngineRandom::NextFloat(1) > rate) return;
    const WdVec pos = enemy.pos() + offset;
    DropMaterial(coinCode, 1, pos, pos);
}

void WdArea::DropHeart(WdEnemy& enemy, bool force) {
    float rate = ws_->hero->stats()->GetAvgSum(WdStatType::HeartDrop);
    for (const auto& helper : ws_->helpers) rate += helper->stats()->GetAvgSum(WdStatType::HeartDrop);
    if (!force && (rate <= 0 || WdEngineRandom::NextFloat(1) > rate)) return;
    DropMaterial(heartCode, 1, enemy.pos(), enemy.pos());
}

void WdArea::OnKillElite(WdEnemy& enemy) {
    if (!key().IsParty()) {
        DropItem(enemy, true);
    } else if (WdEngineRandom::NextInt(100) <
               ruleService->GetVariable(WdVariableKey::PartyEliteHeartDropRate)->GetIntValue()) {
        DropHeart(enemy, true);
    } else {
        DropCoin(enemy, true, {-0.25f, 0});
        DropCoin(enemy, true, {0.25f, 0});
    }
}

// --- Resources

void WdArea::OnResourceDead(WdResource& resource) {
    constexpr int firstWithRewards = 200;
    Ref<WdResource> dead = &resource;
    resourceService->Delete(resource.no());
    resources.erase(resource.no());
    ws_->eventBus->onResourceDead.Fire(dead);
    occupied.erase(resource.pos().Floor());

    if (resource.code() >= firstWithRewards) {
        if (resource.entity->value.empty()) return;
        for (const WdUnitRewardValue& line : WdResourceValue::From(resource.entity->value).rewards)
            AddDropReward(line, resource.pos(), GetRandomDropPos(resource));
        return;
    }
    const auto& pickaxe = ruleService->pickaxes.at(ws_->player()->pickaxeLevel);
    for (int i = 0; i <= pickaxe->moreDrop; ++i) {
        const bool isLucky = WdEngineRandom::NextInt(100) < pickaxe->moreDropRate;
        if (i > 0 && !isLucky) continue;
        const WdVec pos = GetRandomDropPos(resource);
        DropMaterial(dropMaterialService->NewMaterial(key(), resource, 1, pos), resource.pos());
    }
}

void WdArea::AddDropReward(const WdUnitRewardValue& line, WdVec from, WdVec pos) {
    switch (line.type) {
        case WdResourceType::Material:
            for (int i = 0; i < line.amount; ++i) DropMaterial(line.code, 1, pos, from);
            break;
        case WdResourceType::RandomMaterial:
            for (int i = 0; i < line.amount; ++i) DropMaterial(GetRandomMaterialCode(), 1, pos, from);
            break;
        case WdResourceType::Item:
        case WdResourceType::RandomItem:
        case WdResourceType::RandomWeapons:
        case WdResourceType::RandomArmors:
        case WdResourceType::RandomAccessories:
            DropRewardItem(line, pos, from);
            break;
        default:
            break;
    }
}

// --- Pick-ups

void WdArea::OnDropMaterialDead(WdDropMaterial& mat) {
    Ref<WdDropMaterial> dead = &mat;
    dropMaterialService->Delete(mat.no());
    dropMaterials.erase(mat.no());
    ws_->eventBus->onDropMaterialDead.Fire(dead);
    if (key().IsShelter()) {
        materialService->AddToChest(mat.code(), mat.entity->amount, true);
    } else {
        UseMaterial(mat);
    }
}

void WdArea::UseMaterial(WdDropMaterial& mat) {
    constexpr int skillPotion = 455, firstCard = 470;
    const int code = mat.code(), amount = mat.entity->amount;
    const Ref<WdPlayerEntity> player = ws_->player();
    const Ref<WdBattleBook> book = player ? player->battleBook : nullptr;
    WdEventBus& eventBus = *ws_->eventBus;
    auto heal = [&](float life) {
        ws_->hero->Heal(life);
        for (const auto& helper : ws_->helpers) helper->Heal(life);
    };
    switch (mat.rule->category) {
        case WdResourceCategory::Potion:
            if (code == skillPotion) {
                if (key().IsParty()) return;
                ++ws_->hero->entity->skillPoint;
                eventBus.onHeroUpdated.Fire();
            } else if (book) {
                eventBus.onPotionGet.Fire(book->AddPotion(*ruleService->potions.at(code)));
            }
            break;
        case WdResourceCategory::Coin:
            if (!book) return;
            book->coin += amount;
            eventBus.onCoinUpdated.Fire();
            break;
        case WdResourceCategory::Heart:
            heal(mat.rule->v1);
            break;
        case WdResourceCategory::Heal:
            heal(mat.rule->v1 / 100 * ws_->hero->stats()->totalLife);
            break;
        case WdResourceCategory::PartyCard:
            if (player) player->AddPartyCard(code - firstCard);
            break;
        default:
            materialService->AddToBag(code, amount, true);
    }
}

void WdArea::OnDropItemDead(WdDropItem& item) {
    constexpr int unequippedItems = 10;
    Ref<WdDropItem> dead = &item;
    dropItemService->Delete(item.no());
    dropItems.erase(item.no());
    ws_->eventBus->onDropItemDead.Fire(dead);

    WdHeroEntity& hero = *ws_->hero->entity;
    std::vector<int> equipped;
    for (const auto& [slot, no] : hero.equips) equipped.push_back(no);
    itemService->AddItem(*item.entity);
    itemService->RemoveOverflow(unequippedItems, equipped);
    ws_->eventBus->onItemUpdate.Fire();
    hero.hasNewItem = true;
    ws_->eventBus->onHeroUpdated.Fire();
}

// --- Buildings

void WdArea::RemoveBuilding(int code) {
    Ref<WdBuilding> building = GetBuildingByCode(code);
    if (!building) return;
    OnBuildingDead(*building);
    for (const auto& work : building->entity->works) building->CompleteWork(*work);  // it is paid
    auto refund = building->rule->recipe;
    if (building->entity->level == 2)
        for (const auto& line : ruleService->buildingLevelUps.at(code)->levelUps.at(2)->recipe)
            refund.push_back(line);
    for (const auto& line : refund)
        DropMaterial(line->code, line->amount, GetRandomDropPos(*building), building->pos());
}
