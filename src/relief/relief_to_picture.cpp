#include "relief/relief_to_picture.h"

#include <unordered_map>

#include "platform/picture.h"
#include "relief/dialog/panel.h"
#include "relief/picture_converter.h"
#include "relief/picture_to_relief.h"
#include "relief/work_files.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "ui/drawing.h"
#include "ui/palettes.h"
#include "ui/pictures.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/spin_box.h"
#include "ui/work_area.h"
#include "ui/world_view.h"
#include "vectorops/profiles/section_profiles.h"

namespace {

constexpr float Inch = 25.4f;
constexpr int ByExtension = 0;                // a kind of the file dialog

int HeightAbove(const TReliefHeader& h, int cell) { return std::clamp(cell - h.RawMin, 0, std::max(h.RawMax - h.RawMin, 0)); }
int RangeOf(const TReliefHeader& h) { return std::max(h.RawMax - h.RawMin, 1); }
uint8_t ByteOfCell(const TReliefHeader& h, int cell) { return uint8_t(HeightAbove(h, cell) * 255 / RangeOf(h)); }

TPicture HeightPicture(const TReliefGrid& grid, int bits)
{
    const auto& h = grid.header;
    TPicture picture{.width = grid.columns(), .height = grid.rows(), .bits = bits, .dotsPerInch = Inch / h.SpacingX, .dotsPerInchY = Inch / h.SpacingY};
    picture.pixels.reserve(grid.cells.size() * size_t(bits / 8));
    for (int row = grid.rows() - 1; row >= 0; row--)
        for (const int16_t cell : grid.row(row)) {
            const long sample = bits == 8 ? ByteOfCell(h, cell) : std::lround(HeightAbove(h, cell) * 65535.0 / RangeOf(h));
            for (int shift = 0; shift < bits; shift += 8) picture.pixels.push_back(uint8_t(sample >> shift));
        }
    return picture;
}

bool Save(std::string_view file, const TPicture& picture)
{
    constexpr int quality = 90;
    if (SavePicture(file, picture, quality)) return true;
    ErrorBox(MessageShortWrite);
    return Fail(ErrorAborted);
}

#pragma pack(push, 1)
struct TTiffEntry {
    uint16_t tag, type;
    uint32_t count = 1, value;
};
#pragma pack(pop)
static_assert(sizeof(TTiffEntry) == 12);

void ExportRelief(std::string_view extension, bool (*write)(const TReliefGrid&, std::string_view file))
{
    if (!RequireReliefCells()) return;
    const auto file = AskPictureFile(ByExtension, extension, SaveAs);
    auto grid = file.empty() ? TReliefGrid() : LoadReliefGridAsWork(ReliefFileName);
    UpdateGridRange(grid);
    if (!grid.empty()) write(grid, file);
}

TPicture ScreenInPaletteColors(TRect part)
{
    TPicture picture{.width = part.Width(), .height = part.Height(), .bits = 8, .dotsPerInch = 300};
    for (int index = 0; index < 256; index++) {
        const auto color = GetPaletteRGB(index);
        picture.palette.push_back(uint32_t(color.red << 16 | color.green << 8 | color.blue));
    }
    std::unordered_map<uint32_t, uint8_t> nearest;
    for (int y = part.top; y < part.bottom; y++)
        for (int x = part.left; x < part.right; x++) {
            const auto [known, isNew] = nearest.try_emplace(DrawingTarget().PixelAt(x, y));
            if (isNew) known->second = uint8_t(PixelColorIndex(x, y));
            picture.pixels.push_back(known->second);
        }
    return picture;
}

// Taken before the dialog covers it.
void SaveScreenPart(TRect part)
{
    part = Intersection(part, {WorkLeft, WorkTop, WorkRight, WorkBottom});
    if (part.Width() < 2 || part.Height() < 2) return ErrorBox(MessageNothingThere);
    HideSoftCursor();
    const auto picture = ScreenInPaletteColors(part);
    const auto file = AskPictureFile(ByExtension, ".BMP", SaveAs);
    if (!file.empty()) Save(file, picture);
}

void SavePlateOnScreen()
{
    const auto from = WorldToScreen(PlateExtents.min.x, PlateExtents.max.y), to = WorldToScreen(PlateExtents.max.x, PlateExtents.min.y);
    SaveScreenPart({from.x, from.y, to.x + 1, to.y + 1});
}

void DrawShadeProfile(const TPopupWindowRecord& window, float start, float end)
{
    DrawWindowBox(window.X1, window.Y1, window.X2, window.Y2, " ", BoxList);
    DrawProfile(BuildArcProfile(SectionMirror, {.startAngle = end - 90, .endAngle = start}).points,
                {true, window.X1 + 4, window.Y1 + 28, window.X2 - 4, window.Y2 - 4});
}

}  // namespace

bool WriteReliefBitmap(const TReliefGrid& grid, std::string_view file)
{
    auto picture = HeightPicture(grid, 8);
    for (const TColor color : PictureColorTable()) picture.palette.push_back(SwapRedBlue(color));
    return Save(file, picture);
}

bool WriteReliefPcx(const TReliefGrid& grid, std::string_view file)
{
    const auto& h = grid.header;
    const auto dots = [](float spacing) { return NearestWithin(Inch / spacing, 0, UINT16_MAX); };
    const int rowBytes = grid.columns() + 1;
    std::vector<uint8_t> pixels;
    pixels.reserve(size_t(grid.rows()) * size_t(rowBytes));
    for (int row = grid.rows() - 1; row >= 0; row--) {
        for (const int16_t cell : grid.row(row)) pixels.push_back(ByteOfCell(h, cell));
        pixels.push_back(0);
    }
    return WriteWholeFile(file, GreyPcx(pixels, rowBytes, dots(h.SpacingX), dots(h.SpacingY)));
}

bool WriteReliefTiff(const TReliefGrid& grid, std::string_view file)
{
    enum : uint16_t { Short = 3, Long = 4, Rational = 5 };
    constexpr uint32_t resolutionsAt = 122, samplesAt = 138, denominator = 10000, centimetres = 3;
    const auto& h = grid.header;
    const TTiffEntry entries[] = {
        {256, Long, 1, h.Columns}, {257, Long, 1, h.Rows},
        {258, Short, 1, 16}, {259, Short, 1, 1}, {262, Short, 1, 1},     // bits, no compression, black is 0
        {273, Long, 1, samplesAt}, {296, Short, 1, centimetres},
        {282, Rational, 1, resolutionsAt}, {283, Rational, 1, resolutionsAt + 8},
    };
    auto out = WriteNewFile(file);
    Put(out, std::string_view("II*\0\x08\0\0\0", 8));
    Put(out, uint16_t(std::size(entries)));
    Put(out, entries);
    Put(out, uint32_t(0));                    // no further picture
    for (const double spacing : {h.SpacingX, h.SpacingY}) {
        Put(out, uint32_t(NearestWithin(10 / spacing * denominator, 1, INT32_MAX)));
        Put(out, denominator);
    }
    const auto samples = HeightPicture(grid, 16).pixels;
    Put(out, std::string_view(reinterpret_cast<const char*>(samples.data()), samples.size()));
    return FinishFile(out);
}

bool ReliefToTiff(const TReliefGrid& grid, std::string_view file)
{
    return (ImageConvertPresent() && WriteTiffViaConverter(HeightPicture(grid, 16), file)) || WriteReliefTiff(grid, file);
}

void ExportReliefBmp() { ExportRelief(".BMP", WriteReliefBitmap); }
void ExportReliefPicture() { ExportRelief(".JPG", WriteReliefBitmap); }
void ExportReliefPcx() { ExportRelief(".PCX", WriteReliefPcx); }
void ExportReliefTiff16() { ExportRelief(".TIF", ReliefToTiff); }

void WorkFrameMenu()
{
    RunOperationMenu(UndimmedMenu(3342), {
        {3343, "_ARBEITSRAHMEN", SavePlateOnScreen},
        {3344, "GRENZEN", [] { SaveScreenPart({WorkLeft, WorkTop, WorkRight, WorkBottom}); }},
    });
}

void GreyWeightDialog()
{
    constexpr int menuBelowTop = 160, valueRow = 14;
    float start = 45, end = 45;
    const auto weight = [](const char* name, float share, void (*set)(float)) {
        const auto edit = [=] {
            float percent = std::round(share * 100);
            if (AskRealValue(name, valueRow, percent, 0, 100, 1) != LeaveCancel) set(percent / 100);
        };
        return TOperation{name + (": " + RealToText(0, 0, share * 100)) + "%", "PaletteAusw", edit};
    };
    const auto angle = [](const char* name, float& value) {
        return TOperation{name + (": " + RealToText(0, 0, value)), "AnzeigWi", [name, &value] { AskRealValue(name, valueRow, value, 0, 90, 1); }};
    };
    TPopupWindowRecord window;
    OpenRightPanelWindow(2, window);
    for (bool accepted = false; !accepted;) {
        DrawShadeProfile(window, start, end);
        accepted |= RunOperationMenu(UndimmedMenu("Colour / shade", {ScreenMaxX, WorkTop + menuBelowTop}), {
            weight("Red", GreyWeights.red, SetRedWeight),
            weight("Green", GreyWeights.green, SetGreenWeight),
            weight("Blue", GreyWeights.blue, SetBlueWeight),
            {"Standard colour", "PaletteAusw", ResetGreyWeights},
            angle("Shade start", start),
            angle("Shade end", end),
            {787, "OK", [&] { accepted = true; }},
        }) < 1;
    }
}
