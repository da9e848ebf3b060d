#include "documents/layer_report.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <string>

#include "documents/drawing_file.h"
#include "paths/contour_machining.h"
#include "services/drawing_state.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "tools/path_file_tools.h"
#include "ui/forms/text_editor.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/work_area.h"

namespace {

constexpr std::string_view ReportFile = "LAYERINH.TXT";

bool AskOptions(TReportOptions& options)
{
    using T = TReportOptions;
    options = GetParam(LayerReportBlock);
    const auto yesNo = Row::YesNo();
    if (!EditSettings(options, 2296, {
        {2285, &T::Plate, yesNo},
        {2286, &T::Total, yesNo},
        {2287, &T::EmptyLayers, yesNo},
        {2288, &T::Extents, yesNo},
        {2289, &T::Contours, yesNo},
        {2290, &T::Records, yesNo},
        {2291, &T::TextLines, yesNo},
        {2292, &T::Characters, yesNo},
        {2293, &T::ToolName, yesNo},
        {2294, &T::ToolData, yesNo},
        {2295, &T::Lengths, yesNo},
    })) return false;
    PutParam(LayerReportBlock, options);
    return true;
}

// --- lengths and times ---------------------------------------------------------------------------

struct TPathLengths {                         // millimetres and seconds
    double cutting = 0, rapid = 0, cuttingTime = 0, rapidTime = 0;
    TPathLengths& operator+=(const TPathLengths& other)
    {
        cutting += other.cutting, rapid += other.rapid;
        cuttingTime += other.cuttingTime, rapidTime += other.rapidTime;
        return *this;
    }
};

TPathLengths MeasurePath(std::span<const TVectorRecord> records, const TToolRecord& tool)
{
    constexpr double rapidSpeed = 100;
    const auto speed = [](float metresPerMinute) { return std::clamp(metresPerMinute / 0.06, 0.1, 10000.0); };
    const double depth = std::clamp(+tool.FEt, 0.0f, 999.999f);
    TPathLengths sum;
    double plunge = 0;
    TVectorRecord previous;
    for (const auto& r : records) {
        const bool moves = r.kind == KindContour || r.kind == KindPenUp || StartsGroupShape(r);
        if (moves) {
            if (previous.kind != KindEmpty) sum.rapid += PointDistance(previous, r);
        } else if (r.kind == KindPoint) {
            sum.cutting += PointDistance(previous, r);
            if (previous.kind == KindContour) plunge += depth;
        } else if (r.kind == KindLine) {
            sum.cutting += PointDistance3D(previous, r);
        } else {
            continue;
        }
        previous = moves ? TVectorRecord{KindContour, r.x, r.y, 0} : r;
    }
    sum.cuttingTime = sum.cutting / speed(tool.VXY) + plunge / speed(tool.EVZ);
    sum.cutting += plunge;
    sum.rapidTime = sum.rapid / rapidSpeed;
    return sum;
}

// --- the text ------------------------------------------------------------------------------------

struct TReport {
    TReportOptions options;
    std::string text;
    std::vector<TLayerTexts> texts = CountTextPerLayer();
    TPathLengths total;
};

constexpr int LabelWidth = 20;

void Line(TReport& report, std::string_view line = {}) { (report.text += line) += "\r\n"; }
std::string Label(int number) { return PadRight(GetProgramText(number, -29), LabelWidth); }
std::string Length(double value) { return RealToText(9, 3, value); }
void Rule(TReport& report) { Line(report, std::string(61, '-')), Line(report); }
void CountLine(TReport& report, int label, int count) { Line(report, "  " + Label(label) + IntToText(count, 9)); }

void BoxLines(TReport& report, const TExtents3D& box, bool withZ)
{
    const auto line = [&](int label, float x, float y, float z) {
        Line(report, "  " + Label(label) + " x=" + Length(x) + "   y=" + Length(y) + (withZ ? "   z=" + Length(z) : ""));
    };
    line(1777, box.min.x, box.min.y, box.min.z);
    line(1778, box.max.x, box.max.y, box.max.z);
    line(1779, box.max.x - box.min.x, box.max.y - box.min.y, box.max.z - box.min.z);
}

void LengthLines(TReport& report, const TPathLengths& lengths)
{
    const auto line = [&](int label, double length, double seconds) {
        const auto time = GetProgramText(5560) + ' ' + ClockTextOfSeconds(int(std::min(seconds, 1e9)));
        Line(report, "    " + Label(label) + RealToText(10, 3, length) + " mm   " + time);
    };
    line(1768, lengths.cutting, lengths.cuttingTime);
    line(1769, lengths.rapid, lengths.rapidTime);
    line(1770, lengths.cutting + lengths.rapid, lengths.cuttingTime + lengths.rapidTime);
}

void ToolLines(TReport& report, int title, const TToolRecord& tool)
{
    using T = TToolRecord;
    const struct { int label; float T::* value; int decimals; std::string unit; bool onlyWhenSet; } values[] = {
        {1757, &T::SnR, 3, " mm", false},
        {1758, &T::FrS, 3, " mm", false},
        {1759, &T::FWi, 3, " \xF8", false},
        {1760, &T::FrK, 3, " mm", true},
        {1761, &T::FEt, 3, " mm", false},
        {1762, &T::Off, 3, " mm", false},
        {1763, &T::VXY, 3, " m/min", false},
        {1764, &T::EVZ, 3, " m/min", false},
        {1765, &T::Spd, 0, ' ' + GetProgramText(5561), false},
        {1766, &T::StZ, 0, " mm", true},
    };
    if (report.options.ToolName) Line(report, "  " + Label(title) + "   \"" + PadRight(TrimTrailingBlanks(tool.FrText), 20) + '"');
    if (!report.options.ToolData) return;
    for (const auto& v : values) {
        const float value = FieldOf(tool, v.value);
        if (value > 0 || !v.onlyWhenSet) Line(report, "    " + Label(v.label) + RealToText(8, v.decimals, value) + v.unit);
    }
    Line(report, "    " + Label(1767) + IntToText(tool.WSt, 8));
    Line(report);
}

void PathSections(TReport& report, const TVectorArray& records)
{
    const auto paths = CollectPathTools(records);
    TPathLengths sum;
    for (size_t i = 0; i < paths.size(); i++) {
        const auto start = [&](size_t path) { return path < paths.size() ? size_t(std::max(paths[path].Record - RecordsBeforeTool, 0)) : records.size(); };
        const auto lengths = MeasurePath(std::span(records).subspan(start(i), start(i + 1) - start(i)), paths[i].Tool);
        ToolLines(report, 1771, paths[i].Tool);
        LengthLines(report, lengths);
        Line(report);
        sum += lengths;
    }
    if (paths.size() > 1) {
        Line(report, "  " + GetProgramText(1772));
        LengthLines(report, sum);
    }
    report.total += sum;
}

void LayerToolSection(TReport& report, const TVectorArray& records, int layer)
{
    const auto tool = ReadToolRecord(layer);
    const auto name = TrimTrailingBlanks(tool.FrText);
    if (CheckTool(tool) == 0) ToolLines(report, 1782, tool);
    else if (report.options.ToolName && !name.empty()) Line(report, "  " + Label(127) + "    \"" + name + '"');
    TVectorArray machined;                    // with all that the properties of the contours add
    ErrorCode = 0;
    const bool complete = AppendMachinedContours(WithoutReliefObjects(records), layer, tool, machined);
    const auto lengths = MeasurePath(complete ? machined : records, tool);
    if (report.options.Lengths) LengthLines(report, lengths);
    report.total += lengths;
}

void LayerSection(TReport& report, const TVectorArray& records, int layer)
{
    const auto& texts = report.texts[layer];
    const auto title = [&](int kind) { Line(report, GetProgramText(1511, -10) + IntToText(layer, 3) + "    " + GetProgramText(kind)); };
    if (records.empty() && texts.lines == 0) {
        if (!report.options.EmptyLayers) return;
        title(1776);
        return Rule(report);
    }

    const auto& options = report.options;
    const bool lines = std::ranges::any_of(records, [](const TVectorRecord& r) { return r.kind == KindLine; });
    title(lines ? 1773 : records.empty() ? 1775 : 1774);
    const auto box = VectorArrayExtents3D(records);
    if (options.Extents && box.min.x <= box.max.x) BoxLines(report, box, true);
    int contours = 0;
    for (size_t i = 1; i < records.size(); i++) contours += records[i - 1].kind == KindContour && (records[i].kind == KindPoint || records[i].kind == KindLine);
    if (options.Contours && contours > 0) CountLine(report, 1812, contours);
    if (options.Records) CountLine(report, 1780, int(records.size()));
    if (options.TextLines) CountLine(report, 1781, texts.lines);
    if (options.Characters && texts.lines > 0) CountLine(report, 1851, texts.characters);
    if (lines) Line(report, "  " + Label(2895) + ' ' + RealToText(8, 3, box.max.z - box.min.z) + " mm");
    Line(report);
    if (CollectPathTools(records).empty()) LayerToolSection(report, records, layer);
    else PathSections(report, records);
    Rule(report);
}

void Header(TReport& report)
{
    auto name = CurrentDrawingName();
    std::ranges::replace(name, '\\', '/');
    Line(report, ProductName() + " - [" + name + ']');
    Line(report, DateTimeText());
    Line(report);
    Line(report, GetProgramText(3008));
    if (report.options.Plate)
        BoxLines(report, {{KindBoxMin, PlateExtents.min.x, PlateExtents.min.y, 0}, {KindBoxMax, PlateExtents.max.x, PlateExtents.max.y, 0}}, false);
    Rule(report);
}

}  // namespace

void WriteLayerContentsReport(TReportScope scope, bool ask)
{
    TReport report;
    if (ask && !AskOptions(report.options)) return;
    Header(report);
    if (scope == ReportSelection) LayerSection(report, ReadVectorFile(SelectionFile), CurrentLayer);
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (scope == ReportAllLayers || (scope == ReportCurrentLayer && layer == CurrentLayer)) LayerSection(report, WholeLayer(layer), layer);
    if (report.options.Total) {
        Line(report, GetProgramText(1783));
        LengthLines(report, report.total);
    }
    if (WriteWholeFile(ReportFile, TextToAnsi(report.text))) EditTextFile(ReportFile);
}
