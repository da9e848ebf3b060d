#include "formats/sor/sor_export.h"

#include <algorithm>
#include <utility>

#include "formats/exported.h"
#include "formats/format_text.h"
#include "formats/pen.h"
#include "services/general_settings.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "store/export_settings.h"
#include "store/path_moves.h"
#include "ui/widgets/parameter_dialog.h"
#include "vectorops/rounding.h"

namespace {

struct TSorWriter {
    int factor;
    std::string text = {};
    TPlanePoint at = {};
    int tool = 0;
    bool moveWaits = true;                    // in flat programs
    double flyingHeight = 0;
    std::optional<double> depth = {};         // of the tool, while it is down

    void statement(std::string_view keyword, std::initializer_list<double> numbers) { AddLine(text, std::string(keyword) + ' ' + ShortNumbers(numbers, " ")); }
};

void SelectTool(TSorWriter& out, int tool)
{
    tool = std::max(tool, 1);
    if (std::exchange(out.tool, tool) != tool) out.statement("WZ", {double(tool)});
}

void WriteLine(TSorWriter& out, TPlanePoint to)            // an arc ends near the point behind it
{
    constexpr double near = 0.002;
    if (std::abs(to.x - out.at.x) < near && std::abs(to.y - out.at.y) < near) return;
    out.statement("D", {to.x, to.y});
    out.at = to;
}

void WriteArc(TSorWriter& out, const TVectorRecord& record)
{
    auto arc = ArcAsWritten(record, 3);
    if (arc.sweep == 0) return;
    arc.radius = std::min(arc.radius, 9999.999);
    out.statement("OB", {std::fmod(std::nearbyint(arc.start / Degree * 1000), 360'000) / 1000, arc.sweep / Degree, arc.radius});
    out.at = EndOfArc(out.at, arc);
}

// --- flat ----------------------------------------------------------------------------------------

void WriteWaitingMove(TSorWriter& out)
{
    if (std::exchange(out.moveWaits, false)) out.statement("M", {out.at.x, out.at.y});
}

void WriteFlat(TSorWriter& out, const TVectorRecord& r, const TVectorRecord& next)
{
    if (r.kind == KindContour) {
        out.at = PlaceOf(r);
        out.moveWaits = true;
    } else if (IsLineTo(r) && out.moveWaits && SamePlace(PlaceOf(r), out.at)) {
        if (!IsLineTo(next) && next.kind != KindArc) out.statement("PIK", {r.x, r.y});
    } else if (IsLineTo(r)) {
        WriteWaitingMove(out);
        WriteLine(out, PlaceOf(r));
    } else if (r.kind == KindArc) {
        WriteWaitingMove(out);
        WriteArc(out, r);
    } else if (r.kind == KindLayer && out.factor != 0) {
        SelectTool(out, *ToolChosenBy(r));
    }
}

// --- with depths ---------------------------------------------------------------------------------

void CutTo(TSorWriter& out, TPlanePoint to, double depth)
{
    if (out.depth == depth) return WriteLine(out, to);
    out.statement("D3A", {to.x, to.y, (depth + out.flyingHeight) * out.factor});
    out.at = to;
    out.depth = depth;
}

void Retract(TSorWriter& out)
{
    if (std::exchange(out.depth, std::nullopt)) out.statement("D3A", {out.at.x, out.at.y, 0});
}

void WriteWithDepth(TSorWriter& out, const TVectorRecord& r)
{
    switch (r.kind) {
    case KindContour:
        Retract(out);
        out.at = PlaceOf(r);
        out.statement("M", {r.x, r.y});
        break;
    case KindLine: CutTo(out, PlaceOf(r), r.z); break;
    case KindArc: WriteArc(out, r); break;
    case KindToolDepths: out.flyingHeight = r.z; break;
    case KindToolNumber:
        Retract(out);
        SelectTool(out, *ToolChosenBy(r));
        break;
    default: break;
    }
}

std::optional<TSorOptions> AskOptions(bool withDepths)
{
    auto settings = GetParam(ExportSettingsBlock);
    TSorOptions options{withDepths, !withDepths, settings.SorDepthFactor};
    if (!EditSettings(options, 555, {
        {556, &TSorOptions::WithReAndRa, Row::YesNo(), {}, !withDepths},
        { 99, &TSorOptions::DepthFactor, Row::Whole(-9999, 9999)},
    })) return Fail(ErrorAborted), std::nullopt;
    settings.SorDepthFactor = int16_t(options.DepthFactor);
    PutParam(ExportSettingsBlock, settings);
    return options;
}

}  // namespace

std::string WriteSorProgram(const TVectorArray& records, const TSorOptions& options)
{
    TSorWriter out{options.DepthFactor};
    AddLine(out.text, "PR MAIN");
    if (options.WithReAndRa) AddLine(out.text, "RE");
    if (options.WithDepths && options.DepthFactor != 0)
        for (const auto& r : MovesAtTrueDepths(records, 0)) WriteWithDepth(out, r);
    else
        for (size_t i = 0; i < records.size(); i++) WriteFlat(out, records[i], RecordBehind(records, i));
    Retract(out);
    if (options.WithReAndRa) AddLine(out.text, "RA");
    AddLine(out.text, "END");
    return std::move(out.text);
}

void ExportSorProgram(std::string_view file)
{
    const auto job = BeginExport(file, ".SOR", LayersWithDepth);
    const auto options = job ? AskOptions(HasDepthData(job->records)) : std::nullopt;
    auto records = options ? WithFittedArcs(job->records) : std::nullopt;
    if (!records) return;
    if (options->WithReAndRa) records = MergeArcsIntoFullCircles(*records, GetParam(GeneralBlock).ArcTolerance);
    WriteExportFile(job->name, WriteSorProgram(*records, *options));
}
