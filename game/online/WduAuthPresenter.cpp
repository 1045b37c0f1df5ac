#include "game/online/WduAuthPresenter.hpp"

#include "game/app/UIPresenterBase.hpp"
#include "game/app/WduIPopups.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/online/OAuthService.hpp"
#include "game/world/IWorldPresenter.hpp"
#include "game/world/WorldService.hpp"

REGISTER(WduAuthPresenter);

namespace {
Handle<AlertBoxResult> say(const char* key) { return App::mainUI->ShowAlertKey(key, AlertBoxType::Ok); }
Handle<AlertBoxResult> ask(const char* key) { return App::mainUI->ShowAlertKey(key, AlertBoxType::YesNo); }
}  // namespace

bool WduAuthPresenter::isOwner() const {
    return oauthService->oauth && oauthService->oauth->oauthId == accountService->account->oauthId;
}

Routine<bool> WduAuthPresenter::RequireOAuth(bool onlyAccountType) {
    if (oauthService->oauth) co_return true;
    const OAuthType own = accountService->account->oauthType;
    co_await realSeconds(0.25);
    co_await oauthService->ReqOAuth(onlyAccountType && own != OAuthType::None ? own : OAuthType::Google);
    co_return bool(oauthService->oauth);
}

/// What failed without a sign-in, or what is missing for one.
Handle<AlertBoxResult> WduAuthPresenter::sayNobodySignedIn(const char* failure) const {
    const std::string file = oauthService->auth->missingFile();
    if (file.empty()) return say(failure);
    return App::mainUI->ShowAlert(sbService->Get("signin.missing", file), AlertBoxType::Ok);
}

/// False when nobody signed in.
Routine<bool> WduAuthPresenter::signInToSave() {
    if (isOwner()) co_return true;
    oauthService->Clear();
    const bool signedIn = co_await RequireOAuth(true);
    if (!signedIn) co_await sayNobodySignedIn("backup.failed");
    co_return signedIn;
}

Routine<> WduAuthPresenter::Backup() {
    const bool signedIn = co_await signInToSave();
    if (!signedIn) co_return;
    Account& account = *accountService->account;
    if (account.oauthType == OAuthType::None) {
        account.oauthType = oauthService->oauth->oauthType;
        account.oauthId = oauthService->oauth->oauthId;
    }
    if (!isOwner()) {
        co_await say("backup.failed.missmatching");
        co_return;
    }
    const AlertBoxResult answer = co_await ask("export.alert");
    if (answer != AlertBoxResult::Yes) co_return;
    const bool saved = co_await accountService->BackUp();
    if (saved) {
        worldService->presenters->alerts()->OpenAlert(WduAlertType::System, sbService->Get("backup.success"));
    } else {
        co_await say("backup.failed");
    }
}

Routine<> WduAuthPresenter::Import() {
    oauthService->Clear();  // it may be somebody else's
    const bool signedIn = co_await RequireOAuth(false);
    if (!signedIn) {
        co_await sayNobodySignedIn("import.failed");
        co_return;
    }
    const AlertBoxResult answer = co_await ask("import.alert");
    if (answer != AlertBoxResult::Yes) co_return;
    const bool loaded = co_await accountService->Import();
    if (!loaded) co_await say("import.failed");
}

Routine<bool> WduAuthPresenter::Delete() {
    const bool signedIn = co_await signInToSave();
    if (!signedIn) co_return false;
    if (!accountService->account->oauthId.empty() && !isOwner()) {
        co_await say("backup.failed.missmatching");
        co_return false;
    }
    const OAuthType type = accountService->account->oauthType;
    const bool deleted = co_await accountService->DeleteAccount();
    co_return deleted&& co_await oauthService->RevokeOAuth(type);
}
