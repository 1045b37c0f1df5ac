#pragma once
#include "game/online/ApiHelper.hpp"
#include "game/world/AccountService.hpp"

/// Who vouches for the player. Its users and their tokens are what the account server trusts.
class AuthUser : public Object {
  public:
    virtual std::string id() const = 0;
    virtual Routine<std::string> IdToken(bool refresh) = 0;
};

class AuthSdk : public Object {
  public:
    struct Answer {
        Ref<AuthUser> user;  // or none
        /// Names of what went wrong: Network, Refused, Disabled, TooMany; empty for anything else.
        std::vector<std::string> errors;
    };
    /// With what the sign-in of the device has delivered.
    virtual Routine<Answer> SignIn(OAuthType type, std::string credential) = 0;
    /// Where the player has to put his sign-in first; empty when the device asks for it.
    virtual std::string missingFile() const { return ""; }
};

/// A desktop has no sign-in of its own. Who keeps an account server hands out "id token" lines: one in the
/// file "sign-in" beside the saves is the player's.
class DesktopAuth : public AuthSdk {
  public:
    Routine<Answer> SignIn(OAuthType type, std::string credential) override;
    std::string missingFile() const override;
};

/// The player as he is signed in.
struct OAuth : Object {
    OAuthType oauthType{};
    std::string oauthId, idToken;
};

class OAuthService : public Object, public AccountServer {
  public:
    AutoWired<NativeService> nativeService;
    AutoWired<AccountService> accountService;
    Ref<OAuth> oauth;  // none: nobody
    Ref<ApiHelper> api;
    Ref<AuthSdk> auth = make<DesktopAuth>();
    bool ready = false;

    void PostInitialize();
    /// The api keeps the last identity until the next one replaces it.
    void Clear() { oauth = nullptr; }
    /// None when nobody signed in. What fails is told to the player.
    Routine<Ref<AuthUser>> ReqOAuth(OAuthType type);
    Routine<bool> RevokeOAuth(OAuthType type);

    std::string oauthId() const override { return oauth ? oauth->oauthId : ""; }
    Routine<Answer> Get(std::string url) override;
    Routine<Answer> Post(std::string url, std::string body) override;
    void SignOut() override { Clear(); }

  private:
    /// A sign-in that has run out is forgotten, so that the player is asked for a new one.
    Answer heed(const ApiExchange& done);
    Routine<std::string> credential(OAuthType type);
    /// The user, or the key of what to tell the player; neither when he changed his mind.
    struct SignedIn {
        Ref<AuthUser> user;
        std::string alert;
    };
    Routine<SignedIn> signIn(OAuthType type);
};
