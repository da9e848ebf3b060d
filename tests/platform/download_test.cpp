#include <doctest/doctest.h>

#include <arpa/inet.h>
#include <filesystem>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

#include "platform/files.h"
#include "platform/script.h"
#include "platform/system.h"

namespace {

// Answers one request with these bytes.
struct TServer {
    int door = socket(AF_INET, SOCK_STREAM, 0);
    std::string address;
    std::thread thread;

    explicit TServer(std::string answer)
    {
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof(place);
        REQUIRE(bind(door, reinterpret_cast<sockaddr*>(&place), size) == 0);
        REQUIRE(listen(door, 1) == 0);
        getsockname(door, reinterpret_cast<sockaddr*>(&place), &size);
        address = "http://127.0.0.1:" + std::to_string(ntohs(place.sin_port)) + "/news.txt";
        thread = std::thread([this, answer] {
            const int guest = accept(door, nullptr, nullptr);
            char request[4096];
            (void)!read(guest, request, sizeof(request));
            (void)!write(guest, answer.data(), answer.size());
            close(guest);
        });
    }
    ~TServer()
    {
        thread.join();
        close(door);
    }
    TServer(const TServer&) = delete;
};

}  // namespace

TEST_CASE("a download gives the whole file or leaves the old one")
{
    Script::Start();
    const struct { const char* answer; bool whole; } cases[] = {
        {"HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nnews", true},
        {"HTTP/1.1 200 OK\r\nContent-Length: 400\r\n\r\ncut off", false},
        {"HTTP/1.1 404 Not Found\r\nContent-Length: 7\r\n\r\nmissing", false},
    };
    for (const auto& c : cases) {
        CAPTURE(c.answer);
        TServer server(c.answer);
        CHECK(Download(server.address, "NEWS.TXT") == c.whole);
        std::string text;
        ReadAll("NEWS.TXT", text);
        CHECK(text == "news");
        CHECK(std::distance(std::filesystem::directory_iterator("."), {}) == 1);
    }
}
