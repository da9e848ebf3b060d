#include "formats/datron.h"

#include <algorithm>
#include <utility>

#include "formats/exported.h"
#include "formats/format_text.h"
#include "formats/pen.h"
#include "platform/clock.h"
#include "post/writer.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/path_moves.h"
#include "store/tool_table.h"
#include "tools/path_file_tools.h"
#include "tools/tool_sketch.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/work_area.h"

namespace {

constexpr int Decimals = 4;
constexpr std::string_view Modes = "NJ0";     // in the order in which the dialog offers them
constexpr char AtPosition = 'N', AtFirstPoint = 'J', Parked = '0';

struct TDatronWriter {
    bool withToolNumbers;
    TToolRecord tool;
    std::string text = {};
    int mountedTool = 0;
    std::optional<float> speed = {};          // as it was written last
    bool feedsChanged = true, afterArc = false;
    TPlanePoint at = {};
    std::optional<double> depth = {};         // of the tool, while it is below its flying height
    std::optional<TPlanePoint> waitingStart = {};

    void line(std::string_view words) { AddLine(text, TextToAnsi(words)); }
    void command(std::string_view word, std::initializer_list<double> numbers, std::string_view separator = ", ")
    {
        line(std::string(word) + ' ' + ShortNumbers(numbers, separator, Decimals) + ';');
    }
};

// --- the head ------------------------------------------------------------------------------------

double DeepestCut(const TVectorArray& records)
{
    float deepest = 0;
    for (const auto& r : records) {
        if (r.kind == KindLine) deepest = std::max(deepest, +r.z);
        if (r.kind == KindToolDepths) deepest = std::max(deepest, +r.y);
    }
    return deepest;
}

void WriteHead(TDatronWriter& out, const TVectorArray& records, const TExtentsRecord& plate)
{
    constexpr double spareThickness = 1.01;
    out.line("!Merowa " + DateText() + TimeText() + '!');
    out.line("!Bearbeitungsnullpunkt (Z=0) = Materialoberfläche!"_t);
    for (const char* line : {" ", "_sprache 0;", "Dimension 1;", " "}) out.line(line);
    for (const auto& path : CollectPathTools(records)) {
        auto label = ToolLabel(path.Tool);
        std::ranges::replace(label, '!', ' ');             // it would end the comment
        out.line(";!(" + label + ")!");
    }
    out.line(" ");
    const double width = plate.max.x - plate.min.x, height = plate.max.y - plate.min.y;
    out.line("wdef " + ShortNumbers({width, height, DeepestCut(records) * spareThickness, plate.min.x, plate.min.y, 1, 0}, ", ", Decimals));
}

// --- moves ---------------------------------------------------------------------------------------

void Rapid(TDatronWriter& out, TPlanePoint to)             // at the flying height
{
    out.command("Axyz", {1, to.x, to.y, out.tool.Off, 0, 0}, ",");
    out.at = to;
    out.depth.reset();
}

void Retract(TDatronWriter& out)
{
    if (out.depth) Rapid(out, out.at);
}

void SetSpeed(TDatronWriter& out)             // in thousands
{
    if (std::exchange(out.speed, +out.tool.Spd) != +out.tool.Spd) out.command("Drehzahl", {3, std::nearbyint(out.tool.Spd / 1000.0), 0, 0});
}

void Cut(TDatronWriter& out, TPlanePoint to, double depth)
{
    if (std::exchange(out.feedsChanged, false)) out.command("Vorschub", {out.tool.VXY, out.tool.EVZ, out.tool.VXY, out.tool.VXY});
    SetSpeed(out);
    out.command("Axyz", {0, to.x, to.y, -depth, 0, 0}, ",");
    out.at = to;
    if (depth + out.tool.Off > 0) out.depth = depth;
}

void StartContour(TDatronWriter& out)
{
    const auto start = std::exchange(out.waitingStart, std::nullopt);
    if (!start) return;
    Retract(out);
    SetSpeed(out);
    Rapid(out, *start);
}

void CutArc(TDatronWriter& out, const TArc& arc)
{
    out.command("Kreis", {2 * arc.radius, 0, 0, arc.sweep > 0 ? 0.0 : -360, arc.start / Degree, (arc.start + arc.sweep) / Degree, 0, 0, 2, 1, 0}, ",");
    out.at = EndOfArc(out.at, arc);
}

void ChangeTool(TDatronWriter& out)
{
    if (std::exchange(out.mountedTool, +out.tool.WSt) == out.tool.WSt) return;
    Retract(out);
    out.command("Werkzeug", {out.withToolNumbers ? double(out.tool.WSt) : 0, 0, 0, 1});
    out.command("Fdurch", {2 * out.tool.SnR, 0.2, 1});
}

void WriteRecord(TDatronWriter& out, const TVectorRecord& r)
{
    const bool endsArc = std::exchange(out.afterArc, r.kind == KindArc) && SamePlace(PlaceOf(r), out.at);
    if (r.kind != KindToolPlunge || r.z > 0) ApplyPathHeaderRecord(r, out.tool);
    switch (r.kind) {
    case KindToolDepths: out.feedsChanged = true; break;
    case KindToolNumber: ChangeTool(out); break;
    case KindContour: out.waitingStart = PlaceOf(r); break;
    case KindArc: CutArc(out, ArcAsWritten(r, Decimals)); break;
    case KindLine: {
        StartContour(out);
        const bool staysAbove = !out.depth && SamePlace(PlaceOf(r), out.at) && r.z + out.tool.Off <= 0;
        if (!endsArc && !staysAbove) Cut(out, PlaceOf(r), r.z);
        break;
    }
    default: break;
    }
}

void GoToStart(TDatronWriter& out, const TDatronSettings& settings, const TVectorArray& records)
{
    const auto first = std::ranges::find_if(records, [](const TVectorRecord& r) { return r.kind == KindContour || IsLineTo(r); });
    if (settings.StartMode == AtPosition) Rapid(out, {settings.StartX + MachineZeroX, settings.StartY + MachineZeroY});
    if (settings.StartMode == AtFirstPoint && first != records.end()) Rapid(out, PlaceOf(*first));
}

void GoToEnd(TDatronWriter& out, const TDatronSettings& settings)
{
    constexpr float nowhere = -9999;
    out.tool.Off = settings.EndZ;
    Rapid(out, out.at);
    const bool hasPosition = settings.EndMode == AtPosition && settings.EndX > nowhere && settings.EndY > nowhere;
    if (hasPosition) Rapid(out, {settings.EndX + MachineZeroX, settings.EndY + MachineZeroY});
    if (settings.EndMode == Parked) out.line("Park");
    out.line(";!Programmende!");
}

// --- the dialog ----------------------------------------------------------------------------------

struct TDatronForm : TDatronSettings {
    int startChoice, endChoice;
    char toolNumbers;
};

bool AskDatronSettings(TPlotterSettings& settings)
{
    using T = TDatronForm;
    const auto choiceOf = [](char mode) { return int(std::min(Modes.find(mode), Modes.size() - 1)) + 1; };
    const auto any = Row::Number(-9999.999f, 9999.999f);
    T form{settings.Datron, choiceOf(settings.Datron.StartMode), choiceOf(settings.Datron.EndMode), settings.DatronToolNumbers};
    if (!EditSettings(form, GetProgramText(931) + "  " + GetProgramText(757), {
        {4107, &T::startChoice, Row::Choice({4108, 4109, 4110})},
        { 228, &T::StartX, any},
        { 229, &T::StartY, any},
        {4076, &T::StartZ, any},
        {4111, &T::endChoice, Row::Choice({4112, 4113, 4114})},
        { 220, &T::EndX, any},
        { 221, &T::EndY, any},
        { 227, &T::EndZ, any},
        { 945, &T::toolNumbers},
    })) return Fail(ErrorAborted);
    form.StartMode = Modes[form.startChoice - 1];
    form.EndMode = Modes[form.endChoice - 1];
    settings.Datron = form;
    settings.DatronToolNumbers = form.toolNumbers;
    PutParam(PlotterBlock, settings);
    return true;
}

}  // namespace

std::string WriteDatronMacro(const TVectorArray& records, const TPlotterSettings& settings, const TExtentsRecord& plate)
{
    const float startZ = settings.Datron.StartZ;
    TDatronWriter out{settings.DatronToolNumbers == 'J', {.Off = startZ, .VXY = 1, .EVZ = 1, .Spd = 30000}};
    WriteHead(out, records, plate);
    GoToStart(out, settings.Datron, records);
    for (const auto& r : MovesAtTrueDepths(records, -startZ)) WriteRecord(out, r);       // what has no tool stays above the work
    GoToEnd(out, settings.Datron);
    return std::move(out.text);
}

void ExportDatronMacro(std::string_view file)
{
    auto settings = GetParam(PlotterBlock);
    const auto job = BeginExport(file, ".MCR");
    const auto records = job && AskDatronSettings(settings) ? WithFittedArcs(job->records) : std::nullopt;
    if (records) WriteExportFile(job->name, WriteDatronMacro(*records, settings, PlateExtents));
}
