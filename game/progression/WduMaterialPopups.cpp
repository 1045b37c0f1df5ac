#include "game/progression/WduMaterialPopups.hpp"

#include "engine/scene/Action.hpp"
#include "game/app/Bec.hpp"
#include "game/area/WdArtifactService.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/scenery/WdAreaPresenter.hpp"
#include "game/scenery/WdTileWork.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduChestList);
REGISTER(WduChestPopup);
REGISTER(WduTilePopup);
REGISTER(WduMaterialInfoPopup);
CALLABLE(WduChestPopup, OnClickLay);

using Materials = WduChestList::Materials;

// --- In rows and columns

void WduChestList::Display(const Materials& materials, OnClick onClick) {
    const int size = int(materials.size()), rowCount = std::max(rows, (size + cols - 1) / cols);
    Clear();
    for (int i = 0; i < rowCount * cols; ++i)
        Add().Display(i < size ? materials[size_t(i)] : nullptr,
                      [onClick](WduMaterialCell& cell) { onClick(cell.mat); });
}

void WduChestList::fields(rec::Fields& v) {
    WduObjRows::fields(v);
    v("rows", rows);
}

void WduChestPopupBase::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    world()->eventBus->onMaterialUpdate.Add(this, &WduChestPopupBase::OnMaterialUpdate);
    OnMaterialUpdate();
    materialList->ToStart();
}

void WduChestPopupBase::OnHide() {
    WduPopup::OnHide();
    world()->eventBus->onMaterialUpdate.Remove(this, &WduChestPopupBase::OnMaterialUpdate);
}

void WduChestPopupBase::OnMaterialUpdate() {
    materialList->Display(materials(), [this](Ref<WdMaterialEntity> material) { OnClickItem(*material); });
}

void WduChestPopupBase::fields(rec::Fields& v) { v("materialList", materialList); }

static void sortByCode(Materials& materials) {
    std::sort(materials.begin(), materials.end(),
              [](const auto& a, const auto& b) { return a->code < b->code; });
}

bool WduChestPopupBase::isTile(const Ref<WdMaterialEntity>& material) const {
    return ruleService->materials.at(material->code)->category == WdResourceCategory::Tile;
}

// --- The chest

void WduChestPopup::OnDisplay(const PopupParam& param) {
    WduChestPopupBase::OnDisplay(param);
    layButton->setActive(std::ranges::any_of(materialService->GetChestAll(),
                                             [this](const auto& material) { return isTile(material); }));
}

void WduChestPopup::OnClickLay() {
    if (Bec::instance.Can() && Hide()) worldService->presenters->popups()->OpenPopup(WduPopupType::Tile);
}

void WduChestPopup::fields(rec::Fields& v) {
    WduChestPopupBase::fields(v);
    v("layButton", layButton);
}

Materials WduChestPopup::materials() const {
    Materials all = materialService->GetChestAll(), artifacts;
    if (buildingService->GetBuildingsByCode(WdBuildingService::artifactHouse).empty()) {
        for (const Ref<WdArtifactDAO>& artifact : artifactService->GetArtifacts()) {
            auto material = make<WdMaterialEntity>();
            material->code = artifact->code;
            material->amount = 1;
            artifacts.push_back(material);
        }
    }
    sortByCode(all);
    sortByCode(artifacts);
    all.insert(all.end(), artifacts.begin(), artifacts.end());
    return all;
}

void WduChestPopup::OnClickItem(const WdMaterialEntity& material) {
    const int code = material.code;
    const RuleMaterial& rule = *ruleService->materials.at(code);
    const Ref<WduIPopups> popups = worldService->presenters->popups();
    if (code == WdMaterialService::parcel) return popups->OpenPopup(WduPopupType::EventGift);
    if (rule.category == WdResourceCategory::Artifact)
        return popups->OpenPopup(WduPopupType::ArtifactStat, code);
    if (rule.category == WdResourceCategory::PortalScroll)
        return popups->OpenPopup(WduPopupType::Portal, code);
    if (rule.category != WdResourceCategory::Book) return popups->OpenPopup(WduPopupType::MaterialInfo, code);
    const int book = WdUtil::Round(rule.v1);
    if (book < 1 || book > 3) return log::error(str("No book ", book));
    if (Hide()) popups->OpenPopup(WduPopupType(int(WduPopupType::Book1) + book - 1));
}

// --- Tiles

Ref<PopupPanelEaser> WduTilePopup::GetPopupEaser() {
    return make<PopupPanelEaserBottomUp>(this, rt(), covered());
}

Materials WduTilePopup::materials() const {
    Materials tiles = materialService->GetChestAll();
    std::erase_if(tiles, [this](const auto& material) { return !isTile(material); });
    sortByCode(tiles);
    return tiles;
}

void WduTilePopup::OnClickItem(const WdMaterialEntity& material) {
    if (!Hide()) return;
    worldService->presenters->areaPresenter()->tileWork->Construct(
        WdApTilemap::Floor, materialService->GetAtChest(material.code));
}

// --- One material

bool WduMaterialInfoPopup::Accepts(const PopupParam& param) const {
    const int* code = std::any_cast<int>(&param);
    return code && ruleService->materials.find(*code);
}

void WduMaterialInfoPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    code = std::any_cast<int>(param);
    icon->sprite = spritePooler->GetMaterial(code);
    title->SetText(sbService->Get(str("mat.name.", code)));
    desc->text = sbService->Get(str("mat.desc.", code));
    rt()->setSize({rt()->size().x, std::max(desc->preferredHeight() + 240, 360.f)});
}

void WduMaterialInfoPopup::fields(rec::Fields& v) { v("icon", icon)("title", title)("desc", desc); }
