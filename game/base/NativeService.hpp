#pragma once
// What the game asks of the device around it. On a phone that is the activity which hosts the game: its
// methods are called by name, and what takes longer comes back later as a message.
#include <functional>
#include <map>
#include <string>

#include "engine/core/Routine.hpp"
#include "game/base/BeanContainer.hpp"

class AnalyticsService;

ENUM(OAuthType, None, Google, Apple)

/// An answer of the host.
struct NativeMessage {
    std::string key;    // what was asked: "GoogleLogin"
    std::string value;  // the result, or why there is none
    int code = 0;       // 1: success
    void fields(rec::Fields& v);
};

class NativeRunner : public Object {
  public:
    /// An id token of the account that the player chose; empty when there is none.
    virtual Routine<std::string> GoogleLogin() = 0;
    virtual Routine<std::string> AppleLogin() = 0;
    virtual bool IsMobile() const = 0;
    /// Two capital letters; "UN" for a device that doesn't tell.
    virtual std::string GetCountryCode() const = 0;
    virtual void OnNativeMessage(const NativeMessage& message) = 0;
    virtual Routine<bool> RevokeOAuth(OAuthType type) = 0;
    virtual void RequestIDFA() = 0;
};

class NativeAndroid : public NativeRunner {
  public:
    /// Calls a method of the host without arguments: "googleLogin", "googleLogout", "getLocale".
    using Host = std::function<std::string(const std::string& method)>;
    /// In its place on a desktop: the file "sign-in" in the data folder says who the player is.
    static std::string desktop(const std::string& method);
    static inline Host host = desktop;

    Routine<std::string> GoogleLogin() override;
    Routine<std::string> AppleLogin() override { co_return ""; }
    bool IsMobile() const override { return true; }
    std::string GetCountryCode() const override;
    void OnNativeMessage(const NativeMessage& message) override { messages[message.key] = message; }
    Routine<bool> RevokeOAuth(OAuthType type) override;
    void RequestIDFA() override {}

  private:
    std::map<std::string, NativeMessage> messages;  // the last of each key
};

class NativeService : public Object {
  public:
    AutoWired<AnalyticsService> analyticsService;
    Ref<NativeRunner> runner = make<NativeAndroid>();

    void PostInitialize();
    std::string GetCountryCode() const { return runner->GetCountryCode(); }
    /// A message from the host, as JSON.
    void OnNative(const std::string& message);

  private:
    bool ready = false;
};
