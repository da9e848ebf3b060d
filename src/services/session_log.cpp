#include "services/session_log.h"

#include <algorithm>

#include "platform/clock.h"
#include "platform/files.h"
#include "platform/text.h"
#include "services/current_command.h"
#include "services/folders.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"

std::string (*CommandTextProc)(int) = nullptr;

// The log can't use logged_files.h, which reports to it.
namespace {

constexpr size_t LongestLine = 255, KeptLines = 1000;
constexpr std::string_view AbortMark = " : AbbruchEsc";

constexpr struct { int command; std::string_view name; } CommandNames[] = {   // commands that stand in no menu
    {40, "MarkPos"},
    {41, "markieren"},
    {45, "markieren-SecMenu"},
    {632, "UnDo"},
    {636, "ReDo"},
    {945, "Layer- (3D-) Werkzeug"},
    {1092, "CAD-Parameter"},
    {1093, "CAD-Parameter"},
    {1101, "Grafik einstellen"},
    {1102, "Grafik Neu"},
    {1105, "Grafik NORM"},
    {1106, "Grafik ZOOM-"},
    {1107, "Grafik ZOOM+"},
    {1111, "Grafik Alles"},
    {1113, "Grafik Hintergrund"},
    {1115, "Reliefgrafik-Einstellung [N]"},
    {1306, "Fr\x84serSpur"},
    {3189, "direct mill auto"},
    {3190, "direct mill einricht."},
    {7927, "SetAktLayer"},
    {9945, "Relief Datei:"},
    {9946, "Relief Edit:"},
    {9947, "Relief Autokorr:"},
    {9948, "Relief VEZ:"},
};

std::string LogFile() { return DataFolder + "MENUREC.TXT"; }

std::string LineStart(int code) { return '#' + ZeroPaddedLongText(uint16_t(code), 4) + " : "; }

void AppendLine(std::string_view line)
{
    TDiskFile file;
    TFileStatus status = OpenFile(file, LogFile(), TFileAccess::Write);
    if (status == StatusFileNotFound) status = OpenFile(file, LogFile(), TFileAccess::Create);
    if (status != StatusDone) return;
    SeekFile(file, FileLength(file));
    WriteFile(file, line);
}

void KeepLastLines()
{
    std::string text;
    ReadAll(LogFile(), text);
    size_t start = text.size();
    for (size_t line = 0; line < KeptLines && start > 1; line++) start = text.rfind('\n', start - 2) + 1;   // 0 before the first
    if (start <= 1) return;
    TNewFile shorter;
    if (StartNewFile(shorter, LogFile()) == StatusDone && WriteFile(shorter.file, std::string_view(text).substr(start)) == StatusDone)
        FinishNewFile(shorter, false);
}

std::string NameOfCommand(int command)
{
    for (const auto& known : CommandNames)
        if (known.command == command) return std::string(known.name);
    return CommandTextProc ? CommandTextProc(command) : std::string();
}

std::string Short(double value) { return RealToText(0, 3, value); }

}  // namespace

void LogError(int code, std::string_view text)
{
    std::string line = LineStart(code);
    line += text.substr(0, LongestLine - line.size() - 2);
    std::ranges::replace_if(line, [](char c) { return uint8_t(c) < 32; }, ' ');     // a name may hold a line end
    AppendLine(line + "\r\n");
}

void LogCommandLine(int command, std::string_view name) { LogError(command, DateText() + TimeText() + ' ' + std::string(name)); }

void LogCurrentCommand()
{
    if (CurrentCommand != 0 && CurrentCommand != CommandChooseLayer) LogCommandLine(CurrentCommand, NameOfCommand(CurrentCommand));
}

void LogCommandAbort(int command)
{
    TDiskFile file;
    if (command == 0 || OpenFile(file, LogFile(), TFileAccess::ReadWrite) != StatusDone) return;
    const int64_t start = std::max<int64_t>(FileLength(file) - 4096, 0);
    std::string tail(4096, ' ');
    size_t count = 0;
    SeekFile(file, start);
    ReadFile(file, tail, count);
    tail.resize(count);

    const size_t line = tail.rfind(LineStart(command)), end = tail.find("\r\n", line);
    if (line == std::string::npos || end == std::string::npos) return;
    if (std::string_view(tail).substr(line, end - line).ends_with(AbortMark)) return;
    tail.insert(end, AbortMark);
    SeekFile(file, start + int64_t(end));
    WriteFile(file, std::string_view(tail).substr(end));
}

void StartSessionLog(std::string_view version)
{
    KeepLastLines();
    LogError(0, "----------");
    LogError(0, "Start " + std::string(version) + ":  " + DateText() + TimeText());
    LogError(0, "AktVerz=" + TextFromUtf8(SystemPath(DataFolder)));
    LogScreenParameters();
    LogOptionFlags();
}

void LogScreenParameters()
{
    const auto view = GetParam(ViewBlock);
    LogError(9800, "EPar KA=" + IntToText(view.ArcResolution) + " SA=" + IntToText(view.CurveDivisions) + " EX=" + Short(view.GridX) +
                       " EY=" + Short(view.GridY) + " CK=" + Short(view.ToolRadiusMM));
    LogError(9801, "EPar FR=" + Short(view.CursorBoxHalf) + " FL=" + IntToText(view.SnapSource) +
                       " KT=" + Short(GetParam(GeneralBlock).ArcTolerance));
}

void LogOptionFlags()
{
    const auto general = GetParam(GeneralBlock);
    static_assert(offsetof(TGeneralSettings, ViewDrawFlags) == 113 && offsetof(TGeneralSettings, ViewOptions) == 114);
    const auto bit = [](int flags, int number) { return IntToText(flags >> number & 1); };
    LogError(9802, "FPar LF=" + bit(general.ViewDrawFlags, 3) + " FS=" + bit(general.ViewOptions, 2) +
                       " FK=" + bit(general.ViewOptions, 3) + " KF=" + bit(general.ViewOptions, 4));
}
