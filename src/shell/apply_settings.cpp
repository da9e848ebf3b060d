#include "shell/apply_settings.h"

#include <cmath>

#include "shell/services/drawing_state.h"
#include "shell/services/general_settings.h"
#include "shell/services/parameter_store.h"
#include "store/content_tests.h"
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
    ArcResolution = view.ArcResolution;
    CurveDivisions = view.CurveDivisions;
    HighestLayer = view.NumberOfLayers - 1;
    ReliefObjectLayer = view.ReliefObjectLayer;
    ProtectPathsOption = view.ProtectPaths != 0;
    ProtectLinesOption = view.ProtectLines != 0;
}

void ApplyViewSettings(const TViewSettings& view)
{
    GridX = view.GridX;
    GridY = view.GridY;
    GridShown = false;
    DisplayFlags = view.DisplayFlags & ~SearchMarksAndStartPoints;
    PictureContrast = view.PictureContrast;
    SoundMode = view.SoundMode;
    MenuLayoutMode = view.MenuLayoutMode;
    PointMarkers = view.PointMarkers;
}

void ApplyPlateSettings(const TViewSettings& view)
{
    const auto& options = view.PlateOptions;
    PlateExtents = view.Plate;
    PlateDisplayFlags = options.display;
    PlateMargins = {options.left, options.bottom, options.right, options.top};
}

void ApplyCursorSettings(const TViewSettings& view)
{
    constexpr uint16_t patterns[] = {0xFFFF, 0x3333, 0x7070};
    if ((view.CrosshairPattern & 3) < 3) CrosshairPattern = patterns[view.CrosshairPattern & 3];
    ToolRadiusMM = view.ToolRadiusMM;
    ToolRadiusPx = int(std::lround(view.ToolRadiusMM * ScaleX));
    CursorBoxHalf = view.CursorBoxHalf;
}

}  // namespace

void ApplyParamSettings()
{
    const auto view = GetParam<TViewSettings>(3);
    ApplyDrawingSettings(view);
    ApplyViewSettings(view);
    ApplyPlateSettings(view);
    ApplyCursorSettings(view);
    MaxPolygonPoints = GetParam<TGeneralSettings>(0).MaxPolygonPoints;
}
