/*
 * Runs web requests through one shared libcurl multi handle. Http::send() makes an Exchange,
 * starts it and waits from frame to frame until it is done. Http::update() has to be called
 * meanwhile, since it moves the data and hands ended transfers to finish(). That either sets the
 * response or starts anew for a redirect. The routine's Ref keeps the Exchange alive, and its
 * destructor takes the transfer out of the handle.
 */
#include "engine/net/Http.hpp"

#include <curl/curl.h>

namespace {

CURLM* transfers = nullptr;

/// One request under way. Letting go of it drops the transfer.
class Exchange : public Object {
  public:
    HttpRequest request;
    HttpResponse response;
    bool done = false;

    ~Exchange() override { drop(); }

    void start() {
        if (!transfers) {
            curl_global_init(CURL_GLOBAL_DEFAULT);
            transfers = curl_multi_init();
        }
        if (!checkHeaders()) return fail("a header holds a line break");
        easy_ = curl_easy_init();
        // libcurl keeps bare pointers to this object, its body and reason_, so it mustn't move or
        // go before drop().
        curl_easy_setopt(easy_, CURLOPT_PRIVATE, this);
        curl_easy_setopt(easy_, CURLOPT_URL, request.url.c_str());
        curl_easy_setopt(easy_, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(easy_, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(easy_, CURLOPT_FORBID_REUSE, 1L);
        long milliseconds = long(request.timeout * 1000);
        curl_easy_setopt(easy_, CURLOPT_CONNECTTIMEOUT_MS, milliseconds);
        curl_easy_setopt(easy_, CURLOPT_TIMEOUT_MS, milliseconds);
        curl_easy_setopt(easy_, CURLOPT_ERRORBUFFER, reason_.data());
        curl_easy_setopt(easy_, CURLOPT_WRITEDATA, this);
        curl_easy_setopt(easy_, CURLOPT_WRITEFUNCTION, &Exchange::take);
        if (request.method == "POST") {
            curl_easy_setopt(easy_, CURLOPT_POST, 1L);
            curl_easy_setopt(easy_, CURLOPT_POSTFIELDS, request.body.c_str());
            // The size is given, so a body with zero bytes in it is sent whole.
            curl_easy_setopt(easy_, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
        }
        // An empty value needs a form of its own, or the header is taken out.
        for (const auto& [name, value] : request.headers)
            headers_ =
                curl_slist_append(headers_, (value.empty() ? name + ";" : name + ": " + value).c_str());
        headers_ = curl_slist_append(headers_, "Expect:");  // no pause before long bodies
        curl_easy_setopt(easy_, CURLOPT_HTTPHEADER, headers_);
        curl_multi_add_handle(transfers, easy_);
    }

    void finish(CURLcode result) {
        if (result != CURLE_OK) {
            // From the most exact reason to the most general, and copied before drop() ends the
            // handle.
            std::string reason = tooLong_     ? "the answer is too long"
                                 : reason_[0] ? reason_.data()
                                              : curl_easy_strerror(result);
            drop();
            return fail(reason);
        }
        long status = 0;
        char* next = nullptr;
        curl_easy_getinfo(easy_, CURLINFO_RESPONSE_CODE, &status);
        curl_easy_getinfo(easy_, CURLINFO_REDIRECT_URL, &next);
        // The address belongs to the easy handle and goes with it in drop(), so it is copied here.
        std::string to = next ? next : "";
        drop();
        // What was to be changed there isn't, if only a page is read in its place: that counts as no success.
        const bool asTold = request.method == "GET" || status >= 307;
        // 307 and 308 keep the method, so a POST may follow them; after a 302 it gets the 302 as
        // its answer. Five redirects are followed, and a sixth is handed over as the answer.
        if (!to.empty() && asTold && redirects_ < 5 && sameHost(request.url, to)) {
            ++redirects_;
            request.url = to;
            response.body.clear();
            return start();
        }
        response.status = int(status);
        done = true;
    }

  private:
    void fail(const std::string& reason) {
        response = {.error = reason};
        done = true;
    }
    void drop() {
        // Out of the multi handle first, then the easy handle, and the header list last, since
        // libcurl doesn't copy it. After close() there is no multi handle left to be taken out of.
        if (easy_ && transfers) curl_multi_remove_handle(transfers, easy_);
        if (easy_) curl_easy_cleanup(std::exchange(easy_, nullptr));
        curl_slist_free_all(std::exchange(headers_, nullptr));
    }
    bool checkHeaders() const {
        return std::all_of(request.headers.begin(), request.headers.end(), [](const auto& h) {
            // A line break would end the header and begin another one.
            return (h.first + h.second).find_first_of("\r\n") == std::string::npos;
        });
    }
    static size_t take(char* data, size_t, size_t size, void* exchange) {
        auto& self = *static_cast<Exchange*>(exchange);
        self.tooLong_ = self.response.body.size() + size > self.request.limit;
        // Taking fewer bytes than were offered makes libcurl stop with an error. At limit 10 with
        // 8 bytes there, 3 more are refused, and finish() gives the reason.
        if (self.tooLong_) return 0;
        self.response.body.append(data, size);
        return size;
    }
    static bool sameHost(const std::string& a, const std::string& b) {
        auto host = [](const std::string& url) {
            CURLU* parsed = curl_url();
            std::string all;
            if (curl_url_set(parsed, CURLUPART_URL, url.c_str(), 0) == CURLUE_OK)
                for (CURLUPart part : {CURLUPART_SCHEME, CURLUPART_HOST, CURLUPART_PORT}) {
                    char* text = nullptr;
                    // With the usual port filled in, https without a port equals https with 443,
                    // while http and https differ.
                    if (curl_url_get(parsed, part, &text, CURLU_DEFAULT_PORT) == CURLUE_OK)
                        all += str(text, ' ');
                    curl_free(text);
                }
            curl_url_cleanup(parsed);
            return all;
        };
        return host(a) == host(b);
    }

    CURL* easy_ = nullptr;
    curl_slist* headers_ = nullptr;
    std::array<char, CURL_ERROR_SIZE> reason_{};
    int redirects_ = 0;
    bool tooLong_ = false;
};

}  // namespace

Routine<HttpResponse> Http::send(HttpRequest request) {
    Ref<Exchange> exchange = make<Exchange>();
    exchange->request = std::move(request);
    if (stand) {
        // The callback has a Ref of its own, so an answer that comes after the routine was stopped
        // still finds the Exchange.
        stand(exchange->request, [exchange](HttpResponse response) {
            exchange->response = std::move(response);
            exchange->done = true;
        });
    } else {
        exchange->start();
    }
    while (!exchange->done) co_await nextFrame();
    co_return std::move(exchange->response);
}

void Http::update() {
    if (!transfers) return;
    int running = 0, left = 0;
    curl_multi_perform(transfers, &running);
    while (CURLMsg* message = curl_multi_info_read(transfers, &left)) {
        if (message->msg != CURLMSG_DONE) continue;
        Exchange* exchange = nullptr;
        // Read before finish(), which removes the handle and thereby makes the message invalid.
        CURLcode result = message->data.result;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &exchange);
        exchange->finish(result);
    }
}

void Http::close() {
    if (!transfers) return;
    curl_multi_cleanup(std::exchange(transfers, nullptr));
    curl_global_cleanup();
}
