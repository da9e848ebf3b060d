// A serial port. Writing returns before the bytes are sent: look at UnsentBytes before the handshake lines.
#pragma once
#include <string>
#include <string_view>
#include <vector>

enum class TParity { None, Odd, Even };
struct TSerialSettings {
    std::string port;                     // "COM1" to "COM9", or the name of a device
    int baud = 9600, dataBits = 8, stopBits = 1;
    TParity parity = TParity::None;
    bool hardwareHandshake = false, softwareHandshake = false;
};
struct TSerialLines { bool cts = true, dsr = true, carrier = true, ring = false; };   // as set here when a port has none

struct TSerialPort {
    int number = -1;
    TSerialPort() = default;
    TSerialPort(TSerialPort&& other) noexcept;
    TSerialPort& operator=(TSerialPort&& other) noexcept;
    ~TSerialPort();
};
std::vector<std::string> SerialPorts();
bool OpenSerialPort(TSerialPort& port, const TSerialSettings& settings);
void CloseSerialPort(TSerialPort& port);
int WaitingBytes(const TSerialPort& port);
int UnsentBytes(const TSerialPort& port);
std::string ReadSerialPort(TSerialPort& port, int longest);      // what is there; never waits
int WriteSerialPort(TSerialPort& port, std::string_view bytes);  // how many were taken; -1 when the port is gone
TSerialLines SerialLines(const TSerialPort& port);
void SetSerialLines(TSerialPort& port, bool dtr, bool rts);
void PurgeSerialPort(TSerialPort& port);                         // forgets what waits in either direction
