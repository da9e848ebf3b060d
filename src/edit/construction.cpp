#include "edit/construction.h"

#include <algorithm>
#include <utility>

#include "edit/arcs.h"
#include "edit/ellipses_and_splines.h"
#include "edit/lines.h"
#include "edit/point_input.h"
#include "edit/polygons.h"
#include "services/command_names.h"
#include "services/program_texts.h"
#include "store/layer_files.h"
#include "store/selection.h"
#include "ui/main_window.h"
#include "ui/widgets/status_line.h"

namespace {

using TState = TConstructionState;

enum TBeginning {
    Anywhere,                                 // the tool asks for its first point, or needs none
    AtLastPoint,
    AtOpenContour,                            // asks for a start when the last contour is closed
};

struct TTool {
    int command;
    TBeginning beginning;
    void (*draw)(TState&);
    int arcsCommand = 0;                      // the same with curves kept as one record or a few
};

constexpr TTool Tools[] = {
    { 90, Anywhere,      DeleteLastContour},
    { 91, Anywhere,      RemoveLastPoint, 229},
    { 93, Anywhere,      InputPositionsByMouse},
    { 94, Anywhere,      DrawDrillMark},
    { 95, AtOpenContour, DrawSpline, 218},
    { 96, Anywhere,      DrawEllipseCentreRadii, 234},
    { 97, Anywhere,      DrawEllipseByDragging, 235},
    { 98, AtOpenContour, DrawCircleThreePoints, 219},
    { 99, AtLastPoint,   DrawCircleTangent, 220},
    {100, Anywhere,      DrawFullCircleCentreRadius, 227},
    {101, Anywhere,      DrawFullCircleByDragging, 228},
    {102, Anywhere,      [](TState& s) { AddConstructionPoint(s, KindContour); }},
    {103, AtLastPoint,   [](TState& s) { AddConstructionPoint(s, KindPoint); }},
    {104, Anywhere,      InputPositionByValues},
    {105, AtOpenContour, InputPositions},
    {106, Anywhere,      DrawLines},
    {107, Anywhere,      DrawFreehand},
    {108, AtLastPoint,   CloseCurrentContour, 236},
    {109, Anywhere,      [](TState& s) { DrawPolygonOnCircle(s, PolygonOuterCorner); }},
    {110, Anywhere,      [](TState& s) { DrawPolygonOnCircle(s, PolygonOuterSide); }},
    {111, Anywhere,      [](TState& s) { DrawPolygonOnCircle(s, PolygonInnerCorner); }},
    {112, Anywhere,      [](TState& s) { DrawPolygonOnCircle(s, PolygonInnerSide); }},
    {113, Anywhere,      [](TState& s) { DrawLineByValues(s, LineByOffsets, KindContour); }},
    {114, AtLastPoint,   [](TState& s) { DrawLineByValues(s, LineByOffsets, KindPoint); }},
    {115, Anywhere,      [](TState& s) { DrawLineByValues(s, LineByLength, KindContour); }},
    {116, AtLastPoint,   [](TState& s) { DrawLineByValues(s, LineByLength, KindPoint); }},
    {117, AtLastPoint,   [](TState& s) { DrawLineByValues(s, LineBySteps, KindPoint); }},
    {118, Anywhere,      [](TState& s) { DrawRectangle(s, RectangleTwoCorners); }, 230},
    {119, Anywhere,      [](TState& s) { DrawRectangle(s, RectangleCentreCorner); }, 231},
    {120, Anywhere,      [](TState& s) { DrawRectangle(s, RectangleCentreSize); }, 232},
    {121, Anywhere,      [](TState& s) { DrawRectangle(s, RectangleCornerSize); }, 233},
    {122, Anywhere,      DrawStar},
    {123, Anywhere,      DrawPolyline},
    {130, AtLastPoint,   [](TState& s) { DrawArcFromLastPoint(s, ArcRadiusStartSweep); }, 221},
    {131, Anywhere,      InputPosition3D},
    {132, Anywhere,      RunPolygonMenu},
    {133, AtLastPoint,   RunArcMenu},
    {134, AtLastPoint,   DrawArcTwoPointsRadius},
    {135, AtOpenContour, RunLineModeMenu},
    {136, Anywhere,      DrawSlotHole},
    {  0, AtLastPoint,   [](TState& s) { DrawArcFromLastPoint(s, ArcRadiusStartEnd); }, 222},
    {  0, AtLastPoint,   [](TState& s) { DrawArcFromLastPoint(s, ArcRadiusHeight); }, 223},
};

// A stroke begins with the button that chose the tool again, held in the drawing.
bool ButtonBeginsStroke(int command)
{
    constexpr int freehand = 107;
    return command == freehand && WorkAreaRegion.Contains(MouseX, MouseY);
}

bool ReadyToDraw(TState& drawing, TBeginning beginning)
{
    if (beginning == AtOpenContour && NewContourPending(drawing)) {
        AddConstructionPoint(drawing, KindContour);
        return !NewContourPending(drawing);
    }
    if (beginning == Anywhere || drawing.lastPoint.kind != KindEmpty) return true;
    ErrorBox(MessageNoStart);
    return false;
}

}  // namespace

void DispatchConstructCommand(int command)
{
    const auto tool = std::ranges::find_if(Tools, [command](const TTool& t) { return command == t.command || command == t.arcsCommand; });
    if (tool == std::end(Tools) || !ReturnSelectionToLayer()) return;
    ClearStatusLine();
    auto drawing = LoadLastContourState();
    drawing.keepsArcs = command != tool->command;
    if (!ButtonBeginsStroke(command)) WaitMouseRelease();
    if (ReadyToDraw(drawing, tool->beginning)) tool->draw(drawing);

    // Esc selects what the tool has drawn, or what was still open: a finished contour of before stays in its layer.
    // So does a typed one when the pointer rests beside the drawing: the next click there may be on another layer.
    static constinit std::pair drew{0, 0};    // the tool that asks again, and where
    const std::pair draws{command, CurrentLayer};
    const bool ended = MouseState() == MouseRight, inDrawing = WorkAreaRegion.Contains(MouseX, MouseY);
    const bool selects = drawing.undoTaken || (drew == draws ? inDrawing : !NewContourPending(drawing));
    if (ended && selects) MoveNewElementsToSelection(drawing);
    drew = drawing.undoTaken && !ended && CommandHas(command, Repeats) ? draws : std::pair{0, 0};
    UpdateCurrentLayerCount();
    if (ended) WaitMouseRelease();
}
