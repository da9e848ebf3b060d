#include "relief/panel_labels.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "edit/rubber_band.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/file_changes.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

// --- two contours in one file --------------------------------------------------------------------

namespace {

constexpr float SeparatorDepth = -10001;                   // of the record that begins the second one

}  // namespace

bool ClearFirstRecordZ()
{
    auto records = ReadVectors(SelectionFile);
    if (!records || records->empty()) return false;
    records->front().z = 0;
    return WriteVectorFile(SelectionFile, *records);
}

bool AppendWithSeparator(std::string_view target, std::string_view source)
{
    auto records = ReadVectors(source);
    if (!records || records->empty()) return false;
    records->front().kind = KindPoint;
    records->front().z = SeparatorDepth;
    return AppendVectorFile(target, *records) && ConvertPenUpMarkers(SelectionFile, ContoursToOneGroup);
}

bool SplitAtSeparator(std::string_view source, std::string_view target)
{
    const auto records = ReadVectors(source);
    if (!records) return false;
    const auto separator = std::ranges::find_if(*records, [](const TVectorRecord& r) { return r.z == SeparatorDepth; });
    TVectorArray appended(separator, records->end());
    for (auto& r : appended)
        if (r.z == SeparatorDepth || r.z == PenUpDepth) r = {KindContour, r.x, r.y, 0};
    return WriteVectorFile(target, appended) && WriteVectorFile(source, {records->begin(), separator});
}

// --- measuring -----------------------------------------------------------------------------------

namespace {

void XorLine(const TVectorRecord& from, const TVectorRecord& to)
{
    HideSoftCursor();
    SetDrawMode(XorMode, XorColor);
    WorldMoveTo(from.x, from.y);
    WorldLineTo(to.x, to.y);
    SetCopyMode();
}

void MarkPoint(const TVectorRecord& point)
{
    constexpr int plus = 2, colour = 12;
    SetDrawMode(CopyMode, colour);
    DrawPointMarker(plus, point.x, point.y);
}

TVectorRecord PointUnderCursor() { return {KindPoint, CursorWorldPos.x, CursorWorldPos.y, 0}; }

}  // namespace

float MeasureDistance()
{
    const auto picked = AskPoint("Position 1 :");
    if (picked.kind != KindPoint) return 0;
    const TVectorRecord from{KindPoint, picked.x, picked.y, 0};
    MarkPoint(from);
    auto to = PointUnderCursor();
    size_t width = 0;
    const TFreshInput fresh;
    XorLine(from, to);
    while (MouseState() == MouseNone && UiInterrupt == 0) {
        TrackCursor();
        const auto now = PointUnderCursor();
        if (now.x == to.x && now.y == to.y) continue;
        XorLine(from, to);
        XorLine(from, to = now);
        const auto text = MeasureLineText(from, to);
        width = std::max(width, text.size());              // covers a longer one from before
        DrawLabelAtCell(1, 2, PadRight(text, int(width)), ColorBlack, ColorWhite);
    }
    XorLine(from, to);
    const bool taken = MouseState() == MouseLeft;
    if (taken) MarkPoint(to);
    RestoreButtonBar();
    return taken ? PointDistance(from, to) : 0;
}

// --- texts ---------------------------------------------------------------------------------------

void DrawLabelAtCell(int column, int row, std::string_view text, int textColour, int background)
{
    if (text.empty()) return;
    const int x = column * 8, y = row * 16;
    FillRectRGB(x, y + 4, x + int(text.size()) * 8 - 1, y + 15, background == ColorLightGrey ? ColorScheme.Highlight : ColorOfIndex(background));
    SetPenColor(textColour);
    DrawTextDialogFont(x, y + 5, text);
}

void DrawTextSmall(int x, int y, std::string_view text) { DrawTextSized(x, y, text, 6, 13); }
void DrawTextRightAligned(int x, int y, std::string_view text) { DrawTextSmall(x - TextWidthSized(text, 6, 13), y, text); }

void DrawInfoPanel(int x1, int y1, int x2, std::string_view title, int y2)
{
    FillRectRGB(x1, y1, x2, y2, ColorScheme.Panel);
    DrawRaisedFrame(x1, y1, x2, y2);
    DrawCaptionBar(x1, y1, x2, y1 + 25, CaptionGrey, title);
}

void ShowFileMessage(std::string_view file) { InfoBox(GetProgramText(1704) + ' ' + std::string(file) + ' ' + GetProgramText(1809)); }
std::string BooleanText(int value) { return value == 0 || value == 1 ? TrimLeadingBlanks(GetProgramText(value == 1 ? 100 : 101)) : ""; }

std::string FormatThousands(int32_t count)
{
    auto text = std::to_string(count);
    for (int place = int(text.size()) - 3; place > 0; place -= 3) text.insert(size_t(place), 1, '.');
    return text;
}

// --- rows of cells -------------------------------------------------------------------------------

void AddOutlineFrame(TVectorArray& outline, const TExtentsRecord& relief, float rowSpacing)
{
    const float bottom = relief.min.y - 0.2f * rowSpacing, top = relief.max.y + 0.2f * rowSpacing;       // no row runs along its edge
    outline.insert(outline.end(), {
        {KindContour, relief.min.x, bottom, 0}, {KindPoint, relief.max.x, bottom, 0}, {KindPoint, relief.max.x, top, 0},
        {KindPoint, relief.min.x, top, 0}, {KindPoint, relief.min.x, bottom, 0},
    });
}

void FillBetweenCrossings(const TCellRow& row, std::vector<float> crossings, int16_t value)
{
    std::ranges::sort(crossings, std::greater{});
    for (size_t i = 0; i + 1 < crossings.size(); i += 2) FillRowSpan(row, crossings[i + 1], crossings[i], value);
}

void FillRowSpan(const TCellRow& row, float x1, float x2, int16_t value)
{
    const auto column = [&](float x) { return std::nearbyint((double(x) - row.origin) / row.spacing); };
    const double first = std::max(column(std::min(x1, x2)), 0.0), last = std::min(column(std::max(x1, x2)), double(row.cells.size()) - 1);
    if (!(first <= last)) return;
    for (int i = int(first); i <= last; i++) row.cells[size_t(i)] = value;
}
