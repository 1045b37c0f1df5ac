/*
 * Gives popups that sell for coins their common parts: the coin box fades in on display and out on
 * hide, and prices are shown and checked against the player's current coins. showPrice sets the
 * button when it is drawn, while canPay reads the coins again at the click, as they may have
 * changed since.
 */
#include "game/progression/WduCoinPopup.hpp"

#include "engine/ui/Button.hpp"
#include "game/app/TweenExtensions.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/units/WdPlayerService.hpp"
#include "game/world/World.hpp"
#include "game/worldui/WduDamageBox.hpp"

void WduCoinPopup::OnDisplay(const PopupParam& param) {
    WduPopup::OnDisplay(param);
    fadeCoins(1);
}

void WduCoinPopup::OnHide() {
    WduPopup::OnHide();
    fadeCoins(0);
}

void WduCoinPopup::fadeCoins(float alpha) {
    // Popups without a coin box skip the fade.
    if (coinBox) run(TweenExtensions::AlphaTo(coinBox, EaseType::easeOutQuad, 0.25f, alpha, {}, false));
}

int WduCoinPopup::coins() const { return playerService->GetPlayer()->asset.coin; }

void WduCoinPopup::showCoins() { currentCoinText->text = str(coins()); }

void WduCoinPopup::showPrice(int cost, Button& buy) {
    const bool enough = coins() >= cost;
    priceText->text = WduDamageLabel::Format(cost);
    priceText->color = enough ? Color{1, 1, 1, 1} : Color{1, 0, 0, 1};
    priceIcon->color.a = enough ? 1 : 0.5f;
    buy.interactable = enough;
}

// MayTake comes first, so a click it refuses raises no alert. Having exactly the cost is enough.
// Nothing is deducted here.
bool WduCoinPopup::canPay(int cost, const std::string& sound) const {
    if (!MayTake(sound)) return false;
    if (coins() >= cost) return true;
    App::mainUI->ShowAlertKey("party.upgrade.not.enough.coin", AlertBoxType::Ok);
    return false;
}

void WduCoinPopup::fields(rec::Fields& v) {
    v("priceText", priceText)("currentCoinText", currentCoinText)("priceIcon", priceIcon)("coinBox", coinBox);
}
