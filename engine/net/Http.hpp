#pragma once
// Requests to servers. They run beside the frames and are awaited in routines:
//
//     HttpResponse r = co_await Http::send({.url = "https://…"});
//     if (r.answered()) …
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/Routine.hpp"

struct HttpRequest {
    std::string method = "GET";  // or POST
    std::string url;
    std::vector<std::pair<std::string, std::string>> headers;  // sent in this order
    std::string body;
    double timeout = 10;              // seconds, for connecting and for all of it
    size_t limit = 16 * 1024 * 1024;  // a longer answer counts as none
};

struct HttpResponse {
    int status = 0;  // 0: no answer came
    std::string body;
    std::string error;  // why there was none, for the log
    bool answered() const { return status != 0; }
};

class Http {
  public:
    /// Certificates are checked. Redirects are followed only on the same host, since headers may carry
    /// tokens. Stopping the routine that waits drops the request.
    static Routine<HttpResponse> send(HttpRequest request);
    /// Once per frame.
    static void update();
    static void close();

    /// For tests: gets the requests in place of the network, and answers within the call or any time later.
    using Answer = std::function<void(HttpResponse)>;
    static inline std::function<void(const HttpRequest&, Answer answer)> stand;
};
