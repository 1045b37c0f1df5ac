/*
 * Takes the player into a party run, sums it up and shows what each hero did. The start popup
 * changes the area when the player clicks and closes when the old area is torn down. The wrap-up
 * popup pauses the world while it is open, reads its figures from the player's battle book, and
 * leads home, back into the run or on to the statistics. Those are worked out from the same book
 * each time they are displayed.
 */
#include "game/progression/WduPartyRunPopups.hpp"

#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/area/WdArea.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/base/Utilities.hpp"
#include "game/progression/WduRunPopups.hpp"
#include "game/units/WdHero.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WdEventBus.hpp"
#include "game/world/WdHistoryService.hpp"
#include "game/world/WdUtil.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduDamageBox.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WduStartPartyItem);
REGISTER(WduStartPartyPopup);
REGISTER(WduPartyWrapUpPopup);
REGISTER(WduHeroStatisticsItem);
REGISTER(WduHeroStatisticsList);
REGISTER(WduHeroStatisticsPopup);
CALLABLE(WduStartPartyItem, OnClickItem);
CALLABLE(WduStartPartyPopup, OnClickPlay);
CALLABLE(WduPartyWrapUpPopup, OnClickRetreat);
CALLABLE(WduPartyWrapUpPopup, OnClickStay);
CALLABLE(WduPartyWrapUpPopup, OnClickStatistic);

// --- Onto the stage

void WduStartPartyItem::Display(WdAreaKey key, OnClick onClick) {
    // Acts of the party world count from 101, so act 101 is chapter 1 and act 103 is chapter 3.
    constexpr int beforeFirst = 100;
    this->key = key;
    this->onClick = std::move(onClick);
    const int chapter = key.act - beforeFirst;
    // Chapter 1 skips the history altogether. Act 102 is locked until act 101 has a clear level
    // above 0.
    isLocked = chapter > 1 && historyService->GetClearLevel(key.GetWorldType(), key.act - 1) <= 0;
    // Slot 0 is the locked icon, so the list needs one entry more than there are chapters. With
    // too few, at() throws.
    icon->sprite = chapterIcons.at(size_t(isLocked ? 0 : chapter));
    title->text = isLocked ? "???" : sbService->Get(str("survival.act.", key.act));
    button->interactable = !isLocked;
}

void WduStartPartyItem::OnClickItem() {
    if (!isLocked && Bec::instance.Can()) onClick(key);
}

void WduStartPartyItem::fields(rec::Fields& v) {
    v("icon", icon)("title", title)("button", button)("chapterIcons", chapterIcons);
}

void WduStartPartyPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    // OnClickPlay doesn't hide the popup itself. This listener does, once the area is torn down.
    world()->eventBus->onAreaTearDown.Add(this, &WduStartPartyPopup::OnAreaTearDown);
    App::mainUI->run(WduStartDungeonPopup::clearScreen());
    // The key from the item can be dropped, because it is the startingKey that OnClickPlay uses.
    // Item and play button thus do the same.
    act->Display(startingKey, [this](WdAreaKey) { OnClickPlay(); });
    const Ref<WdPlayHistoryEntity> history = historyService->GetPlayHistory(startingKey);
    // Counts the coming run too: 1 without a history, 5 after four plays.
    const int n = history ? history->play + 1 : 1;
    desc->text = stringBundleService->Get("p.ds.desc",
                                          WduStartDungeonPopup::ordinal(n, stringBundleService->language()));
}

void WduStartPartyPopup::OnHide() {
    WduPopup::OnHide();
    world()->eventBus->onAreaTearDown.Remove(this, &WduStartPartyPopup::OnAreaTearDown);
}

void WduStartPartyPopup::OnSelect() { selected->select(); }

void WduStartPartyPopup::OnClickPlay() {
    if (!MayTake()) return;
    WdAreaEntrance entrance{startingKey, WdAreaEntranceMethod::Gate};
    // Taken from the hero who leads at the moment of the click.
    entrance.rewards = {{WdRewardType::Skill, world()->hero->code(), 0}};
    world()->ChangeArea(entrance);
}

void WduStartPartyPopup::fields(rec::Fields& v) { v("desc", desc)("selected", selected)("act", act); }

// --- The curtain falls

void WduPartyWrapUpPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    RefreshUI();
    // The state is set back with the same name in OnHide and OnClickRetreat; keep the three alike.
    world()->SetState(WorldState::Pause, "PartyWrapUp");
}

void WduPartyWrapUpPopup::RefreshUI() {
    const bool dead = world()->hero->IsDead();
    btnStay->setActive(!dead);
    UiRect& home = *btnBack->get<UiRect>();
    // Beside the stay button the way home sits at its mirrored place: stay at x 120 puts it at
    // -120. For a dead hero it stands alone and moves to 0. Its height is kept.
    home.setAnchoredPosition(
        {dead ? 0 : -btnStay->get<UiRect>()->anchoredPosition().x, home.anchoredPosition().y});
    const WdBattleBook& book = world()->player()->NeedBattleBook();
    playTimeText->text = GetPlayTime(int(book.battleTime));
    floorText->text = str(world()->area->key().level);
    killCountText->text = WduDamageLabel::Format(book.killCount);
    coinText->text = WduDamageLabel::Format(book.coin);
}

std::string WduPartyWrapUpPopup::GetPlayTime(int t) const {
    // 125 seconds give 2 minutes and 5 seconds. Below 60 the minutes are left out, and hours are
    // not split off, so 3700 gives 61 minutes and 40 seconds.
    const std::string sec = str(t % 60, sbService->Get("common.sec"));
    return t < 60 ? sec : str(t / 60, sbService->Get("common.minutes"), ' ', sec);
}

void WduPartyWrapUpPopup::OnSelect() { btnBack->select(); }

void WduPartyWrapUpPopup::OnClickRetreat() {
    if (!MayTake()) return;
    world()->SetState(WorldState::Play, "PartyWrapUp");  // no area changes while the world stands still
    // Must be asked before the hero is brought back. A living hero walks home by a change of area
    // instead.
    if (world()->hero->IsDead()) {
        world()->BringHeroBack();
    } else {
        world()->ChangeArea({WdAreaKey::partyVillage, WdAreaEntranceMethod::Waypoint});
    }
    Hide();
}

void WduPartyWrapUpPopup::OnClickStatistic() {
    worldService->presenters->ui()->popups->OpenPopup(WduPopupType::PartyHeroStatistics);
}

void WduPartyWrapUpPopup::OnClickBlackPanel() {
    // A click beside the popup is ignored for a dead hero, as is the back key below, so the player
    // has to choose the way home.
    if (!world()->hero->IsDead()) WduPopup::OnClickBlackPanel();
}

void WduPartyWrapUpPopup::OnAndroidBack() {
    if (!world()->hero->IsDead()) WduPopup::OnAndroidBack();
}

void WduPartyWrapUpPopup::OnHide() {
    WduPopup::OnHide();
    // Ends the pause for the ways of closing that don't pass through OnClickRetreat, such as
    // staying.
    world()->SetState(WorldState::Play, "PartyWrapUp");
}

void WduPartyWrapUpPopup::fields(rec::Fields& v) {
    v("btnStay", btnStay)("btnBack", btnBack)("playTimeText", playTimeText)("floorText", floorText)(
        "killCountText", killCountText)("coinText", coinText);
}

// --- Applause

void WduHeroStatisticsItem::Display(const WdHeroStatisticsData& data) {
    icon->sprite = spritePooler->GetHeroFace(data.code);
    // The share is a fraction: 0.256 is shown as 25.6%.
    value1->text = str(GetValue(data.damage), '(',
                       StringUtil::TrimFloat(StringUtil::Fixed(data.damageR * 100, 1)), "%)");
    value2->text = str(data.floor);
}

std::string WduHeroStatisticsItem::GetValue(float value) {
    if (value < 1000) return str(WdUtil::Round(value));
    // One flag picks both divisor and letter, so they always match. M is the largest unit, and
    // greater values just get longer.
    const bool thousands = value < 1'000'000;
    return StringUtil::TrimFloat(StringUtil::Fixed(value / (thousands ? 1000 : 1'000'000), 2)) +
           (thousands ? "K" : "M");
}

void WduHeroStatisticsItem::fields(rec::Fields& v) { v("icon", icon)("value1", value1)("value2", value2); }

// Builds one row for each hero in the battle book. The shares need the total of all damage, so
// they are filled in by a second pass.
std::vector<WdHeroStatisticsData> WduHeroStatisticsPopup::collect() const {
    std::vector<WdHeroStatisticsData> rows;
    float total = 0;
    const int floor = world()->area->key().level;
    for (const Ref<WdHeroStatistics>& hero : world()->player()->NeedBattleBook().heroStats) {
        // Counts both the floor where the hero joined and the present one: from floor 3 to floor 7
        // makes 5, and joining on this floor makes 1.
        rows.push_back({hero->code, floor - hero->birthF + 1, hero->damage});
        total += hero->damage;
    }
    // Without any damage the shares are 0, which avoids dividing zero by zero.
    for (WdHeroStatisticsData& row : rows) row.damageR = total > 0 ? row.damage / total : 0;
    // Highest damage first. Heroes with equal damage come in no fixed order.
    std::ranges::sort(rows, std::greater(), &WdHeroStatisticsData::damage);
    return rows;
}

void WduHeroStatisticsPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    body->Clear();
    for (const WdHeroStatisticsData& row : collect()) body->Add().Display(row);
    // Depends on the rows added just above: up to four fit the lower panel, five or more get the
    // taller one.
    rt()->setSize({520, body->items.size() < 5 ? 460.f : 550.f});
    body->ToStart();
}

Ref<PopupPanelEaser> WduHeroStatisticsPopup::GetPopupEaser() {
    return make<PopupPanelEaserBottomUp>(this, rt(), covered());
}

void WduHeroStatisticsPopup::fields(rec::Fields& v) { v("body", body); }
