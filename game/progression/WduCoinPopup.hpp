#pragma once
#include "engine/ui/Text.hpp"
#include "game/worldui/WduPopup.hpp"

class Button;
class CanvasGroup;
class WdPlayerService;

/// A popup where something is bought with the coins of the party world. It may show how many there are.
class WduCoinPopup : public WduPopup {
  public:
    AutoWired<WdPlayerService> playerService;
    Ref<Text> priceText, currentCoinText;
    Ref<Image> priceIcon;
    Ref<CanvasGroup> coinBox;  // with currentCoinText, or none

    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    void fields(rec::Fields& v) override;

  protected:
    int coins() const;
    void showCoins();
    /// What can't be paid is red, and the button refuses.
    void showPrice(int cost, Button& buy);
    /// For the button that buys. Tells the player when he lacks coins.
    bool canPay(int cost, const std::string& sound = "click") const;

  private:
    void fadeCoins(float alpha);
};
