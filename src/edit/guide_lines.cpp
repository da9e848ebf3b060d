#include "edit/guide_lines.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "edit/point_input.h"
#include "edit/rubber_band.h"
#include "screen/command_input.h"
#include "services/current_command.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/view_marks.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

constinit int SnapCatchValue = SnapCurrentLayer;

namespace {

constexpr float GuideReach = 10;              // pixels
constexpr size_t MostGuides = 50;             // of each kind
constexpr int ColorGuide = 1;

struct TGuides {
    std::vector<float> vertical, horizontal;
    bool shown = false, snapping = false;
    std::vector<float>& lines(bool isVertical) { return isVertical ? vertical : horizontal; }
};

TGuides ReadGuides()
{
    const auto stored = GetParam(GuideLinesBlock);
    const auto vertical = GuidesIn(stored.x), horizontal = GuidesIn(stored.y);
    return {{vertical.begin(), vertical.end()}, {horizontal.begin(), horizontal.end()}, stored.shown == 1, stored.snapping == 1};
}

void StoreGuides(const TGuides& guides)
{
    TGuideLines stored;
    for (size_t i = 0; i < guides.vertical.size(); i++) stored.x[i] = guides.vertical[i];
    for (size_t i = 0; i < guides.horizontal.size(); i++) stored.y[i] = guides.horizontal[i];
    stored.shown = guides.shown;
    stored.snapping = guides.snapping;
    PutParam(GuideLinesBlock, stored);
}

std::optional<float> LineNear(const std::vector<float>& lines, float at, float reach)
{
    std::optional<float> nearest;
    for (const float line : lines) {
        if (!(std::abs(line - at) < reach)) continue;
        reach = std::abs(line - at);
        nearest = line;
    }
    return nearest;
}

}  // namespace

// --- snapping ------------------------------------------------------------------------------------

bool SnapToGuideLines(TVectorRecord2D& point)
{
    const auto guides = ReadGuides();
    if (!guides.shown || !guides.snapping) return false;
    const auto x = LineNear(guides.vertical, point.x, GuideReach / ScaleX), y = LineNear(guides.horizontal, point.y, GuideReach / ScaleX);
    if (!x && !y) return false;
    point = {KindPoint, x.value_or(+point.x), y.value_or(+point.y)};
    return true;
}

bool CursorNearGuideLine()
{
    auto point = CursorWorldPos;
    return SnapToGuideLines(point);
}

namespace {

struct TCatch {                                // of the points in a square around a place, the nearest
    TVectorRecord2D at;
    float radius, nearest = 2 * radius * radius;
    std::optional<TVectorRecord2D> found = {};
    void Look(std::span<const TVectorRecord> records)
    {
        for (const auto& r : records) {
            const float dx = r.x - at.x, dy = r.y - at.y;
            if (r.kind < KindPoint || r.kind > KindLine || !(std::abs(dx) <= radius) || !(std::abs(dy) <= radius)) continue;
            if (dx * dx + dy * dy >= nearest) continue;
            nearest = dx * dx + dy * dy;
            found = {KindPoint, r.x, r.y};
        }
    }
};

bool SnapToNearer(TVectorRecord2D& point, const std::optional<TVectorRecord2D>& element)
{
    const auto distance = [&](const TVectorRecord2D& other) { return std::hypot(other.x - point.x, other.y - point.y); };
    auto onLine = point;
    const bool line = SnapToGuideLines(onLine);
    if (element && !(line && distance(onLine) < distance(*element))) point = *element;
    else if (line) point = onLine;
    else point.kind = KindEmpty;
    return line || element;
}

}  // namespace

bool SnapToNearestPointInFile(std::string_view file, TVectorRecord2D& point, float radius)
{
    TCatch caught{point, radius};
    auto in = OpenVectorFile(file);
    for (auto block = NextBlock(in); !block.empty(); block = NextBlock(in)) caught.Look(block);
    if (caught.found) point = *caught.found;
    return caught.found.has_value();
}

bool SnapToNearestElement(TVectorRecord2D& point, int source)
{
    if (SnapCatchRadius == 0 || source < SnapSelection || source >= LayerCount) return false;
    const auto file = source == SnapSelection ? std::string(SelectionFile)
        : source == SnapCurrentLayer ? CurrentLayerFile() : LayerFileName(source);
    return SnapToNearestPointInFile(file, point, float(SnapCatchRadius) / ScaleX);
}

bool SnapPointToNearest(TVectorRecord2D& point, int source)
{
    auto element = point;
    return SnapToNearer(point, SnapToNearestElement(element, source) ? std::optional(element) : std::nullopt);
}

bool SnapWhileEdited(TVectorRecord2D& point, std::span<const TVectorRecord> currentLayer)
{
    if (SnapCatchValue != SnapCurrentLayer && SnapCatchValue != CurrentLayer) return SnapPointToNearest(point);
    TCatch caught{point, float(SnapCatchRadius) / ScaleX};
    if (SnapCatchRadius > 0) caught.Look(currentLayer);
    return SnapToNearer(point, caught.found);
}

// Its right edge, its middle or its left edge comes to lie on a line, whichever is nearest.
static float ShiftOntoLine(const std::vector<float>& lines, float low, float high)
{
    float reach = GuideReach / ScaleX, shift = 0;
    for (const float at : {high, (low + high) / 2, low})
        if (const auto line = LineNear(lines, at, reach)) {
            shift = *line - at;
            reach = std::abs(shift);
        }
    return shift;
}

void SnapBoxToGuideLines(TExtentsRecord& box)
{
    const auto guides = ReadGuides();
    if (!guides.shown || !guides.snapping) return;
    const float dx = ShiftOntoLine(guides.vertical, box.min.x, box.max.x), dy = ShiftOntoLine(guides.horizontal, box.min.y, box.max.y);
    box.min = {box.min.kind, box.min.x + dx, box.min.y + dy};
    box.max = {box.max.kind, box.max.x + dx, box.max.y + dy};
}

// --- placing the lines ---------------------------------------------------------------------------

namespace {

bool AddGuide(TGuides& guides, bool vertical, float value)
{
    auto& lines = guides.lines(vertical);
    if (lines.size() >= MostGuides) {
        ErrorBoxText(GetProgramText(1137));
        return false;
    }
    lines.push_back(value);
    DrawGuideLine(vertical, CopyMode, ColorGuide, value);
    return true;
}

// Drags a guide line with the button that is held since it was taken. False when that was a click: the line then follows until the next one.
bool Drags(const std::function<void()>& follow)
{
    constexpr int farEnough = 6;              // pixels
    const int x = MouseX, y = MouseY;
    bool moved = false;
    while (MouseState() != MouseNone && MouseState() != MouseRight) {      // Esc
        TrackCursor();
        moved = moved || std::abs(MouseX - x) > farEnough || std::abs(MouseY - y) > farEnough;
        if (moved) follow();
    }
    return moved;
}

// Nothing: cancelled. A line that has a place already may be deleted too, also by dragging it out of the view, which gives NoGuideLine.
std::optional<float> InputGuideLinePosition(bool vertical, std::optional<float> old = {})
{
    std::string text;
    StartStatusInput(GetProgramText(vertical ? 1135 : 1136, -29));
    if (old) ShowStatusNotice(RealToText(8, 3, *old));
    TRubberBand band;
    const auto follow = [&] {
        const float x = CursorWorldPos.x, y = CursorWorldPos.y;
        if (vertical) band.Show({{KindContour, x, ViewMinY, 0}, {KindPoint, x, ViewMaxY, 0}});
        else band.Show({{KindContour, ViewMinX, y, 0}, {KindPoint, ViewMaxX, y, 0}});
    };
    const bool dragged = old && Drags(follow);
    if (!dragged) WaitMouseRelease();
    bool deleted = false;
    while (!dragged && !deleted && (MouseState() == MouseNone || Mistyped(text, 1, 1))) {
        follow();
        EditStatusInputStep(text);
        deleted = old && text.empty() && ExtendedKeyFlag && LastKey == KeyDelete;
    }
    band.Hide();
    ClearStatusLine();
    if (deleted) return NoGuideLine;
    PressChooses = text.empty() && ClickedBesideWorkArea();
    if (MouseState() == MouseRight || PressChooses) return {};
    if (const auto typed = ParseCoordinateInput(text); typed.Count == 1) return +typed.Points[0].x;
    auto point = CursorWorldPos;
    SnapToNearestElement(point, std::max(SnapCatchValue, int(SnapCurrentLayer)));
    const float place = vertical ? point.x : point.y;
    const bool inView = vertical ? place >= ViewMinX && place <= ViewMaxX : place >= ViewMinY && place <= ViewMaxY;
    return old && !inView ? NoGuideLine : place;
}

void NewGuideLine(TGuides& guides, bool vertical)
{
    if (const auto value = InputGuideLinePosition(vertical)) AddGuide(guides, vertical, *value);
}

struct TPlacedGuide { bool vertical; size_t slot; };

std::optional<TPlacedGuide> FindNearestGuideLine(TGuides& guides, const TVectorRecord2D& point)
{
    const auto distance = [&](const TPlacedGuide& guide) {
        return std::abs(guides.lines(guide.vertical)[guide.slot] - (guide.vertical ? point.x : point.y));
    };
    std::optional<TPlacedGuide> nearest;
    for (const bool vertical : {false, true})
        for (size_t i = 0; i < guides.lines(vertical).size(); i++)
            if (const TPlacedGuide guide{vertical, i}; !nearest || distance(guide) < distance(*nearest)) nearest = guide;
    return nearest;
}

void MoveGuideLine(TGuides& guides)
{
    if (MouseState() == MouseRight) return;
    const auto guide = FindNearestGuideLine(guides, CursorWorldPos);
    if (!guide) return;
    auto& lines = guides.lines(guide->vertical);
    const float old = lines[guide->slot];
    DrawGuideLine(guide->vertical, CopyMode, PolygonColorIndex, old);
    const auto value = InputGuideLinePosition(guide->vertical, old);
    if (!value || *value == old) return DrawGuideLine(guide->vertical, CopyMode, ColorGuide, old);
    if (*value > NoGuideLine) DrawGuideLine(guide->vertical, CopyMode, ColorGuide, lines[guide->slot] = *value);
    else lines.erase(lines.begin() + guide->slot);
}

void AddPlateFrameGuides(TGuides& guides)
{
    for (const float x : {PlateExtents.min.x, PlateExtents.max.x}) AddGuide(guides, true, x);
    for (const float y : {PlateExtents.min.y, PlateExtents.max.y}) AddGuide(guides, false, y);
}

void AddPlateCrossGuides(TGuides& guides)
{
    AddGuide(guides, true, (PlateExtents.min.x + PlateExtents.max.x) / 2);
    AddGuide(guides, false, (PlateExtents.min.y + PlateExtents.max.y) / 2);
}

// --- the menu ------------------------------------------------------------------------------------

void ChooseLineToMove(TGuides& guides)
{
    PrintStatusLine(-1, GetProgramText(1141));
    {
        const TFreeCursor picks;
        WaitForMouseButton();
    }
    MoveGuideLine(guides);
}

// Hidden lines can't be changed, and the entries tell so.
std::vector<TOperation> OperationsOn(TGuides& guides)
{
    const auto change = [&guides](void (*run)(TGuides&)) { return [&guides, run] { guides.shown ? run(guides) : InfoBox(GetProgramText(1147)); }; };
    const int state = guides.shown ? EntryBlack : EntryBlue;
    return {
        {1139, "HiNeuHoriz", change([](TGuides& g) { NewGuideLine(g, false); }), state},
        {1140, "HiNeuVert", change([](TGuides& g) { NewGuideLine(g, true); }), state},
        {103, "HiLinRahmen", change(AddPlateFrameGuides), state},
        {2481, "HiLinKreuz", change(AddPlateCrossGuides), state},
        {1141, "HiVersch", change(ChooseLineToMove), state},
        {1142, "HiLoeschAlle", change([](TGuides& g) { g = {}; }), state},
        {guides.shown ? 1144 : 1143, guides.shown ? "HiZeigen" : "HiNZeigen", [&guides] {
            guides.shown = !guides.shown;
            guides.snapping = guides.snapping || guides.shown;
        }},
        {guides.snapping ? 1146 : 1145, guides.snapping ? "HiFangen" : "HiNFangen", [&guides] {
            guides.snapping = !guides.snapping;
            guides.shown = guides.shown || guides.snapping;
        }, state},
    };
}

// Lines that moved or went leave gaps in what they lay over, so the view is drawn again then.
bool NeedsRedraw(TGuides& before, TGuides& after)
{
    const auto lost = [&](bool vertical) {
        const auto &old = before.lines(vertical), &now = after.lines(vertical);
        return now.size() < old.size() || !std::equal(old.begin(), old.end(), now.begin());
    };
    return before.shown != after.shown || lost(true) || lost(false);
}

void Finish(TGuides& before, TGuides& after, bool redraws)
{
    StoreGuides(after);
    if (redraws && NeedsRedraw(before, after)) RedrawInMode(ModeDrawing);
}

void RunMenu(TGuides& guides, bool redraws)
{
    constexpr int title = 1138, lastAtLine = 3;       // behind these the pointer lies at a new line
    auto menu = MenuAtCursor(title);
    while (true) {
        auto before = guides;
        const int chosen = RunOperationMenu(menu, OperationsOn(guides));
        if (chosen == 0) return;
        Finish(before, guides, redraws);
        if (PressChooses) return;
        if (chosen <= lastAtLine) menu = MenuAtCursor(title);
    }
}

}  // namespace

void RunGuideLineCommand(int function)
{
    const bool redraws = !(function & GuideLineWithoutRedraw);
    const uint8_t cursorBefore = std::exchange(CursorKind, uint8_t(CursorArrow | CursorTemporary));
    HideSoftCursor();
    auto guides = ReadGuides();
    if (!guides.shown) {
        auto hidden = guides;
        guides.shown = guides.snapping = true;
        Finish(hidden, guides, redraws);
    }
    auto before = guides;
    switch (function & 0xFF) {
    case GuideLineMenu: RunMenu(guides, redraws); break;
    case GuideLineMove: MoveGuideLine(guides); break;
    default: NewGuideLine(guides, (function & 0xFF) == GuideLineNewVertical);
    }
    if ((function & 0xFF) != GuideLineMenu) {
        Finish(before, guides, redraws);
        CurrentCommand = 0;
    }
    HideSoftCursor();
    CursorKind = cursorBefore;
}
