#include "machining/simulation/virtual_milling.h"

#include <utility>

#include "machining/simulation/milled_relief.h"
#include "machining/simulation/pace.h"
#include "machining/simulation/player_2d.h"
#include "platform/text.h"
#include "relief/panel_labels.h"
#include "relief/relief_drawing.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/tool_table.h"
#include "tools/tool_sketch.h"
#include "tools/value_entry.h"
#include "ui/drawing.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr int MarkerColor = ColorRed;
constexpr int StatisticsLines = 6, LineHeight = 16;

bool Cuts(const TVectorRecord& r) { return r.kind == KindLine || (r.kind == KindPoint && !StartsGroupShape(r)); }
bool Lifts(const TVectorRecord& r) { return r.kind == KindContour || r.kind == KindArc || r.kind == KindPenUp || StartsGroupShape(r); }

struct TJobSize {
    TExtents3D box;                           // with the plate; z is the depth
    double length = 0;
};

TJobSize SizeOfJob(const TVectorArray& records, float toolDepth)
{
    TJobSize size{{{KindBoxMin, PlateExtents.min.x, PlateExtents.min.y, 0}, {KindBoxMax, PlateExtents.max.x, PlateExtents.max.y, toolDepth}}};
    TVectorRecord at;
    for (const auto& r : records) {
        if (r.kind == KindToolDepths) size.box.max.z = std::max(+size.box.max.z, +r.y);
        if (!Cuts(r) && !Lifts(r)) continue;
        WidenExtents(size.box, {r.kind, r.x, r.y, r.kind == KindLine ? std::max(+r.z, 0.0f) : 0});
        if (Cuts(r) && at.kind != KindEmpty) size.length += PointDistance(at, r);
        at = r;
    }
    return size;
}

// Moves are gathered until they fill the time of a picture; then they are cut and shown together.
class TVirtualMill {
public:
    TVirtualMill(const TVirtualMilling& how, const TJobSize& size, bool withLayerTool);
    bool play(const TVectorArray& records);

private:
    void playRecord(const TVectorRecord& r);
    void changeTool();
    void cutTo(const TVectorRecord& target);
    void finishStep();
    void adaptStepTime();
    void drawMarker();
    void drawStatistics();
    void readKey();

    TVirtualMilling how;
    TMilledRelief block;
    TToolRecord tool;
    float feed = FeedWithoutTool, depth = 0;
    TVectorRecord at;                         // where the tool is
    TVectorArray batch;                       // not cut yet
    double batchTime = 0, totalLength, doneLength = 0, lengthBeforeTool = 0;
    TExtentsRecord marker;                    // what it covers
    bool stopped = false;
    uint32_t started = TickCount(), toolStarted = started, stepStarted = started;
    int busyTime = 0, steps = 0, load = 0;    // milliseconds of the last steps, and their percentage of the step time
    TPace pace;
    TPopupWindowRecord panel;
};

TVirtualMill::TVirtualMill(const TVirtualMilling& settings, const TJobSize& size, bool withLayerTool)
    : how(settings), block(size.box, settings.resolution, settings.samples), totalLength(size.length)
{
    DrawWorkGrid(block.surface(), FlatExtents(size.box), how.lit);
    panel.Rows = 20;
    OpenSidePanelWindow(panel, GetProgramText(withLayerTool ? 1782 : 1257));
    if (!withLayerTool) return;
    tool = ReadToolRecord(CurrentLayer);
    feed = tool.VXY;
    depth = tool.FEt;
    changeTool();
}

void TVirtualMill::changeTool()
{
    if (!batch.empty()) finishStep();
    toolStarted = TickCount();
    lengthBeforeTool = doneLength;
    DrawToolSketch(panel.X1 + 4, panel.Y1 + 28, panel.X2 - 4, panel.Y2 - 12 - StatisticsLines * LineHeight, tool, SketchWithFeed);
    if (block.takeTool(ShapeOfTool(tool)) || stopped) return;
    ErrorBox(MessageToolIncomplete);             // cut with another tool, the picture would lie
    stopped = true;
}

void TVirtualMill::playRecord(const TVectorRecord& r)
{
    ApplyPathHeaderRecord(r, tool);
    if (r.kind == KindToolDepths) feed = r.x, depth = r.y;
    if (r.kind == KindToolNumber) changeTool();
    if (r.kind == KindPathEnd) at = {};
    if (Lifts(r)) at = {KindContour, r.x, r.y, r.kind == KindContour ? std::max(+r.z, 0.0f) : 0};
    if (!Cuts(r)) return;
    const TVectorRecord target{KindLine, r.x, r.y, r.kind == KindPoint ? depth : r.z};
    if (at.kind == KindEmpty) at = {KindContour, r.x, r.y, 0};
    if (at.kind == KindContour && r.kind == KindPoint) cutTo({KindLine, at.x, at.y, depth});       // into the work
    cutTo(target);
}

void TVirtualMill::cutTo(const TVectorRecord& target)
{
    for (bool there = false; !there && !stopped;) {
        const double speed = (feed > 0 ? feed : FeedWithoutTool) * how.feedFactor;
        const double needed = MillisecondsFor(PointDistance3D(at, target), speed), left = how.stepTime - batchTime;
        const auto on = [&](float from, float to) { return std::lerp(from, to, float(left / needed)); };
        there = !(needed > left);
        const auto next = there ? target : TVectorRecord{KindLine, on(at.x, target.x), on(at.y, target.y), on(at.z, target.z)};
        if (batch.empty() || at.kind == KindContour) batch.push_back({KindContour, at.x, at.y, at.z});
        batch.push_back(next);
        batchTime += there ? needed : left;
        doneLength += PointDistance(at, next);
        at = next;
        if (!there) finishStep();
    }
}

void TVirtualMill::finishStep()
{
    DrawWorkGrid(block.surface(), block.cut(batch), how.lit);
    DrawWorkGrid(block.surface(), marker, how.lit);
    drawMarker();
    batch.clear();
    drawStatistics();
    adaptStepTime();
    pace.pass(std::exchange(batchTime, 0));
    readKey();
    stepStarted = TickCount();
}

// Fewer pictures when they take too long, so that the tool keeps its speed.
void TVirtualMill::adaptStepTime()
{
    constexpr int stepsAveraged = 11, tick = 15, shortest = 30, longest = 300;
    busyTime += int(TickCount() - stepStarted);
    if (++steps < stepsAveraged) return;
    load = 100 * std::exchange(busyTime, 0) / (std::exchange(steps, 0) * how.stepTime);
    how.stepTime = std::clamp(how.stepTime + (load > 100 ? tick : load < 60 ? -tick : 0), shortest, longest);
}

// Near the edge it shrinks: only the block is drawn again to take it away.
void TVirtualMill::drawMarker()
{
    if (batch.empty()) return;
    const auto& h = block.surface().header;
    const auto tip = batch.back();
    const double room = std::min({tip.x - XOfColumn(h, 0), XOfColumn(h, h.Columns - 1) - tip.x, tip.y - YOfRow(h, 0), YOfRow(h, h.Rows - 1) - tip.y});
    const int radius = std::min(NearestWithin(block.toolRadius() * ScaleX, 3, 20), int(room * ScaleX) - 2);
    if (radius < 1) return;
    const auto [x, y] = WorldToScreen(tip.x, tip.y);
    SetDrawMode(CopyMode, MarkerColor);
    SetFillStyle(1, MarkerColor);
    DrawEllipse(x - radius, y - radius, x + radius, y + radius);
    const float reach = float(radius + 2) / ScaleX;
    marker = {{KindBoxMin, tip.x - reach, tip.y - reach}, {KindBoxMax, tip.x + reach, tip.y + reach}};
}

void TVirtualMill::drawStatistics()
{
    const uint32_t now = TickCount();
    const double feedSoFar = (doneLength - lengthBeforeTool) / std::max(now - toolStarted, 1u) * 60;
    const std::pair<std::string_view, std::string> lines[StatisticsLines] = {
        {"Feed factor:", RealToText(2, 2, how.feedFactor)},
        {"Total [m]:", RealToText(2, 2, totalLength / 1000)},
        {"Processed [m]:", RealToText(2, 2, doneLength / 1000)},
        {"Time:", ClockTextOfSeconds(int((now - started) / 1000))},
        {"Feed Ø [m/min]:"_t, RealToText(2, 2, feedSoFar)},
        {"In use [%]:", std::to_string(how.stepTime) + '/' + std::to_string(load)},
    };
    int y = panel.Y2 - 6 - StatisticsLines * LineHeight;
    FillRectRGB(panel.X1 + 4, y - 2, panel.X2 - 4, panel.Y2 - 4, ColorScheme.Window);
    SetDrawMode(CopyMode, ColorBlack);
    for (const auto& [label, value] : lines) {
        DrawTextSmall(panel.X1 + 8, y, label);
        DrawTextRightAligned(panel.X2 - 8, y, value);
        y += LineHeight;
    }
}

void TVirtualMill::readKey()
{
    if (!KeyWaiting()) return;
    const int key = ReadKeyCode();
    if (key == 0) ReadKeyCode();
    if (key == KeyEscape) stopped = ConfirmEscAbort();
    if (key == '<') EnterToolValue(panel.Y2 / 16 - 2, GetProgramText(3353), how.feedFactor, 0.1f, 20);
    pace.restart();
}

bool TVirtualMill::play(const TVectorArray& records)
{
    stopped |= block.surface().empty();
    PrintStatusLine(0, GetProgramText(371) + "    " + GetProgramText(6132));
    ProgressStartIfOn(int(records.size()));
    for (size_t i = 0; i < records.size() && !stopped; i++) {
        playRecord(records[i]);
        ProgressUpdate(int(i) + 1);
    }
    if (!stopped && !batch.empty()) finishStep();
    DrawWorkGrid(block.surface(), marker, how.lit);
    ClearProgressBox();
    ClearStatusLine();
    return !stopped;
}

}  // namespace

bool RunVirtualMilling(std::string_view file, const TVirtualMilling& how)
{
    const auto records = ReadPathsToPlay(file);
    if (records.empty()) return false;
    const bool withLayerTool = !FileHasPathRecords(file);
    const auto size = SizeOfJob(records, withLayerTool ? +ReadToolRecord(CurrentLayer).FEt : 0);
    HideSoftCursor();
    ZoomToExtents(FlatExtents(size.box));
    StoredViewValid = ViewOfOthers;
    return TVirtualMill(how, size, withLayerTool).play(records);
}
