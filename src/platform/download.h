// Files from a web server, which has to show its certificate where the address begins with https. A file appears, or
// takes the place of its older version, only when all of it has arrived.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

struct TDownloadLimits {
    int64_t bytes = int64_t(1) << 30;      // a longer file is refused
    int milliseconds = 0;                  // for all of it; 0: as long as something comes at least every 30 seconds
};

// Goes on by itself while the program waits for the user or pumps its window. Forgotten before its end, it leaves nothing.
class TDownload {
public:
    enum TState { Running, Whole, Failed };

    TDownload(const std::string& address, std::string_view targetFile, const TDownloadLimits& limits = {});
    ~TDownload();
    TState State() const;
    int64_t Received() const;              // bytes so far
    void Wait();                           // the user can't do anything meanwhile

private:
    struct Inside;
    std::unique_ptr<Inside> inside;
};

bool Download(const std::string& address, std::string_view targetFile, const TDownloadLimits& limits = {});

std::string AddressPart(std::string_view name);        // a file's name as it stands in an address: "M%C3%BChle%201.SLD"
