// A small web server on this machine, with the files that a test gives it. A file that is missing in the table
// isn't found; an answer that begins with "HTTP" is sent as it stands, then the line is cut.
#pragma once
#include <doctest/doctest.h>

#include <arpa/inet.h>
#include <map>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

struct TWebServer {
    std::map<std::string, std::string> files;  // "/news.txt"
    std::string asked;                         // the paths, a line each; to read after stop()
    std::string address;

    explicit TWebServer(std::map<std::string, std::string> served) : files(std::move(served))
    {
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof(place);
        REQUIRE(bind(door, reinterpret_cast<sockaddr*>(&place), size) == 0);
        REQUIRE(listen(door, 16) == 0);
        getsockname(door, reinterpret_cast<sockaddr*>(&place), &size);
        address = "http://127.0.0.1:" + std::to_string(ntohs(place.sin_port));
        thread = std::thread([this] { Serve(); });
    }
    ~TWebServer() { stop(); }
    TWebServer(const TWebServer&) = delete;

    void stop()
    {
        if (!thread.joinable()) return;
        shutdown(door, SHUT_RDWR);
        thread.join();
        close(door);
    }

private:
    void Serve()
    {
        for (int guest; (guest = accept(door, nullptr, nullptr)) >= 0; close(guest)) {
            char request[4096];
            const ssize_t length = read(guest, request, sizeof(request));
            const std::string text(request, size_t(std::max<ssize_t>(length, 0)));
            const size_t begin = text.find(' ') + 1;
            const std::string path = text.substr(begin, text.find(' ', begin) - begin);
            asked += path + '\n';
            const auto file = files.find(path);
            const std::string answer = file == files.end() ? Wrapped("404 Not Found", "missing")
                                     : file->second.starts_with("HTTP") ? file->second : Wrapped("200 OK", file->second);
            for (size_t sent = 0; sent < answer.size();) {
                const ssize_t more = send(guest, answer.data() + sent, answer.size() - sent, MSG_NOSIGNAL);
                if (more <= 0) break;
                sent += size_t(more);
            }
        }
    }
    static std::string Wrapped(const std::string& status, const std::string& contents)
    {
        return "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(contents.size()) + "\r\nConnection: close\r\n\r\n" + contents;
    }

    int door = socket(AF_INET, SOCK_STREAM, 0);
    std::thread thread;
};
