#include "game/progression/WduMaterialCell.hpp"

#include "engine/scene/Action.hpp"
#include "game/app/Bec.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/base/Utilities.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduMaterialCell);
REGISTER(WduCollectedList);
CALLABLE(WduMaterialCell, OnClickItem);

void WduMaterialCell::Display(Ref<WdMaterialEntity> mat, OnClick onClick) {
    this->mat = mat;
    this->onClick = std::move(onClick);
    icon->node().setActive(bool(mat));
    bool counted = false;
    if (mat) {
        const WdResourceCategory category = ruleService->materials.at(mat->code)->category;
        counted = category != WdResourceCategory::Book && category != WdResourceCategory::Artifact;
        icon->sprite = spritePooler->GetMaterial(mat->code);
        countText->text = str('x', StringUtil::Short(mat->amount));
    }
    countText->node().setActive(counted);
    icon->get<UiRect>()->setAnchoredPosition({0, mat && !counted ? 0.f : 10.f});
}

void WduMaterialCell::OnClickItem() {
    if (mat && Bec::instance.Can() && onClick) onClick(*this);
}

void WduMaterialCell::fields(rec::Fields& v) { v("icon", icon)("countText", countText); }

void WduCollectedList::Display(const std::vector<Ref<WdMaterialEntity>>& materials, bool easing) {
    constexpr float step = 100, margin = 5, gap = 10, minWidth = 490;
    std::map<int, Ref<WduMaterialCell>> gone = std::exchange(items, {});
    float x = margin, entry = content->size().x + gap;
    for (const Ref<WdMaterialEntity>& material : materials) {
        Ref<WduMaterialCell>& cell = items[material->code];
        if (auto known = gone.extract(material->code)) {
            cell = known.mapped();
        } else {
            cell = goPooler->Get(mold, &content->node());
            cell->SetPos(entry, 0, false);
            entry += step;
        }
        cell->Display(material, [this](WduMaterialCell& cell) { OnClickMaterial(cell); });
        cell->SetPos(x, 0, easing);
        x += step;
    }
    content->setSize({std::max(minWidth, step * float(materials.size()) - gap), content->size().y});
    content->setAnchoredPosition({});
    for (const auto& [code, cell] : gone) goPooler->Return(cell);
}

void WduCollectedList::OnClickMaterial(WduMaterialCell& cell) {
    const int code = cell.mat->code;
    const bool artifact = ruleService->materials.at(code)->category == WdResourceCategory::Artifact;
    worldService->presenters->popups()->OpenPopup(
        artifact ? WduPopupType::ArtifactStat : WduPopupType::MaterialInfo, code);
}

void WduCollectedList::fields(rec::Fields& v) {
    WduList::fields(v);
    v("mold", mold);
}
