#include "pictures/photo/photo_hatching.h"

#include <utility>

#include "paths/hatch_fill.h"
#include "pictures/raster_passes.h"
#include "pictures/tracing/outline_tracer.h"
#include "relief/heights_and_boxes.h"
#include "relief/scaling_and_cropping.h"
#include "reliefmachining/relief_preparation.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/tool_dialog.h"
#include "ui/drawing.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/world_view.h"

namespace {

using T = TPhotoLayerSettings;

bool PhotoLayerDialog(T& settings)
{
    return EditSettings(settings, 3280, {
        {3281, &T::Layers,        Row::Whole(1, 32)},
        {3282, &T::DensityWeight, Row::Number(-20, 100)},
        {3283, &T::SpacingWeight, Row::Number(-20, 100)},
        {3285, &T::AngleMode,     Row::Whole(AngleFalls, 180)},
        {3284, &T::ShortPercent,  Row::Number(0, 100)},
        {3286, &T::Directions,    Row::Whole(1, 6)},
        {3287, &T::Linked},
        {3288, &T::Outlined},
    });
}

bool ChoosePhotoLayerTool(T& settings)
{
    std::vector<TToolRecord> tools(ToolCount);
    tools[0] = IsEmptyTool(settings.Tool) ? T().Tool : settings.Tool;
    int chosen = 0;
    if (!ChooseTool(GetProgramText(1509), tools, chosen, ToolPagePlain)) return false;
    settings.Tool = tools[chosen];
    return true;
}

// All that is darker than the middle of the layer, and a cell more, which swallows the gaps of noise. The raster has a border of one pixel.
TBitRaster LayerRaster(const TReliefGrid& negative, int layer, int layers)
{
    const int lowest = negative.header.RawMin, highest = negative.header.RawMax;
    const int level = std::min(std::max(lowest + int(std::lrint((highest - lowest) * (layer - 0.5) / layers)), lowest + 2), highest);
    TBitRaster raster(negative.columns() + 2, negative.rows() + 2);
    for (int row = 0; row < negative.rows(); row++)
        for (int column = 0; column < negative.columns(); column++)
            if (negative.at(row, column) >= level) raster.Set(column + 1, negative.rows() - row);
    raster = DilateScanRaster(raster);
    raster.Fill({negative.columns() + 1, 0, raster.Width(), raster.Height()}, InkClear);
    return raster;
}

void FillOnScreen(const TBitRaster& raster, const TRasterPlace& place, int color)
{
    HideSoftCursor();
    for (int y = WorkTop; y <= WorkBottom; y++)
        for (int x = WorkLeft; x <= WorkRight; x++) {
            const auto at = ScreenToWorld(x, y);
            const int column = NearestWithin((at.x - place.offsetX) / place.scaleX, -1, raster.Width());
            const int row = raster.Height() - NearestWithin((at.y - place.offsetY) / place.scaleY, 0, raster.Height());
            if (raster.At(column, row)) SetPixelIndex(x, y, color);
        }
}

// Its outlines, which end with the picture.
TVectorArray CutPhotoLayer(const TReliefGrid& negative, int layer, int layers)
{
    const auto& h = negative.header;
    if (layer > layers || h.RawMax == h.RawMin) return {};
    const auto raster = LayerRaster(negative, layer, layers);
    const TRasterPlace place{h.SpacingX, h.SpacingY, h.OriginX - h.SpacingX, h.OriginY - 2 * h.SpacingY};
    FillOnScreen(raster, place, std::clamp(LayerColor(layer), 0, 255));
    auto outlines = TraceScanOutlines(raster, place);
    const auto [low, high] = ReliefHeaderBox(h, false);
    for (auto& r : outlines) r.x = std::clamp(+r.x, +low.x, +high.x), r.y = std::clamp(+r.y, +low.y, +high.y);
    return outlines;
}

bool HatchBand(TVectorArray& paths, TVectorArray contours, const TVectorArray& darker, const T& settings, int layer)
{
    Append(contours, darker);
    const float spacing = PhotoLayerSpacing(settings, layer);
    for (int direction = 0; direction < settings.Directions; direction++) {
        const double degrees = PhotoLayerAngle(settings, layer) + direction * 180.0 / settings.Directions;
        const auto lines = HatchLinesOf(contours, {.Spacing = spacing, .Clearance = spacing * settings.ShortPercent / 100,
                                                   .Angle = float(degrees * Degree), .LinkPaths = IsYes(settings.Linked)});
        if (lines) Append(paths, *lines);
        else if (ErrorCode == ErrorHatchEmpty) ErrorCode = 0;      // too small for a line
        else return false;
    }
    return true;
}

}  // namespace

float PhotoLayerSpacing(const T& settings, int layer)
{
    return 25 / (settings.DensityWeight + 25) * float(settings.Layers) / float(layer) * settings.Tool.FrS * (settings.SpacingWeight / 20 + 2);
}

float PhotoLayerAngle(const T& settings, int layer)
{
    if (settings.AngleMode >= 0) return settings.AngleMode;
    const float falling = (1 - float(layer) / float(settings.Layers)) * 180;
    return settings.AngleMode == AngleAlternates && layer % 2 == 1 ? 180 - falling : falling;
}

std::optional<TVectorArray> PhotoLayerPaths(TReliefGrid photo, const T& settings)
{
    if (!PathDistanceUsable(PhotoLayerSpacing(settings, settings.Layers), photo.header)) return std::nullopt;
    MirrorGrid(photo, InvertRelief);
    TVectorArray paths, outline;
    ProgressStartIfOn(settings.Layers + 1);
    for (int layer = 0; layer <= settings.Layers; layer++) {
        const bool showsProgress = std::exchange(ProgressDisplayOn, false);        // the bar counts layers, not the steps of each
        auto darker = CutPhotoLayer(photo, layer + 1, settings.Layers);
        const bool hatched = ErrorCode == 0 && (outline.empty() || HatchBand(paths, outline, darker, settings, layer));
        ProgressDisplayOn = showsProgress;
        if (!hatched || !GoesOnAt(layer + 1)) return std::nullopt;
        if (IsYes(settings.Outlined)) Append(paths, outline);
        outline = std::move(darker);
    }
    return paths;
}

bool PhotoLayerHatching()
{
    const auto photo = LoadPhoto();
    auto settings = GetParam(PhotoLayerBlock);
    if (photo.empty() || !PhotoLayerDialog(settings)) return false;
    const bool hasTool = ChoosePhotoLayerTool(settings);
    PutParam(PhotoLayerBlock, settings);
    ErrorCode = 0;                            // an Esc that only closed a box in the dialogs has set it
    if (!hasTool || !ValidateTool(settings.Tool) || !WritePhotoPaths(settings.Tool, PhotoLayerPaths(photo, settings))) return false;
    ClearOtherPathLayers();
    return true;
}
