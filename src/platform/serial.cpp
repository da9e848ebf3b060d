#include "platform/serial.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <termios.h>
#include <unistd.h>
#include <utility>

#include <linux/serial.h>

#include "platform/files.h"

namespace {

constexpr struct { int baud; speed_t speed; } Speeds[] = {
    {300, B300}, {600, B600}, {1200, B1200}, {2400, B2400}, {4800, B4800}, {9600, B9600}, {19200, B19200},
    {38400, B38400}, {57600, B57600}, {115200, B115200}, {230400, B230400}, {460800, B460800}, {921600, B921600},
};

// The system lists more built-in ports than the machine has.
bool HasDevice(const std::string& path)
{
    TSerialPort port;
    port.number = ::open(path.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
    serial_struct kind{};
    return port.number >= 0 && (::ioctl(port.number, TIOCGSERIAL, &kind) != 0 || kind.type != PORT_UNKNOWN);
}

std::string PathOfPort(const std::string& port)
{
    struct stat link;                         // one whose device is unplugged must not lead to another machine
    if (!port.starts_with("COM") || ::lstat(SystemPath(port).c_str(), &link) == 0) return SystemPath(port);
    const auto ports = SerialPorts();
    const size_t number = size_t(std::atoi(port.c_str() + 3));
    return number >= 1 && number <= ports.size() ? SystemPath(ports[number - 1]) : std::string();
}

bool ApplySettings(int number, const TSerialSettings& settings)
{
    const auto speed = std::ranges::find(Speeds, settings.baud, [](const auto& s) { return s.baud; });
    termios state{};
    if (speed == std::end(Speeds) || settings.dataBits < 5 || settings.dataBits > 8 || ::tcgetattr(number, &state) != 0) return false;

    constexpr tcflag_t sizes[] = {CS5, CS6, CS7, CS8}, parities[] = {0, PARENB | PARODD, PARENB, PARENB | CMSPAR};
    ::cfmakeraw(&state);
    ::cfsetspeed(&state, speed->speed);
    state.c_cflag &= ~tcflag_t(CSIZE | PARENB | PARODD | CMSPAR | CSTOPB | CRTSCTS);
    state.c_cflag |= CREAD | CLOCAL | sizes[settings.dataBits - 5] | parities[int(settings.parity)] | (settings.stopBits == 2 ? CSTOPB : 0);
    state.c_iflag &= ~tcflag_t(IXON | IXOFF | IXANY);
    if (settings.xonXoff) state.c_iflag |= IXON | IXOFF;
    state.c_cc[VMIN] = state.c_cc[VTIME] = 0;
    if (::tcsetattr(number, TCSANOW, &state) == 0) return true;
    int lines = 0;                            // a virtual port has neither lines nor parity, and says so once nothing else changes
    return errno == EINVAL && ::ioctl(number, TIOCMGET, &lines) != 0;
}

int CountOf(const TSerialPort& port, unsigned long question)
{
    int count = 0;
    return port.number >= 0 && ::ioctl(port.number, question, &count) == 0 ? count : 0;
}

}  // namespace

TSerialPort::TSerialPort(TSerialPort&& other) noexcept : number(std::exchange(other.number, -1)) {}

TSerialPort& TSerialPort::operator=(TSerialPort&& other) noexcept
{
    std::swap(number, other.number);
    return *this;
}

TSerialPort::~TSerialPort() { CloseSerialPort(*this); }

std::vector<std::string> SerialPorts()
{
    std::vector<std::string> ports;
    for (const char* pattern : {"\\dev\\ttyS*", "\\dev\\ttyUSB*", "\\dev\\ttyACM*"})
        for (const auto& entry : FindEntries(pattern))
            if (HasDevice(SystemPath("\\dev\\" + entry.name))) ports.push_back("\\dev\\" + entry.name);
    return ports;
}

TSerialResult OpenSerialPort(TSerialPort& port, const TSerialSettings& settings)
{
    CloseSerialPort(port);
    port.number = ::open(PathOfPort(settings.port).c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
    if (port.number < 0 || ::ioctl(port.number, TIOCEXCL) != 0) {
        CloseSerialPort(port);
        return TSerialResult::NoPort;
    }
    if (!ApplySettings(port.number, settings)) {
        CloseSerialPort(port);
        return TSerialResult::SettingsRefused;
    }
    PurgeSerialPort(port);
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

int WaitingBytes(const TSerialPort& port) { return CountOf(port, FIONREAD); }
int UnsentBytes(const TSerialPort& port) { return CountOf(port, TIOCOUTQ); }

std::string ReadSerialPort(TSerialPort& port, int longest)
{
    std::string bytes(size_t(std::max(longest, 0)), 0);
    const ssize_t count = port.number < 0 ? 0 : ::read(port.number, bytes.data(), bytes.size());
    bytes.resize(size_t(std::max<ssize_t>(count, 0)));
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
    if (port.number >= 0) ::tcflush(port.number, outputToo ? TCIOFLUSH : TCIFLUSH);
}

TSerialLines SerialLines(const TSerialPort& port)
{
    int lines = 0;
    if (port.number < 0 || ::ioctl(port.number, TIOCMGET, &lines) != 0) return {};
    return {(lines & TIOCM_CTS) != 0, (lines & TIOCM_DSR) != 0};
}
