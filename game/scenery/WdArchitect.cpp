#include "game/scenery/WdArchitect.hpp"

#include "engine/draw/SpriteRenderer.hpp"
#include "engine/motion/NavGrid.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/area/WdArtifactService.hpp"
#include "game/area/WdBuilding.hpp"
#include "game/area/WdBuildingService.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/views/WdBuildingFactory.hpp"
#include "game/views/WdUnitFactory.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdUtil.hpp"

REGISTER(WdArchtectBd);
REGISTER(WdArchitectSelector);
REGISTER(WdArchitect);

// --- The building to be

void WdArchtectBd::Display(int code) {
    Hide();
    node().setActive(true);
    rule = ruleService->buildings.at(code);
    core = worldService->presenters->unitFactory()->buildingFactory().NewCore(code, &node());
    if (!core) return;
    core->node().setLocalPosition(size() * 0.5f);
    core->ReadyComponents(false);
    core->SetColor({1, 1, 1, 0.65f});
}

void WdArchtectBd::SetPosition(WdVecInt cell) {
    pos = cell;
    node().setLocalPosition({float(cell.x), float(cell.y), 0});
}

Vec2 WdArchtectBd::size() const { return {float(rule->width), float(rule->height)}; }

std::set<WdVecInt> WdArchtectBd::GetFloors() const {
    std::set<WdVecInt> cells;
    for (int x = 0; x < rule->width; ++x)
        for (int y = 0; y < rule->height; ++y) cells.insert(pos + WdVecInt{x, y});
    return cells;
}

void WdArchtectBd::Hide() {
    if (core) goPooler->Return(std::exchange(core, nullptr));
    node().setActive(false);
}

// --- Where it goes

void WdArchitectSelector::Display(Ref<WdArea> area, int code, std::function<void(WdVec)> onSelect,
                                  std::function<void()> onCancel) {
    heldThreshold = 0.125f;
    this->onSelect = std::move(onSelect);
    Show(area, std::move(onCancel));
    building->Display(code);
    SetStartPosition();
    RefreshTile();
    Follow();
}

bool WdArchitectSelector::CanBuildAt(WdVecInt cell) const {
    const WdBluePrint& bp = area->bp();
    if (!bp.Contains(cell)) return false;
    const BpTile& tile = bp.map->At(cell);
    const bool floor =
        std::find(floorTileList.begin(), floorTileList.end(), tile.code) != floorTileList.end();
    return tile.type == BpTileType::Room && floor && area->IsFree(cell);
}

void WdArchitectSelector::RefreshTile() {
    const WdBluePrint& bp = area->bp();
    const std::set<WdVecInt> floors = building->GetFloors();
    bool canBuild = true;
    tilemap->clear();
    taken->clear();
    for (int y = 0; y < bp.height; ++y)
        for (int x = 0; x < bp.width; ++x)
            if (!floors.contains({x, y}) && CanBuildAt({x, y})) tilemap->set(x, y, selTile);
    for (WdVecInt cell : floors) {  // it may reach beyond the map
        const bool free = CanBuildAt(cell);
        canBuild = canBuild && free;
        (free ? tilemap : taken)->set(cell.x, cell.y, free ? selTileG : selTileR);
    }
    inputPanel->SetOkEnable(canBuild);
}

int WdArchitectSelector::GetAvailableCount(WdVecInt cell) const {
    int count = 0;
    for (int x = 0; x < building->rule->width; ++x)
        for (int y = 0; y < building->rule->height; ++y) count += CanBuildAt(cell + WdVecInt{x, y});
    return count;
}

/// Near the hero, where most of it has room.
void WdArchitectSelector::SetStartPosition() {
    const WdVecInt hero = worldService->world->hero->pos().Round();
    const WdVecInt half{building->rule->width / 2, building->rule->height / 2}, origin = hero - half;
    std::vector<std::pair<int, WdVecInt>> candidates;
    for (int dx = -half.x - 1; dx <= half.x + 1; ++dx)
        for (int dy = -half.y - 1; dy <= half.y + 1; ++dy)
            candidates.emplace_back(WdUtil::RoundToEven(WdVec(float(dx), float(dy)).Len() * 100),
                                    origin + WdVecInt{dx, dy});
    std::stable_sort(candidates.begin(), candidates.end(),
                     [](const auto& a, const auto& b) { return a.first < b.first; });
    int best = -999;
    for (const auto& [distance, cell] : candidates)
        if (const int score = GetAvailableCount(cell) - (cell == hero); score > best) {
            best = score;
            building->SetPosition(cell);
        }
}

void WdArchitectSelector::MoveTo(WdVecInt cell) {
    building->SetPosition(cell);
    RefreshTile();
}

WdVecInt WdArchitectSelector::step(Vec2 direction) const {
    constexpr float least = 0.25f;
    return {(direction.x > least) - (direction.x < -least), (direction.y > least) - (direction.y < -least)};
}

/// On its ground, or on its picture, which rises above that.
bool WdArchitectSelector::takesDrag(Vec3 from) const {
    const Vec2 corner = building->node().position(), size = building->size();
    const SpriteRenderer* picture = building->core ? building->core->spriteRenderer() : nullptr;
    return Rect{corner.x, corner.y, size.x, size.y}.contains(from.xy()) ||
           (picture && picture->hides(from.xy(), 0));
}

/// Its middle comes there; who taps the building itself doesn't mean another place.
WdVecInt WdArchitectSelector::cellFor(Vec2 place) const {
    return takesDrag(place) ? building->pos : WdVecInt::From(place - building->size() * 0.5f);
}

void WdArchitectSelector::OnClickOk() { onSelect(building->pos.ToWdVec() + WdVec(building->size() * 0.5f)); }

void WdArchitectSelector::OnHide() {
    taken->clear();
    building->Hide();
}

void WdArchitectSelector::fields(rec::Fields& v) {
    WdGroundSelector::fields(v);
    v("taken", taken)("selTileG", selTileG)("selTileR", selTileR);
    v("building", building)("floorTileList", floorTileList);
}

// --- The mode

void WdArchitect::Construct(int code) {
    this->code = code;
    begin();
    need(get<WdArchitectSelector>())
        .Display(world->area, code, [this](WdVec pos) { OnSelect(pos); }, [this] { end(); });
}

void WdArchitect::OnSelect(WdVec pos) {
    if (!isShown || !materialService->ReduceMaterialAtChest(ruleService->buildings.at(code)->recipe)) return;
    const bool wasFree = isHeroFree();
    auto building = make<WdBuilding>(buildingService->NewBuilding(world->area->key(), code, pos));
    building->Boot(*world);
    world->area->AddBuilding(building, true);
    if (code == WdBuildingService::artifactHouse && !artifactService->GetArtifacts().empty())
        runAfter(1, [this] {
            worldService->presenters->alerts()->OpenAlert(WduAlertType::System,
                                                          sbService->Get("move.artifact.message"));
        });
    // Who has built himself in steps out again.
    if (wasFree)
        runAfter(0.1, [this] {
            if (!isHeroFree()) world->hero->SetPosition(world->area->GetStartingPos());
        });
    end(1);  // the player wants to see it
}

bool WdArchitect::isHeroFree() const {
    const Vec2 hero = world->hero->pos(), start = world->area->GetStartingPos();
    return NavGrid::distance(Cell::at(hero), Cell::at(start), {}) >= 0;
}
