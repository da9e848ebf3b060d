#include "formats/plotter_port.h"

#include <algorithm>

#include "formats/exported.h"
#include "formats/format_text.h"
#include "formats/plotter_settings.h"
#include "platform/clock.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "ui/progress.h"
#include "ui/widgets/parameter_dialog.h"

namespace {

// --- sending -------------------------------------------------------------------------------------

bool OpenPlotterPort(const TSerialPortSettings& port)
{
    constexpr int linesSettle = 80, machineWakes = 200;    // milliseconds
    if (!OpenComPort(port)) return false;
    Sleep(linesSettle);
    if (!ComReadyToSend()) return false;
    Sleep(machineWakes);
    return true;
}

void SendLines(std::string_view lines, std::string_view lastWords)
{
    const TWholeCommands whole;
    ProgressStartIfOn(int(lines.size()));
    for (size_t sent = 0; sent < lines.size() && ComPortStatus == ComReady;) {
        if (ErrorCode == ErrorAborted || EscPressed()) {
            SendComBytes(lastWords);
            return;
        }
        const size_t end = std::min(lines.find('\n', sent), lines.size() - 1) + 1;
        SendComBytes(lines.substr(sent, end - sent));
        sent = end;
        ProgressStep(int(sent));
    }
}

bool SendToPort(const TSerialPortSettings& port, std::string_view lines, std::string_view lastWords)
{
    constexpr int messagePortNotReady = 1612, plotterPort = 150;
    if (OpenPlotterPort(port)) SendLines(lines, lastWords);
    CloseComPort();
    if (ComPortStatus == ComReady) return ErrorCode == 0;
    InfoBox(ComPortStatus == ComNotOpen ? MissingComPort(GetProgramText(plotterPort)) : GetProgramText(messagePortNotReady));
    return Fail(ErrorAborted);
}

// --- dialogs -------------------------------------------------------------------------------------

constexpr int NoHandshakeChoice = 4;

struct TPlotterForm {                         // the settings as lines of a dialog can show them
    bool toFile;
    std::string extension, separator, parity;
    int port, baud, stopBits, dataBits, handshake, delay;
    float endX, endY, safeHeight, resolution;
};
using F = TPlotterForm;

TPlotterForm FormOf(const TPlotterSettings& s)
{
    return {s.writesFiles(), s.Extension.str(), std::string(1, s.Separator), std::string(1, s.Port.Parity),
            s.Port.Port, int(s.Port.Baud), s.Port.StopBits, s.Port.DataBits, std::min<int>(s.Port.Handshake, NoHandshakeChoice), s.Port.Delay,
            s.EndX, s.EndY, s.SafeHeight, s.Resolution};
}

void TakePort(TSerialPortSettings& port, const TPlotterForm& form)
{
    port.Port = uint8_t(form.port);
    port.Baud = uint32_t(form.baud);
    if (const auto parity = Capitals(form.parity); StartsWithOneOf(parity, "ENO")) port.Parity = parity.front();
    port.StopBits = uint8_t(form.stopBits);
    port.DataBits = uint8_t(form.dataBits);
    port.Handshake = uint8_t(form.handshake == NoHandshakeChoice ? HandshakeNone : form.handshake);
    port.Delay = uint8_t(form.delay);
}

void TakeForm(TPlotterSettings& settings, const TPlotterForm& form)
{
    TakePort(settings.Port, form);
    settings.ToFile = form.toFile ? 'J' : 'N';
    if (!Trimmed(form.extension).empty()) settings.Extension = UpperCaseGerman(Trimmed(form.extension));
    settings.Separator = form.separator.empty() ? ' ' : form.separator.front();
    settings.EndX = form.endX;
    settings.EndY = form.endY;
    settings.SafeHeight = form.safeHeight;
    settings.Resolution = form.resolution;
}

using TRows = std::vector<TSettingsRow<TPlotterForm>>;

TRows operator+(TRows first, const TRows& second)
{
    Append(first, second);
    return first;
}

TRows FileRows() { return {{1814, &F::toFile}, {1112, &F::extension, Row::Text(3)}}; }

TRows PortRows(int fastestBaud)
{
    return {
        {143, &F::port,      Row::Whole(1, 4, 1)},
        {886, &F::baud,      Row::Whole(1200, fastestBaud, 5)},
        {887, &F::parity,    Row::Text(1)},
        {888, &F::stopBits,  Row::Whole(1, 2, 1)},
        {889, &F::dataBits,  Row::Whole(7, 8, 1)},
        {890, &F::handshake, Row::Choice({" RTS/CTS", " DTR/DSR", "XON/XOFF", "      NO"})},
    };
}

enum TByteDelay { KeepDelay, ClearDelay };

void EditPlotterSettings(int title, const TRows& rows, TByteDelay delay = KeepDelay)
{
    auto settings = GetParam(PlotterBlock);
    auto form = FormOf(settings);
    if (!EditSettings(form, title, rows)) return;
    if (delay == ClearDelay) form.delay = 0;
    TakeForm(settings, form);
    PutParam(PlotterBlock, settings);
}

}  // namespace

bool OutputPlot(std::string_view lines, std::string_view lastWords)
{
    const auto settings = GetParam(PlotterBlock);
    ErrorCode = 0;                            // of a dialog that was cancelled in the menu before
    if (!settings.writesFiles()) return SendToPort(settings.Port, lines, lastWords);
    const auto name = AskExportFile(settings.fileExtension());
    return !name.empty() && WriteExportFile(name, lines);
}

void RunPlotterPortDialog() { EditPlotterSettings(150, PortRows(57600) + TRows{{1077, &F::delay, Row::Whole(0, 255, 3)}}); }
void RunLaserPortDialog() { EditPlotterSettings(3269, FileRows() + PortRows(38400), ClearDelay); }

void RunPlotterSettingsDialog()
{
    auto unused = Row::Number(-10000, 10000); // a plot ends at 0, 0 with its pen up
    unused.Item.Kind = 'G';
    EditPlotterSettings(1935, FileRows() + TRows{
        {1113, &F::separator,  Row::Text(1)},
        { 220, &F::endX,       unused},
        { 221, &F::endY,       unused},
        { 227, &F::safeHeight, unused},
        { 144, &F::resolution, Row::Number(0.0001f, 0.1f, 5)},
    });
}
