#include "machining/milling_track.h"

#include <algorithm>
#include <cmath>

#include "paths/contour_machining.h"
#include "paths/contours.h"
#include "paths/hole_properties.h"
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

bool ViewShows(TViewOptions option) { return GetParam<TGeneralSettings>(GeneralBlock).ViewOptions & option; }

float TrackRadiusOfTool(TToolRecord tool)
{
    if (tool.WSt == 0) return 0;
    return ViewShows(ViewToolWidthAtDepth) ? CuttingWidthAtDepth(tool) : +tool.FrS;
}

void DrawTrack(const TVectorArray& lines, int colour, float radius)
{
    constexpr std::string_view scratch = "VekAR2.TMP";
    if (radius > NarrowestTrack && WriteVectorFile(scratch, lines)) DrawToolTrack(scratch, colour, true, radius);
}

void FillClosedContours(const TVectorArray& lines, int colour)
{
    if (ViewShows(ViewPathCheckMarks)) ScanClosedContours(ClassifyContours(lines).closed, colour, false, 1 / ScaleY);
}

// A point may stand for a hole of any size.
bool MayBeSeen(const TVectorArray& contour, float radius)
{
    const auto box = VectorArrayExtents(contour);
    const float reach = 2 * radius;
    return contour.size() == 2 ||
           (box.max.x + reach >= ViewMinX && box.min.x - reach <= ViewMaxX && box.max.y + reach >= ViewMinY && box.min.y - reach <= ViewMaxY);
}

// Offsets, holes and pockets are those that an output would make of them.
void ShowContourTracks(const TVectorArray& records, int layer, int colour)
{
    constexpr float smallestInfeed = 0.1f, hatchPixels = 6;
    auto tool = ReadToolRecord(layer);
    const float radius = TrackRadiusOfTool(tool);
    if (radius == 0) return;
    auto contours = SplitContours(records);
    std::erase_if(contours, [&](const auto& contour) { return !MayBeSeen(contour, radius); });
    for (const auto& contour : contours) {
        const bool fallsOut = contour[0].z == float(MarkInside) && SamePoint(contour.front(), contour.back());
        if (fallsOut) FillContoursByScanLines(contour, colour, hatchPixels / ScaleY);
    }

    tool.STi = std::max(+tool.FEt, smallestInfeed);         // from above one pass looks like many
    TVectorArray machined;
    if (!AppendMachinedContours(JoinContours(contours), layer, tool, machined)) return;
    FillClosedContours(machined, colour);
    DrawTrack(machined, colour, radius);
}

void ShowPathTracks(TVectorArray paths, int colour)
{
    if (!ViewShows(ViewToolWidthAtDepth))
        for (auto& [tool, record] : CollectPathTools(paths)) {
            tool.FWi = tool.FrK = 0;
            WriteToolToPathHeader(std::span(paths).subspan(size_t(record)).first<8>(), tool);
        }
    const bool ownColours = !ViewShows(ViewContourOffsets);
    DrawVectorArrayWithTool(paths, 0, CopyMode, {}, ownColours ? std::max(colour, 1) : -colour);
}

void ShowFileTracks(std::string_view file, int layer, int colour)
{
    if (FileHasPathRecords(file)) ShowPathTracks(ReadVectorFile(file), colour);
    else ShowContourTracks(ReadVectorFile(file), layer, colour);
    if (ErrorCode <= 0) DrawVectorFile(file, CopyMode, colour, DrawVertices);
}

// Where both can be told apart, the width of the tip shows within the whole.
void ShowTextTracks(int layer)
{
    const auto tool = ReadToolRecord(layer);
    const float radius = TrackRadiusOfTool(tool);
    const auto letters = radius > 0 ? DrawingTexts.vectors(layer) : TVectorArray{};
    if (letters.empty()) return;
    const int colour = LayerColor(layer);
    FillClosedContours(letters, colour);
    DrawTrack(letters, colour, radius);
    if (std::lround((radius - tool.FrS) * ScaleX) != 0 && std::lround(tool.FrS * ScaleX) > 1)
        DrawTrack(letters, colour == ColorTip ? ColorTipOnItsOwnColor : ColorTip, tool.FrS);
}

}  // namespace

void ShowMillingTrack()
{
    HideSoftCursor();
    ErrorCode = 0;
    if (SelectionHasRecords()) {
        if (LayerActive[size_t(CurrentLayer)]) ShowFileTracks(SelectionFile, CurrentLayer, ColorSelected);
        return;
    }
    for (int layer = 0; layer <= HighestLayer && ErrorCode <= 0; layer++)
        if (LayerActive[size_t(layer)] && LayerRecordCounts[size_t(layer)] > 0) ShowFileTracks(LayerFileName(layer), layer, LayerColor(layer));
    for (int layer = 0; layer <= HighestLayer && ErrorCode <= 0; layer++)
        if (LayerActive[size_t(layer)]) ShowTextTracks(layer);
}
