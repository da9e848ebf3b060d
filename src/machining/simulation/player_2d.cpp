#include "machining/simulation/player_2d.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "machining/simulation/pace.h"
#include "paths/contours.h"
#include "relief/shading.h"
#include "relief/work_files.h"
#include "reliefobjects/kernels/paths_and_facets.h"
#include "services/drawing_state.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/file_contents.h"
#include "store/frame_and_tracks.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/path_file_tools.h"
#include "tools/tool_sketch.h"
#include "tools/value_entry.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr int CircleColor = 14, RapidColor = 7;
constexpr float RapidFeed = 5;                // metres a minute
constexpr double MillisecondsPerPiece = 20;

// The tool as a circle that moves over the drawing. Drawn twice, it is gone.
void ToggleToolCircle(const TVectorRecord& at, float width)
{
    const auto centre = WorldToScreen(at.x, at.y);
    const int x = centre.x - WorkLeft, y = centre.y - WorkTop, radius = int(std::lround(width * ScaleX)) + 2;
    SetWorkAreaViewport();
    SetDrawMode(XorMode, CircleColor);
    DrawEllipseOutline(x - radius, y - radius, x + radius, y + radius);
    ResetViewport();
}

class TPathPlayer {
public:
    TPathPlayer(const TPathPlay& play, bool withLayerTool);
    bool play(const TVectorArray& records);

private:
    struct TMove { float feed = 1; int color = 0; bool track = false; };

    void playRecord(const TVectorRecord& r);
    void takeToolRecord(const TVectorRecord& r);
    void cutTo(const TVectorRecord& target);
    void liftTo(const TVectorRecord& target);
    void moveTo(const TVectorRecord& target, const TMove& move);
    void drawPiece(const TVectorRecord& to, const TMove& move);
    void drawTrack(const TVectorRecord& to, int pieceColor);
    void toggleCircle()
    {
        ToggleToolCircle(at, width);
        circleShown = !circleShown;
    }
    void showTool();
    bool userStops();

    TPathPlay how;
    TToolRecord tool;
    TVectorRecord at;                         // the height above the work counts as 0
    float feed = FeedWithoutTool, depth = 0, width = 0;
    int color = 0;
    bool lifted = true, firstMove = true, circleShown = false, stopped = false;
    TPace pace;
    TPopupWindowRecord panel;
};

TPathPlayer::TPathPlayer(const TPathPlay& play, bool withLayerTool) : how(play), color(play.color)
{
    panel.Rows = 15;
    OpenSidePanelWindow(panel, GetProgramText(withLayerTool ? 1782 : 1257));
    if (!withLayerTool) return;
    tool = ReadToolRecord(CurrentLayer);
    color = tool.ToolColor;
    feed = tool.VXY;
    depth = tool.FEt;
    showTool();
}

void TPathPlayer::showTool()
{
    width = CuttingRadius(tool);
    DrawToolSketch(panel.X1 + 4, panel.Y1 + 28, panel.X2 - 4, panel.Y2 - 32, tool, SketchWithFeed);
    CellLabel(panel.X1 / 8 + 3, panel.Y2 / 16 - 2, GetProgramText(5285) + RealToText(8, 3, how.feedFactor), ColorWhite, ColorBlack, false);
}

// --- moves ---

void TPathPlayer::drawTrack(const TVectorRecord& to, int pieceColor)
{
    const auto radiusAt = [this](float z) {
        auto lowered = tool;
        lowered.FEt = z;
        return CuttingRadius(lowered) * ScaleX;
    };
    SetDrawMode(CopyMode, pieceColor);
    SetFillStyle(1, pieceColor);
    TToolTrack track;
    track.moveTo(at);
    track.lineTo(to, radiusAt(at.z), radiusAt(to.z));
}

void TPathPlayer::drawPiece(const TVectorRecord& to, const TMove& move)
{
    if (move.track) return drawTrack(to, move.color);
    SetDrawMode(CopyMode, move.color);
    WorldMoveTo(at.x, at.y);
    WorldLineTo(to.x, to.y);
}

void TPathPlayer::moveTo(const TVectorRecord& target, const TMove& move)
{
    const auto from = at;
    const double length = PointDistance3D(from, target), speed = move.feed > 0 ? move.feed : FeedWithoutTool;      // imported paths may lack it
    const int pieces = 1 + int(MillisecondsFor(length, speed) / MillisecondsPerPiece);
    for (int i = 1; i <= pieces && !stopped; i++) {
        const auto on = [&](float a, float b) { return float(std::lerp(double(a), double(b), double(i) / pieces)); };
        const TVectorRecord next{KindPoint, on(from.x, target.x), on(from.y, target.y), on(from.z, target.z)};
        toggleCircle();
        drawPiece(next, move);
        at = next;
        toggleCircle();
        pace.pass(MillisecondsFor(length / pieces, speed));
        stopped = userStops();
    }
}

void TPathPlayer::cutTo(const TVectorRecord& target)
{
    const TMove cut{feed * how.feedFactor, color, how.track};
    if (lifted) moveTo({KindPoint, at.x, at.y, target.z}, cut);      // into the work
    lifted = false;
    moveTo(target, cut);
}

void TPathPlayer::liftTo(const TVectorRecord& target)
{
    const TVectorRecord above{KindContour, target.x, target.y, 0};
    at.z = 0;
    if (how.rapidMoves && !firstMove) {
        moveTo(above, {RapidFeed, RapidColor});
    } else {
        if (circleShown) toggleCircle();
        at = above;
        toggleCircle();
    }
    lifted = true;
    firstMove = false;
}

// --- records ---

void TPathPlayer::takeToolRecord(const TVectorRecord& r)
{
    const bool shown = std::exchange(circleShown, false);
    if (shown) ToggleToolCircle(at, width);
    ApplyPathHeaderRecord(r, tool);
    if (r.kind == KindToolCorner) color = ColorIndexOfRecord(r);
    if (r.kind == KindToolDepths) feed = r.x, depth = r.y;
    if (r.kind == KindToolNumber) showTool();
    if (shown) toggleCircle();
}

void TPathPlayer::playRecord(const TVectorRecord& r)
{
    if (IsToolRecord(r)) return takeToolRecord(r);
    if (r.kind == KindContour || r.kind == KindArc || r.kind == KindPenUp || StartsGroupShape(r)) return liftTo(r);
    if (r.kind == KindPoint) return cutTo({KindPoint, r.x, r.y, depth});
    if (r.kind == KindLine) return cutTo({KindPoint, r.x, r.y, std::max(float(r.z), 0.0f)});
    if (r.kind == KindLayer && r.x >= 0 && r.x < LayerCount) color = LayerColor(std::min(int(std::lround(r.x)), HighestLayer));
    if (r.kind == KindPathEnd) {
        if (circleShown) toggleCircle();
        lifted = firstMove = true;
    }
}

bool TPathPlayer::play(const TVectorArray& records)
{
    PrintStatusLine(0, GetProgramText(371) + "    " + GetProgramText(6132));
    for (const auto& r : records) {
        if (stopped) break;
        playRecord(r);
    }
    if (circleShown) toggleCircle();
    ClearStatusLine();
    return !stopped;
}

bool TPathPlayer::userStops()
{
    if (!KeyWaiting()) return false;
    const int key = ReadKeyCode();
    if (key == 0) ReadKeyCode();
    bool stops = false;
    if (key == KeyEscape && AskYesNoText(QuestionStop)) {
        stops = true;
    } else if (key == '<') {
        EnterToolValue(panel.Y2 / 16 - 2, GetProgramText(3353), how.feedFactor, 0.1f, 20);
        showTool();
    }
    pace.restart();
    return stops;
}

// --- what it moves over ---

void ShowFinishedShape(std::string_view file, const TPathPlay& play)
{
    PrintStatusLine(0, "Calculate relief", ColorWhite, ColorBlack);
    TakeUndoSnapshot(UndoReliefFile);              // the relief of the paths takes the place of the user's
    if (!ComputeReliefFromVectors(file, {.resolution = play.resolution, .draw = !play.lit})) return;
    if (play.lit) {
        MakeReliefUndo();
        FinishReliefCalculation({.redrawMode = 135});
        ClearProgressBox();
    }
    RestoreButtonBar();
}

}  // namespace

TVectorArray ReadPathsToPlay(std::string_view file)
{
    auto records = ReadVectorFile(file);
    if (ErrorCode > 0 || !CheckPathTools(records)) return {};
    const int message = !FileHasPathRecords(file) && !CurrentToolUsable() ? MessageToolIncomplete
        : records.size() < 2 ? MessageNothingThere : 0;
    if (message == 0) return records;
    ErrorBox(message);
    return {};
}

bool PlayPathFile2D(std::string_view file, const TPathPlay& play)
{
    const auto records = ReadPathsToPlay(file);
    if (records.empty()) return false;

    HideSoftCursor();
    if (play.overRelief) {
        ShowFinishedShape(file, play);
    } else {
        ZoomToExtents(PlateExtents);
        DrawPlate(true);
    }
    return TPathPlayer(play, !FileHasPathRecords(file)).play(records);
}
