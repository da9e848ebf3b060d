#include "relief/relief_info.h"

#include "platform/text.h"
#include "relief/panel_labels.h"
#include "relief/parallel_rows.h"
#include "relief/relief_settings.h"
#include "relief/work_files.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/choice_field.h"
#include "ui/widgets/popup_window.h"

namespace {

constexpr int TextReliefInfo = 4432, TextNone = 1409, TitleHeight = 30, LineHeight = 16;

using TInfoPairs = std::vector<TInfoPair>;

std::string Number(double value) { return RealToText(0, 3, value); }
std::string Rounded(double value) { return Number(RoundToDecimals(float(value), 2)); }

struct TReliefFacts { TInfoPair name, cells, size, spacing, heights; };

TReliefHeader HeaderIfThere() { return ReliefFileHasData(ReliefFileName) ? ReadCurrentReliefHeader() : TReliefHeader{}; }

TReliefFacts FactsOfRelief(const TReliefHeader& h = HeaderIfThere())
{
    const auto fact = [&](int label, const std::string& value) { return TInfoPair{GetProgramText(label), h.Rows > 0 ? value : "-"}; };
    return {
        fact(697, h.Name.str()),
        fact(4457, IntToText(h.Columns) + " x " + IntToText(h.Rows)),
        fact(252, Rounded(h.SpacingX * float(h.Columns - 1)) + " x " + Rounded(h.SpacingY * float(h.Rows - 1))),
        fact(574, Number(h.SpacingX) + (Number(h.SpacingX) == Number(h.SpacingY) ? "" : " x " + Number(h.SpacingY))),
        fact(14, Rounded(HeightOfRaw(h, h.RawMin)) + " .. " + Rounded(HeightOfRaw(h, h.RawMax))),
    };
}

void DrawPairs(int x1, int x2, int y, const TInfoPairs& pairs)
{
    SetDrawMode(CopyMode, ColorBlack);
    for (const auto& [label, value] : pairs) {
        DrawTextSmall(x1 + 6, y, label);
        DrawTextRightAligned(x2 - 6, y, FitTextToWidth(value, x2 - x1 - 50));
        y += LineHeight;
    }
}

TPopupWindowRecord InfoWindow;

void DrawInfoWindow(const TReliefFacts& facts)
{
    DrawWindowBoxStd(InfoWindow.X1, InfoWindow.Y1, InfoWindow.X2, InfoWindow.Y2, GetProgramText(TextReliefInfo) + " (mm)");
    DrawPairs(InfoWindow.X1 + 2, InfoWindow.X2 - 2, InfoWindow.Y1 + TitleHeight, {facts.name, facts.cells, facts.size, facts.spacing, facts.heights});
}

struct TContourCounts { int closed = 0, open = 0; };

TContourCounts CountContours(std::string_view file)
{
    const auto records = FileThere(file) ? ReadVectorFile(file) : TVectorArray();
    TContourCounts counts;
    const auto starts = [](const TVectorRecord& r) { return r.kind == KindContour; };
    for (auto start = std::ranges::find_if(records, starts); start != records.end();) {
        const auto end = std::find_if(start + 1, records.end(), starts);
        (end - start > 2 && SamePoint(*start, *(end - 1)) ? counts.closed : counts.open)++;
        start = end;
    }
    return counts;
}

}  // namespace

void ShowReliefInfo()
{
    constexpr int lowestScreen = 614, lines = 4;
    if (ScreenMaxY <= lowestScreen) return;
    const auto facts = FactsOfRelief();
    const int top = ScreenMaxY - TitleHeight - lines * LineHeight - 4;
    HideSoftCursor();
    DrawInfoPanel(SidePanelX + 1, top, ScreenMaxX, GetProgramText(697) + ", Layer " + IntToText(ReliefObjectLayer), ScreenMaxY);
    DrawPairs(SidePanelX + 1, ScreenMaxX, top + TitleHeight, {facts.size, facts.heights, facts.spacing, facts.cells});
}

void ShowReliefEntryInfo()
{
    auto facts = FactsOfRelief();
    if (!ReliefFileHasData(ReliefFileName)) facts.cells.Value = GetProgramText(TextNone);
    const auto [closed, open] = CountContours(ParkedFile);
    ShowInfoPairs({facts.cells, facts.size, facts.heights,
                   {GetProgramText(2046), GetProgramText(ProjectionOn() ? 336 : 337)},
                   {GetProgramText(6709), IntToText(closed + open)},
                   {GetProgramText(196), IntToText(closed)},
                   {GetProgramText(197), IntToText(open)}});
}

void OpenReliefInfoWindow() { OpenReliefInfoWindow(HeaderIfThere()); }

void OpenReliefInfoWindow(const TReliefHeader& other)
{
    constexpr int width = 230, lines = 5;
    CloseReliefInfoWindow();
    InfoWindow.X1 = WorkLeft + 8;
    InfoWindow.X2 = InfoWindow.X1 + width;
    InfoWindow.Y1 = WorkTop + 8;
    InfoWindow.Y2 = InfoWindow.Y1 + TitleHeight + lines * LineHeight + 6;
    HideSoftCursor();
    const auto draw = [facts = FactsOfRelief(other)] { DrawInfoWindow(facts); };
    OpenPopupWindowSlot(draw, InfoWindow);
    draw();
}

void CloseReliefInfoWindow()
{
    HideSoftCursor();
    ClosePopupWindowSlot(InfoWindow);
}

void ShowReliefInfoWindow()
{
    if (!RequireReliefCells()) return;
    OpenReliefInfoWindow();
    WaitMouseRelease();
    WaitForInput();
    CloseReliefInfoWindow();
}

TReliefMeasures MeasureRelief(const TReliefGrid& grid)
{
    const double dx = grid.header.SpacingX, dy = grid.header.SpacingY, dz = grid.header.ZFactor;
    const auto triangle = [&](int alongX, int alongY) { return std::hypot(alongX * dz * dy, alongY * dz * dx, dx * dy) / 2; };
    std::vector<TReliefMeasures> ofRows(grid.rows());
    ForEachRow(grid.rows(), [&](int row) {
        auto& sum = ofRows[row];
        for (int column = 0; column < grid.columns(); column++) {
            const int cell = grid.at(row, column);
            if (cell > EmptyCell) sum.volume += (cell - grid.header.RawMin) * dz * dx * dy;
            if (row == 0 || column == 0) continue;
            const int left = grid.at(row, column - 1), below = grid.at(row - 1, column), opposite = grid.at(row - 1, column - 1);
            if (std::min({cell, left, below, opposite}) <= EmptyCell) continue;
            sum.area += triangle(cell - left, cell - below) + triangle(below - opposite, left - opposite);
        }
    });
    TReliefMeasures all;
    for (const auto& row : ofRows) all = {all.volume + row.volume, all.area + row.area};
    return all;
}

void ShowReliefVolumeArea()
{
    if (!RequireReliefCells()) return;
    auto grid = LoadReliefGrid(ReliefFileName);
    if (grid.empty()) return;
    UpdateGridRange(grid);
    const auto [volume, area] = MeasureRelief(grid);
    InfoBox(GetProgramText(1734) + ": " + RealToText(1, 1, volume) + std::string(" mm³\r\n"_t) +
            GetProgramText(4433) + ": " + RealToText(1, 1, area) + std::string(" mm²"_t));
}
