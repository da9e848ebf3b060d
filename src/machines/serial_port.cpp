#include "machines/serial_port.h"

#include <functional>
#include <string>
#include <utility>

#include "platform/serial.h"
#include "services/current_command.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "ui/drawing.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/status_line.h"

constinit int ComPortStatus = ComReady;
constinit int ComBusyNoticeDelay = 2000;

namespace {

constexpr int NoAnswerText = 759;
constexpr int Never = 0, CommandNoticeDelay = 20'000, BusyQuestionDelay = 600'000;
// Bytes that the system has taken leave whatever the handshake lines say. So few keep the line full, and fit any receiver.
constexpr int LongestBacklog = 8;

TSerialPort Port;
TSerialPortSettings Line;
std::string Received;
constinit bool WholeCommands = false;

bool SetStatus(int status)
{
    ComPortStatus = status;
    return status == ComReady;
}

bool Usable() { return ComPortStatus == ComReady && (ComPortIsOpen() || SetStatus(ComNotOpen)); }

struct TWait {
    int noticeAfter = Never, limit = Never;   // milliseconds
    bool sending = false;
    bool brief = false;                       // keys stay for whoever asks next
};

bool UserGivesUp(const TWait& wait)
{
    const bool stopping = ErrorCode == ErrorAborted;
    if (!wait.sending) return !wait.brief && (CloseRequested || EscPressed());
    return EscPressed() && (!WholeCommands || stopping);
}

bool WaitUntil(const std::function<bool()>& done, const TWait& wait)
{
    bool noticed = false;
    for (uint32_t start = TickCount(); ComPortStatus == ComReady && !done();) {
        const int elapsed = int(TickCount() - start);
        if (SerialPortGone(Port)) {
            SetStatus(ComNotOpen);
        } else if (wait.limit != Never && elapsed > wait.limit) {
            if (!wait.sending || AskYesNoTwoLines(GetProgramText(NoAnswerText), GetProgramText(QuestionStop)))
                SetStatus(wait.sending ? ComGivenUp : ComNoAnswer);
            start = TickCount();
        } else if (wait.noticeAfter != Never && elapsed > wait.noticeAfter && !std::exchange(noticed, true)) {
            PrintStatusLine(-1, GetProgramText(NoAnswerText), ColorWhite, ColorRed);
        } else if (UserGivesUp(wait)) SetStatus(wait.sending ? ComEscaped : ComNoByte);
        if (PumpProc) PumpProc();
        Sleep(1);
    }
    if (noticed) ClearStatusLine();
    return ComPortStatus == ComReady;
}

bool WaitToSend(const std::function<bool()>& done, int noticeAfter)
{
    return WaitUntil(done, {.noticeAfter = noticeAfter, .limit = BusyQuestionDelay, .sending = true});
}

bool Send(std::string_view bytes, int noticeAfter)
{
    const auto taken = [&bytes] {
        const int count = ComPortBusy() ? 0 : WriteSerialPort(Port, bytes.substr(0, 1));
        if (count < 0) SetStatus(ComNotOpen);
        return count != 0;
    };
    for (; Usable() && !bytes.empty(); bytes.remove_prefix(1)) {
        if (Line.Delay > 0) Sleep(Line.Delay);
        WaitToSend(taken, noticeAfter);
    }
    return ComPortStatus == ComReady;
}

uint8_t Receive(const TWait& wait)
{
    if (!Usable() || !WaitUntil([] { return ComInputCount() > 0; }, wait)) return 0;
    const auto byte = uint8_t(Received.front());
    Received.erase(0, 1);
    return byte;
}

}  // namespace

bool OpenComPort(const TSerialPortSettings& settings)
{
    CloseComPort();
    const size_t parity = std::string_view("NOE ").find(settings.Parity);     // in the order of TParity
    if (parity == std::string_view::npos || settings.StopBits < 1 || settings.StopBits > 2) return SetStatus(ComSettingsRefused);

    Line = settings;
    const auto result = OpenSerialPort(Port, {.port = "COM" + std::to_string(settings.Port), .baud = int(settings.Baud), .dataBits = settings.DataBits,
                                              .stopBits = settings.StopBits, .parity = TParity(parity), .xonXoff = settings.Handshake == HandshakeXonXoff});
    return SetStatus(result == TSerialResult::Open ? ComReady : result == TSerialResult::NoPort ? ComNotOpen : ComSettingsRefused);
}

void CloseComPort()
{
    if (!ComPortIsOpen()) return;
    if (!DrainComPort()) PurgeSerialPort(Port);       // or the system would hold the close back for them
    CloseSerialPort(Port);
    Received.clear();
}

bool ComPortIsOpen() { return Port.number >= 0; }

std::string MissingComPort(const std::string& whereToChoose)
{
    constexpr int isNotThere = 7160;
    return "COM" + std::to_string(Line.Port) + ' ' + GetProgramText(isNotThere) + "\r\n" + whereToChoose;
}

bool SendComBytes(std::string_view bytes) { return Send(bytes, ComBusyNoticeDelay); }
bool SendComCommand(std::string_view bytes) { return Send(bytes, CommandNoticeDelay); }
bool ComReadyToSend() { return Usable() && WaitToSend([] { return !ComPortBusy(); }, ComBusyNoticeDelay); }
bool DrainComPort() { return Usable() && WaitToSend([] { return UnsentBytes(Port) == 0 && !SerialPortGone(Port); }, CommandNoticeDelay); }

bool ComPortBusy()
{
    if (!ComPortIsOpen() || Line.Handshake == HandshakeNone) return false;
    if (UnsentBytes(Port) >= LongestBacklog) return true;         // after an XOFF, too
    if (Line.Handshake == HandshakeXonXoff) return false;
    const auto lines = SerialLines(Port);
    return Line.Handshake == HandshakeCts ? !lines.cts : !lines.dsr;
}

TWholeCommands::TWholeCommands() : before(std::exchange(WholeCommands, true)) {}
TWholeCommands::~TWholeCommands() { WholeCommands = before; }

int ComInputCount()
{
    constexpr int block = 256;
    if (Received.size() < block) Received += ReadSerialPort(Port, block);
    return int(Received.size());
}

uint8_t ReadComByte() { return Receive({.noticeAfter = ComBusyNoticeDelay, .limit = 30'000}); }
uint8_t ReadComByteTimed() { return Receive({.limit = 500, .brief = true}); }
uint8_t ReadComByteUntilKey() { return Receive({}); }

void PurgeComInput()
{
    PurgeSerialPort(Port, false);
    Received.clear();
}
