#include "formats/dxf/dxf_export.h"

#include <algorithm>
#include <utility>

#include "formats/dxf/dxf_parser.h"
#include "formats/exported.h"
#include "formats/format_text.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "store/export_settings.h"
#include "ui/widgets/parameter_dialog.h"

namespace {

constexpr int FewestDecimals = 3, MostDecimals = 8, FewestDecimalsOfArcs = 4;

struct TDxfWriter {
    int decimals, layer;
    std::string text = {};
    TPlanePoint at = {};

    void group(int code, std::string_view value)
    {
        AddLine(text, IntToText(code, 3));
        AddLine(text, value);
    }
    void entity(std::string_view type)
    {
        group(DxfType, type);
        group(DxfLayer, std::to_string(layer));
    }
    void point(int index, TPlanePoint p, int places)
    {
        group(DxfX + index, FixedNumber(p.x, places));
        group(DxfY + index, FixedNumber(p.y, places));
    }
};

std::optional<int> LayerChosenBy(const TVectorRecord& record)
{
    const auto tool = ToolChosenBy(record);
    return tool && record.kind == KindLayer ? *tool - 1 : tool;
}

void WriteLine(TDxfWriter& out, TPlanePoint to)
{
    out.entity("LINE");
    out.point(0, out.at, out.decimals);
    out.point(1, to, out.decimals);
    out.at = to;
}

void WriteArc(TDxfWriter& out, const TArc& arc)            // those of DXF all run counter-clockwise
{
    const int decimals = std::max(out.decimals, FewestDecimalsOfArcs);
    const double first = std::min(arc.start, arc.start + arc.sweep) / Degree, last = first + std::abs(arc.sweep) / Degree;
    const double back = first >= 360 || last > 360 ? 360 : 0;
    out.entity("ARC");
    out.point(0, out.at - Polar(arc.radius, arc.start), decimals);
    out.group(DxfZ, "0.0");
    out.group(DxfSize, FixedNumber(arc.radius, decimals));
    out.group(DxfAngle, FixedNumber(first - back, decimals));
    out.group(DxfSecondAngle, FixedNumber(last - back, decimals));
    out.at = EndOfArc(out.at, arc);
}

void WriteLinesAndArcs(TDxfWriter& out, const TVectorArray& records)
{
    bool drawn = false;                       // something of the contour: a line without a length is a dot only when it stands alone
    for (size_t i = 0; i < records.size(); i++) {
        const auto &r = records[i], next = RecordBehind(records, i);
        const bool alone = !drawn && !IsLineTo(next) && next.kind != KindArc;
        if (r.kind == KindContour) {
            out.at = PlaceOf(r);
            drawn = false;
        } else if (r.kind == KindArc) {
            WriteArc(out, {r.x, r.y, r.z});
            drawn = true;
        } else if (IsLineTo(r) && (alone || !SamePlace(out.at, PlaceOf(r)))) {
            WriteLine(out, PlaceOf(r));
            drawn = true;
        }
        out.layer = LayerChosenBy(r).value_or(out.layer);
    }
}

void WriteVertex(TDxfWriter& out, TPlanePoint p, std::string_view z)
{
    out.entity("VERTEX");
    out.point(0, p, out.decimals);
    out.group(DxfZ, z);
    out.at = p;
}

void StartPolyline(TDxfWriter& out)
{
    out.entity("POLYLINE");
    out.group(DxfVerticesFollow, "1");
    for (const int code : {DxfX, DxfY, DxfZ}) out.group(code, "0.0");
    WriteVertex(out, out.at, "0.0");
}

void WritePolylines(TDxfWriter& out, const TVectorArray& records)
{
    bool open = false;
    const auto end = [&] {
        if (std::exchange(open, false)) out.entity("SEQEND");
    };
    for (const auto& r : records) {
        if (IsLineTo(r)) {
            if (!std::exchange(open, true)) StartPolyline(out);
            WriteVertex(out, PlaceOf(r), FixedNumber(r.z, out.decimals));
        } else if (r.kind == KindContour) {
            end();
            out.at = PlaceOf(r);
        } else if (const auto layer = LayerChosenBy(r)) {
            end();
            out.layer = *layer;
        }
    }
    end();
}

bool AskOptions()
{
    using T = TExportSettings;
    auto settings = GetParam(ExportSettingsBlock);
    const bool accepted = EditSettings(settings, 1892, {
        {1890, &T::DxfDecimals, Row::Whole(FewestDecimals, MostDecimals, 2)},
        {1891, &T::DxfEntities, Row::Choice({"LINE/CIR", "POLYLINE"})},
    });
    PutParam(ExportSettingsBlock, settings);
    return accepted || Fail(ErrorAborted);
}

}  // namespace

std::string WriteDxf(const TVectorArray& records, const TDxfExportOptions& options)
{
    TDxfWriter out{std::clamp(options.Decimals, FewestDecimals, MostDecimals), options.FirstLayer};
    out.group(DxfType, "SECTION");
    out.group(DxfName, "ENTITIES");
    if (options.Entities == DxfPolylines) WritePolylines(out, records);
    else WriteLinesAndArcs(out, records);
    out.group(DxfType, "ENDSEC");
    out.group(DxfType, "EOF");
    const auto has = [&](uint8_t kind) { return std::ranges::find(records, kind, &TVectorRecord::kind) != records.end(); };
    if (has(KindToolNumber) && !has(KindLayer)) out.text += DxfToolPathsMark;
    return std::move(out.text);
}

bool ExportDxfWithSavedOptions(std::string_view file, std::string_view name)
{
    const auto settings = GetParam(ExportSettingsBlock);
    auto records = RecordsToExport(file, LayersWithDepth | LayersByNumber);
    if (records) records = DxfKeepsDepths() ? WithDepthsThroughout(*records) : WithFittedArcs(*records);
    return records && WriteExportFile(name, WriteDxf(*records, {settings.DxfDecimals, settings.DxfEntities, CurrentLayer}));
}

bool DxfKeepsDepths() { return GetParam(ExportSettingsBlock).DxfEntities == DxfPolylines; }

void ExportDxf(std::string_view file)
{
    const auto name = AskExportFile(".DXF");
    if (!name.empty() && AskOptions()) ExportDxfWithSavedOptions(file, name);
}
