/*
 * Shows the games an account has played and lets the player choose the kind of the next one. Tabs
 * filter the account's summaries by world type, and a click on a row passes its summary to the
 * detail popup. Opened without a summary, the detail popup saves the account and shows the one for
 * the current world. The mode popup hands the choice to the script presenter, and asks for
 * confirmation before a story game but not before a party.
 */
#include "game/progression/WduGameHistoryPopups.hpp"

#include "engine/scene/Action.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/story/WdScriptPresenter.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduGameHistoryItem);
REGISTER(WduGameHistoryList);
REGISTER(WduGameHistoryTab);
REGISTER(WduGameHistoryPopup);
REGISTER(WduGameHistoryDetailPopup);
REGISTER(WduNewGameModePopup);
CALLABLE(WduGameHistoryItem, OnClickItem);
CALLABLE(WduNewGameModePopup, OnClickParty);
CALLABLE(WduNewGameModePopup, OnClickNormal);
CALLABLE(WduNewGameModePopup, OnClickHard);

// --- Games played

std::string WduGameHistoryItem::GetPlayTime(StringBundleService& texts, int seconds) {
    // Seconds are dropped, not rounded: 3725 gives 1 hour and 2 minutes, since 3725 % 3600 is 125
    // and 125 / 60 is 2. Hours don't wrap into days.
    return str(seconds / 3600, texts.Get("common.hours"), ' ', seconds % 3600 / 60,
               texts.Get("common.minutes"));
}

void WduGameHistoryItem::Display(Ref<WdPlaySummaryDAO> summary) {
    this->summary = summary;
    noText->text = str(summary->no);
    playTimeText->text = GetPlayTime(*sbService, summary->playTime);
    // Any mode other than Normal gets the hard icon.
    modeIcon->sprite = summary->mode == WdGameMode::Normal ? normalModeIcon : hardModeIcon;
    // Marks the row whose number is that of the world being played.
    activeAlert->setActive(summary->no == worldService->world->entity->no);
}

void WduGameHistoryItem::OnClickItem() {
    worldService->presenters->popups()->OpenPopup(WduPopupType::GameHistoryDetail, summary);
}

void WduGameHistoryItem::fields(rec::Fields& v) {
    v("noText", noText)("playTimeText", playTimeText)("modeIcon", modeIcon)("activeAlert", activeAlert);
    v("normalModeIcon", normalModeIcon)("hardModeIcon", hardModeIcon);
}

void WduGameHistoryTab::Display() {
    // Cleared first, so that displaying the tab again doesn't double its rows.
    list->Clear();
    for (const Ref<WdPlaySummaryDAO>& summary : accountService->account->playSummary)
        if (summary->type == type) list->Add().Display(summary);
    list->ToStart();
}

void WduGameHistoryTab::fields(rec::Fields& v) {
    // The base registers its own fields; without this call they would be left out.
    WduBottomUpTab::fields(v);
    v("list", list)("type", type);
}

void WduGameHistoryPopup::OnDisplay(const PopupParam& param) {
    accountService->Save();  // with the game that is played
    WduBottomUpPopupBase::OnDisplay(param);
}

void WduGameHistoryPopup::OnSelect() {
    // lastTabIndex has to be a valid index, as at() throws otherwise. An empty tab has no first
    // row, and the base then chooses the focus.
    const Ref<WduGameHistoryTab> tab = cast<WduGameHistoryTab>(tabs.at(size_t(lastTabIndex)));
    if (!tab->list->Select(0)) WduBottomUpPopupBase::OnSelect();
}

Ref<PopupPanelEaser> WduGameHistoryDetailPopup::GetPopupEaser() {
    return make<PopupPanelEaserBottomUp>(this, rt(), covered());
}

void WduGameHistoryDetailPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    // The parameter is optional here, so another type isn't an error: it means the current game.
    // Its summary is read only after Save.
    const auto* given = std::any_cast<Ref<WdPlaySummaryDAO>>(&param);
    if (!given) accountService->Save();
    const Ref<WdPlaySummaryDAO> summary =
        given ? *given : accountService->account->GetSummary(world()->type());
    const bool party = summary->type == WorldType::Party;
    modeIcon->sprite = summary->mode == WdGameMode::Normal ? normalModeIcon : hardModeIcon;
    modeText->text = sbService->Get(str("game.mode.", rec::enumName(summary->mode)));
    playTimeText->text = WduGameHistoryItem::GetPlayTime(*sbService, summary->playTime);
    clearLevelText->text = str(summary->clearLevel);
    killCountText->text = str(summary->killCount);
    deathCountText->text = str(summary->deathCount);
    clearCountText->text = str(summary->clearCount);
    // A party shows the clear count, while a story game shows its mode and deaths. The texts are
    // filled in either way; just the boxes are switched.
    modeBox->setActive(!party);
    deathBox->setActive(!party);
    clearBox->setActive(party);
    // A party has fewer boxes to show, so the popup is 390 high instead of 480.
    rt()->setSize({rt()->size().x, party ? 390.f : 480.f});
}

void WduGameHistoryDetailPopup::fields(rec::Fields& v) {
    v("modeIcon", modeIcon)("modeText", modeText)("playTimeText", playTimeText)("clearLevelText",
                                                                                clearLevelText);
    v("killCountText", killCountText)("deathCountText", deathCountText)("clearCountText", clearCountText);
    v("normalModeIcon", normalModeIcon)("hardModeIcon", hardModeIcon);
    v("modeBox", modeBox)("deathBox", deathBox)("clearBox", clearBox);
}

// --- The next one

void WduNewGameModePopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    const std::string story = sbService->Get("world.story") + ": ";
    normalText->text = story + sbService->Get("game.mode.Normal");
    hardText->text = story + sbService->Get("game.mode.Hard");
}

void WduNewGameModePopup::choose(WorldType type, WdGameMode mode) {
    // If the presenter is of another type the cast gives null: no next game is set and the popup
    // just closes.
    if (Ref<WdScriptPresenter> scripts = cast<WdScriptPresenter>(worldService->presenters->scripts()))
        scripts->SetNextGame(type, mode);
    Hide();
}

Routine<> WduNewGameModePopup::askFirst(WdGameMode mode) {
    // The routine waits here for the answer. Anything but Yes changes nothing and leaves this
    // popup open for another choice.
    const AlertBoxResult answer = co_await App::mainUI->ShowAlertKey("new.story", AlertBoxType::YesNo);
    if (answer == AlertBoxResult::Yes) choose(WorldType::Scenario, mode);
}

void WduNewGameModePopup::OnClickParty() {
    // A party has no choice of mode, so Normal is passed.
    if (MayTake()) choose(WorldType::Party, WdGameMode::Normal);
}
void WduNewGameModePopup::OnClickNormal() {
    // The choice is made inside the routine, so nothing has been set yet when this returns.
    if (MayTake()) run(askFirst(WdGameMode::Normal));
}
void WduNewGameModePopup::OnClickHard() {
    if (MayTake()) run(askFirst(WdGameMode::Hard));
}

void WduNewGameModePopup::fields(rec::Fields& v) { v("normalText", normalText)("hardText", hardText); }
