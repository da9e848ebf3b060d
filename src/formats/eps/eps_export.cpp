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
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "ui/widgets/parameter_dialog.h"
#include "vectorops/contour_sorting.h"
#include "vectorops/rounding.h"

namespace {

constexpr int ArcsAsCurves = 2;
constexpr int MostPointsOfPath = 1000;        // older interpreters hold no more; an area can't be filled in pieces

std::string InPoints(double millimetres) { return FixedNumber(std::clamp(millimetres / MillimetresPerPoint, -32768.0, 32767.0), 3); }
std::string InPoints(TPenPoint p) { return InPoints(p.x) + ' ' + InPoints(p.y); }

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
    TPenPoint start = {}, at = {};
    int points = 0;                           // of the open path
    TPenPoint controls[2] = {};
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

class TEpsAreas {
public:
    explicit TEpsAreas(const TVectorArray& records);
    bool isOpen(size_t i) const { return contours[i].size() < 4 || !SamePoint(contours[i].front(), contours[i].back()); }
    bool liesOnBlack(size_t i) const
    {
        bool lies = false;
        for (int around = parents[i]; around != NoParent; around = parents[around]) lies = !lies;
        return lies;
    }
    size_t outlineOf(size_t i) const { return liesOnBlack(i) && !isOpen(i) ? size_t(parents[i]) : i; }

    std::vector<TVectorArray> contours;

private:
    std::vector<int> parents;
};

TEpsAreas::TEpsAreas(const TVectorArray& records)
{
    for (const auto& r : records) {
        if (!IsDrawn(r)) continue;
        if (r.kind == KindContour || contours.empty()) contours.emplace_back();
        contours.back().push_back(r);
    }
    auto corners = contours;                  // of curves, too: they run close to their controls
    for (size_t i = 0; i < corners.size(); i++) {
        if (isOpen(i)) corners[i].resize(1);
        for (auto& r : std::span(corners[i]).subspan(1)) r.kind = KindPoint;
    }
    parents = ContourParents(corners);
}

// A hole is filled together with the outline around it, as a compound path: alone it would be one more black area.
// The contours stay in their order, as a control program may cut them.
void WriteAreas(TEpsWriter& out, const TVectorArray& records)
{
    const TEpsAreas all(records);
    const auto& contours = all.contours;
    std::vector<std::vector<size_t>> areas(contours.size());
    for (size_t i = 0; i < contours.size(); i++) areas[all.outlineOf(i)].push_back(i);
    for (size_t i = 0; i < contours.size(); i++) {
        const auto area = std::exchange(areas[all.outlineOf(i)], {});
        if (area.size() > 1) AddLine(out.text, "*u");
        for (const size_t contour : area) WriteContour(out, contours[contour]);
        if (area.size() > 1) AddLine(out.text, "*U");
    }
}

bool HidesLines(const TVectorArray& records)  // a name in single lines would be black on its black plate
{
    const TEpsAreas all(records);
    for (size_t i = 0; i < all.contours.size(); i++)
        if (all.isOpen(i) && all.liesOnBlack(i)) return true;
    return false;
}

bool RunEpsOptionsDialog(TGeneralSettings& settings)
{
    using T = TGeneralSettings;
    return EditSettings(settings, 2799, {
        {2800, &T::EpsCurveMode, Row::Choice({2802, 2803})},
        {2801, &T::EpsPaintMode, Row::Choice({"  Corel5", "  Corel8"})},
    }, {.ClosesOnClickOutside = true});
}

bool WriteEpsFile(std::string_view file, std::string_view name, const TGeneralSettings& settings)
{
    auto records = RecordsToExport(file);
    if (records && settings.EpsCurveMode == ArcsAsCurves) records = WithFittedArcs(*records);
    return records && WriteExportFile(name, WriteEps(ConvertArcsToBeziers(*records), settings.EpsPaintMode));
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

bool ExportEpsWithSavedOptions(std::string_view file, std::string_view name) { return WriteEpsFile(file, name, GetParam(GeneralBlock)); }

void ExportEps(std::string_view file)
{
    const auto stored = GetParam(GeneralBlock);
    auto settings = stored;
    if (HidesLines(ReadVectorFile(file))) settings.EpsPaintMode = EpsStroked;
    const int proposed = settings.EpsPaintMode;
    if (!RunEpsOptionsDialog(settings)) return;
    auto kept = settings;
    if (kept.EpsPaintMode == proposed) kept.EpsPaintMode = stored.EpsPaintMode;        // for other drawings
    PutParam(GeneralBlock, kept);
    if (const auto name = AskExportFile(".EPS"); !name.empty()) WriteEpsFile(file, name, settings);
}
