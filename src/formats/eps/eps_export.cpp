#include "formats/eps/eps_export.h"

#include <algorithm>
#include <span>
#include <utility>
#include <vector>

#include "formats/exported.h"
#include "formats/format_text.h"
#include "formats/pen.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "store/extents.h"
#include "ui/widgets/parameter_dialog.h"
#include "vectorops/contour_sorting.h"
#include "vectorops/rounding.h"

namespace {

constexpr int ArcsAsCurves = 2;
constexpr int MostPointsOfPath = 1000;        // older interpreters hold no more; an area can't be filled in pieces

std::string InPoints(double millimetres) { return FixedNumber(std::clamp(millimetres / MillimetresPerPoint, -32768.0, 32767.0), 3); }
std::string InPoints(TPlanePoint p) { return InPoints(p.x) + ' ' + InPoints(p.y); }

bool IsDrawn(const TVectorRecord& r) { return r.kind >= KindPoint && r.kind <= KindBezierEnd; }

std::string BoundingBox(const TVectorArray& records)
{
    TExtents3D box;
    for (const auto& r : records)
        if (IsDrawn(r)) WidenExtentsXY(box, r);
    return InPoints(PlaceOf(box.min)) + ' ' + InPoints(PlaceOf(box.max));
}

void WriteHeader(std::string& text, const std::string& box)
{
    const std::string lines[] = {
        "%!PS-Adobe-2.0",
        "%%Creator: Adobe Illustrator compatible",
        "%%Title:         Merowa  EPS-Export aus LG1",
        "%%BoundingBox:   " + box,
        "%%CreationDate:  0",
        "%%DocumentFonts: 0",
        "%%ColorUsage:    0",
        "%%TileBox:       " + box,
        "%%EndComments",
        "%%BeginProcSets:",
        "/Adobe_Streamline_1.0",
        "16 dict def Adobe_Streamline_1.0 begin",
        "/m {moveto} def /L {lineto} def /c {curveto} def /w {setlinewidth} def /K {setcmykcolor} def",
        "/S {stroke} def /s {closepath S} def /G false def /B {G not {gsave fill grestore S} if} def /b {closepath B} def",
        "/*u {/G true def} def /*U {/G false def gsave eofill grestore S} def",
        "/u {} def /U {} def /_E {showpage} def",
        "end",
        "%%EndProcSet",
        "%%EndProlog",
        "%%BeginSetup",
        "Adobe_Streamline_1.0 begin",
        "%%EndSetup",
        "u",
        "0.000 0.000 0.000 1.000 K",
    };
    for (const auto& line : lines) AddLine(text, line);
}

struct TEpsWriter {
    bool filled;
    std::string text = {};
    TPlanePoint start = {}, at = {};
    int points = 0;                           // of the open path
    TPlanePoint controls[2] = {};
};

void EndPath(TEpsWriter& out)
{
    if (std::exchange(out.points, 0) == 0) return;
    const bool closed = SamePlace(out.at, out.start);
    AddLine(out.text, out.filled ? (closed ? "b" : "B") : (closed ? "s" : "S"));
    out.start = out.at;
}

void SetLineWidth(TEpsWriter& out, double width)
{
    constexpr double hairline = 0.215 * MillimetresPerPoint;
    EndPath(out);
    AddLine(out.text, InPoints(std::max(width, hairline)) + " w");
}

void WritePiece(TEpsWriter& out, const TVectorRecord& end)
{
    if (out.points == 0) AddLine(out.text, InPoints(out.start) + " m");
    out.at = PlaceOf(end);
    if (end.kind == KindBezierEnd) AddLine(out.text, InPoints(out.controls[0]) + ' ' + InPoints(out.controls[1]) + ' ' + InPoints(out.at) + " c");
    else AddLine(out.text, InPoints(out.at) + " L");
    if (++out.points > MostPointsOfPath && !out.filled) EndPath(out);
}

void WriteRecord(TEpsWriter& out, const TVectorRecord& r)
{
    switch (r.kind) {
    case KindContour:
        EndPath(out);
        out.start = PlaceOf(r);
        break;
    case KindPoint: case KindLine: case KindBezierEnd: WritePiece(out, r); break;
    case KindFirstControl: out.controls[0] = PlaceOf(r); break;
    case KindSecondControl: out.controls[1] = PlaceOf(r); break;
    case KindToolShape: SetLineWidth(out, 2.0 * r.y); break;    // y is the radius of its tip
    default: break;
    }
}

void WriteContour(TEpsWriter& out, const TVectorArray& contour)
{
    for (const auto& r : contour) WriteRecord(out, r);
    EndPath(out);
}

// A hole is filled together with the outline around it, as a compound path: alone it would be one more black area.
// The contours stay in their order, as a control program may cut them.
void WriteAreas(TEpsWriter& out, const TVectorArray& records)
{
    std::vector<TVectorArray> contours;
    for (const auto& r : records) {
        if (!IsDrawn(r)) continue;
        if (r.kind == KindContour || contours.empty()) contours.emplace_back();
        contours.back().push_back(r);
    }
    const auto isOpen = [](const TVectorArray& contour) { return contour.size() < 4 || !SamePoint(contour.front(), contour.back()); };
    auto corners = contours;                  // of curves, too: they run close to their controls
    for (auto& contour : corners) {
        if (isOpen(contour)) contour.resize(1);
        for (auto& r : std::span(contour).subspan(1)) r.kind = KindPoint;
    }
    const auto parents = ContourParents(corners);
    const auto outlineOf = [&](size_t i) {
        bool isHole = false;
        for (int around = parents[i]; around != NoParent; around = parents[around]) isHole = !isHole;
        return isHole && !isOpen(contours[i]) ? size_t(parents[i]) : i;
    };
    std::vector<std::vector<size_t>> areas(contours.size());
    for (size_t i = 0; i < contours.size(); i++) areas[outlineOf(i)].push_back(i);
    for (size_t i = 0; i < contours.size(); i++) {
        const auto area = std::exchange(areas[outlineOf(i)], {});
        if (area.size() > 1) AddLine(out.text, "*u");
        for (const size_t contour : area) WriteContour(out, contours[contour]);
        if (area.size() > 1) AddLine(out.text, "*U");
    }
}

bool RunEpsOptionsDialog()
{
    using T = TGeneralSettings;
    auto settings = GetParam(GeneralBlock);
    const bool accepted = EditSettings(settings, 2799, {
        {2800, &T::EpsCurveMode, Row::Choice({2802, 2803})},
        {2801, &T::EpsPaintMode, Row::Choice({"  Corel5", "  Corel8"})},
    }, {.ClosesOnClickOutside = true});
    PutParam(GeneralBlock, settings);
    return accepted;
}

}  // namespace

std::string WriteEps(const TVectorArray& records, int paintMode)
{
    TEpsWriter out{paintMode == EpsFilled};
    WriteHeader(out.text, BoundingBox(records));
    SetLineWidth(out, 0);
    const bool hasTools = std::ranges::find(records, KindToolShape, &TVectorRecord::kind) != records.end();       // whose widths go with the order
    if (out.filled && !hasTools) WriteAreas(out, records);
    else WriteContour(out, records);
    for (const char* line : {"U", "%%Trailer", "_E end"}) AddLine(out.text, line);
    return std::move(out.text);
}

bool ExportEpsWithSavedOptions(std::string_view file, std::string_view name)
{
    const auto settings = GetParam(GeneralBlock);
    auto records = RecordsToExport(file);
    if (records && settings.EpsCurveMode == ArcsAsCurves) records = WithFittedArcs(*records);
    return records && WriteExportFile(name, WriteEps(ConvertArcsToBeziers(*records), settings.EpsPaintMode));
}

void ExportEps(std::string_view file)
{
    const auto name = RunEpsOptionsDialog() ? AskExportFile(".EPS") : "";
    if (!name.empty()) ExportEpsWithSavedOptions(file, name);
}
