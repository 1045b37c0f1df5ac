#include "game/online/OAuthService.hpp"

#include <sstream>

#include "engine/core/Files.hpp"
#include "game/app/UIPresenterBase.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/online/WaitingScope.hpp"

BEAN(Service, OAuthService);

// --- On a desktop

namespace {
class DesktopUser : public AuthUser {
  public:
    std::string name, token;
    std::string id() const override { return name; }
    Routine<std::string> IdToken(bool) override { co_return token; }
};
}  // namespace

Routine<AuthSdk::Answer> DesktopAuth::SignIn(OAuthType, std::string credential) {
    std::istringstream words(credential);
    const auto user = make<DesktopUser>();
    if (words >> user->name >> user->token) co_return Answer{user, {}};
    co_return Answer{nullptr, {"Refused"}};
}

std::string DesktopAuth::missingFile() const {
    const std::string file = URL::localSignIn();
    return Files::exists(file) ? "" : file;
}

// --- Signing in

void OAuthService::PostInitialize() {
    if (ready) return;
    ready = true;
    api = make<ApiHelper>();
    accountService->server = this;
}

Routine<std::string> OAuthService::credential(OAuthType type) {
    if (type == OAuthType::Google) co_return co_await nativeService->runner->GoogleLogin();
    if (type != OAuthType::Apple) co_return "";
    const std::string apple = co_await nativeService->runner->AppleLogin();
    if (apple.empty()) throw std::runtime_error("this device has no such sign-in");
    co_return apple;
}

Routine<OAuthService::SignedIn> OAuthService::signIn(OAuthType type) {
    const WaitingScope waiting;
    const std::string given = co_await credential(type);
    if (given.empty()) co_return SignedIn{};
    const AuthSdk::Answer answer = co_await auth->SignIn(type, given);
    if (answer.user) co_return SignedIn{answer.user, ""};
    if (answer.errors.empty()) co_return SignedIn{nullptr, "title.failed.signup"};
    for (const std::string& error : answer.errors)
        if (!error.empty()) co_return SignedIn{nullptr, "auth.email.error." + error};
    co_return SignedIn{nullptr, "error.unknown"};
}

Routine<Ref<AuthUser>> OAuthService::ReqOAuth(OAuthType type) {
    SignedIn result;
    try {
        result = co_await signIn(type);
        const std::string token = result.user ? co_await result.user->IdToken(true) : "";
        if (!token.empty()) {
            oauth = make<OAuth>();
            oauth->oauthType = type;
            oauth->oauthId = result.user->id();
            oauth->idToken = token;
            api->SetHeader("oauthId", oauth->oauthId);
            api->SetHeader("idToken", token);
        }
    } catch (const std::exception& e) {
        log::error(e.what());
        result = {nullptr, "error.unknown"};
    }
    if (!result.alert.empty()) co_await App::mainUI->ShowAlertKey(result.alert, AlertBoxType::Ok);
    co_return result.user;
}

Routine<bool> OAuthService::RevokeOAuth(OAuthType type) {
    log::error(str("Start revoke ", rec::enumName(type)));
    if (type == OAuthType::None) co_return true;
    co_return co_await nativeService->runner->RevokeOAuth(type);
}

// --- For the account

AccountServer::Answer OAuthService::heed(const ApiExchange& done) {
    if (done.response.status == 401) Clear();
    return {done.response.status, done.response.body};
}

Routine<AccountServer::Answer> OAuthService::Get(std::string url) {
    co_return heed(co_await api->Get(url, true));
}

Routine<AccountServer::Answer> OAuthService::Post(std::string url, std::string body) {
    co_return heed(co_await api->Post(url, body, true));
}
