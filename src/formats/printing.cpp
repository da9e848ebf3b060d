#include "formats/printing.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "documents/drawing_file.h"
#include "formats/exported.h"
#include "formats/plotter_settings.h"
#include "platform/character_set.h"
#include "platform/printer.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/extents.h"
#include "store/frame_and_tracks.h"
#include "store/tool_table.h"
#include "ui/drawing.h"
#include "ui/forms/file_dialog.h"
#include "ui/palettes.h"
#include "ui/pictures.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

// --- what the records look like ------------------------------------------------------------------

enum TRendering : char { RenderOutlines = 'N', RenderFilled = 'J', RenderToolPaths = 'B' };      // PrintFilled of the settings
struct TInk { int penWidth = 1; bool colored = true; };

// The colour that follows from a layer's or a path's own record; else it stays.
int ColorAfter(const TVectorRecord& record, int color)
{
    if (record.kind == KindLayer && record.x >= 0 && record.x < LayerCount) return LayerColor(std::min(OwnLayer(record), HighestLayer));
    return record.kind == KindToolCorner ? ColorIndexOfRecord(record) : color;
}

bool BeginsShape(const TVectorRecord& record)
{
    return record.kind == KindContour || record.kind == KindContour28 || record.kind == KindPenUp || (record.kind == KindPoint && record.z <= PenUpDepth);
}

void DrawShape(const TVectorArray& shape)
{
    for (const auto& point : shape)
        if (&point == shape.data()) WorldMoveTo(point.x, point.y);
        else WorldLineTo(point.x, point.y);
}

bool IsClosed(const TVectorArray& shape)
{
    return shape.size() > 2 && std::hypot(shape.front().x - shape.back().x, shape.front().y - shape.back().y) <= 0.001f;
}

// One polygon through all shapes. What joins them is passed there and back, and so encloses nothing.
void FillShapes(const std::vector<TVectorArray>& shapes, int color)
{
    const auto pixelOf = [](const TVectorRecord& point) {
        constexpr double farAway = 1e6;
        const double x = WorkLeft + (double(point.x) - ViewMinX) * ScaleX, y = WorkBottom - (double(point.y) - ViewMinY) * ScaleY;
        return TPixel{int(std::lround(std::clamp(x, -farAway, farAway))), int(std::lround(std::clamp(y, -farAway, farAway)))};
    };
    std::vector<TPixel> polygon;
    for (const auto& shape : shapes)
        for (const auto& point : shape) polygon.push_back(pixelOf(point));
    for (size_t i = shapes.size(); i-- > 0;) polygon.push_back(pixelOf(shapes[i].front()));
    if (polygon.empty()) return;
    auto& page = DrawingTarget();
    page.SetPen(0, TRop::Copy, 0);                          // no edge
    page.SetBrush(SwapRedBlue(ColorOfIndex(color)));
    page.Polygon(polygon);
}

void DrawRecords(const TVectorArray& records, bool filled, const TInk& ink)
{
    int color = ColorBlack;
    TVectorArray shape;
    std::vector<TVectorArray> closed;
    const auto useColor = [&] {
        SetLineStyle(0, SolidLine, ink.penWidth);
        SetDrawMode(CopyMode, ink.colored ? color : ColorBlack);
    };
    const auto endShape = [&] {
        if (filled && IsClosed(shape)) closed.push_back(std::move(shape));
        else DrawShape(shape);
        shape.clear();
    };
    const auto endColor = [&] {
        endShape();
        FillShapes(closed, ink.colored ? color : ColorBlack);
        closed.clear();
    };
    useColor();
    for (const auto& record : records) {
        if (const int next = ColorAfter(record, color); next != color) {
            endColor();
            color = next;
            useColor();
        }
        if (BeginsShape(record)) endShape();
        if (BeginsShape(record) || record.kind == KindPoint || record.kind == KindLine) shape.push_back(record);
    }
    endColor();
    SetLineStyle(0, SolidLine, 1);
}

void DrawAsSet(const TVectorArray& records, const TViewSettings& settings)
{
    if (settings.PrintFilled != RenderToolPaths)
        return DrawRecords(records, settings.PrintFilled == RenderFilled, {settings.PrintPenWidth, settings.PrintLayerColors == 'J'});
    const auto tool = ReadToolRecord(CurrentLayer);
    DrawVectorArrayWithTool(records, 0, CopyMode, tool, LayerColor(CurrentLayer));
}

// --- a page in place of the screen ---------------------------------------------------------------

// For as long as it lives, everything is drawn on the page, and the work area is the part of it that is given.
class TPageView {
public:
    TPageView(TCanvas& page, const TScreenRegion& region) : target((HideSoftCursor(), page))
    {
        TakePaperColors();
        WorkAreaRegion = region;
        ScreenMaxX = region.x2, ScreenMaxY = region.y2, TopBarHeight = region.y1;
    }
    ~TPageView()
    {
        RestoreViewState(before);
        ResetColorTable();
    }
    TPageView(const TPageView&) = delete;

    void FitViewToBox(const TExtentsRecord& box) const     // as large as it fits, from the lower left corner
    {
        const float size = std::max({(box.max.x - box.min.x) * Height() / Width(), box.max.y - box.min.y, 0.001f});
        Show(box.min.x, box.min.y, std::max(Height() - float(ZoomMargin), 1.0f) / size);
    }
    void CentreBox(const TExtentsRecord& box, float scale) const
    {
        Show((box.min.x + box.max.x - Width() / scale) / 2, (box.min.y + box.max.y - Height() / scale) / 2, scale);
    }
    void Show(float left, float bottom, float scale) const
    {
        ScaleX = ScaleY = scale;
        ViewMinX = left, ViewMaxX = left + Width() / scale;
        ViewMinY = bottom, ViewMaxY = bottom + Height() / scale;
    }

private:
    static float Width() { return float(std::max(WorkRight - WorkLeft, 1)); }
    static float Height() { return float(std::max(WorkBottom - WorkTop, 1)); }

    TViewState before = SaveViewState();
    TDrawOn target;
};

bool HasRecords(std::string_view file) { return VectorRecordCount(file) >= 2; }

// --- paper ---------------------------------------------------------------------------------------

// Modes and choices count from 1 in the dialogs.
struct TPicturePage : TViewSettings {
    int Rendering = 1;
    explicit TPicturePage(const TViewSettings& settings) : TViewSettings(settings)
    {
        Rendering = PrintFilled == RenderFilled ? 2 : PrintFilled == RenderToolPaths ? 3 : 1;
    }
    void Store()
    {
        PrintFilled = "NJB"[Rendering - 1];
        PutParam(ViewBlock, *this);
    }
};

bool EditPrintSettings()
{
    using T = TPicturePage;
    TPicturePage page(GetParam(ViewBlock));
    const TParamDialogOptions options{.Picture = {"PRINTER", 32, 32}};
    if (!EditSettings(page, 756, {
        {755,  &T::PrintFitsPage},
        {3348, &T::Rendering,     Row::Choice({3349, 3350, 3351})},
        {1910, &T::PrintMargin,   Row::Number(-100, 100)},
        {1911, &T::PrintFrame},
        {1912, &T::PrintTitle},
        {3352, &T::PrintPenWidth, Row::Whole(1, 100)},
        {2115, &T::PrintLayerColors},
    }, options)) return false;
    page.Store();
    return true;
}

void DrawFrame(const TViewSettings& settings)
{
    SetLineStyle(0, SolidLine, settings.PrintPenWidth);
    SetDrawMode(CopyMode, ColorBlack);
    DrawWorldRect(PlateExtents);
    SetLineStyle(0, SolidLine, 1);
}

void DrawTitle(float dotsPerMillimetre)                    // "[Name]  {100.000mm x 50.000mm}"
{
    constexpr float height = 2.5f, fromLeft = 2.5f, fromBottom = 5;
    const auto pixels = [&](float millimetres) { return int(std::lround(millimetres * dotsPerMillimetre)); };
    const auto size = [](float low, float high) { return RealToText(0, 3, double(high) - double(low)) + "mm"; };
    const auto text = '[' + ShownPath(CurrentDrawingName()) + "]  {" + size(PlateExtents.min.x, PlateExtents.max.x) + " x "
                    + size(PlateExtents.min.y, PlateExtents.max.y) + '}';
    SetDrawMode(CopyMode, ColorBlack);
    DrawTextSized(WorkLeft + pixels(fromLeft), WorkBottom - pixels(fromBottom), text, 0, pixels(height));
}

// Fine printers have dots that nobody sees: a pen's pixel is that of a page with 300 to the inch.
int PenPixel(const TPrintSheet& sheet) { return std::max(int(std::lround(sheet.dotsPerMillimetre * 25.4f / 300)), 1); }

bool ChoosePrinterForDrawing()
{
    const auto name = FileBaseName(CurrentDrawingName());
    return ChoosePrinter(name.empty() ? ProductName() : name);
}

// True to scale, a page may be too small, and what is missing at its sides is easily overlooked.
bool MayBeCutOff(const TExtentsRecord& printed, const TExtentsRecord& page)
{
    constexpr int largerThanPage = 6954;
    const bool fits = printed.min.x >= page.min.x && printed.min.y >= page.min.y && printed.max.x <= page.max.x && printed.max.y <= page.max.y;
    return fits || AskGoOn({largerThanPage});
}

// Around the middle of the plate.
TExtentsRecord PageOverPlate(const TPrintSheet& sheet, float margin)
{
    const float halfWidth = float(sheet.width) / sheet.dotsPerMillimetre / 2 - margin, halfHeight = float(sheet.height) / sheet.dotsPerMillimetre / 2 - margin;
    const float x = (PlateExtents.min.x + PlateExtents.max.x) / 2, y = (PlateExtents.min.y + PlateExtents.max.y) / 2;
    return {{KindBoxMin, x - halfWidth, y - halfHeight}, {KindBoxMax, x + halfWidth, y + halfHeight}};
}

void SendPage(const TCanvas& page, const TPrintSheet& sheet)
{
    if (!PrintPage(page, sheet)) InfoBox("Printer error!\r\n" + PrinterName());
}

}  // namespace

void PrintDrawing()
{
    if (!HasRecords(SelectionFile) || !EditPrintSettings() || !ChoosePrinterForDrawing()) return;
    auto settings = GetParam(ViewBlock);
    const auto sheet = SheetOfPrinter();
    const auto drawing = ReadVectorFile(SelectionFile);
    const auto printed = settings.PrintFrame == 'J' ? UnionExtents(VectorArrayExtents(drawing), PlateExtents) : VectorArrayExtents(drawing);
    if (settings.PrintFitsPage != 'J' && !MayBeCutOff(printed, PageOverPlate(sheet, settings.PrintMargin))) return;
    PrintStatusLine(-1, GetProgramText(756), 261, 12);
    settings.PrintPenWidth = int16_t(settings.PrintPenWidth * PenPixel(sheet));
    TCanvas page(sheet.width, sheet.height);
    const int margin = int(std::lround(settings.PrintMargin * sheet.dotsPerMillimetre));
    {
        const TPageView view(page, {false, margin, margin, sheet.width - margin, sheet.height - margin});
        const auto& plate = PlateExtents;
        const float airX = (plate.max.x - plate.min.x) / 100, airY = (plate.max.y - plate.min.y) / 100;
        if (settings.PrintFitsPage != 'J') view.CentreBox(plate, sheet.dotsPerMillimetre);
        else view.FitViewToBox({{KindBoxMin, plate.min.x - airX, plate.min.y - airY}, {KindBoxMax, plate.max.x + airX, plate.max.y + airY}});
        DrawAsSet(drawing, settings);
        if (settings.PrintFrame == 'J') DrawFrame(settings);
        if (settings.PrintTitle != 'N') DrawTitle(sheet.dotsPerMillimetre);
    }
    SendPage(page, sheet);
    ClearStatusLine();
}

void PrintFilePlain(std::string_view file, bool repeat)
{
    if (!HasRecords(file)) return;
    if (!repeat && !ChoosePrinterForDrawing()) return void(ErrorCode = ErrorAborted);
    const auto sheet = SheetOfPrinter();
    const auto records = ReadVectorFile(file);
    const float width = float(sheet.width) / sheet.dotsPerMillimetre, height = float(sheet.height) / sheet.dotsPerMillimetre;
    const TExtentsRecord fromZero{{KindBoxMin, 0, 0}, {KindBoxMax, width, height}};
    if (!MayBeCutOff(VectorArrayExtents(records), fromZero)) return void(ErrorCode = ErrorAborted);
    TCanvas page(sheet.width, sheet.height);
    {
        const TPageView view(page, {false, 0, 0, sheet.width - 1, sheet.height - 1});
        view.Show(0, 0, sheet.dotsPerMillimetre);
        DrawRecords(records, false, {.penWidth = PenPixel(sheet)});
    }
    SendPage(page, sheet);
}

// --- pictures ------------------------------------------------------------------------------------

static bool EditPictureSettings(bool jpeg)
{
    using T = TPicturePage;
    TPicturePage page(GetParam(ViewBlock));
    const TDialogPicture none;
    if (!EditSettings(page, 3476, {
        {3348, &T::Rendering,      Row::Choice({3349, 3350, 3351})},
        {3352, &T::PrintPenWidth,  Row::Whole(1, 100)},
        {3477, &T::PictureWidth,   Row::Whole(10, 10000)},
        {3478, &T::PictureHeight,  Row::Whole(10, 10000)},
        {3479, &T::PictureQuality, Row::Whole(1, 100), none, jpeg},
    })) return Fail(ErrorAborted);
    page.Store();
    return true;
}

void ExportPicture(std::string_view file)
{
    constexpr int pictures = 21;
    if (!HasRecords(file)) return;
    const auto name = RunFileDialog(GetParam(OutputFolderBlock).str(), "", pictures, SaveAs);
    if (name.empty()) return;
    PutParam(OutputFolderBlock, TText<255>(ExtractFileFolder(name)));
    ClearStatusLine();
    const auto extension = UpperCaseGerman(ExtractFilePart(name, 'E'));
    if (extension != ".BMP" && extension != ".GIF" && extension != ".JPG") return ErrorBox(1091);
    PrintStatusLine(-1, GetProgramText(193, -8) + " Bitmap " + extension.substr(1));
    if (!EditPictureSettings(extension == ".JPG")) return;

    const auto settings = GetParam(ViewBlock);
    TCanvas picture(settings.PictureWidth, settings.PictureHeight);
    {
        const TPageView view(picture, {false, 0, 0, settings.PictureWidth - 1, settings.PictureHeight - 1});       // the plate's lower edge is a row, too
        view.FitViewToBox(PlateExtents);
        DrawAsSet(ReadVectorFile(file), settings);
    }
    SaveDrawingBitmap(name, settings.PictureQuality, picture);
}

// --- plotters ------------------------------------------------------------------------------------

void SpoolPlotFile(std::string_view file)
{
    const auto printer = GetParam(PlotterBlock).Printer.str();
    if (PrintRawFile(file, printer)) return;
    InfoBox("Printer error!\r\n" + printer);
    ErrorCode = ErrorAborted;                 // the user knows
}

bool ChooseRolandPrinter()
{
    if (!ChoosePrinter(ProductName())) return false;
    auto settings = GetParam(PlotterBlock);
    if (PrinterName().starts_with("Roland")) settings.Printer = PrinterName();
    PutParam(PlotterBlock, settings);
    return true;
}
