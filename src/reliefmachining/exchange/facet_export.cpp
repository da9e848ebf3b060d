#include "reliefmachining/exchange/facet_export.h"

#include <array>
#include <cmath>

#include "formats/exported.h"
#include "formats/format_text.h"
#include "relief/relief_info.h"
#include "relief/work_files.h"
#include "reliefmachining/exchange/closed_stl.h"
#include "reliefmachining/exchange/vda_export.h"
#include "services/drawing_state.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "services/whole_files.h"
#include "ui/drawing.h"
#include "ui/progress.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/spin_box.h"
#include "ui/widgets/status_message.h"
#include "ui/world_view.h"

namespace {

constexpr int MeshColor = 13;

// All its cells lie near the surface that its four corners span. Where that is twisted, two triangles stray from it too.
bool IsFlat(const TReliefGrid& grid, const TGridRectangle& r, double rawTolerance)
{
    rawTolerance -= std::abs(grid.at(r.top, r.left) - grid.at(r.top, r.right) + grid.at(r.bottom, r.right) - grid.at(r.bottom, r.left)) / 4.0;
    for (int row = r.top; row <= r.bottom; row++) {
        const double down = double(row - r.top) / r.height();
        const auto edge = [&](int column) { return grid.at(r.top, column) + down * (grid.at(r.bottom, column) - grid.at(r.top, column)); };
        const double left = edge(r.left), slope = (edge(r.right) - left) / r.width();
        for (int column = r.left; column <= r.right; column++)
            if (std::abs(grid.at(row, column) - left - (column - r.left) * slope) > rawTolerance) return false;
    }
    return true;
}

void DrawRectangles(const TReliefHeader& header, std::span<const TGridRectangle> rectangles)
{
    SetDrawMode(CopyMode, MeshColor);
    for (const auto& r : rectangles) {        // the other two sides are those of its neighbours
        const auto low = PointOfNode(header, r.left, r.bottom, 0), high = PointOfNode(header, r.right, r.top, 0);
        WorldMoveTo(low.x, high.y);
        WorldLineTo(low.x, low.y);
        WorldLineTo(high.x, low.y);
    }
}

// --- STL ---

void PutFacet(TFileWriter& out, const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c)
{
    const double ux = double(b.x) - a.x, uy = double(b.y) - a.y, uz = double(b.z) - a.z;
    const double vx = double(c.x) - a.x, vy = double(c.y) - a.y, vz = double(c.z) - a.z;
    const double x = uy * vz - uz * vy, y = uz * vx - ux * vz, z = ux * vy - uy * vx, length = std::max(std::sqrt(x * x + y * y + z * z), 1e-30);
    Put(out, std::array<float, 12>{float(x / length), float(y / length), float(z / length), a.x, a.y, a.z, b.x, b.y, b.z, c.x, c.y, c.z});
    Put(out, uint16_t(0));
}

size_t PutStl(TFileWriter& out, const TReliefGrid& grid, std::span<const TGridRectangle> rectangles, TFacetSeams seams)
{
    constexpr size_t longestText = 68, headerSize = 80;
    uint32_t count = 0;
    EmitFacets(grid, rectangles, seams, [&](const auto&, const auto&, const auto&) { count++; });
    auto header = ("MRW: " + TextToAnsi(grid.header.Name)).substr(0, longestText);
    header.resize(headerSize);
    Put(out, header);
    Put(out, count);
    EmitFacets(grid, rectangles, seams, [&](const auto& a, const auto& b, const auto& c) { PutFacet(out, a, b, c); });
    return count;
}

// --- DXF ---

void PutGroup(TFileWriter& out, int code, std::string_view value)
{
    PutLine(out, std::to_string(code));
    PutLine(out, value);
}

void BeginDxf(TFileWriter& out, const TReliefHeader& header, std::initializer_list<std::string> comments)
{
    for (auto comment : comments) {
        std::erase_if(comment, [](char c) { return c == '\r' || c == '\n'; });
        PutGroup(out, 999, TextToAnsi(comment));
    }
    PutGroup(out, 999, IntToText(header.Columns) + "Pkte. x " + IntToText(header.Rows) + "Pkte. / " +
             FixedNumber(header.Columns * double(header.SpacingX), 4) + "mm x " + FixedNumber(header.Rows * double(header.SpacingY), 4) + "mm");
    PutGroup(out, 0, "SECTION");
    PutGroup(out, 2, "ENTITIES");
}

struct TCell { int column, row; };

void PutFace(TFileWriter& out, const TReliefGrid& grid, std::initializer_list<TCell> corners)
{
    PutGroup(out, 0, "3DFACE");
    PutGroup(out, 8, "Relief");
    int number = 0;
    for (const auto [column, row] : corners) {
        const auto point = PointOfNode(grid.header, column, row, grid.at(row, column));
        PutGroup(out, 10 + number, FixedNumber(point.x, 4));
        PutGroup(out, 20 + number, FixedNumber(point.y, 4));
        PutGroup(out, 30 + number++, FixedNumber(point.z, 4));
    }
}

void EndDxf(TFileWriter& out)
{
    PutGroup(out, 0, "ENDSEC");
    PutGroup(out, 0, "EOF");
}

void PutDxf(TFileWriter& out, const TReliefGrid& grid, std::span<const TGridRectangle> rectangles)
{
    BeginDxf(out, grid.header, {grid.header.Name.str()});
    for (const auto& r : rectangles) PutFace(out, grid, {{r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}});
    EndDxf(out);
}

bool FinishExport(TFileWriter& out)
{
    if (FinishFile(out)) return true;
    ErrorBox(MessageShortWrite);
    return Fail(ErrorAborted);
}

std::optional<float> AskExportTolerance()
{
    constexpr int title = 3101, column = 35, row = 5;
    auto settings = GetParam(ExchangeBlock);
    OpenReliefInfoWindow();
    const int code = RunSpinBox(GetProgramText(title), column, row, true, settings.Tolerance, 0.001f, 100, 0.01f, 3);
    CloseReliefInfoWindow();
    if (code == LeaveCancel) return std::nullopt;
    PutParam(ExchangeBlock, settings);
    return settings.Tolerance;
}

// An empty cell stands as low as the lowest one that is set.
TReliefGrid WithoutGaps(TReliefGrid grid)
{
    UpdateGridRange(grid);
    for (auto& cell : grid.cells) cell = std::max(cell, int16_t(grid.header.RawMin));
    return grid;
}

}  // namespace

std::optional<size_t> WriteReliefSurface(const TReliefGrid& relief, std::string_view file, TReliefExportFormat format, float tolerance)
{
    const auto grid = WithoutGaps(relief);
    const double rawTolerance = tolerance / std::abs(double(grid.header.ZFactor));
    const int side = std::min(BlockSideOf(grid.columns()), BlockSideOf(grid.rows()));
    const auto isFlat = [&](const TGridRectangle& r) { return IsFlat(grid, r, rawTolerance); };
    const auto rectangles = format == ExportVda ? BezierRectangles(grid, rawTolerance)
                                                : SubdivideGrid(grid, {side, side, isFlat, 1, format == ExportDxfFaces ? 1 : 2});
    if (!rectangles) return std::nullopt;
    DrawRectangles(grid.header, *rectangles);
    auto out = WriteNewFile(file);
    size_t count = rectangles->size();
    if (format == ExportVda) PutVdaSurfaces(out, grid, *rectangles, rawTolerance);
    else if (format == ExportDxfFaces) PutDxf(out, grid, *rectangles);
    else count = PutStl(out, grid, *rectangles, format == ExportStlConnected ? SeamsConnected
        : format == ExportStlClosed ? SeamsClosed : SeamsOpen);
    if (!FinishExport(out)) return std::nullopt;
    return count;
}

bool WriteReliefGridAsDxf(const TReliefGrid& relief, std::string_view file)
{
    const auto grid = WithoutGaps(relief);
    const auto& header = grid.header;
    auto out = WriteNewFile(file);
    BeginDxf(out, header, {ProgramTitle() + " / " + VersionText(),
                           ('"' + header.ShortName.str() + "\" / " + header.Name.str()).substr(0, 76) + " / " + DateTimeText()});
    ProgressStartIfOn(grid.rows());
    for (int row = 1; row < grid.rows(); row++) {
        for (int column = 1; column < grid.columns(); column++)
            PutFace(out, grid, {{column - 1, row}, {column - 1, row - 1}, {column, row - 1}, {column, row}});
        ProgressUpdate(row);
        if (EscPressed()) return false;
    }
    EndDxf(out);
    return FinishExport(out);
}

void ExportReliefFile(TReliefExportFormat format)
{
    if (!RequireReliefCells()) return;
    const auto file = AskExportFile(format == ExportVda ? ".VDA" : format == ExportDxfFaces ? ".DXF" : ".STL");
    const auto tolerance = file.empty() ? std::nullopt : AskExportTolerance();
    if (!tolerance) return;
    const auto grid = LoadReliefGrid(ReliefFileName);
    if (grid.empty()) return;
    if (const auto count = WriteReliefSurface(grid, file, format, *tolerance)) ShowStatusMessage(FaceCountText(*count));
    ClearProgressBox();
}

void ExportReliefGridAsDxf()
{
    if (!RequireReliefCells()) return;
    const auto file = AskExportFile(".DXF");
    if (file.empty()) return;
    if (const auto grid = LoadReliefGrid(ReliefFileName); !grid.empty()) WriteReliefGridAsDxf(grid, file);
    ClearProgressBox();
}
