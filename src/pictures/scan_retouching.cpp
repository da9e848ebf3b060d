#include "pictures/scan_retouching.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "edit/rubber_band.h"
#include "pictures/raster_passes.h"
#include "pictures/scan_view.h"
#include "platform/window.h"
#include "services/current_command.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

namespace {

// The view stays, unless the picture has another size afterwards.
void ChangeScan(auto change)
{
    auto raster = ReadScanRaster();
    if (raster.Height() == 0) return;
    const TPixel size{raster.Width(), raster.Height()};
    change(raster);
    StoreScanRaster(raster);
    if (size == TPixel{raster.Width(), raster.Height()}) RedrawScanView();
    else FitScanToView();
}

// --- what the user points at ---------------------------------------------------------------------

bool ConfirmedByClick()
{
    constexpr int leftRunsRightCancels = 56;
    PrintStatusLine(-1, GetProgramText(leftRunsRightCancels));
    WaitMouseRelease();
    WaitForMouseButton();
    return MouseState() == MouseLeft;
}

void SnapToScanPixel(TVectorRecord2D& point)
{
    const auto settings = LoadScanSettings();
    const auto snapped = ScanPixelToWorld(settings, WorldToScanPixel(settings, point.x, point.y));
    point.x = snapped.x;
    point.y = snapped.y;
}

// The rectangle stays drawn until the view is. Empty: none.
TRect PickScanRectangle()
{
    const auto box = PickRectangle(SnapToScanPixel);
    if (!box) return {};
    const auto settings = LoadScanSettings();
    const TPixel low = WorldToScanPixel(settings, box->min.x, box->min.y), high = WorldToScanPixel(settings, box->max.x, box->max.y);
    return {low.x, high.y, high.x, low.y};
}

TVectorArray PolygonLines(const TScanSettings& settings, std::span<const TPixel> corners)
{
    TVectorArray lines;
    for (const TPixel corner : corners) lines.push_back(ScanPixelToWorld(settings, corner));
    if (corners.size() > 2) lines.push_back(lines.front());
    if (!lines.empty()) lines.front().kind = KindContour;
    return lines;
}

std::vector<TPixel> InputScanPolygon(const TScanSettings& settings, TRubberBand& band)
{
    constexpr int prompt = 4751;
    PrintStatusLine(-1, GetProgramText(prompt));
    std::vector<TPixel> corners;
    do {
        WaitMouseRelease();
        corners.emplace_back();               // follows the cursor until it is clicked
        do {
            TrackCursor();
            corners.back() = WorldToScanPixel(settings, CursorWorldPos.x, CursorWorldPos.y);
            band.Show(PolygonLines(settings, corners));
        } while (MouseState() == MouseNone);
    } while (MouseState() == MouseLeft);
    corners.pop_back();
    band.Show(PolygonLines(settings, corners));
    return corners;
}

// --- the pen -------------------------------------------------------------------------------------

bool PointerInWorkArea() { return MouseX >= WorkLeft && MouseX <= WorkRight && MouseY >= WorkTop && MouseY <= WorkBottom; }

class TPixelPen {
public:
    void Run();

private:
    TPixel PixelUnderPointer() const;
    void Paint(TPixel pixel, bool ink);
    void Store();
    void ShowCross(TPixel pixel);
    bool ClickEnds() const;

    const TScanSettings settings = LoadScanSettings();
    TBitRaster raster = ReadScanRaster();
    bool changed = false;
    TRubberBand cross;
};

TPixel TPixelPen::PixelUnderPointer() const
{
    const auto pixels = [&](double length) { return int(std::clamp<double>(std::floor(length / ScanPixelSize(settings)), -1, LongestScanSide)); };
    return {pixels(CursorWorldPos.x), raster.Height() - 1 - pixels(CursorWorldPos.y)};
}

void TPixelPen::Paint(TPixel pixel, bool ink)
{
    if (!raster.Contains(pixel.x, pixel.y) || raster.At(pixel.x, pixel.y) == ink) return;
    raster.Set(pixel.x, pixel.y, ink);
    changed = true;
    Beep();
    cross.Hide();
    const auto from = ScanPixelToWorld(settings, pixel), to = ScanPixelToWorld(settings, {pixel.x + 1, pixel.y + 1});
    const TPixel first = WorldToScreen(from.x, from.y), end = WorldToScreen(to.x, to.y);
    HideSoftCursor();
    FillRectRGB(std::max(first.x, WorkLeft), std::max(first.y, WorkTop), std::clamp(end.x - 1, std::min(first.x, WorkRight), WorkRight),
                std::clamp(end.y - 1, std::min(first.y, WorkBottom), WorkBottom), ink ? ScanInkColor : ScanPaperColor);
}

void TPixelPen::Store()
{
    if (std::exchange(changed, false)) StoreScanRaster(raster);
}

// Over the picture it takes the cursor's place, and jumps from pixel to pixel.
void TPixelPen::ShowCross(TPixel pixel)
{
    constexpr float armOnScreen = 30;
    const bool inside = raster.Contains(pixel.x, pixel.y) && PointerInWorkArea();
    if (const uint8_t kind = inside ? CursorNone : CursorCrosshair; kind != CursorKind) {
        HideSoftCursor();
        CursorKind = kind;
    }
    if (!inside) return cross.Hide();
    const auto corner = ScanPixelToWorld(settings, pixel);
    const float half = ScanPixelSize(settings) / 2, x = corner.x + half, y = corner.y - half, gap = half + 1 / ScaleX, arm = half + armOnScreen / ScaleX;
    TVectorArray arms;
    for (const auto& [dx, dy] : {std::pair{1.0f, 0.0f}, {-1, 0}, {0, 1}, {0, -1}})
        arms.insert(arms.end(), {{KindContour, x + dx * gap, y + dy * gap}, {KindPoint, x + dx * arm, y + dy * arm}});
    cross.Show(arms);
}

bool TPixelPen::ClickEnds() const
{
    constexpr int margin = 20;
    const auto corner = ScanPixelToWorld(settings, {raster.Width(), raster.Height()});
    const TPixel lowerRight = WorldToScreen(corner.x, corner.y);
    return !PointerInWorkArea() || MouseX > lowerRight.x + margin || MouseY > lowerRight.y + margin;
}

void TPixelPen::Run()
{
    constexpr int hint = 4752;
    std::optional<TPixel> shown;
    WaitMouseRelease();
    for (;;) {
        TrackCursor();
        const int button = MouseState();
        const bool endingKey = ExtendedKeyFlag ? LastKey == KeyF1 : LastKey == KeyEscape;
        if (endingKey || CloseRequested || (button != MouseNone && ClickEnds())) break;
        const TPixel pixel = PixelUnderPointer();
        if (button == MouseLeft || button == MouseRight) Paint(pixel, button == MouseLeft);
        else Store();                         // a zoom draws from the file
        ShowCross(pixel);
        if (std::exchange(shown, pixel) != pixel) PrintStatusLine(-1, GetProgramText(hint) + "    X=" + IntToText(pixel.x, 5) + "  Y=" + IntToText(pixel.y, 5));
    }
    Store();
}

}  // namespace

void ScanPixelPen()
{
    const auto cursor = CursorKind;
    TPixelPen().Run();
    HideSoftCursor();
    CursorKind = cursor;
    RedrawScanView();
}

void ScanRectangleCommand(TInkChange change)
{
    const TRect area = PickScanRectangle();
    if (area.Empty() || !ConfirmedByClick()) return RedrawScanView();
    ChangeScan([&](TBitRaster& raster) { raster.Fill(area, change); });
}

void ScanPolygonMaskCommand(TInkChange change)
{
    TRubberBand band;
    const auto corners = InputScanPolygon(LoadScanSettings(), band);
    if (corners.size() < 3 || CloseRequested || !ConfirmedByClick()) return;
    band.Hide();
    ChangeScan([&](TBitRaster& raster) { raster.FillPolygon(corners, change); });
}

void ScanCrop()
{
    constexpr int takeIt = 44;
    const TRect area = PickScanRectangle();
    if (area.Empty() || !AskYesNoText(takeIt)) return RedrawScanView();
    ChangeScan([&](TBitRaster& raster) { raster = CropScanRaster(raster, area); });
}

void ScanInvertCommand()
{
    constexpr int question = 63;
    if (AskYesNoText(question)) ChangeScan([](TBitRaster& raster) { raster.Fill({0, 0, raster.Width(), raster.Height()}, InkInvert); });
}

void ScanPassCommand(TBitRaster (*pass)(const TBitRaster&))
{
    constexpr int question = 41;
    if (AskYesNoText(question)) ChangeScan([=](TBitRaster& raster) { raster = pass(raster); });
}

void SkeletonizeScanCommand()
{
    constexpr int prompt = 290, passNumber = 291, mostPasses = 10;
    int passes = 1;
    if (AskIntInStatusLine(GetProgramText(prompt), passes, mostPasses, 1) == LeaveCancel) return;
    ChangeScan([=](TBitRaster& raster) {
        for (int pass = 1; pass <= passes; pass++) {
            PrintStatusLine(-1, GetProgramText(passNumber) + IntToText(pass) + '/' + IntToText(passes));
            raster = ThinScanRasterPass(raster);
        }
    });
}

void ScanSmoothingMenu()
{
    constexpr int tooLarge = 65;
    constexpr int64_t mostPixels = 2'000'000'000;
    enum TChoice { Smooth = 1, Double = 2 };  // the third entry is both
    auto menu = MenuAtCursor(2513);
    menu.Entries = {{GetProgramText(2513), "BAHNGLAE"}, {GetProgramText(2514), "ScanVerdick"}, {GetProgramText(2515), "BAHNGLAE"}};
    const int chosen = ShowPopupMenu(menu);
    if (chosen <= 0) return;
    const auto settings = LoadScanSettings();
    const int64_t width = 2 * int64_t(settings.ScanWidth), height = 2 * int64_t(settings.ScanHeight);
    if ((chosen & Double) && (std::max(width, height) > LongestScanSide || width * height > mostPixels)) return ErrorBox(tooLarge);
    ChangeScan([=](TBitRaster& raster) {
        if (chosen & Double) raster = DoubleScanRaster(raster);
        if (chosen & Smooth) raster = ScanSmoothPass(std::move(raster));
    });
}
