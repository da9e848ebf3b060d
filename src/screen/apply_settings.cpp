#include "screen/apply_settings.h"

#include <algorithm>
#include <cmath>

#include "edit/guide_lines.h"
#include "platform/font.h"
#include "post/dialects.h"
#include "screen/language.h"
#include "services/drawing_state.h"
#include "services/general_settings.h"
#include "services/number_input.h"
#include "services/parameter_store.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr uint8_t SearchMarksAndStartPoints = 0x30;       // of DisplayFlags: off at every start

// The file may hold anything, and no comparison holds for what isn't a number.
template <class T>
T Within(T value, T least, T most, T otherwise) { return value >= least && value <= most ? value : otherwise; }

constexpr float LargestLength = 10000;

bool IsPlate(const TExtentsRecord& box)
{
    constexpr float smallest = 0.001f;
    const auto spans = [](float low, float high) { return low >= -LargestLength && high <= LargestLength && high - low >= smallest; };
    return spans(box.min.x, box.max.x) && spans(box.min.y, box.max.y);
}

void ApplyDrawingSettings(const TViewSettings& view)
{
    ArcResolution = std::clamp<int>(view.ArcResolution, 3, 80);
    CurveDivisions = std::clamp<int>(view.CurveDivisions, 2, 80);
    HighestLayer = std::clamp<int>(view.NumberOfLayers, 16, LayerCount) - 1;
    ShowAllUsedLayers();
    ReliefObjectLayer = Within<int>(view.ReliefObjectLayer, 0, HighestLayer, TViewSettings{}.ReliefObjectLayer);
    ProtectPathsOption = view.ProtectPaths != 0;
    ProtectLinesOption = view.ProtectLines != 0;
}

void ApplyViewSettings(const TViewSettings& view)
{
    GridX = Within<float>(view.GridX, 0, 100, 0);
    GridY = Within<float>(view.GridY, 0, 100, 0);
    PictureContrast = view.PictureContrast;
    DosConversion = view.DosConversion != 0;
    SoundMode = view.SoundMode;
    MenuLayoutMode = Within<uint8_t>(view.MenuLayoutMode, 1, 3, 2);
    PointMarkers = view.PointMarkers;
}

void ApplyPlateSettings(const TViewSettings& view)
{
    const auto& options = view.PlateOptions;
    const auto margin = [](float value) { return Within<float>(value, -LargestLength, LargestLength, 0); };
    PlateExtents = IsPlate(view.Plate) ? view.Plate : TViewSettings{}.Plate;
    PlateDisplayFlags = options.display;
    PlateMargins = {margin(options.left), margin(options.bottom), margin(options.right), margin(options.top)};
}

void ApplyCursorSettings(const TViewSettings& view)
{
    constexpr uint16_t patterns[] = {0xFFFF, 0x3333, 0x7070};
    if ((view.CrosshairPattern & 3) < 3) CrosshairPattern = patterns[view.CrosshairPattern & 3];
    ToolRadiusMM = Within<float>(view.ToolRadiusMM, 0, 100, 0);
    ToolRadiusPx = int(std::lround(ToolRadiusMM * ScaleX));
    BuildToolCircleTable();
    CursorBoxHalf = view.CursorBoxHalf;
    SnapCatchValue = Within<int>(view.SnapSource, SnapSelection, HighestLayer, SnapCurrentLayer);
}

}  // namespace

void ApplyEditedSettings()
{
    const auto view = GetParam(ViewBlock);
    ApplyDrawingSettings(view);
    ApplyViewSettings(view);
    ApplyCursorSettings(view);
    MaxPolygonPoints = std::clamp(+GetParam(GeneralBlock).MaxPolygonPoints, 50, 8000);
}

void ApplyParamSettings()
{
    ApplyEditedSettings();
    const auto view = GetParam(ViewBlock);
    GridShown = false;
    DisplayFlags = view.DisplayFlags & ~SearchMarksAndStartPoints;
    ApplyPlateSettings(view);
    ArcInputDiameter = Within<float>(ReadDinIsoSettings().CylinderDiameter, -LargestLength, LargestLength, 0);
    ApplyLanguageNumber();
}
