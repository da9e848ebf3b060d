#include "platform/system.h"

#include <algorithm>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <pwd.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QString>
#include <QSysInfo>

#include "platform/clock.h"
#include "platform/files.h"
#include "platform/text.h"

namespace {

std::vector<pid_t> Running;               // started, and not known to have ended
pid_t Player = -1;

bool HasEnded(pid_t process) { return ::waitpid(process, nullptr, WNOHANG) != 0; }

// The number of the new process; -1 when there is no such program.
pid_t Start(const TArguments& arguments)
{
    if (arguments.empty()) return -1;
    std::erase_if(Running, HasEnded);     // or they would stay in the system's list as long as we run

    std::vector<char*> words;
    for (const auto& argument : arguments) words.push_back(const_cast<char*>(argument.c_str()));
    words.push_back(nullptr);

    posix_spawnattr_t attributes;
    sigset_t ignoredHere;
    ::sigemptyset(&ignoredHere);
    ::sigaddset(&ignoredHere, SIGPIPE);
    ::sigaddset(&ignoredHere, SIGXFSZ);
    ::posix_spawnattr_init(&attributes);
    ::posix_spawnattr_setsigdefault(&attributes, &ignoredHere);
    ::posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGDEF);
    pid_t process = -1;
    if (::posix_spawnp(&process, words[0], nullptr, &attributes, words.data(), environ) != 0) process = -1;
    ::posix_spawnattr_destroy(&attributes);
    return process;
}

}  // namespace

bool StartOutsideProgram(const TArguments& arguments)
{
    const pid_t process = Start(arguments);
    if (process > 0) Running.push_back(process);
    return process > 0;
}

int RunOutsideProgram(const TArguments& arguments, void (*idle)())
{
    const pid_t process = Start(arguments);
    if (process < 0) return -1;
    int status = 0;
    pid_t ended;
    while ((ended = ::waitpid(process, &status, idle ? WNOHANG : 0)) == 0) {
        idle();
        ::usleep(10'000);
    }
    if (ended != process) return -1;
    return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

bool OpenWithDesktop(std::string_view nameOrAddress)
{
    const bool address = nameOrAddress.find("://") != std::string_view::npos;
    return StartOutsideProgram({"xdg-open", address ? std::string(nameOrAddress) : SystemPath(ExpandPath(nameOrAddress))});
}

bool StartSound(std::string_view waveFile)
{
    if (!FileExistsPlain(waveFile)) return false;
    EndSound();
    const auto path = SystemPath(ExpandPath(waveFile));
    for (const char* player : {"pw-play", "paplay", "aplay"})
        if (Player = Start({player, path}); Player > 0) return true;
    return false;
}

void EndSound()
{
    if (Player <= 0) return;
    if (!HasEnded(Player)) {
        ::kill(Player, SIGTERM);
        Running.push_back(Player);
    }
    Player = -1;
}

std::string ProgramFileName()
{
    std::string path(4096, 0);
    const ssize_t length = ::readlink("/proc/self/exe", path.data(), path.size());
    return length > 0 ? NameOfPath(path.substr(0, length)) : std::string();
}

std::string ComputerName()
{
    char name[256] = {};
    return ::gethostname(name, sizeof(name) - 1) == 0 ? TextFromUtf8(name) : std::string();
}

std::string UserName()
{
    const passwd* user = ::getpwuid(::getuid());
    return user ? TextFromUtf8(user->pw_name) : std::string();
}

std::string SystemName() { return TextFromUtf8(QSysInfo::prettyProductName().toStdString()); }

static int64_t MemoryBytes(std::string_view wanted)       // one of the figures in the system's list
{
    std::ifstream memory("/proc/meminfo");
    std::string name, unit;
    int64_t kilobytes = 0;
    while (memory >> name >> kilobytes >> unit)
        if (name == wanted) return kilobytes * 1024;
    return 0;
}

int64_t FreeMemoryBytes()
{
    const int64_t available = MemoryBytes("MemAvailable:");
    return available > 0 ? available : int64_t(::sysconf(_SC_AVPHYS_PAGES)) * ::sysconf(_SC_PAGESIZE);
}

namespace {

std::string FirstLine(const std::string& path)
{
    std::string line;
    std::getline(std::ifstream(path), line);
    return TextFromUtf8(line);
}

std::string ProcessorName()
{
    std::ifstream facts("/proc/cpuinfo");
    for (std::string line; std::getline(facts, line);)
        if (const auto colon = line.find(": "); line.starts_with("model name") && colon != line.npos) return TextFromUtf8(line.substr(colon + 2));
    return {};
}

std::string GraphicsName()                                 // "Intel (i915)"
{
    constexpr struct { std::string_view vendor, name; } vendors[] = {
        {"0x8086", "Intel"}, {"0x1002", "AMD"}, {"0x10de", "NVIDIA"}, {"0x15ad", "VMware"}, {"0x1af4", "Virtio"}, {"0x1234", "QEMU"},
    };
    const std::filesystem::path device = "/sys/class/drm/card0/device";
    std::error_code unknown;
    const auto driver = std::filesystem::read_symlink(device / "driver", unknown).filename().string();
    const auto vendor = std::ranges::find(vendors, FirstLine(device / "vendor"), [](const auto& v) { return v.vendor; });
    if (vendor == std::end(vendors)) return driver;
    return std::string(vendor->name) + (driver.empty() ? "" : " (" + driver + ')');
}

}  // namespace

TComputerFacts ComputerFacts()
{
    const std::string folder = "/sys/class/dmi/id/";
    return {FirstLine(folder + "sys_vendor"), FirstLine(folder + "product_name"), FirstLine(folder + "product_version"), ProcessorName(), GraphicsName(),
            int(::sysconf(_SC_NPROCESSORS_ONLN)), MemoryBytes("MemTotal:")};
}
