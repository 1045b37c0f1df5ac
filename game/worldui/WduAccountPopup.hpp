#pragma once
#include "engine/ui/Text.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/worldui/WduPopup.hpp"

class AccountService;

/// The signed-in account, and the way to be rid of it.
class WduAccountPopup : public WduPopup {
  public:
    AutoWired<AccountService> accountService;
    Ref<Text> oauthId;

    void OnDisplay(const PopupParam& param) override;
    void OnHide() override;
    /// On the cross: nobody deletes his account by mistake.
    void OnSelect() override { PopupBase::OnSelect(); }
    void OnClickDelete();
    int GetKey() const override { return int(WduPopupType::Account); }
    void fields(rec::Fields& v) override;

    /// Forgets all that the player has on this device and starts anew.
    static void EraseAll();

  private:
    Routine<> deleteAccount();
};
