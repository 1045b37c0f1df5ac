/*
 * Takes the hero into a dungeon, out of it and home again, and shows the map on the way. The
 * popups read world, hero, history or battle book when displayed and hand the player's choice on
 * to the world. Start and wrap-up lead to another area, the portal popup has a portal opened, and
 * the map only shows. Clicks that act on the world test MayTake() first.
 */
#include "game/progression/WduRunPopups.hpp"

#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "engine/ui/ScrollView.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/area/WdArea.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/base/Utilities.hpp"
#include "game/progression/WduMaterialCell.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdObjectValues.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduMinimap.hpp"
#include "game/worldui/WduStatusBoxes.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WduStartDungeonPopup);
REGISTER(WduWrapUpPopup);
REGISTER(WduPortalPopup);
REGISTER(WduMinimapPopup);
CALLABLE(WduStartDungeonPopup, OnClickPlay);
CALLABLE(WduWrapUpPopup, OnClickRetreat);
CALLABLE(WduWrapUpPopup, OnClickStay);
CALLABLE(WduPortalPopup, OnClickOpen);

// --- Into the dungeon

void WduStartDungeonPopup::OnDisplay(const PopupParam& param) {
    const auto* area = std::any_cast<WdAreaKey>(&param);
    // A parameter of another type, or none, falls back to 1, 1. Set before RefreshUI, which takes
    // text and icon from it.
    targetArea = area ? *area : WdAreaKey::Build(1, 1);
    WduPopup::OnDisplay(param);
    // Runs on the main UI, and the routine is static, so the fade uses nothing of this popup and
    // can go on without it.
    App::mainUI->run(clearScreen());
    RefreshUI();
}

Routine<> WduStartDungeonPopup::clearScreen() {
    const Ref<BlinkPanel> panel = App::mainUI->blinkPanel;
    co_await panel->Fade(EaseType::easeOutQuad, 0.5f, 0);
    panel->End();
}

void WduStartDungeonPopup::RefreshUI() {
    // Looked up under 1 in the act of the target, whichever floor that names. No history means the
    // first run; 2 plays so far make this the third.
    const Ref<WdPlayHistoryEntity> history =
        historyService->GetPlayHistory(WdAreaKey::Build(targetArea.act, 1));
    const int run = history ? history->play + 1 : 1;
    desc->text = stringBundleService->Get("p.ds.desc", ordinal(run, stringBundleService->language()));
    // Acts 1 and 101 share the first icon, 2 and 102 the second. The remainder must lie between 1
    // and the number of icons, since at() throws beyond them.
    icon->sprite = actIcon.at(size_t(targetArea.act % 100 - 1));
}

std::string WduStartDungeonPopup::ordinal(int n, const std::string& language) {
    if (language == "pt") return str(n, "ª");
    if (language != "en") return str(n);
    return str(n, n == 1 ? "st" : n == 2 ? "nd" : n == 3 ? "rd" : "th");
}

void WduStartDungeonPopup::OnSelect() { playButton->select(); }

void WduStartDungeonPopup::OnClickPlay() {
    // The popup goes with the area that is left.
    if (MayTake()) world()->ChangeArea({targetArea, WdAreaEntranceMethod::Gate});
}

void WduStartDungeonPopup::fields(rec::Fields& v) {
    v("desc", desc)("icon", icon)("actIcon", actIcon)("playButton", playButton);
}

// --- Home again

void WduWrapUpPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    const bool dead = world()->hero->IsDead();
    title->locale = dead ? "ui.wrapup.fallen" : "ui.wrapup.title";
    title->SetText(sbService->Get(title->locale));
    ripIcon->setActive(dead);
    portalIcon->setActive(!dead);
    btnStay->setActive(!dead);
    UiRect& home = *btnSelected->get<UiRect>();
    // Without the stay button the other one goes to the middle. Else it mirrors it: stay at 150
    // puts it at -150. Both cases set x, as an earlier display may have moved it.
    home.setAnchoredPosition(
        {dead ? 0 : -btnStay->get<UiRect>()->anchoredPosition().x, home.anchoredPosition().y});
    // Only words for the text; the two lists below come from the battle book as they are.
    const std::string kept = dead ? "30%" : sbService->Get("p.wu.desc.retreat.all");
    descLabel->text = sbService->Get(dead ? "p.wu.desc.dead" : "p.wu.desc.clear") + "\n\n" +
                      sbService->Get("p.wu.desc.retreat", kept);
    const WdBattleBook& book = world()->player()->NeedBattleBook();
    keepList->Display(book.keepMats, false);
    loseList->Display(book.loseMats, false);
}

void WduWrapUpPopup::OnSelect() { btnSelected->select(); }

void WduWrapUpPopup::OnClickRetreat() {
    if (!MayTake()) return;
    // The two ways home differ: a dead hero is brought back by the world, a living one changes to
    // the village by the waypoint.
    if (world()->hero->IsDead()) {
        world()->BringHeroBack();
    } else {
        world()->ChangeArea({WdAreaKey::village, WdAreaEntranceMethod::Waypoint});
    }
    Hide();
}

/// The run goes on: nothing is safe yet for somebody who has to climb out later.
void WduWrapUpPopup::OnClickStay() {
    // Hide() can refuse. The book is emptied only after it has agreed, or the lists would be gone
    // with the popup still open.
    if (!MayTake() || !Hide()) return;
    WdBattleBook& book = world()->player()->NeedBattleBook();
    book.keepMats.clear();
    book.loseMats.clear();
}

void WduWrapUpPopup::fields(rec::Fields& v) {
    v("title", title)("descLabel", descLabel)("ripIcon", ripIcon)("portalIcon", portalIcon)(
        "btnStay", btnStay)("btnSelected", btnSelected)("keepList", keepList)("loseList", loseList);
}

// --- Portals

bool WduPortalPopup::Accepts(const PopupParam& param) const {
    // The base has to agree first: the cast to int below throws on another type. A code without an
    // object rule is then refused by the null test.
    if (!WduMaterialInfoPopup::Accepts(param)) return false;
    const Ref<RuleObject> portal = ruleService->objets.find(std::any_cast<int>(param));
    return portal && portal->type == WdObjectType::Portal;
}

void WduPortalPopup::OnDisplay(const PopupParam& param) {
    constexpr float button = 100;
    WduMaterialInfoPopup::OnDisplay(param);
    // Adds room for the button to the height that the base leaves, so the base has to run before.
    rt()->setSize(rt()->size() + Vec2{0, button});
}

void WduPortalPopup::OnClickOpen() {
    if (!MayTake()) return;
    const Ref<WduPopups> popups = worldService->presenters->ui()->popups;
    // Closes this popup along with the others; the portal follows half a second later. The delay
    // runs on popups and captures world, code and value instead of this, so it needs nothing of
    // the closed popup.
    popups->HideAll();
    WdPortalValue value;
    // The rule keeps the target area as a number in p1, which is turned into a key here.
    value.to = WdAreaKey::From(int(ruleService->objets.at(code)->p1));
    value.closeType = WdPortalCloseType::WayPoint;  // until the village has a pond of its own
    value.closeTarget = WdAreaKey::village;
    popups->runAfter(0.5, [world = world(), code = code, value] { world->area->OpenPortal(code, value); });
}

// --- The map

void WduMinimapPopup::onCreate() {
    WduPopup::onCreate();
    // Done once at creation; each display only refreshes it.
    floor->Boot(*world());
}

void WduMinimapPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    floor->Refresh();
    // Picture and size are taken from the minimap of the dashboard. The anchor gets the same size,
    // so it covers the same ground as the picture.
    const RawImage& origin = *worldService->presenters->ui()->dashboard->_minimap->mapImage;
    minimap->texture = origin.texture;
    const Vec2 size = origin.get<UiRect>()->size();
    minimap->get<UiRect>()->setSize(size);
    anchor->setSize(size);
    // Cleared first, or each display would add hero, enemies and objects once more.
    tags->Clear();
    tags->AddHero(*world()->hero);
    tags->AddEnemies(*world()->area);
    tags->AddObjects(*world()->area);
    center();
    run(trace());
}

/// All ground where it fits, else the hero in the middle, but nothing empty beyond the ground.
void WduMinimapPopup::center() {
    constexpr float rim = 6 * WduMinimapTags::tile;  // around the ground of every floor
    UiRect& sheet = *scrollRect->content;
    const float scale = sheet.node().localScale().x;
    // How far the sheet may move from the middle, in its own units. Sheet 1000, view 400 and scale
    // 0.5 give (1000 - 800) / 2 = 100; a rim of 30 leaves 70. A negative result becomes 0 below,
    // which keeps the sheet centred on that axis.
    const Vec2 hidden = (sheet.size() - scrollRect->view().size() / scale) / 2 - Vec2{rim, rim};
    const Vec2 room{std::max(0.f, hidden.x), std::max(0.f, hidden.y)};
    // With the hero at 300 on a sheet of 1000 the wish is 500 - 300 = 200, cut to the 70 that are
    // free.
    const Vec2 hero = WduMinimapTags::UnitPosInMinimap(*world()->hero);
    const Vec2 away =
        RectExtensions::FitIn({-room.x, -room.y, 2 * room.x, 2 * room.y}, sheet.size() / 2 - hero);
    // Back to the units outside the sheet, where its scale counts: 70 at scale 0.5 is a move of
    // 35.
    sheet.setAnchoredPosition(away * scale);
}

Routine<> WduMinimapPopup::trace() {
    // Places the marks at once and then every 0.1 s, so they follow whatever moves; the loop has
    // no end of its own.
    for (;; co_await seconds(0.1)) tags->Place(*world()->area);
}

void WduMinimapPopup::fields(rec::Fields& v) {
    v("minimap", minimap)("anchor", anchor)("tags", tags)("floor", floor)("scrollRect", scrollRect);
}
