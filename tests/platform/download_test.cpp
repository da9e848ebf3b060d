#include "platform/download.h"

#include <doctest/doctest.h>

#include <filesystem>

#include "platform/files.h"
#include "platform/script.h"
#include "support/web_server.h"

namespace {

std::string NewsFile()
{
    std::string text;
    ReadAll("NEWS.TXT", text);
    return text;
}
auto FilesHere() { return std::distance(std::filesystem::directory_iterator("."), {}); }

}  // namespace

TEST_CASE("a download gives the whole file or leaves the old one")
{
    Script::Start();
    TWebServer server({{"/news.txt", "news"},
                       {"/cut.txt", "HTTP/1.1 200 OK\r\nContent-Length: 400\r\n\r\ncut off"},
                       {"/nothing.txt", "HTTP/1.1 204 No Content\r\n\r\n"},
                       {"/piece.txt", "HTTP/1.1 206 Partial Content\r\nContent-Length: 2\r\n\r\nne"},
                       {"/endless.txt", "HTTP/1.1 200 OK\r\n\r\n" + std::string(5000, 'x')}});
    CHECK(Download(server.address + "/news.txt", "NEWS.TXT"));
    for (const char* name : {"/cut.txt", "/endless.txt", "/missing.txt", "/nothing.txt", "/piece.txt"}) {
        CAPTURE(name);
        CHECK_FALSE(Download(server.address + name, "NEWS.TXT", {.bytes = 1000}));
        CHECK(NewsFile() == "news");
        CHECK(FilesHere() == 1);
    }
}

TEST_CASE("a server that says nothing, or isn't there, holds nobody up for longer than allowed")
{
    Script::Start();
    const int silent = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in place{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t size = sizeof(place);
    REQUIRE(bind(silent, reinterpret_cast<sockaddr*>(&place), size) == 0);
    REQUIRE(listen(silent, 1) == 0);
    getsockname(silent, reinterpret_cast<sockaddr*>(&place), &size);
    const auto address = "http://127.0.0.1:" + std::to_string(ntohs(place.sin_port)) + "/news.txt";
    CHECK_FALSE(Download(address, "NEWS.TXT", {.milliseconds = 50}));
    {
        const TDownload forgotten(address, "NEWS.TXT");
    }
    close(silent);
    CHECK_FALSE(Download(address, "NEWS.TXT"));
    CHECK(FilesHere() == 0);
}

TEST_CASE("names keep their meaning in an address")
{
    CHECK(AddressPart("M\x81hle 1#2.SLD") == "M%C3%BChle%201%232.SLD");
}
