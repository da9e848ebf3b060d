#include "store/redraw.h"

#include <algorithm>
#include <cmath>

#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/correction_parameters.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/frame_and_tracks.h"
#include "store/layer_files.h"
#include "store/new_relief_settings.h"
#include "store/overview_window.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/undo.h"
#include "store/view_marks.h"
#include "ui/drawing.h"
#include "ui/main_caption.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

constinit int StoredViewValid = ViewOfDrawing;
constinit TViewContents ViewContents;
constinit TDrawingTexts DrawingTexts;

namespace {

constexpr std::string_view ReliefBackgroundFile = "RELAR0.TMR", PictureFile = "Hintergr.TMH", ScanFile = "Scan0.TMP";
constexpr int ColorMarked = 13;

// --- what a mode is made of ---

struct TView {
    std::string_view file;
    int flags;                                // of DrawVectorFile, from the settings
};

void GuideLines(const TView&)
{
    const auto guides = GetParam(GuideLinesBlock);
    if (!guides.shown) return;
    for (const float x : GuidesIn(guides.x)) DrawGuideLine(true, CopyMode, 1, x);
    for (const float y : GuidesIn(guides.y)) DrawGuideLine(false, CopyMode, 1, y);
}

void CrossingMarks(const TView&)
{
    const auto marks = GetParam(CrossingMarksBlock);
    SetDrawMode(CopyMode, ColorMarked);
    for (int i = 0; i < std::min<int>(marks.count, MostCrossingMarks); i++) DrawPointMarker(1, marks.x[i], marks.y[i]);
}

// Only the 3-D path layers that the correction settings show, in the order chosen there.
template <class F>
void ForShownWLayers(F draw)
{
    const auto settings = GetParam(CorrectionBlock);
    for (int i = 0; i < 16 && ErrorCode <= 0; i++) {
        const int layer = settings.LayerChoice2 == 0 ? i : 15 - i;
        if (settings.PathLayers[layer] && FileThere(WLayerFileName(layer))) draw(layer, settings.LayerChoice1);
    }
}

void WLayers(const TView&)
{
    ErrorCode = 0;
    ForShownWLayers([](int layer, int) { DrawVectorFile(WLayerFileName(layer), CopyMode, LayerColor(layer), 0); });
}

void WLayersAsTracks(const TView&)
{
    ErrorCode = 0;
    ForShownWLayers([](int layer, int trackFlags) { DrawMillingTrack(WLayerFileName(layer), trackFlags, LayerColor(layer)); });
}

bool IsShown(int layer) { return layer <= HighestLayer && LayerRecordCounts[layer] > 0 && LayerActive[layer]; }

// The current layer last, so that it lies on top. A confirmed Esc leaves ErrorCode set and ends it.
void Layers(const TView& view)
{
    constexpr int pathLayersInstead = 1;
    DrawGrid();
    if (view.flags & pathLayersInstead) return WLayers(view);
    ErrorCode = 0;
    const auto draw = [&](int layer) {
        if (ErrorCode <= 0 && IsShown(layer)) DrawVectorFile(LayerFileName(layer), CopyMode, LayerColor(layer), uint8_t(view.flags));
    };
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (layer != CurrentLayer) draw(layer);
    draw(CurrentLayer);
}

void Drawing(const TView& view)
{
    GuideLines(view);
    CrossingMarks(view);
    DrawingTexts.draw();
    Layers(view);
}

void File(const TView& view) { DrawVectorFile(view.file, CopyMode, CurrentLayerColor(), uint8_t(view.flags | KeepLayerColors)); }
void FileWithMoreFlags(const TView& view) { File({view.file, view.flags | 128}); }
int ActiveVectorColor() { return PolygonColorIndex == ColorBlack ? 15 : 8; }
void FileInOneColor(const TView& view)
{
    if (ErrorCode <= 0) DrawVectorFile(view.file, CopyMode, ActiveVectorColor(), KeepPathColors | KeepLayerColors);
}
void FileAsTrack(const TView& view)
{
    ErrorCode = 0;
    DrawMillingTrack(view.file, 0, ActiveVectorColor());
}
void Grid(const TView&) { DrawGrid(); }
void PathCheckMarks(const TView&) { ViewContents.pathCheckMarks(); }
void ReliefShadow(const TView&) { ViewContents.reliefBoxShadow(); }
void Relief(const TView&) { ViewContents.currentRelief(); }
void ReliefInGrey(const TView&) { ViewContents.reliefGrey(); }
void ReliefBehind(const TView&) { ViewContents.reliefBackground(ReliefBackgroundFile); }
void PictureBehind(const TView&) { ViewContents.reliefBackground(PictureFile); }
void ScanBehind(const TView&) { ViewContents.scanPicture(); }
void PlateOutline(const TView&) { DrawPlateFrame(false); }

enum TPlateStyle : uint8_t { NoPlate, PlainPlate, FullPlate };
enum TBoxParts {                              // what zooming to the data set zooms to
    BoxLayers = 1, BoxWLayers = 2, BoxFile = 4, BoxScannedFile = 8, BoxRelief = 16, BoxScanPicture = 32, BoxTexts = 64, BoxSelection = 128, BoxPlate = 256,
    BoxDrawing = BoxLayers | BoxTexts | BoxSelection | BoxPlate,
};

struct TModeRow {
    int mode;
    TPlateStyle plate;
    int box;
    void (*steps[6])(const TView&) = {};
    bool withArrows = false;                  // on the drawing, while they are switched on
};
constexpr TModeRow Modes[] = {
    {ModeLayers,               FullPlate,  BoxLayers,                  {Layers}},
    {ModeFile,                 FullPlate,  BoxFile,                    {File}},
    {ModeDrawing,              FullPlate,  BoxDrawing,                 {Drawing, PathCheckMarks}, true},
    {ModeStampPaths,           PlainPlate, BoxWLayers,                 {WLayers, FileInOneColor, CrossingMarks}},
    {ModeStampTracks,          PlainPlate, BoxWLayers,                 {WLayersAsTracks, FileInOneColor}},
    {ModeDrawingOverRelief,    FullPlate,  BoxDrawing,                 {ReliefBehind, Drawing, PathCheckMarks}, true},
    {ModeRelief,               NoPlate,    BoxRelief,                  {ReliefShadow, Relief, GuideLines, PlateOutline}},
    {ModeReliefInGrey,         PlainPlate, BoxRelief,                  {ReliefInGrey}},
    {ModeFileOverRelief,       FullPlate,  BoxFile | BoxRelief,        {Relief, File}},
    {ModePathLayers,           PlainPlate, BoxWLayers,                 {WLayers, FileInOneColor}},
    {ModeFileOnPlainPlate,     PlainPlate, BoxFile,                    {File}},
    {ModeDrawingOverScan,      FullPlate,  BoxLayers | BoxScanPicture, {ScanBehind, Drawing, PathCheckMarks}, true},
    {ModeTrack,                FullPlate,  BoxSelection,               {FileAsTrack, FileInOneColor}},
    {ModeDrawingOverPicture,   FullPlate,  BoxDrawing,                 {PictureBehind, Drawing, PathCheckMarks}, true},
    {ModePathLayersOverRelief, PlainPlate, BoxRelief | BoxWLayers,     {ReliefShadow, Relief, GuideLines, PlateOutline, WLayers, FileInOneColor}},
    {ModeFileOverFullRelief,   PlainPlate, BoxRelief | BoxFile,        {ReliefShadow, Relief, GuideLines, PlateOutline, File}},
    {ModeReliefOnPlate,        FullPlate,  BoxRelief,                  {ReliefShadow, Relief, ReliefShadow, PlateOutline}},
    {ModeReliefAlone,          NoPlate,    0,                          {Relief}},
    {ModeFileWithoutZoom,      FullPlate,  0,                          {File}},
    {ModeFileOnGrid,           FullPlate,  BoxScannedFile,             {GuideLines, Grid, File}},
    {ModeTrackOnGrid,          FullPlate,  0,                          {GuideLines, Grid, FileAsTrack, FileInOneColor}},
    {ModeEmpty,                NoPlate,    BoxPlate,                   {}},
    {ModeFileOnPlate,          FullPlate,  BoxPlate,                   {FileWithMoreFlags}},
    {ModeLayersOverRelief,     NoPlate,    BoxDrawing,                 {ReliefShadow, Relief, GuideLines, CrossingMarks, Layers}, true},
    {ModeScan,                 NoPlate,    BoxScanPicture,             {ScanBehind}},
    {ModeNothing,              NoPlate,    0,                          {}},
};

const TModeRow& ModeOf(int mode)
{
    static constexpr TModeRow plateAlone{-1, FullPlate, 0, {}};
    const auto found = std::find_if(std::begin(Modes), std::end(Modes), [&](const TModeRow& m) { return m.mode == (mode & 127); });
    return found == std::end(Modes) ? plateAlone : *found;
}

void DrawPlateOf(TPlateStyle style)
{
    if (style == FullPlate) DrawPlate(true);
    if (style != PlainPlate) return;
    FillPlateRect();
    DrawPlateFrame(false);
}

int ViewDrawFlags() { return GetParam(GeneralBlock).ViewDrawFlags; }

bool SelectionHoldsRecords() { return SelectionActive && VectorRecordCount(SelectionFile) > 0; }

TExtentsRecord BoxOf(int parts, std::string_view file)
{
    TExtentsRecord box;
    const auto add = [&](int part, auto extents) { if (parts & part) box = UnionExtents(box, extents()); };
    add(BoxLayers, [] { return UnionLayerExtents(DrawingLayers); });
    add(BoxWLayers, [] { return UnionLayerExtents(PathLayers3D); });
    add(BoxFile, [&] { return ReadExtentsRecord(file, false); });
    add(BoxScannedFile, [&] { return ReadExtentsRecord(file, true); });
    add(BoxRelief, [] { return ViewContents.reliefBox(); });
    add(BoxScanPicture, [] { return ViewContents.scanPictureBox(); });
    add(BoxTexts, [] { return DrawingTexts.extents(-1); });
    add(BoxPlate, [] { return PlateExtents; });
    if (SelectionHoldsRecords()) add(BoxSelection, [] { return ReadExtentsRecord(SelectionFile, true); });
    return box;
}

// A view that something else has left behind is no place to zoom from.
void BackToPlate(std::string_view file, int mode)
{
    if (StoredViewValid != ViewOfDrawing) RedrawToExtents(file, PlateExtents, mode);
}

}  // namespace

void DrawGraphic(std::string_view file, int mode, int flags)
{
    constexpr int withoutButtonBar = 128;
    const int failure = ErrorCode;            // of the command that shows what it has left behind
    const auto& shown = ModeOf(mode);
    if (!(mode & ModeWithoutPlate)) DrawPlateOf(shown.plate);
    GraphicMode = uint8_t(mode & 127);
    const TView view{file, flags & ~withoutButtonBar};
    for (const auto step : shown.steps)
        if (step && !(step == PlateOutline && (mode & ModeWithoutPlate))) step(view);
    if (SelectionActive) {
        DrawVectorFile(SelectionFile, CopyMode, ColorSelected, uint8_t(view.flags | KeepLayerColors));
        SelectionHandlesPending = true;
    }
    if (shown.withArrows && (DisplayFlags & DisplayStartPoints)) ShowDirectionArrows();
    ViewContents.overlay();
    if (!(flags & withoutButtonBar)) RestoreButtonBar();
    if (failure > ErrorAborted) ErrorCode = failure;
}

void RedrawToExtents(std::string_view file, const TExtentsRecord& box, int mode)
{
    ZoomToExtents(box);
    DrawGraphic(file, mode, ViewDrawFlags());
    StoredViewValid = ViewOfDrawing;
}

void RedrawView(std::string_view file, int mode)
{
    if (StoredViewValid != ViewOfDrawing) return RedrawToExtents(file, PlateExtents, mode);
    ZoomToExtents(TExtentsRecord(LastZoomExtents));
    DrawGraphic(file, mode, ViewDrawFlags());
}

void RefreshView() { RedrawView("", ModeRelief); }

void RedrawCurrentGraphic()
{
    const int flags = ViewDrawFlags() | 128;
    switch (GraphicMode) {
    case ModeStampPaths: DrawGraphic("VekARH0.TMP", ModeStampPaths, flags); break;
    case ModePathLayers: case ModeFileOnPlainPlate: DrawGraphic(ShownPathsFile, GraphicMode, flags); break;
    case ModeEmpty: DrawGraphic("", ModeDrawing, flags); break;
    case ModeBeforeStart: break;
    default: DrawGraphic("", GraphicMode, flags);
    }
}

// --- the background that the user has chosen ---

int AdjustRedrawMode(int mode)
{
    constexpr int64_t reliefHeader = 128;
    const bool shades = PaletteSize >= 31;
    const auto chosen = [&]() -> int {
        if ((DisplayFlags & DisplayRelief) && shades && FileByteSize(ReliefFileName) > reliefHeader) {
            if (GetParam(NewReliefBlock).DisplayKind == ShownInColors) ApplyPaletteSetting();
            else SetPicturePalette();
            return ModeDrawingOverRelief;
        }
        if ((DisplayFlags & DisplayScan) && FileByteSize(ScanFile) > 4) return ModeDrawingOverScan;
        if ((DisplayFlags & DisplayPicture) && shades && FileByteSize(PictureFile) > reliefHeader) {
            SetPicturePalette();
            return ModeDrawingOverPicture;
        }
        return 0;
    }();
    if (chosen) return chosen;
    ApplyBackgroundKind();
    return mode & 31;
}

void RedrawInMode(int mode)
{
    if (StoredViewValid != ViewOfDrawing) return RedrawToExtentsInMode(PlateExtents, mode);
    RedrawView("", AdjustRedrawMode(mode));
}

void RedrawToExtentsInMode(const TExtentsRecord& box, int mode) { RedrawToExtents("", box, AdjustRedrawMode(mode)); }

void ZoomOutInMode(int mode)
{
    mode = AdjustRedrawMode(mode);
    ZoomOut("", mode);
}

void ZoomWindowInMode(int mode)
{
    mode = AdjustRedrawMode(mode);
    ZoomWindow("", mode);
}

void ZoomToDataSetInMode(int mode)
{
    BackToPlate("", mode);
    ZoomToDataSet("", AdjustRedrawMode(mode));
}

// --- zooming ---

void ZoomWindow(std::string_view file, int mode)
{
    BackToPlate(file, mode);
    if (const auto box = PickRectangle()) RedrawToExtents(file, *box, mode);
    else RedrawButtonBar();
}

void ZoomOut(std::string_view file, int mode)
{
    BackToPlate(file, mode);
    const float width = ViewMaxX - ViewMinX, height = ViewMaxY - ViewMinY;
    RedrawToExtents(file, {{KindBoxMin, ViewMinX - width, ViewMinY - height}, {KindBoxMax, ViewMaxX + width, ViewMaxY + height}}, mode);
}

void ZoomToDataSet(std::string_view file, int mode)
{
    const auto box = BoxOf(ModeOf(mode).box, file);
    if (!IsEmptyExtents(box)) RedrawToExtents(file, box, mode);
}

void ZoomToSelection(std::string_view file, int mode)
{
    mode = AdjustRedrawMode(mode);
    const auto box = BoxOf(BoxSelection, file);
    if (!IsEmptyExtents(box)) RedrawToExtents(file, box, mode);
}

void ZoomToPlateScale(std::string_view file, int mode, float factor)
{
    mode = AdjustRedrawMode(mode);
    const auto& [min, max] = PlateExtents;
    const float x = (min.x + max.x) / 2, y = (min.y + max.y) / 2, halfWidth = (max.x - min.x) * factor, halfHeight = (max.y - min.y) * factor;
    RedrawToExtents(file, {{KindBoxMin, x - halfWidth, y - halfHeight}, {KindBoxMax, x + halfWidth, y + halfHeight}}, mode);
}

void ZoomChoiceMenu(std::string_view file, int mode, bool toSelection)
{
    constexpr struct { const char* text; float factor; } scales[] = {
        {"10%", 5}, {"25%", 2}, {"50%", 1}, {"75%", 0.6666f}, {"100%", 0.5f}, {"250%", 0.2f}, {"500%", 0.1f}};
    BackToPlate(file, mode);
    const auto& tab = StatusButtonRegions[TabZoomIn];
    TPopupMenuRecord menu{.X = tab.x1, .Y = tab.y2, .Chosen = 1};
    menu.Entries = {{GetProgramText(2302)}, {GetProgramText(2303), "", SelectionActive ? EntryRed : MenuUnavailable}};
    for (const auto& scale : scales) menu.Entries.push_back({scale.text});
    const int chosen = ShowPopupMenu(menu);
    if (chosen == 1) ZoomToDataSet(file, AdjustRedrawMode(mode));
    if (chosen == 2 && toSelection) ZoomToSelection(file, mode);
    if (chosen > 2) ZoomToPlateScale(file, mode, scales[chosen - 3].factor);
}

namespace {

// By 0.7 of the view, but not further once the plate's edge is inside.
void Pan(std::string_view file, int mode, int stepsRight, int stepsUp)
{
    const auto& [min, max] = PlateExtents;
    if ((stepsRight > 0 && ViewMaxX > max.x) || (stepsRight < 0 && ViewMinX < min.x)) stepsRight = 0;
    if ((stepsUp > 0 && ViewMaxY > max.y) || (stepsUp < 0 && ViewMinY < min.y)) stepsUp = 0;
    if (stepsRight == 0 && stepsUp == 0) return;
    const float dx = 0.7f * (ViewMaxX - ViewMinX) * float(stepsRight), dy = 0.7f * (ViewMaxY - ViewMinY) * float(stepsUp);
    RedrawToExtents(file, ShiftedView(dx, dy), mode);
}

}  // namespace

void RunViewNavigation(std::string_view file, int mode)
{
    constexpr int again = 32;
    const bool repeats = mode & again;
    mode &= ~again;
    if (repeats) RedrawToExtents(file, PlateExtents, mode);
    int button;
    do {
        button = ShowViewNavigationPad();
        switch (button) {
        case 5: RedrawView(file, mode); break;
        case 10: ZoomWindow(file, mode); break;
        case 11: ZoomOut(file, mode); break;
        case 12: ZoomToDataSet(file, mode); break;
        case 13: RedrawToExtents(file, PlateExtents, mode); break;
        default: if (button >= 1 && button <= 9) Pan(file, mode, (button - 1) % 3 - 1, 1 - (button - 1) / 3);    // as they lie on the pad
        }
    } while (repeats && button != 0);
}

TExtentsRecord UnionLayerExtents(int flags)
{
    const auto family = TLayerFamily(flags & 3);
    TExtents3D box;
    for (int layer = 0; layer <= HighestLayer; layer++) {
        const auto file = LayerFileOfFamily(family, layer);
        if (!LayerActive[layer] || !FileThere(file)) continue;
        auto in = OpenVectorFile(file);
        for (auto block = NextBlock(in); !block.empty(); block = NextBlock(in))
            for (const auto& r : block)
                if ((r.kind >= KindPoint && r.kind <= KindLine) || r.kind == KindCurveEnd || r.kind == KindCurvePoint) WidenExtentsXY(box, r);
    }
    const bool empty = box.min.x > box.max.x;
    return empty && !(flags & UnionWithoutPlate) ? PlateExtents : FlatExtents(box);
}

// --- arrows, guide lines ---

namespace {

bool IsInView(const TVectorRecord& r) { return r.x > ViewMinX && r.x < ViewMaxX && r.y > ViewMinY && r.y < ViewMaxY; }

}  // namespace

void DrawDirectionArrows(std::string_view file, bool pointsOnly)
{
    constexpr float pixelsBetween = 5, unitsInView = 160;
    TVectorRecord previous, lastArrow;
    bool open = false;
    SetDrawMode(CopyMode, ColorMarked);
    auto in = OpenVectorFile(file);
    for (auto block = NextBlock(in); !block.empty(); block = NextBlock(in))
        for (const auto& r : block) {
            if (r.kind == KindContour || r.kind == KindPenUp || StartsGroupShape(r)) {
                if (open) DrawPathStartMarker({KindPoint, previous.x, previous.y, 0});
                DrawPathStartMarker({KindContour, r.x, r.y, 0});
                SetPenColor(ColorMarked);
                open = false;
            } else if (r.kind == KindPoint || r.kind == KindLine) {
                if (pointsOnly && IsInView(r)) DrawSquareMarker(1, r.x, r.y);
                else if (IsInView(r) && PointDistance(r, lastArrow) * ScaleX > pixelsBetween) {
                    DrawArrowHead(previous, r, unitsInView);
                    lastArrow = r;
                }
                open = true;
            } else {
                continue;
            }
            previous = r;
        }
    if (open) DrawPathStartMarker({KindPoint, previous.x, previous.y, 0});
}

void ShowDirectionArrows()
{
    if (!LayerActive[CurrentLayer]) return;
    DrawDirectionArrows(CurrentLayerFile(), false);
    if (SelectionActive) DrawDirectionArrows(SelectionFile, false);
}

void DrawGuideLine(bool vertical, int rasterOperation, int color, float coordinate)
{
    if (!(coordinate > NoGuideLine)) return;
    if (vertical ? coordinate < ViewMinX || coordinate > ViewMaxX : coordinate < ViewMinY || coordinate > ViewMaxY) return;
    SetDrawMode(rasterOperation, color);
    SetLineStyle(4, DottedLine, 1);
    if (vertical) DrawLine(WorldToScreenX(coordinate), WorkTop, WorldToScreenX(coordinate), WorkBottom);
    else DrawLine(WorkLeft, WorldToScreenY(coordinate), WorkRight, WorldToScreenY(coordinate));
    SetLineStyle(0, 0, 1);
}

void DeleteSelection()
{
    constexpr int longRedraw = 20000;
    if (!SelectionActive) return;
    TakeUndoSnapshot();
    HideSoftCursor();
    if (TotalLayerRecords() > longRedraw) {
        DrawVectorFile(SelectionFile, CopyMode, PolygonColorIndex, 0);
        return ClearSelection();
    }
    ClearSelection();
    RedrawInMode(ModeDrawing);
}

void SetPlate(const TExtentsRecord& box)
{
    PlateExtents.min.x = box.min.x, PlateExtents.min.y = box.min.y;
    PlateExtents.max.x = box.max.x, PlateExtents.max.y = box.max.y;
    StoreExtentsInParams();
}

void ShowPlateFrame(bool shown) { PlateExtents.min.kind = shown ? KindBoxMin : KindEmpty; }
bool PlateFrameShown() { return PlateExtents.min.kind == KindBoxMin; }

void StoreExtentsInParams()
{
    auto settings = GetParam(ViewBlock);
    settings.Plate = PlateExtents;
    settings.PlateOptions.display = PlateDisplayFlags;
    settings.PlateOptions.left = PlateMargins.left;
    settings.PlateOptions.bottom = PlateMargins.bottom;
    settings.PlateOptions.right = PlateMargins.right;
    settings.PlateOptions.top = PlateMargins.top;
    PutParam(ViewBlock, settings);
    UpdateMainCaption();
}
