#include "screen/apply_settings.h"

#include <algorithm>
#include <cmath>

#include "edit/guide_lines.h"
#include "post/dialects.h"
#include "screen/language.h"
#include "services/drawing_state.h"
#include "services/general_settings.h"
#include "services/number_input.h"
#include "services/parameter_store.h"
#include "store/file_contents.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr uint8_t SearchMarksAndStartPoints = 0x30;       // of DisplayFlags: off at every start

void ApplyDrawingSettings(const TViewSettings& view)
{
    ArcResolution = std::clamp<int>(view.ArcResolution, 3, 80);
    CurveDivisions = std::clamp<int>(view.CurveDivisions, 2, 80);
    HighestLayer = std::clamp<int>(view.NumberOfLayers, 16, LayerCount) - 1;
    ReliefObjectLayer = view.ReliefObjectLayer;
    ProtectPathsOption = view.ProtectPaths != 0;
    ProtectLinesOption = view.ProtectLines != 0;
}

void ApplyViewSettings(const TViewSettings& view)
{
    GridX = view.GridX;
    GridY = view.GridY;
    PictureContrast = view.PictureContrast;
    SoundMode = view.SoundMode;
    MenuLayoutMode = view.MenuLayoutMode >= 1 && view.MenuLayoutMode <= 3 ? view.MenuLayoutMode : 2;
    PointMarkers = view.PointMarkers;
}

void ApplyPlateSettings(const TViewSettings& view)
{
    const auto& options = view.PlateOptions;
    const bool hasSize = view.Plate.max.x > view.Plate.min.x && view.Plate.max.y > view.Plate.min.y;
    PlateExtents = hasSize ? view.Plate : TViewSettings{}.Plate;
    PlateDisplayFlags = options.display;
    PlateMargins = {options.left, options.bottom, options.right, options.top};
}

void ApplyCursorSettings(const TViewSettings& view)
{
    constexpr uint16_t patterns[] = {0xFFFF, 0x3333, 0x7070};
    if ((view.CrosshairPattern & 3) < 3) CrosshairPattern = patterns[view.CrosshairPattern & 3];
    ToolRadiusMM = view.ToolRadiusMM > 0 && view.ToolRadiusMM < 100 ? view.ToolRadiusMM : 0;
    ToolRadiusPx = int(std::lround(ToolRadiusMM * ScaleX));
    BuildToolCircleTable();
    CursorBoxHalf = view.CursorBoxHalf;
    SnapCatchValue = view.SnapSource;
}

}  // namespace

void ApplyEditedSettings()
{
    const auto view = GetParam<TViewSettings>(ViewBlock);
    ApplyDrawingSettings(view);
    ApplyViewSettings(view);
    ApplyCursorSettings(view);
    MaxPolygonPoints = std::clamp(+GetParam<TGeneralSettings>(GeneralBlock).MaxPolygonPoints, 50, 8000);
}

void ApplyParamSettings()
{
    ApplyEditedSettings();
    const auto view = GetParam<TViewSettings>(ViewBlock);
    GridShown = false;
    DisplayFlags = view.DisplayFlags & ~SearchMarksAndStartPoints;
    ApplyPlateSettings(view);
    ArcInputDiameter = ReadDinIsoSettings().CylinderDiameter;
    ApplyLanguageNumber();
}
