#pragma once
#include "game/worldui/WduDashboard.hpp"

class AccountService;
class OAuthService;
enum class AlertBoxResult;
enum class OAuthType;

/// Saves the account on the server, loads it from there and deletes it, with all that the player is asked and
/// told.
class WduAuthPresenter : public Component, public WduIAuthPresenter {
  public:
    AutoWired<AccountService> accountService;
    AutoWired<OAuthService> oauthService;
    AutoWired<StringBundleService> sbService;
    AutoWired<WorldService> worldService;

    Routine<> Backup() override;
    Routine<> Import() override;
    Routine<bool> Delete() override;
    /// Signs in unless somebody is. `onlyAccountType`: where the account was made.
    Routine<bool> RequireOAuth(bool onlyAccountType);

  private:
    bool isOwner() const;
    Routine<bool> signInToSave();
    Handle<AlertBoxResult> sayNobodySignedIn(const char* failure) const;
};
