// The program's one serial port, for machines, plotters and lasers. Whatever fails is left in ComPortStatus, and
// nothing is sent or read while it is set: look at it once, after CloseComPort. Every wait can be ended with Esc.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

enum THandshake : uint8_t { HandshakeCts = 1, HandshakeDsr = 2, HandshakeXonXoff = 3, HandshakeNone = 255 };

#pragma pack(push, 1)
struct TSerialPortSettings {
    uint8_t Port = 1;                         // n of "COMn"; where a file can take the port's place, 0 asks for that
    uint32_t Baud = 9600;
    char Parity = 'N';                        // 'E' even, 'N' none, 'O' odd, ' ' space
    uint8_t StopBits = 1, DataBits = 8;
    uint8_t Handshake = HandshakeCts;
    uint8_t Delay = 0;                        // milliseconds before each byte
};
#pragma pack(pop)
static_assert(sizeof(TSerialPortSettings) == 10);

enum TComPortStatus : int {
    ComReady = 0,
    ComNoAnswer = 5,
    ComGivenUp = 6,                           // by the user, after ten busy minutes
    ComSettingsRefused = 7,
    ComNotOpen = 8,                           // missing, in use or unplugged
    ComNoByte = 9,                            // the user waits no longer for an answer; the line is sound
    ComEscaped = 1000,                        // nor for the line: a command may be cut in two
};
extern int ComPortStatus;                     // cleared by OpenComPort, and by a caller that can do without the answer
extern int ComBusyNoticeDelay;                // milliseconds until a wait tells the user

bool OpenComPort(const TSerialPortSettings& settings);        // closes the one that is open
void CloseComPort();                          // after everything was sent, unless the status is set
bool ComPortIsOpen();
std::string MissingComPort(const std::string& whereToChoose);        // what the user is told after ComNotOpen

// --- sending: waits while the other side is busy; false with the status set ---
bool SendComBytes(std::string_view bytes);
bool SendComCommand(std::string_view bytes);  // to a machine, which is often busy: the notice comes much later
bool ComReadyToSend();
bool ComPortBusy();
bool DrainComPort();                          // until the last byte has left

// While a tool is in the work, half a command and silence would leave it there. As long as one of these lives, a
// first Esc in a wait to send only leaves ErrorCode at ErrorAborted, and the wait goes on; the second gives up.
class TWholeCommands {
public:
    TWholeCommands();
    ~TWholeCommands();
    TWholeCommands(const TWholeCommands&) = delete;
private:
    bool before;
};

// --- reading: 0 with the status set ---
int ComInputCount();
uint8_t ReadComByte();                        // ComNoAnswer after 30 seconds, ComNoByte after Esc
uint8_t ReadComByteTimed();                   // ComNoAnswer after half a second
uint8_t ReadComByteUntilKey();                // ComNoByte after Esc
void PurgeComInput();
