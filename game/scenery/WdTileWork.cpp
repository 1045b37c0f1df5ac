#include "game/scenery/WdTileWork.hpp"

#include "engine/motion/NavGrid.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdUtil.hpp"

REGISTER(WdTileWorkInputPanel);
REGISTER(WdTileWorkSelector);
REGISTER(WdTileWork);

void WdTileWorkInputPanel::UpdateMaterial(const WdMaterialEntity& material) {
    _icon->sprite = spritePooler->GetMaterial(material.code);
    _count->text = str(material.amount);
}

void WdTileWorkInputPanel::fields(rec::Fields& v) {
    WdArchitectInputPanel::fields(v);
    v("_icon", _icon)("_count", _count);
}

// --- Where it goes

void WdTileWorkSelector::Display(Ref<WdArea> area, Ref<WdMaterialEntity> entity,
                                 std::function<void(std::vector<WdVecInt>)> onSelect,
                                 std::function<void()> onCancel) {
    this->entity = entity;
    this->onSelect = std::move(onSelect);
    selected.clear();
    deck.clear();
    for (const BpOverlayTile& tile : area->bp().deck) deck.insert(tile.pos);
    Show(area, std::move(onCancel));
    RefreshTile();
    ReadyTarget();
}

bool WdTileWorkSelector::CanBuild(WdVecInt cell) const {
    const WdBluePrint& bp = area->bp();
    if (!bp.Contains(cell) || bp.map->At(cell).code != 0 || deck.contains(cell)) return false;
    return std::any_of(WdVecInt::news8.begin(), WdVecInt::news8.end(), [&](WdVecInt side) {
        return bp.Contains(cell + side) && bp.map->At(cell + side).code != 0;
    });
}

void WdTileWorkSelector::RefreshTile() {
    const WdBluePrint& bp = area->bp();
    candidates.clear();
    tilemap->clear();
    for (int y = 0; y < bp.height; ++y)
        for (int x = 0; x < bp.width; ++x) {
            if (!CanBuild({x, y})) continue;
            tilemap->set(x, y, selTile);
            if (!selected.contains({x, y})) candidates.insert({x, y});
        }
    inputPanel->SetOkEnable(!selected.empty());
    if (Ref<WdTileWorkInputPanel> panel = cast<WdTileWorkInputPanel>(inputPanel))
        panel->UpdateMaterial(*entity);
}

/// The nearest one; but behind a wall, where nobody walks, only when there is no other.
void WdTileWorkSelector::ReadyTarget() {
    if (candidates.empty()) return;
    const WdVec hero = worldService->world->hero->pos();
    auto place = [&](WdVecInt cell) {
        const bool hasWay = std::ranges::any_of(WdVecInt::news, [&](WdVecInt side) {
            return NavGrid::distance({cell.x + side.x, cell.y + side.y}, Cell::at(hero), {}) >= 0;
        });
        return std::pair(!hasWay, (cell.ToWdVec() - hero).Len2());
    };
    tileTarget->setActive(true);
    MoveTo(std::ranges::min(candidates, {}, place));
    Follow();
}

void WdTileWorkSelector::Select(WdVecInt cell) {
    selected.clear();
    if (entity->amount > 0 && CanBuild(cell)) selected.insert(cell);
}

void WdTileWorkSelector::MoveTo(WdVecInt cell) {
    pos = cell;
    tileTarget->setLocalPosition({float(cell.x) + 0.5f, float(cell.y) + 0.5f, 0});
    Select(cell);
    RefreshTile();
}

void WdTileWorkSelector::fields(rec::Fields& v) {
    WdGroundSelector::fields(v);
    v("tileTarget", tileTarget);
}

// --- The mode

void WdTileWork::Construct(WdApTilemap tilemap, Ref<WdMaterialEntity> entity) {
    if (!entity) return;
    this->tilemap = tilemap;
    this->entity = entity;
    begin();
    need(get<WdTileWorkSelector>())
        .Display(
            world->area, entity, [this](std::vector<WdVecInt> cells) { OnSelect(cells); }, [this] { end(); });
}

void WdTileWork::OnSelect(const std::vector<WdVecInt>& cells) {
    if (!isShown || cells.empty() || !materialService->ReduceMaterialAtChest(entity->code, int(cells.size())))
        return;
    const int tile = WdUtil::Round(ruleService->materials.at(entity->code)->v1);
    world->area->FillArea(tilemap, tile, cells);
    end();
}
