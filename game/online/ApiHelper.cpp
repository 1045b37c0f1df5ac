/*
 * Sends requests to the server and deals with the failures. Get and Post lead into request, which
 * calls Send in a loop until there is success, the caller's onError takes over, or the player
 * gives up. Send does a single exchange with its waiting panel and log. ShowErrorMessage turns a
 * status into a dialog, whose answer decides whether the loop goes round again.
 */
#include "game/online/ApiHelper.hpp"

#include "game/app/UIPresenterBase.hpp"
#include "game/base/NetResult.hpp"
#include "game/base/StringBundleService.hpp"
#include "game/base/TimeService.hpp"
#include "game/base/Utilities.hpp"
#include "game/online/WaitingScope.hpp"

bool WWWExtensions::IsSuccess(const ApiExchange& exchange) {
    return NetResult::IsSuccess(exchange.response.status);
}

// --- Headers

ApiHelper::ApiHelper() {
    SetHeader("Content-Type", "application/json");
    SetHeader("version", App::version.ToString());
}

// Replaces the value in place if the name is known, so a name stands in the list once. Names are
// compared exactly, with upper and lower case.
void ApiHelper::SetHeader(const std::string& key, const std::string& value) {
    for (auto& [name, known] : headers)
        if (name == key) {
            known = value;
            return;
        }
    headers.emplace_back(key, value);
}

std::string ApiHelper::GetHeader(const std::string& key) const {
    for (const auto& [name, value] : headers)
        if (name == key) return value;
    // A missing header can't be told from one with an empty value.
    return "";
}

// --- Requests

Routine<ApiExchange> ApiHelper::Get(std::string url, bool needWaitingPanel, OnError onError) {
    return request("GET", std::move(url), "", needWaitingPanel, std::move(onError));
}

Routine<ApiExchange> ApiHelper::Post(std::string url, std::string body, bool needWaitingPanel,
                                     OnError onError) {
    return request("POST", std::move(url), std::move(body), needWaitingPanel, std::move(onError));
}

Routine<ApiExchange> ApiHelper::request(std::string method, std::string url, std::string body,
                                        bool needWaitingPanel, OnError onError) {
    while (true) {
        // Built anew for each try, so a retry carries headers that were changed in the meantime.
        const HttpRequest next{
            .method = method, .url = url, .headers = headers, .body = body, .timeout = timeout};
        const ApiExchange exchange = co_await Send(next, needWaitingPanel);
        if (WWWExtensions::IsSuccess(exchange)) {
            onSuccess.Fire(exchange);
            co_return exchange;
        }
        // A caller with its own onError gets the body and no dialog, and so no retry either.
        if (onError) {
            onError(exchange.response.body);
            co_return exchange;
        }
        const AlertBoxResult answer =
            co_await ShowErrorMessage(exchange.response.status, exchange.response.body);
        // Ok means to try again. Any other answer gives the caller the failed exchange, so success
        // still has to be checked.
        if (answer != AlertBoxResult::Ok) co_return exchange;
    }
}

Routine<ApiExchange> ApiHelper::Send(HttpRequest request, bool needWaitingPanel) {
    log::debug(str("START: ", request.method == "GET" ? "Get " : "Post ", request.url));
    ApiExchange exchange{request, {}};
    {
        // Optional, because the panel is wanted only at times; the block closes it before an error
        // dialog can open.
        std::optional<WaitingScope> waiting;
        if (needWaitingPanel) waiting.emplace();
        if (request.url.starts_with("https://")) {  // the headers carry the sign-in
            exchange.response = co_await Http::send(request);
        } else {
            // Nothing is sent in this case; the reason is left in the response for the log.
            exchange.response.error = "only https is allowed";
        }
    }
    if (WWWExtensions::IsSuccess(exchange)) {
        log::debug(report(exchange));
    } else {
        log::error(report(exchange));
        if (!exchange.response.answered()) log::info("no answer: " + exchange.response.error);
    }
    co_return exchange;
}

/// All of it but the token.
std::string ApiHelper::report(const ApiExchange& exchange) {
    const auto& [request, response] = exchange;
    std::string text = str("DONE: ", request.method == "GET" ? "Get " : "Post ", request.url, "\n",
                           response.status, "\n[REQ]\n", request.body, "\n\n[REQ-HEADER]\n");
    // The name of the token header is still written, with nothing after it, so the log shows that
    // it was there.
    for (const auto& [name, value] : request.headers)
        text += name + ":" + (name == "idToken" ? "" : value) + "\n";
    return text + "\n[RES]" + response.body;
}

// --- Failures

Routine<AlertBoxResult> ApiHelper::ShowErrorMessage(int responseCode, std::string result) {
    // Keeps the presenter alive over the waits, even if mainUI changes while a dialog is open.
    const Ref<UIPresenter> ui = App::mainUI;
    if (responseCode == 489) {
        co_await ui->ShowAlertKey("intro.maintenance.break", AlertBoxType::Ok);
    } else if (responseCode == 401) {
        co_await ui->ShowAlertKey("error.code.401", AlertBoxType::Ok);
        // Not awaited, so the request that failed can end with Cancel while the change of scene
        // follows.
        run(nullptr, ToIntroScene());
    } else if (responseCode == 490) {
        co_await ui->ShowAlertKey("intro.need.update", AlertBoxType::Update);
    } else {
        co_return co_await ui->ShowAlert(fitting(errorMessage(result)), AlertBoxType::RetryCancel);
    }
    // The three cases above all end the loop in request, as trying again wouldn't help; the
    // RetryCancel dialog is the one that can lead to another try.
    co_return AlertBoxResult::Cancel;
}

/// Whole pages, as something on the way to the server may send them, would push the buttons off the screen.
std::string ApiHelper::fitting(std::string text) {
    const std::string head = StringUtil::Head(text, 300);
    // The same length means that nothing was cut, so the ellipsis appears only on shortened text.
    return head.size() == text.size() ? text : head + "…";
}

/// The server's own words, if it has any.
std::string ApiHelper::errorMessage(const std::string& result) {
    if (result.empty()) return sbService->Get("error.code.500");
    log::error(result);
    // This would parse as JSON but holds no fields, so it is returned before the parser sees it.
    if (result == "null") return result;
    try {
        ErrorResponse error;
        rec::fromJson(result, error);
        // Failed answers set the clock too, if they carry a time; zero counts as none.
        if (error.timestamp > 0) timeService->SetServerTimeMilli(error.timestamp);
        return error.message.empty() ? sbService->Get("error.code.500") : error.message;
    } catch (const std::exception& e) {
        log::error(result + "\n" + e.what());
        // What isn't JSON, such as a page, is returned whole; ShowErrorMessage shortens it for the
        // dialog.
        return result;
    }
}

Routine<> ApiHelper::ToIntroScene() {
    // Puts the switch at the end of the frame instead of in the midst of the request that led to
    // it.
    co_await endOfFrame();
    co_await App::mainUI->SwitchSceneWithHistoryClear();
}
