#include "platform/serial.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

#include <asm/termbits.h>                     // in place of termios.h, which knows only a table of speeds

#include "platform/files.h"

namespace {

bool Exists(const std::string& path)          // a link whose device is unplugged must not lead to another machine
{
    struct stat entry;
    return ::lstat(path.c_str(), &entry) == 0;
}

// By the number alone: counting the devices would shift it whenever one of them is missing.
std::string PathOfPort(const TSerialSettings& settings)
{
    const auto own = SystemPath(settings.port);
    if (!settings.port.starts_with("COM") || Exists(own)) return own;
    const auto index = std::to_string(std::atoi(settings.port.c_str() + 3) - 1), adapter = settings.deviceFolder + "ttyUSB" + index;
    return Exists(adapter) ? adapter : settings.deviceFolder + "ttyS" + index;
}

// A driver takes what comes nearest to what it was asked for, without a word.
bool HasTaken(int number, const termios2& wanted)
{
    constexpr tcflag_t frame = CSIZE | PARENB | PARODD | CMSPAR | CSTOPB;
    termios2 state{};
    int lines = 0;
    if (::ioctl(number, TIOCMGET, &lines) != 0) return true;          // a virtual port has neither lines nor parity
    return ::ioctl(number, TCGETS2, &state) == 0 && (state.c_cflag & frame) == (wanted.c_cflag & frame) &&
           std::abs(int(state.c_ospeed) - int(wanted.c_ospeed)) <= int(wanted.c_ospeed) / 40;
}

bool ApplySettings(int number, termios2 state, const TSerialSettings& settings)
{
    constexpr tcflag_t sizes[] = {CS5, CS6, CS7, CS8}, parities[] = {0, PARENB | PARODD, PARENB, PARENB | CMSPAR};
    if (settings.baud <= 0 || settings.dataBits < 5 || settings.dataBits > 8) return false;
    state.c_cflag = (state.c_cflag & HUPCL) | BOTHER | CREAD | CLOCAL | sizes[settings.dataBits - 5] | parities[int(settings.parity)] |
                    (settings.stopBits == 2 ? CSTOPB : 0);
    state.c_ispeed = state.c_ospeed = speed_t(settings.baud);
    state.c_iflag = settings.xonXoff ? IXON | IXOFF : 0;
    state.c_oflag = state.c_lflag = 0;
    state.c_cc[VMIN] = state.c_cc[VTIME] = 0;
    state.c_cc[VSTART] = 17;
    state.c_cc[VSTOP] = 19;
    return ::ioctl(number, TCSETS2, &state) == 0 && HasTaken(number, state);
}

}  // namespace

TSerialPort::TSerialPort(TSerialPort&& other) noexcept : number(std::exchange(other.number, -1)) {}

TSerialPort& TSerialPort::operator=(TSerialPort&& other) noexcept
{
    std::swap(number, other.number);
    return *this;
}

TSerialPort::~TSerialPort() { CloseSerialPort(*this); }

TSerialResult OpenSerialPort(TSerialPort& port, const TSerialSettings& settings)
{
    CloseSerialPort(port);
    port.number = ::open(PathOfPort(settings).c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
    termios2 state{};                         // the system lists more built-in ports than there are: those have none
    if (port.number < 0 || ::ioctl(port.number, TCGETS2, &state) != 0 || ::ioctl(port.number, TIOCEXCL) != 0) {
        CloseSerialPort(port);
        return TSerialResult::NoPort;
    }
    if (!ApplySettings(port.number, state, settings)) {
        CloseSerialPort(port);
        return TSerialResult::SettingsRefused;
    }
    PurgeSerialPort(port, false);             // what was written before the last close may still be on its way
    const int lines = TIOCM_DTR | TIOCM_RTS;
    ::ioctl(port.number, TIOCMBIS, &lines);
    return TSerialResult::Open;
}

void CloseSerialPort(TSerialPort& port)
{
    if (port.number < 0) return;
    ::ioctl(port.number, TIOCNXCL);            // a pseudo terminal would stay locked for whoever opens it next
    ::close(std::exchange(port.number, -1));
}

bool SerialPortGone(const TSerialPort& port)
{
    pollfd state{port.number, 0, 0};
    return ::poll(&state, 1, 0) > 0;           // asked for nothing, it tells only a hang-up or an error
}

int UnsentBytes(const TSerialPort& port)
{
    int count = 0;
    return port.number >= 0 && ::ioctl(port.number, TIOCOUTQ, &count) == 0 ? count : 0;
}

std::string ReadSerialPort(TSerialPort& port, int longest)
{
    std::string bytes(std::max(longest, 0), 0);
    const ssize_t count = port.number < 0 ? 0 : ::read(port.number, bytes.data(), bytes.size());
    bytes.resize(std::max<ssize_t>(count, 0));
    return bytes;
}

int WriteSerialPort(TSerialPort& port, std::string_view bytes)
{
    if (port.number < 0) return -1;
    const ssize_t count = ::write(port.number, bytes.data(), bytes.size());
    return count >= 0 ? int(count) : errno == EAGAIN || errno == EINTR ? 0 : -1;
}

void PurgeSerialPort(TSerialPort& port, bool outputToo)
{
    if (port.number >= 0) ::ioctl(port.number, TCFLSH, outputToo ? TCIOFLUSH : TCIFLUSH);
}

TSerialLines SerialLines(const TSerialPort& port)
{
    int lines = 0;
    if (port.number < 0 || ::ioctl(port.number, TIOCMGET, &lines) != 0) return {};
    return {(lines & TIOCM_CTS) != 0, (lines & TIOCM_DSR) != 0};
}
