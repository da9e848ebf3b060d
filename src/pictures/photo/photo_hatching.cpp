#include "pictures/photo/photo_hatching.h"

#include "relief/levels.h"
#include "relief/scaling_and_cropping.h"
#include "reliefmachining/relief_preparation.h"
#include "reliefmachining/strategies/boundary_clearing.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/tool_dialog.h"
#include "ui/widgets/parameter_dialog.h"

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

TToolRecord FirstHatchingTool()
{
    TToolRecord tool;
    tool.FEt = 0.1f;
    tool.Off = 0.5f;
    tool.FrS = 0.05f;
    tool.FWi = 20;
    tool.VXY = 1;
    tool.EVZ = 0.5f;
    tool.Spd = 30000;
    tool.WSt = 1;
    return tool;
}

bool ChoosePhotoLayerTool(T& settings)
{
    std::vector<TToolRecord> tools(ToolCount);
    tools[0] = IsEmptyTool(settings.Tool) ? FirstHatchingTool() : settings.Tool;
    int chosen = 0;
    if (!ChooseTool(GetProgramText(1509), tools, chosen, ToolPagePlain)) return false;
    settings.Tool = tools[size_t(chosen)];
    return true;
}

// Around all that is darker than the middle of the layer.
TVectorArray LayerOutline(const TReliefGrid& negative, int layer, int layers)
{
    if (layer > layers) return {};
    const int lowest = negative.header.RawMin, range = std::max(negative.header.RawMax - lowest, 1);
    return TraceReliefLevel(negative, lowest + int(std::ceil(range * (layer - 0.5) / layers)));
}

bool HatchBand(TVectorArray& paths, const TVectorArray& contours, const T& settings, int layer)
{
    const float spacing = PhotoLayerSpacing(settings, layer);
    for (int direction = 0; direction < settings.Directions; direction++) {
        const double degrees = PhotoLayerAngle(settings, layer) + direction * 180.0 / settings.Directions;
        const auto lines = HatchLinesOf(contours, {.Spacing = spacing, .Clearance = spacing * settings.ShortPercent / 100,
                                                   .Angle = float(degrees * Pi / 180), .LinkPaths = IsYes(settings.Linked)});
        if (lines) paths.insert(paths.end(), lines->begin(), lines->end());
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
    TVectorArray paths, outline = LayerOutline(photo, 1, settings.Layers);
    for (int layer = 1; layer <= settings.Layers && !outline.empty(); layer++) {
        auto darker = LayerOutline(photo, layer + 1, settings.Layers), band = outline;
        band.insert(band.end(), darker.begin(), darker.end());
        if (!HatchBand(paths, band, settings, layer)) return std::nullopt;
        if (IsYes(settings.Outlined)) paths.insert(paths.end(), outline.begin(), outline.end());
        outline = std::move(darker);
    }
    return paths;
}

bool PhotoLayerHatching()
{
    const auto photo = LoadPhoto();
    auto settings = GetParam<T>(PhotoLayerBlock);
    if (photo.empty() || !PhotoLayerDialog(settings)) return false;
    const bool hasTool = ChoosePhotoLayerTool(settings);
    PutParam(PhotoLayerBlock, settings);
    return hasTool && ValidateTool(settings.Tool) && WritePhotoPaths(settings.Tool, PhotoLayerPaths(photo, settings));
}
