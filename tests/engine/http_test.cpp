#include "engine/net/Http.hpp"

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "engine/net/Desktop.hpp"

using testing::HasSubstr;
using testing::Not;

namespace {
/// Answers one request after the other with the given texts, and keeps what it was asked.
class Server {
    int socket_ = ::socket(AF_INET, SOCK_STREAM, 0);
    std::thread thread_;

  public:
    std::string url;
    std::vector<std::string> asked;

    explicit Server(std::vector<std::string> answers) {
        sockaddr_in at{};
        at.sin_family = AF_INET;
        at.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        // The port is left at 0, so the system picks a free one on bind; getsockname then reads it
        // back for the url.
        socklen_t size = sizeof at;
        ::bind(socket_, reinterpret_cast<sockaddr*>(&at), size);
        ::listen(socket_, 5);
        ::getsockname(socket_, reinterpret_cast<sockaddr*>(&at), &size);
        url = str("http://127.0.0.1:", ntohs(at.sin_port));
        thread_ = std::thread([this, answers] {
            for (const auto& answer : answers) {
                int client = ::accept(socket_, nullptr, nullptr);
                if (client < 0) return;
                char buffer[4096];
                ssize_t n = ::read(client, buffer, sizeof buffer);
                // A failed read returns -1, which would become a huge size; it is kept as an empty
                // request instead.
                asked.emplace_back(buffer, size_t(std::max<ssize_t>(n, 0)));
                if (answer == "silence") std::this_thread::sleep_for(std::chrono::milliseconds(300));
                // The client may have hung up by now, as after a timeout. MSG_NOSIGNAL makes that
                // an error of this call instead of a signal that ends the tests.
                [[maybe_unused]] ssize_t sent = ::send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
                ::close(client);
            }
        });
    }
    ~Server() {
        ::shutdown(socket_, SHUT_RDWR);
        ::close(socket_);
        // The thread may still be waiting in accept for answers nobody fetched. The shutdown
        // before this wakes it, and without that the join could wait forever.
        thread_.join();
    }
};

HttpResponse wait(HttpRequest request) {
    HttpResponse response;
    auto ask = [](HttpRequest request, HttpResponse* response) -> Routine<> {
        *response = co_await Http::send(std::move(request));
    };
    Handle<> asking = run(nullptr, ask(std::move(request), &response));
    // The count is bounded, so a request that never ends fails the check below after some seconds
    // instead of hanging the run.
    for (int i = 0; i < 5000 && !asking.done(); ++i) {
        Http::update();
        Scheduler::stepFrame(0.001f);
        if (!asking.done()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_TRUE(asking.done());
    return response;
}

// The length is counted in bytes, so "später" gives 7 in UTF-8. Extra headers must each bring
// their own line end.
std::string answer(const std::string& status, const std::string& headers, const std::string& body) {
    return str("HTTP/1.1 ", status, "\r\n", headers, "Content-Length: ", body.size(), "\r\n\r\n", body);
}
}  // namespace

TEST(Http, SendsHeadersInOrderAndBody) {
    Server server({answer("489 Break", "", "später")});
    HttpResponse r = wait({.method = "POST",
                           .url = server.url + "/save",
                           .headers = {{"version", "1"}, {"a", "2"}},
                           .body = "{}"});
    EXPECT_EQ(r.status, 489);
    EXPECT_EQ(r.body, "später");
    EXPECT_THAT(server.asked[0], HasSubstr("POST /save HTTP/1.1"));
    EXPECT_THAT(server.asked[0], HasSubstr("version: 1\r\na: 2\r\n"));
    EXPECT_THAT(server.asked[0], HasSubstr("\r\n\r\n{}"));
}

TEST(Http, FollowsRedirectsOnlyOnTheSameHost) {
    Server other({});
    Server server({answer("302 Found", "Location: /there\r\n", ""), answer("200 OK", "", "found"),
                   answer("302 Found", "Location: " + other.url + "/steal\r\n", ""),
                   answer("303 See Other", "Location: /page\r\n", "")});
    HttpRequest request{.url = server.url, .headers = {{"idToken", "secret"}}};
    EXPECT_EQ(wait(request).body, "found");
    // The two urls differ only in their port, yet that is enough: the redirect is handed back, not
    // followed.
    EXPECT_EQ(wait(request).status, 302);
    EXPECT_TRUE(other.asked.empty());
    EXPECT_EQ(wait({.method = "POST", .url = server.url}).status, 303) << "a page is no receipt";
}

TEST(Http, TellsNoAnswerFromAStatus) {
    Server server({"silence", answer("200 OK", "", std::string(5000, 'x')),
                   "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n{\"cut"});
    // The server stays silent for 0.3 s, three times as long as this request will wait.
    HttpResponse late = wait({.url = server.url, .timeout = 0.1});
    EXPECT_FALSE(late.answered());
    EXPECT_NE(late.error, "");
    EXPECT_THAT(wait({.url = server.url, .limit = 1000}).error, HasSubstr("too long"));
    // The answer promises 100 bytes and brings 5, so even a status of 200 does not make it an
    // answer.
    EXPECT_FALSE(wait({.url = server.url}).answered()) << "the connection ended in the middle";
    EXPECT_FALSE(wait({.url = "http://127.0.0.1:1/"}).answered());
    EXPECT_FALSE(wait({.url = "file:///etc/hostname"}).answered());
    EXPECT_FALSE(wait({.url = server.url, .headers = {{"a", "b\r\nc: d"}}}).answered());
}

TEST(Http, AStandInMayAnswerWithinTheCall) {
    Http::Answer later;
    Http::stand = [&](const HttpRequest& r, Http::Answer answer) {
        // Answering inside the call must finish the routine within run, with no frame stepped in
        // between.
        if (r.url == "now") return answer({.status = 200, .body = "yes"});
        later = answer;
    };
    auto now = run(nullptr, Http::send({.url = "now"}));
    EXPECT_TRUE(now.done());
    auto waiting = run(nullptr, Http::send({.url = "later"}));
    Scheduler::stepFrame(0.1f);
    EXPECT_FALSE(waiting.done());
    later({.status = 304});
    Scheduler::stepFrame(0.1f);
    EXPECT_TRUE(waiting.done());
    // An answer to nobody
    auto stopped = run(nullptr, Http::send({.url = "later"}));
    // The stopped routine has left its answer function behind in later; calling that must do no
    // harm.
    stopped.stop();
    Scheduler::stepFrame(0.1f);
    later({.status = 200});
    Http::stand = nullptr;
}

TEST(Desktop, OpensOnlyPagesAndLetters) {
    std::vector<std::string> opened;
    Desktop::openedAddress = [&](const std::string& a) { opened.push_back(a); };
    for (const char* address :
         {"https://example.org/?a=b&c", "mailto:us@example.org?subject=%5BGAME%5D", "HTTP://example.org"})
        EXPECT_TRUE(Desktop::openAddress(address)) << address;
    for (const char* address :
         {"", "file:///etc/passwd", "javascript:alert(1)", "https://a b", "-https://x", "https://x\n"})
        EXPECT_FALSE(Desktop::openAddress(address)) << address;
    // Only the three accepted addresses reached the hook; the refused ones were stopped before it.
    EXPECT_EQ(opened.size(), 3u);
    Desktop::openedAddress = nullptr;
    Desktop::setClipboard("code");
    EXPECT_EQ(Desktop::clipboard(), "code");
}
