// A serial port. Writing returns before the bytes are sent: look at UnsentBytes before the handshake lines.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

enum class TParity : uint8_t { None, Odd, Even, Space };
struct TSerialSettings {
    std::string port;                     // a device's name, or "COM3": a link of that name in the current folder, else ttyUSB2, else ttyS2
    int baud = 9600, dataBits = 8, stopBits = 1;
    TParity parity = TParity::None;
    bool xonXoff = false;                 // the other side may hold our bytes back: then UnsentBytes doesn't fall
    std::string deviceFolder = "/dev/";
};

struct TSerialPort {                      // closes itself
    int number = -1;                      // below 0: not open
    TSerialPort() = default;
    TSerialPort(TSerialPort&& other) noexcept;
    TSerialPort& operator=(TSerialPort&& other) noexcept;
    ~TSerialPort();
};

enum class TSerialResult : uint8_t { Open, NoPort, SettingsRefused };
TSerialResult OpenSerialPort(TSerialPort& port, const TSerialSettings& settings);     // and raises DTR and RTS
void CloseSerialPort(TSerialPort& port);
bool SerialPortGone(const TSerialPort& port);                    // unplugged: nothing waits then, and nothing is unsent
int UnsentBytes(const TSerialPort& port);
std::string ReadSerialPort(TSerialPort& port, int longest);      // what is there; never waits
int WriteSerialPort(TSerialPort& port, std::string_view bytes);  // how many were taken; -1 when the port is gone
void PurgeSerialPort(TSerialPort& port, bool outputToo = true);  // forgets what waits

struct TSerialLines { bool cts = true, dsr = true; };            // on when a port has none, as some converters
TSerialLines SerialLines(const TSerialPort& port);
