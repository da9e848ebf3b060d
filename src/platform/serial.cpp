#include "platform/serial.h"

#include "shell/services/not_built.h"

std::vector<std::string> SerialPorts() { NotBuilt("SerialPorts"); return {}; }
bool OpenSerialPort(TSerialPort&, const TSerialSettings&) { NotBuilt("OpenSerialPort"); return {}; }
void CloseSerialPort(TSerialPort&) { NotBuilt("CloseSerialPort"); }
int WaitingBytes(const TSerialPort&) { NotBuilt("WaitingBytes"); return {}; }
int UnsentBytes(const TSerialPort&) { NotBuilt("UnsentBytes"); return {}; }
std::string ReadSerialPort(TSerialPort&, int) { NotBuilt("ReadSerialPort"); return {}; }
int WriteSerialPort(TSerialPort&, std::string_view) { NotBuilt("WriteSerialPort"); return {}; }
TSerialLines SerialLines(const TSerialPort&) { NotBuilt("SerialLines"); return {}; }
void SetSerialLines(TSerialPort&, bool, bool) { NotBuilt("SetSerialLines"); }
void PurgeSerialPort(TSerialPort&) { NotBuilt("PurgeSerialPort"); }
TSerialPort::TSerialPort(TSerialPort&& other) noexcept : number(other.number) { other.number = -1; }
TSerialPort& TSerialPort::operator=(TSerialPort&& other) noexcept { std::swap(number, other.number); return *this; }
TSerialPort::~TSerialPort() = default;
