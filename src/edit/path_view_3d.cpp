#include "edit/path_view_3d.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/extents.h"
#include "store/helix_preview.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/relief_path_settings.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "tools/path_file_tools.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

TViewOutcome (*View3DDialogProc)(TViewAngles&) = [](TViewAngles&) { return ViewAccepted; };
TViewOutcome (*View3DPanelProc)(TViewAngles&, bool) = [](TViewAngles&, bool) { return ViewLeft; };

namespace {

constexpr float NoLevel = 10000;

struct TPathFile { std::string name; int layer; };

struct TPathScene {
    std::vector<TPathFile> files;
    TExtents3D box;
    TViewAngles view;
    int mode;
};

std::vector<TPathFile> PathFilesOf(int mode)
{
    std::vector<TPathFile> files;
    const auto add = [&](const std::string& name, int layer) { if (FileThere(name) && VectorRecordCount(name) > 1) files.push_back({name, layer}); };
    switch (mode & 0x0E) {
    case ViewWLayers: for (int layer = 0; layer < PathLayerCount; layer++) add(WLayerFileName(layer), layer); break;
    case ViewPLayers: for (int layer = 0; layer < PathLayerCount; layer++) add(PLayerFileName(layer), layer); break;
    case ViewLayers: for (int layer = 0; layer <= HighestLayer; layer++) add(LayerFileName(layer), layer); break;
    case ViewCurrentLayer: add(CurrentLayerFile(), CurrentLayer); break;
    case ViewSelection: add(std::string(SelectionFile), CurrentLayer); break;
    default: break;
    }
    return files;
}

float DepthOfTools(const TPathFile& file)
{
    const auto paths = CollectPathTools(ReadVectorFile(file.name));
    float depth = paths.empty() ? +ReadToolRecord(file.layer).FEt : 0;
    for (const auto& path : paths) depth = std::max(depth, +path.Tool.FEt);
    return depth;
}

// Contours have no depth of their own: they lie as deep as their tool cuts.
TExtents3D BoxOf(const std::vector<TPathFile>& files, int shown)
{
    TExtents3D box;
    for (const auto& file : files) {
        auto own = ReadExtents3D(file.name, true);
        if (shown == ViewCurrentLayer) own.max.z = std::max(+own.max.z, DepthOfTools(file));
        box = UnionExtents3D(box, own);
    }
    return box;
}

// --- one file ------------------------------------------------------------------------------------

// Rapid moves and the shapes of a group begin like contours.
TVectorArray ReadPaths(const TPathFile& file)
{
    auto records = ReadVectorFile(file.name);
    PenUpPointsToStarts(records);
    for (auto& r : records)
        if (StartsElement(r.kind)) r.kind = KindContour;
    return records;
}

// Thin lines in light green, cyan or yellow get lost on the pale ground: they take the dark twin of their colour.
int Deepened(int color) { return color == 10 || color == 11 || color == 14 ? color - 8 : color; }

// Esc is looked at while a long file is drawn, too.
bool StopsAt(size_t& drawn) { return drawn++ % 1000 == 0 && EscPressed(); }

int SecondColorOf(int viewKind, int color)
{
    constexpr int colors[] = {7, 3, 12};
    return viewKind >= 1 && viewKind <= 3 ? colors[viewKind - 1] : color;
}

void DrawToolAxis(const TProjectedPreview& preview, const TVectorRecord& axis, const TVectorRecord& point)
{
    constexpr int color = 3, length = 20;    // pixels
    const auto from = ProjectPoint(preview, point.x, point.y, point.z);
    SetPenColor(color);
    WorldMoveTo(from.x, from.y);
    WorldLineTo(from.x + length / ScaleX * std::sin(axis.x), from.y + length / ScaleX * std::cos(axis.y));
    WorldMoveTo(from.x, from.y);
}

bool DrawPathFileProjected(TProjectedPreview& preview, const TPathFile& file, int viewKind)
{
    float depth = ReadToolRecord(file.layer).FEt;
    preview.colorLow = Deepened(LayerColor(file.layer));
    preview.colorHigh = SecondColorOf(viewKind, preview.colorLow);
    TVectorRecord previous, axis;
    bool firstStart = true;
    const auto lineTo = [&](const TVectorRecord& r, float z) {
        if (r.kind == KindPoint && previous.kind == KindContour) PreviewMoveTo(preview, previous.x, previous.y, z);     // a contour begins at its depth
        if (r.kind == KindPoint && previous.kind == KindLine) PreviewLineToByLevel(preview, previous.x, previous.y, z); // straight down behind a tab
        PreviewLineToByLevel(preview, r.x, r.y, z);
        if (viewKind == 2 && axis.kind == KindAngles) DrawToolAxis(preview, axis, {r.kind, r.x, r.y, z});
        previous = r;
    };
    for (size_t drawn = 0; const auto& r : ReadPaths(file)) {
        if (StopsAt(drawn)) return false;
        switch (r.kind) {
        case KindPoint: lineTo(r, depth > 0 ? depth : r.z); break;
        case KindLine: lineTo(r, r.z); break;
        case KindContour:
            if (std::exchange(firstStart, false)) PreviewMoveTo(preview, r.x, r.y, 0);
            else {
                PreviewStep(preview, previous.x, previous.y, 0);
                PreviewStep(preview, r.x, r.y, 0);
            }
            previous = r;
            break;
        case KindAngles: axis = r; break;
        case KindToolCorner:
            preview.colorLow = Deepened(ColorIndexOfRecord(r));
            preview.colorHigh = SecondColorOf(viewKind, preview.colorLow);
            break;
        case KindToolDepths: depth = r.y; break;
        case KindToolNumber: firstStart = true; break;
        default: break;
        }
    }
    return true;
}

bool DrawPathFileAsWalls(const TProjectedPreview& preview, const TPathFile& file, int viewKind)
{
    constexpr int fillColor = 7, penColors[] = {7, ColorBlack, 3, 12};
    auto tool = ReadToolRecord(file.layer);
    TVectorRecord previous;
    SetDrawMode(CopyMode, penColors[viewKind >= 1 && viewKind <= 3 ? viewKind : 0]);
    if (viewKind != 1) SetFillStyle(1, fillColor);
    for (size_t drawn = 0; auto r : ReadPaths(file)) {
        if (StopsAt(drawn)) return false;
        ApplyPathHeaderRecord(r, tool);
        if (r.kind == KindPoint) r.z = previous.z = tool.FEt;
        if (r.kind == KindPoint || r.kind == KindLine) {
            std::vector<TPixel> wall;
            for (const auto& [at, z] : {std::pair{previous, 0.0f}, {previous, +previous.z}, {r, +r.z}, {r, 0.0f}}) {
                const auto corner = ProjectPoint(preview, at.x, at.y, z);
                wall.push_back(WorldToScreen(corner.x, corner.y));
            }
            if (viewKind != 1) ScreenPolygon(wall);
            wall.push_back(wall.front());
            if (viewKind == 1) ScreenPolyline(wall);
        }
        if (r.kind == KindPoint || r.kind == KindLine || r.kind == KindContour) previous = r;
    }
    return true;
}

bool DrawPathFileTop(const TPathFile& file, const TExtents3D& box)
{
    constexpr int fixedColors = 32;
    const float span = std::max(box.max.z - box.min.z, 0.001f), scale = float(std::max(PaletteSize - fixedColors, 1)) / span;
    float depth = ReadToolRecord(file.layer).FEt;
    TVectorRecord previous;
    SetCopyMode();
    for (size_t drawn = 0; auto r : ReadPaths(file)) {
        if (StopsAt(drawn)) return false;
        if (r.kind == KindToolDepths) depth = r.y;
        if (r.kind == KindPoint || r.kind == KindContour) r.z = depth;
        if (r.kind == KindPoint) previous.z = depth;
        if (r.kind == KindPoint || r.kind == KindLine) DrawDepthGradientSegment(previous, r, box.min.z, scale);
        if (r.kind == KindPoint || r.kind == KindLine || r.kind == KindContour) previous = r;
    }
    return true;
}

// --- the level plane -----------------------------------------------------------------------------

// What lies deeper than this level is drawn in another colour. It is asked once.
float AskLevelPlane(const TPathScene& scene)
{
    const float top = scene.box.min.z, bottom = scene.box.max.z;
    if (scene.view.kind != 0) return NoLevel;
    auto stored = GetParam(ReliefPathBlock);
    if (!stored.LevelAsked) {
        float level = stored.Level >= top && stored.Level <= bottom ? +stored.Level : bottom;
        const auto title = "Level (" + RealToText(0, 3, top) + " .. " + RealToText(0, 3, bottom) + ")mm";
        if (!AskFourReals(title, {{"Level Z        [mm]:", level}})) return NoLevel;
        stored.Level = level > bottom ? NoLevel : std::max(level, top);
        stored.LevelAsked = 1;
        PutParam(ReliefPathBlock, stored);
    }
    return stored.Level;
}

void DrawLevelGrid(TProjectedPreview& preview, const TExtents3D& box, float level)
{
    constexpr int lines = 10;
    const auto draw = [&](float x1, float y1, float x2, float y2) {
        PreviewMoveTo(preview, x1, y1, level);
        PreviewLineToByLevel(preview, x2, y2, level);
    };
    for (int i = 0; i <= lines; i++) {
        const float share = float(i) / lines, x = box.min.x + share * (box.max.x - box.min.x), y = box.min.y + share * (box.max.y - box.min.y);
        draw(x, box.min.y, x, box.max.y);
        draw(box.min.x, y, box.max.x, y);
    }
}

// --- all of them ---------------------------------------------------------------------------------

void DrawPathLayers(const TPathScene& scene, bool fitted)
{
    StoredViewValid = ViewOfOthers;
    HideSoftCursor();
    if (scene.view.tilt == 0 && scene.view.turn == 0) {
        if (fitted) ZoomToExtents(FlatExtents(scene.box));
        for (const auto& file : scene.files)
            if (!DrawPathFileTop(file, scene.box)) return;
        return;
    }
    const bool walls = scene.mode & ViewWalls, fixed = scene.mode & ViewFixed;
    const float level = walls || fixed ? NoLevel : AskLevelPlane(scene);
    TProjectedPreview preview;
    const bool recorded = scene.mode & ViewRecorded;
    InitPreview(preview, scene.box, {.rotation = scene.view.turn, .tilt = scene.view.tilt, .penDown = true, .fitView = fitted, .record = recorded});
    preview.referenceLevel = level;
    if (level < NoLevel) DrawLevelGrid(preview, scene.box, level);
    for (const auto& file : scene.files)
        if (!(walls ? DrawPathFileAsWalls(preview, file, scene.view.kind) : DrawPathFileProjected(preview, file, scene.view.kind))) break;
    FinishPreview(preview);
}

bool ZoomByRectangle3D()
{
    const auto box = PickRectangle();
    if (box) ZoomToExtents(*box);
    return box.has_value();
}

TViewAngles StoredAngles()
{
    const auto stored = GetParam(ReliefPathBlock);
    return {stored.Turn, stored.Tilt, stored.ViewKind};
}

void StoreAngles(const TViewAngles& view)
{
    auto stored = GetParam(ReliefPathBlock);
    stored.Turn = view.turn;
    stored.Tilt = view.tilt;
    stored.ViewKind = int16_t(view.kind);
    PutParam(ReliefPathBlock, stored);
}

bool RunViewPanel(TPathScene& scene)
{
    DrawPathLayers(scene, !(scene.mode & ViewZoomed));
    WaitMouseRelease();
    while (true) {
        const auto outcome = View3DPanelProc(scene.view, (scene.mode & 0x0E) == ViewPLayers);
        if (outcome == ViewCancelled) return true;
        StoreAngles(scene.view);
        if (outcome == ViewLeft) return false;
        DrawPathLayers(scene, !(outcome == ViewWantsRectangle && ZoomByRectangle3D()));
        if (outcome == ViewAccepted) return false;
    }
}

}  // namespace

bool ShowPaths3D(int mode)
{
    constexpr TViewAngles fixedView{30, 60, 4};
    const int shown = mode & 0x0E;
    if ((shown == ViewLayers || shown == ViewCurrentLayer) && !ReturnSelectionToLayer()) return false;
    TPathScene scene{PathFilesOf(mode), {}, StoredAngles(), mode};
    if (scene.files.empty()) {
        if (!(mode & ViewFixed)) ErrorBox(MessageNothingThere);
        return false;
    }
    scene.box = BoxOf(scene.files, shown);
    if (mode & ViewFixed) {
        scene.view = fixedView;
        DrawPathLayers(scene, true);
        return false;
    }
    if (mode & ViewInteractive) return RunViewPanel(scene);

    const bool again = StoredViewValid == ViewOfOthers && (mode & ViewZoomed);        // it shows already, and a part of it is wanted
    if (!again && View3DDialogProc(scene.view) == ViewCancelled) return false;
    StoreAngles(scene.view);
    if (!again) DrawPathLayers(scene, true);
    if (!(mode & ViewZoomed)) return false;
    if (const bool zoomed = ZoomByRectangle3D(); zoomed || again) DrawPathLayers(scene, !zoomed);
    return false;
}
