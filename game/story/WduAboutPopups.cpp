/*
 * Runs the about popup and the credits that can be opened from it. Opening the about popup pauses
 * the world and changes the music, and hiding it puts both back, so OnDisplay and OnHide belong
 * together. Its buttons are laid out at each opening from what the environment offers. The credits
 * popup first flattens the rules into a list of titles and items, then builds its rows from that
 * list, and a row with a web address opens it on a click.
 */
#include "game/story/WduAboutPopups.hpp"

#include "engine/net/Desktop.hpp"
#include "engine/scene/Action.hpp"
#include "engine/ui/Button.hpp"
#include "engine/ui/Text.hpp"
#include "game/app/EnvironmentService.hpp"
#include "game/app/SoundService.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/world/AccountService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/World.hpp"
#include "game/world/WorldService.hpp"
#include "game/worldui/WduUIPresenter.hpp"

REGISTER(WduAboutPopup);
REGISTER(WduCreditPopup);
REGISTER(WduCreditItem);
REGISTER(WduCreditItemTitle);
REGISTER(WduCreditList);
CALLABLE(WduAboutPopup, OnClickURL);
CALLABLE(WduAboutPopup, OnClickMail);
CALLABLE(WduAboutPopup, OnClickCredit);
CALLABLE(WduAboutPopup, OnClickTerms);
CALLABLE(WduCreditItem, OnClickItem);

// --- About

void WduAboutPopup::fields(rec::Fields& v) {
    CurtainPopup::fields(v);
    v("mail", mail)("site", site)("terms", terms)("credits", credits);
}

void WduAboutPopup::OnDisplay(const PopupParam& param) {
    // OnHide sets Play under the same "About" key.
    worldService->world->SetState(WorldState::Pause, "About");
    // Must be read before PlayBGM, or it would hold the popup's own tune and OnHide could not
    // bring back the earlier one.
    lastBgm = soundService->currentBgmPath;
    soundService->PlayBGM("Bgm/about");
    showButtons();
    CurtainPopup::OnDisplay(param);
}

/// Those that lead somewhere, one below the other.
void WduAboutPopup::showButtons() {
    const Environment& env = *environmentService->env;
    // Found anew each time. Credits is always shown, so OnSelect has a button to select once this
    // has run.
    firstButton = nullptr;
    // Only shown buttons use up a place. With all four they stand at 60, -50, -160 and -270; with
    // a contact but no site, mail is at 60 and credits follows at -50. Terms depends on the site
    // too.
    float y = 60;
    for (const auto& [button, leads] : {std::pair(mail, !env.contact.empty()),
                                        {site, !env.site.empty()},
                                        {terms, !env.site.empty()},
                                        {credits, true}}) {
        button->node().setActive(leads);
        if (!leads) continue;
        if (!firstButton) firstButton = button;
        button->get<UiRect>()->setAnchoredPosition({0, y});
        y -= 110;
    }
}

void WduAboutPopup::OnHide() {
    CurtainPopup::OnHide();
    // Empty means there was no music before, so the popup's tune has to be stopped, not replaced.
    if (lastBgm.empty()) {
        soundService->StopBGM();
    } else {
        soundService->PlayBGM(lastBgm);
    }
    worldService->world->SetState(WorldState::Play, "About");
}

void WduAboutPopup::OnSelect() {
    auto select = [this] {
        // Asked when the delay is over, not when it starts: another popup, such as the credits,
        // may lie on top by then and must keep its focus.
        if (App::mainUI->IsTopPopup(this)) firstButton->select();
    };
    runAfter(0.75, select, false);
}

Ref<PopupPanelEaser> WduAboutPopup::GetPopupEaser() {
    // The popup on top may be missing; the easer then gets a null rect.
    const Ref<IPopupPanel> top = worldService->presenters->ui()->popups->GetTop();
    return make<PopupPanelEaserPop>(this, top ? top->rt() : nullptr);
}

void WduAboutPopup::OnClickURL(std::string url) { environmentService->OpenPage(url); }

void WduAboutPopup::OnClickMail() {
    const std::string& id = accountService->account->oauthId;
    // Subject and body are encoded so that their special characters can't break up the address. An
    // account without an id is written as "id:n/a".
    Desktop::openAddress(str("mailto:", environmentService->env->contact, "?subject=", URL::encode("[GAME]"),
                             "&body=", URL::encode("id:" + (id.empty() ? "n/a" : id))));
}

void WduAboutPopup::OnClickCredit() { worldService->presenters->popups()->OpenPopup(WduPopupType::Credit); }

void WduAboutPopup::OnClickTerms() { environmentService->OpenPage("?op=terms"); }

// --- Credits

static bool leadsSomewhere(const RuleCredit& rule) { return rule.url.starts_with("http"); }

void WduCreditItem::fields(rec::Fields& v) { v("key", key)("value", value)("arrow", arrow); }

void WduCreditItem::Display(const Ref<RuleCredit>& rule) {
    // Kept for OnClickItem, which needs it. The arrow and the click use the same test, so an arrow
    // is on just the rows that open something.
    this->rule = rule;
    key->text = rule->key;
    value->text = rule->value;
    arrow->setActive(leadsSomewhere(*rule));
}

void WduCreditItem::OnClickItem() {
    if (leadsSomewhere(*rule)) Desktop::openAddress(rule->url);
}

void WduCreditItemTitle::fields(rec::Fields& v) { v("title", title); }

void WduCreditPopup::fields(rec::Fields& v) {
    v("itemBox", itemBox)("creditItem", creditItem)("creditTitleItem", creditTitleItem);
}

void WduCreditPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    // Has to come before RefreshUI, which reads only dataSet.
    ReadyData();
    RefreshUI();
    // Taken back in OnHide under the same key.
    App::mainUI->AddDemandRendering("credit");
}

void WduCreditPopup::OnHide() {
    App::mainUI->RemoveDemandRendering("credit");
    WduPopup::OnHide();
}

// Goes through the rules once per type, so the groups come out in the order given here whatever
// the order of the rules. Two Dev rows and one Thanks row give title, item, item, title, item. A
// type without rows still gets its title, and rules of other types are left out. The clear keeps a
// second opening from doubling the list.
void WduCreditPopup::ReadyData() {
    dataSet.clear();
    for (WdCreditType type : {WdCreditType::Dev, WdCreditType::Thanks}) {
        dataSet.push_back({WduCreditDataType::Title, type, nullptr});
        for (const Ref<RuleCredit>& credit : ruleService->credits)
            if (credit->type == type) dataSet.push_back({WduCreditDataType::Item, type, credit});
    }
}

void WduCreditPopup::RefreshUI() {
    itemBox->Clear();
    for (const WduCreditData& line : dataSet) {
        if (line.type == WduCreditDataType::Title) {
            itemBox->Add(creditTitleItem).title->text =
                sbService->Get(str("credit.type.", rec::enumName(line.creditType)));
        } else {
            itemBox->Add(creditItem).Display(line.credit);
        }
    }
    // Done last, when the rows are in place.
    itemBox->ToStart();
}
