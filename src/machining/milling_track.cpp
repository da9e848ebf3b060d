#include "machining/milling_track.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "paths/contour_machining.h"
#include "paths/contour_transform.h"
#include "paths/contours.h"
#include "paths/hole_properties.h"
#include "paths/offset_clearing.h"
#include "paths/path_check.h"
#include "services/general_settings.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/frame_and_tracks.h"
#include "store/layer_choice.h"
#include "store/object_properties.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/path_file_tools.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/world_view.h"

namespace {

constexpr int ColorTip = 14, ColorTipOnItsOwnColor = 13;
constexpr float NarrowestTrack = 0.0011f;

bool ViewShows(TViewOptions option) { return GetParam(GeneralBlock).ViewOptions & option; }

float TrackRadiusOfTool(const TToolRecord& tool)
{
    if (tool.WSt == 0) return 0;
    return ViewShows(ViewToolWidthAtDepth) ? CuttingRadius(tool) : +tool.FrS;
}

void DrawTrack(const TVectorArray& lines, int color, float radius)
{
    if (radius > NarrowestTrack) DrawToolTrack(lines, color, true, radius);
}

void FillClosedContours(const TVectorArray& lines, int color)
{
    if (ViewShows(ViewPathCheckMarks)) ScanClosedContours(ClassifyContours(lines).closed, color);
}

// A point may stand for a hole of any size.
bool MayBeSeen(const TVectorArray& contour, float radius)
{
    const auto box = VectorArrayExtents(contour);
    const float reach = 2 * radius;
    return contour.size() == 2 ||
           (box.max.x + reach >= ViewMinX && box.min.x - reach <= ViewMaxX && box.max.y + reach >= ViewMinY && box.min.y - reach <= ViewMaxY);
}

// To the left of the contour. Nothing comes back when the tool has no room; only the offset engine leaves an ErrorCode then.
TVectorArray OffsetTrackContour(const TVectorArray& contour, float distance)
{
    constexpr float roundingAngle = 20;
    if (ViewShows(ViewContourOffsets)) return OffsetBy(contour, distance, roundingAngle);
    return TransformContours(contour, 0, distance);
}

// The plain transform moves the lines of too small a contour past each other, and still gives some.
bool HasRoomInside(const TVectorArray& contour, const TVectorArray& way, float radius)
{
    const auto isClear = [&](const TVectorRecord& point) {
        for (size_t i = 1; i < contour.size(); i++)
            if (PointDistance(NearestPointOnSegment(contour[i - 1], contour[i], point).value_or(contour[i]), point) < 0.98f * radius) return false;
        return true;
    };
    return std::ranges::any_of(way, isClear);
}

void CrossOut(const TVectorArray& contour)
{
    const auto [min, max] = VectorArrayExtents(contour);
    DrawVectors({{KindContour, min.x, min.y}, {KindPoint, max.x, max.y}, {KindContour, min.x, max.y}, {KindPoint, max.x, min.y}}, ColorSelected);
}

// Marked contours become the way of the tool's centre, at the radius that it cuts; those and pockets that are too small for it are
// crossed out, and go.
void ResolveMark(TVectorArray& contour, const TToolRecord& tool, float radius, const TObjectLines& objects)
{
    constexpr float narrowestTool = 0.01f;
    const float mark = contour[0].z;
    const bool pocket = contour.size() > 3 && HoleOperationOfElement(mark, objects).Kind == ObjectPocket;
    const bool beside = (mark == float(MarkInside) || mark == float(MarkOutside)) && SamePoint(contour.front(), contour.back());
    if (radius <= narrowestTool || !(pocket || beside)) return;
    const bool left = ContourIsCounterClockwise(contour) == (mark != float(MarkOutside));
    auto way = OffsetTrackContour(contour, (left ? radius : -radius) * (pocket ? 1 + tool.Sof / 100 : 1));
    const bool turnedOver = way.size() >= 2 && mark != float(MarkOutside) && !HasRoomInside(contour, way, radius);
    if (way.size() < 2 || turnedOver) {
        CrossOut(contour);
        contour.clear();
    } else if (beside) {
        for (auto& r : way) r.z = 0;
        contour = way;
    }
}

// Holes and pockets are those that an output would make of them.
void ShowContourTracks(const TVectorArray& drawn, int layer, int color)
{
    constexpr float smallestInfeed = 0.1f, hatchPixels = 6;
    auto tool = ReadToolRecord(layer);
    const float radius = TrackRadiusOfTool(tool);
    if (radius == 0) return;
    auto records = WithoutReliefObjects(drawn);
    PenUpPointsToStarts(records);
    auto contours = SplitContours(records);
    std::erase_if(contours, [&](const auto& contour) { return !MayBeSeen(contour, radius); });
    const auto objects = ReadAllObjectProperties();
    int firstError = 0;                       // ends the view, once this layer is shown
    for (auto& contour : contours) {
        const bool fallsOut = contour[0].z == float(MarkInside) && SamePoint(contour.front(), contour.back());
        if (fallsOut) FillContoursByScanLines(contour, color, hatchPixels / ScaleY);
        ResolveMark(contour, tool, CuttingRadius(tool), objects);
        if (ErrorCode == ErrorAborted) return;
        if (const int error = std::exchange(ErrorCode, 0); firstError <= 0) firstError = error;
    }

    tool.STi = std::max(+tool.FEt, smallestInfeed);         // from above one pass looks like many
    TVectorArray machined;
    if (!AppendMachinedContours(JoinContours(contours), layer, tool, machined)) return;
    FillClosedContours(machined, color);
    DrawTrack(machined, color, radius);
    if (firstError > 0) ErrorCode = firstError;
}

// What was drawn beside the paths is no part of them.
void ShowPathTracks(TVectorArray paths, int color)
{
    const auto drawn = StretchesWithoutTool(paths);
    for (auto stretch = drawn.rbegin(); stretch != drawn.rend(); ++stretch)
        paths.erase(paths.begin() + stretch->first, paths.begin() + stretch->last);
    if (!ViewShows(ViewToolWidthAtDepth))
        for (auto& [tool, record] : CollectPathTools(paths)) {
            tool.FWi = tool.FrK = 0;
            WriteToolToPathHeader(std::span(paths).subspan(record), tool);
        }
    const bool ownColors = !ViewShows(ViewContourOffsets);
    DrawVectorArrayWithTool(paths, 0, CopyMode, {}, ownColors ? std::max(color, 1) : -color);
}

void ShowFileTracks(std::string_view file, int layer, int color)
{
    const auto records = ReadVectorFile(file);
    if (CollectPathTools(records).empty()) ShowContourTracks(records, layer, color);
    else ShowPathTracks(records, color);
    if (ErrorCode <= 0) DrawVectorFile(file, CopyMode, color, DrawVertices);
}

// Beside tool paths they aren't cut. Where both can be told apart, the width of the tip shows within the whole.
void ShowTextTracks(int layer)
{
    const auto tool = ReadToolRecord(layer);
    const float radius = TrackRadiusOfTool(tool);
    const auto letters = radius > 0 && CollectPathTools(ReadVectorFile(LayerFileName(layer))).empty() ? DrawingTexts.vectors(layer) : TVectorArray{};
    if (letters.empty()) return;
    const int color = LayerColor(layer);
    FillClosedContours(letters, color);
    DrawTrack(letters, color, radius);
    if (std::lround((radius - tool.FrS) * ScaleX) != 0 && std::lround(tool.FrS * ScaleX) > 1)
        DrawTrack(letters, color == ColorTip ? ColorTipOnItsOwnColor : ColorTip, tool.FrS);
}

}  // namespace

void ShowMillingTrack()
{
    HideSoftCursor();
    ErrorCode = 0;
    if (SelectionHasRecords()) {
        if (LayerActive[CurrentLayer]) ShowFileTracks(SelectionFile, CurrentLayer, ColorSelected);
        return;
    }
    for (int layer = 0; layer <= HighestLayer && ErrorCode <= 0; layer++)
        if (LayerActive[layer] && LayerRecordCounts[layer] > 0) ShowFileTracks(LayerFileName(layer), layer, LayerColor(layer));
    for (int layer = 0; layer <= HighestLayer && ErrorCode <= 0; layer++)
        if (LayerActive[layer]) ShowTextTracks(layer);
}
