/*
 * Fills an album with the party cards the player holds. On creation the popup gathers its pages
 * from the node tree and orders them by the number in their names. Each display sorts the cards
 * afresh and gives every page the card at its number, or 0 once the cards run out. The page itself
 * then picks the picture and texts.
 */
#include "game/progression/WduPartyCardBook.hpp"

#include "game/base/StringBundleService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/views/WdSpritePooler.hpp"
#include "game/world/RuleService.hpp"
#include "game/world/World.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduPartyCardBookItem);
REGISTER(WduPartyCardBookPopup);

void WduPartyCardBookItem::Display(int code) {
    const bool found = worldService->world->player()->HasPartyCard(code);
    cardImage->sprite = spritePooler->GetPartyCard(found ? code : 0);
    titleText->text =
        found ? sbService->Get("party.book.sub.title", sbService->Get(str("hero.name.", code))) : "???";
    noText->text = str(GetIndex(), '/', ruleService->hero.size() - 1);
}

int WduPartyCardBookItem::GetIndex() {
    const std::string& name = node().name;
    // Parsed once and kept, with 0 for not parsed yet: Page_12 gives 12. The part after the first
    // underscore must start with a number, or std::stoi throws.
    if (_index == 0) _index = std::stoi(name.substr(name.find('_') + 1));
    return _index;
}

void WduPartyCardBookItem::fields(rec::Fields& v) {
    v("cardImage", cardImage)("titleText", titleText)("noText", noText);
}

void WduPartyCardBookPopup::onCreate() {
    for (WduPartyCardBookItem* page : node().allInChildren<WduPartyCardBookItem>(true)) pages.push_back(page);
    std::ranges::sort(pages, {}, [](const Ref<WduPartyCardBookItem>& page) { return page->GetIndex(); });
    WduBookPopup::onCreate();
}

void WduPartyCardBookPopup::OnDisplay(const PopupParam& param) {
    WduBookPopup::OnDisplay(param);
    // A copy, so that sorting leaves the player's own order alone.
    std::vector<int> cards = world()->player()->partyCards;
    std::ranges::sort(cards, {}, [&](int code) {
        const Ref<RuleHero> hero = ruleService->hero.find(code);
        // Cards whose hero has no rule go last, and equal sort values fall back to the code.
        return std::pair(hero ? hero->sort : INT_MAX, code);
    });
    for (const Ref<WduPartyCardBookItem>& page : pages) {
        // Pages count from 1 and cards from 0: with three cards, Page_3 takes cards[2] and Page_4
        // gets 0.
        const size_t i = size_t(page->GetIndex() - 1);
        page->Display(i < cards.size() ? cards[i] : 0);
    }
}

Ref<PopupPanelEaser> WduPartyCardBookPopup::GetPopupEaser() {
    auto easer = make<PopupPanelEaserPop>(this, covered());
    easer->SetMinimumDisplay(1);
    return easer;
}
