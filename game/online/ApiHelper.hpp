#pragma once
#include "engine/core/EventBusTopic.hpp"
#include "engine/net/Http.hpp"
#include "game/base/BeanContainer.hpp"

class StringBundleService;
class TimeService;
enum class AlertBoxResult;

/// A request and what came of it.
struct ApiExchange {
    HttpRequest request;
    HttpResponse response;
};

struct WWWExtensions {
    static bool IsSuccess(const ApiExchange& exchange);
    /// Empty when no answer came.
    static const std::string& GetResponseText(const ApiExchange& exchange) { return exchange.response.body; }
};

/// What the server says when it refuses.
struct ErrorResponse {
    std::string message;
    int64_t timestamp = 0;  // its clock in milliseconds, or 0
    void fields(rec::Fields& v) { v("message", message)("timestamp", timestamp); }
};

/// Talks to the account server. What fails is told to the player, who may try again as often as he likes.
class ApiHelper : public Object {
  public:
    using OnError = std::function<void(std::string text)>;  // in place of telling the player
    static constexpr int timeout = 60;                      // seconds
    AutoWired<StringBundleService> sbService;
    AutoWired<TimeService> timeService;
    EventBusTopic<const ApiExchange&> onSuccess;
    std::vector<std::pair<std::string, std::string>> headers;  // of every request, in this order

    ApiHelper();
    /// Adds it, or replaces its value.
    void SetHeader(const std::string& key, const std::string& value);
    std::string GetHeader(const std::string& key) const;

    Routine<ApiExchange> Get(std::string url, bool needWaitingPanel, OnError onError = {});
    Routine<ApiExchange> Post(std::string url, std::string body, bool needWaitingPanel, OnError onError = {});
    /// Tells the player; Ok when he wants to try again.
    Routine<AlertBoxResult> ShowErrorMessage(int responseCode, std::string result);

  private:
    Routine<ApiExchange> request(std::string method, std::string url, std::string body, bool needWaitingPanel,
                                 OnError onError);
    Routine<ApiExchange> Send(HttpRequest request, bool needWaitingPanel);
    std::string errorMessage(const std::string& result);
    static Routine<> ToIntroScene();
    static std::string fitting(std::string text);
    static std::string report(const ApiExchange& exchange);
};
