#include "vectorops/layout_transforms.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <string>

#include "shell/services/current_command.h"
#include "shell/services/file_handles.h"
#include "shell/services/general_settings.h"
#include "shell/services/number_format.h"
#include "shell/services/parameter_store.h"
#include "shell/services/program_texts.h"
#include "shell/services/session_log.h"
#include "shell/services/vector_arrays.h"
#include "store/content_tests.h"
#include "store/contour_reversal.h"
#include "store/file_changes.h"
#include "store/file_copy.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "text/text_objects.h"
#include "text/text_options.h"
#include "text/text_store.h"
#include "ui/main_window.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "ui/work_area.h"
#include "vectorops/copies.h"
#include "vectorops/cursor_preview.h"

constinit bool LayoutAllLayers = true;

namespace {

constexpr std::string_view SelectionFile = "VekAR1.TMP";
constexpr int MessageNotPossible = 58, MessageNotAllReversed = 76;
constexpr float SmallestBox = 0.01f, SmallestLength = 0.001f;

std::string FunctionLabel;                    // of the menu entry that runs, for the log

TLayoutScope Scope() { return LayoutAllLayers ? ScopeAllLayers : ScopeCurrentLayer; }
TLayoutScope ScopeOf(bool allLayers) { return allLayers ? ScopeAllLayers : ScopeCurrentLayer; }
int TextLayerOf(TLayoutScope scope) { return scope == ScopeAllLayers ? -1 : CurrentLayer; }

std::string Number(float value) { return TrimLeadingBlanks(RealToText(0, 3, value)); }
void Log(const std::string& values) { LogError(CurrentCommand, FunctionLabel + " . " + values); }

float WidthOf(const TExtentsRecord& box) { return box.max.x - box.min.x; }
float HeightOf(const TExtentsRecord& box) { return box.max.y - box.min.y; }
bool HasSize(const TExtentsRecord& box) { return WidthOf(box) > SmallestBox && HeightOf(box) > SmallestBox; }
TVectorRecord2D CentreOf(const TExtentsRecord& box) { return {KindPoint, (box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2}; }

// --- what is changed -----------------------------------------------------------------------------

std::vector<std::string> FilesOf(TLayoutScope scope)
{
    if (scope == ScopeSelection) return {std::string(SelectionFile)};
    if (scope == ScopeCurrentLayer) return {CurrentLayerFile()};
    std::vector<std::string> files;
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (VectorRecordCount(LayerFileName(layer)) > 0) files.push_back(LayerFileName(layer));
    return files;
}

TExtentsRecord LayersBox(TLayoutScope scope)
{
    return scope == ScopeAllLayers ? UnionLayerExtents(DrawingLayers | UnionWithoutPlate) : VectorArrayExtents(ReadVectors(FilesOf(scope)[0]).value_or(TVectorArray{}));
}

// With the texts; an empty drawing has the plate's.
TExtentsRecord LayoutBox(TLayoutScope scope)
{
    const auto box = UnionExtents(LayersBox(scope), TextObjectsExtents(TextLayerOf(scope)));
    return box.min.x > box.max.x && scope == ScopeAllLayers ? PlateExtents : box;
}

bool ChangeFiles(TLayoutScope scope, const std::function<void(TVectorArray&)>& change)
{
    std::vector<TFileContent> files;
    for (const auto& file : FilesOf(scope)) {
        auto records = ReadVectors(file);
        if (!records) return false;
        change(*records);
        files.push_back({file, {reinterpret_cast<const char*>(records->data()), records->size() * sizeof(TVectorRecord)}});
    }
    return ReplaceFiles(files);
}

bool TransformFiles(TLayoutScope scope, const TPointTransform& transform)
{
    return ChangeFiles(scope, [&](TVectorArray& records) { TransformRecords(transform, records); });
}

void TransformWithTexts(TLayoutScope scope, const TPointTransform& transform)
{
    if (TransformFiles(scope, transform) && CountTextLines(TextLayerOf(scope)) > 0) TransformTextObjects(TextLayerOf(scope), transform);
}

// --- before a change -----------------------------------------------------------------------------

bool BeginChange(TLayoutScope scope, int undoFlags = 0)
{
    if (scope == ScopeSelection) TakeUndoSnapshot(UndoCurrentLayer | UndoSelection);
    else {
        if (!ReturnSelectionToLayer()) return false;
        TakeUndoSnapshot((scope == ScopeAllLayers ? UndoAllLayers : UndoCurrentLayer) | UndoTexts | undoFlags);
    }
    return true;
}

bool ConfirmEdit(int flags) { return ConfirmVectorFileEdit(CurrentLayerFile(), CurrentLayerColor(), flags); }
bool TextsMayStay() { return CountTextLines(-1) == 0 || AskTextInGraphic(); }      // as they are, or as vectors

}  // namespace

// --- pointing at things --------------------------------------------------------------------------

std::optional<TTwoPoints> PickTwoPoints(TLayoutScope snapsTo)
{
    const auto caught = [&](const TPointedOrTyped& input) {
        const auto& typed = input.typed.Points[0];
        if (input.typed.Count == 2) return TVectorRecord{KindPoint, typed.x, typed.y, 0};
        const auto found = snapsTo == ScopeAllLayers ? NearestRecordAnyLayer(input.point, FindInLayers) : FindNearestRecordInFile(FilesOf(snapsTo)[0], input.point, 0);
        return found.record.kind == KindEmpty ? TVectorRecord{KindPoint, input.point.x, input.point.y, 0} : TVectorRecord{KindPoint, found.record.x, found.record.y, 0};
    };
    const auto first = AskPointWithPreview(GetProgramText(11), {});
    if (!first) return {};
    const auto start = caught(*first);
    const auto second = AskPointWithPreview(GetProgramText(12), {
        .lines = [&](const TVectorRecord2D& cursor) { return TVectorArray{{KindContour, start.x, start.y, 0}, {KindPoint, cursor.x, cursor.y, 0}}; },
        .notice = [&](const TVectorRecord2D& cursor) { return MeasureLineText(start, {KindPoint, cursor.x, cursor.y, 0}); },
    });
    if (!second) return {};
    return TTwoPoints{start, caught(*second)};
}

static TVectorArray OutlineOf(const TExtentsRecord& box)
{
    return {{KindContour, box.min.x, box.min.y, 0}, {KindPoint, box.max.x, box.min.y, 0}, {KindPoint, box.max.x, box.max.y, 0}, {KindPoint, box.min.x, box.max.y, 0}, {KindPoint, box.min.x, box.min.y, 0}};
}

std::optional<TVectorRecord2D> DragBoxOffset(const TExtentsRecord& box)
{
    const auto corner = AskPlace(GetProgramText(6), {.lines = [&](const TVectorRecord2D& cursor) {
        auto outline = OutlineOf(box);
        TransformRecords({MovePoints, cursor.x - box.min.x, cursor.y - box.min.y}, outline);
        return outline;
    }});
    if (!corner) return {};
    return TVectorRecord2D{KindPoint, corner->x - box.min.x, corner->y - box.min.y};
}

// --- mirror --------------------------------------------------------------------------------------

namespace {

struct TMirrorSettings { int Direction = 1, Reference = 2; };      // along X or Y; the drawing's middle or the plate's

void MirrorLayout(const TMirrorSettings& settings)
{
    constexpr int aboutDrawing = 1;
    const auto scope = Scope();
    if (!BeginChange(scope) || !ConfirmEdit(EditAsksLines) || !TextsMayStay()) return;
    const auto box = settings.Reference == aboutDrawing ? LayersBox(scope) : PlateExtents;
    if (!HasSize(box)) return;
    const TPointTransform mirror = settings.Direction == 1 ? TPointTransform{MirrorPointsX, box.min.x + box.max.x} : TPointTransform{MirrorPointsY, 0, box.min.y + box.max.y};
    bool allReversed = true;
    ChangeFiles(scope, [&](TVectorArray& records) {
        TransformRecords(mirror, records);
        allReversed = ReverseEachContour(records) && allReversed;      // so that closed contours keep their turning sense
    });
    if (!allReversed) ErrorBox(MessageNotAllReversed);
    RedrawInMode(2);
}

void MirrorLayoutDialog()
{
    auto general = GetParam<TGeneralSettings>(0);
    TMirrorSettings settings{.Reference = general.MirrorAbout};
    using T = TMirrorSettings;
    if (!EditSettings(settings, GetProgramText(LayoutAllLayers ? 749 : 748) + ' ' + GetProgramText(1007), {
            {1855, &T::Direction, Row::Choice({"X", "Y"})},
            {1856, &T::Reference, Row::Choice({1857, 1858})},
        }, {.Picture = {"SpiegelnXY", 64, 47}})) return;
    general.MirrorAbout = uint8_t(settings.Reference);
    PutParam(0, general);
    MirrorLayout(settings);
}

// --- scale ---------------------------------------------------------------------------------------

// Asks for a number with a picture beside it.
bool AskValue(const std::string& title, int caption, float& value, std::string_view picture, float min = SmallestLength, float max = 9999)
{
    struct TValue { float Value; } settings{value};
    if (!EditSettings(settings, title, {{caption, &TValue::Value, Row::Number(min, max)}}, {.Picture = {std::string(picture), 64, 47}})) return false;
    value = settings.Value;
    Log(title + " = " + Number(value));
    return true;
}

void ScaleAboutCorner(TLayoutScope scope, float factorX, float factorY, bool withTexts)
{
    const auto box = LayoutBox(scope);
    const auto corner = HasSize(box) ? box.min : TVectorRecord2D{};
    const TPointTransform scaling{ScalePoints, factorX, factorY, corner.x, corner.y};
    if (withTexts) TransformWithTexts(scope, scaling);
    else TransformFiles(scope, scaling);
    RedrawInMode(2);
}

struct TScaledLengthRow { bool alongX, stretches; const char* picture; };

void ScaleLayoutToLength(const TScaledLengthRow& row)
{
    const auto scope = Scope();
    if (!BeginChange(scope) || !ConfirmEdit(EditAsksPaths) || (row.stretches && !TextsMayStay())) return;
    const auto points = PickTwoPoints(scope);
    if (!points) return;
    const float measured = std::abs(row.alongX ? points->end.x - points->start.x : points->end.y - points->start.y);
    if (!(measured >= SmallestLength)) return ErrorBox(MessageNotPossible);
    float wanted = measured;
    if (!AskValue(GetProgramText(row.alongX ? 13 : 14) + ' ' + Number(measured), 104, wanted, row.picture)) return;
    const float factor = wanted / measured;
    if (row.stretches) ScaleAboutCorner(scope, row.alongX ? factor : 1, row.alongX ? 1 : factor, false);
    else ScaleAboutCorner(scope, factor, factor, true);
}

void ScaleToWidth() { ScaleLayoutToLength({true, false, "MassBreiteBild"}); }
void ScaleToHeight() { ScaleLayoutToLength({false, false, "MassHoeheBild"}); }
void StretchToWidth() { ScaleLayoutToLength({true, true, "VerzBreiteBild"}); }
void StretchToHeight() { ScaleLayoutToLength({false, true, "VerzHoeheBild"}); }

void StretchByPercent()
{
    float percent = 100;
    const auto scope = Scope();
    if (!BeginChange(scope) || !ConfirmEdit(EditAsksPaths) || !TextsMayStay()) return;
    if (!AskFourReals(GetProgramText(106), {{GetProgramText(107), percent}})) return;
    Log(GetProgramText(107) + " = " + Number(percent));
    if (percent == 0) return ErrorBox(MessageNotPossible);
    ScaleAboutCorner(scope, std::abs(percent) / 100, 1, false);
}

}  // namespace

// Depths and heights of the tool grow too; the z of all other records means something else.
static void ScaleDepths(TVectorArray& records, float factor, bool ofRapids)
{
    for (auto& r : records)
        if (r.kind == KindLine || (ofRapids && r.kind == KindPenUp)) r.z *= factor;
    if (BoxAtHead(records)) records[0].z *= factor, records[1].z *= factor;
}

void ScaleLayoutByPercent()
{
    float percent = 100;
    const auto scope = Scope();
    if (!ReturnSelectionToLayer() || !ConfirmEdit(EditAsksPaths)) return;
    if (!AskFourReals(GetProgramText(105), {{GetProgramText(104), percent}})) return;
    Log(GetProgramText(104) + " = " + Number(percent));
    if (percent == 0) return ErrorBox(MessageNotPossible);
    if (!BeginChange(scope)) return;
    const float factor = std::abs(percent) / 100;
    const TPointTransform scaling{ScalePoints, factor, factor};
    const bool scaled = ChangeFiles(scope, [&](TVectorArray& records) {
        TransformRecords(scaling, records);
        ScaleDepths(records, factor, true);
    });
    if (scaled && CountTextLines(TextLayerOf(scope)) > 0) TransformTextObjects(TextLayerOf(scope), scaling);
    RedrawInMode(2);
}

#pragma pack(push, 1)
struct TDistortion { float X = 1, Y = 1, Z = 1; };                     // parameter block 6
#pragma pack(pop)

void DistortLayout()
{
    constexpr int distortionBlock = 6;
    const auto scope = Scope();
    if (!BeginChange(scope) || !ConfirmEdit(EditAsksPaths) || !TextsMayStay()) return;
    auto factors = GetParam<TDistortion>(distortionBlock);
    float x = factors.X, y = factors.Y, z = factors.Z;
    if (!AskFourReals(GetProgramText(108), {{GetProgramText(109), x}, {GetProgramText(110), y}, {GetProgramText(111), z}})) return;
    Log(GetProgramText(109) + ' ' + Number(x) + "; " + GetProgramText(110) + ' ' + Number(y) + "; " + GetProgramText(111) + ' ' + Number(z));
    for (float* factor : {&x, &y, &z}) *factor = std::clamp(*factor, 0.001f, 1000.0f);
    PutParam(distortionBlock, TDistortion{x, y, z});
    ChangeFiles(scope, [&](TVectorArray& records) {
        TransformRecords({ScalePoints, x, y}, records);
        ScaleDepths(records, z, false);
    });
    RedrawInMode(2);
}

// --- move and turn -------------------------------------------------------------------------------

namespace {

bool AskXY(int title, float& x, float& y)
{
    if (!AskFourReals(GetProgramText(title), {{"X:", x}, {"Y:", y}})) return false;
    Log(GetProgramText(title) + " X: " + Number(x) + "; Y: " + Number(y));
    return true;
}

void MoveByDistance()
{
    float x = 0, y = 0;
    const auto scope = Scope();
    if (!AskXY(112, x, y) || !BeginChange(scope)) return;
    TransformWithTexts(scope, {MovePoints, x, y});
    RedrawInMode(2);
}

void MoveToPosition()
{
    const auto scope = Scope();
    if (!ReturnSelectionToLayer()) return;
    const auto box = LayoutBox(scope);
    float x = box.min.x, y = box.min.y;
    TRubberBand band;
    auto marks = OutlineOf(box);
    marks.push_back({KindContour, x, y, 0});
    band.Show(marks);
    const bool given = AskXY(113, x, y);
    band.Hide();
    if (!given || !BeginChange(scope)) return;
    TransformWithTexts(scope, {MovePoints, x - box.min.x, y - box.min.y});
    RedrawInMode(2);
}

std::optional<float> AskAngle(const TExtentsRecord& box, const TVectorRecord2D& centre)
{
    float degrees = 0;
    TRubberBand band;
    auto marks = OutlineOf(box);
    marks.push_back({KindContour, centre.x, centre.y, 0});
    band.Show(marks);
    if (!AskValue(GetProgramText(114), 1000, degrees, "DreheBild", -360, 360)) return {};
    return degrees * float(Pi / 180);
}

// The smaller turn that lays the line level or upright.
std::optional<float> AngleOfPickedLine(TLayoutRotation rotation, TLayoutScope scope)
{
    const auto line = PickTwoPoints(scope);
    if (!line || SamePoint(line->start, line->end)) return {};
    const double slope = std::atan2(double(line->end.y) - line->start.y, double(line->end.x) - line->start.x);
    return float(std::remainder((rotation == RotateToVertical ? Pi / 2 : 0) - slope, Pi));
}

}  // namespace

void RotateLayout(TLayoutRotation rotation, TLayoutCentre centre, TLayoutScope scope)
{
    constexpr float smallestAngle = 0.00001f;
    if (!BeginChange(scope)) return;
    if (scope != ScopeSelection && (!ConfirmEdit(EditAsksPaths) || !TextsMayStay())) return;
    const auto box = LayersBox(scope);
    const auto middle = CentreOf(centre == AboutPlate ? PlateExtents : box);
    const auto angle = rotation == RotateByAngle ? AskAngle(box, middle) : AngleOfPickedLine(rotation, scope);
    if (!angle || std::abs(*angle) < smallestAngle) return;
    TransformFiles(scope, {TurnPoints, *angle, 0, middle.x, middle.y});
    RedrawInMode(2);
}

// --- the plate -----------------------------------------------------------------------------------

namespace {

// Only the place of the plate: what else is in its record says how it is shown.
void SetPlate(const TExtentsRecord& box)
{
    PlateExtents.min.x = box.min.x, PlateExtents.min.y = box.min.y;
    PlateExtents.max.x = box.max.x, PlateExtents.max.y = box.max.y;
    StoreExtentsInParams();
}

void MoveDrawingAndPlate(float x, float y)
{
    TransformWithTexts(Scope(), {MovePoints, x, y});
    SetPlate({{0, PlateExtents.min.x + x, PlateExtents.min.y + y}, {0, PlateExtents.max.x + x, PlateExtents.max.y + y}});
    RedrawToExtentsInMode(PlateExtents, 2);
}

constexpr int OriginLeft = 12, OriginCentre = 26, OriginRight = 18, OriginBottom = 64, OriginMiddle = 128, OriginTop = 192;

int OriginOfAxis(float low, float high, int atLow, int atMiddle, int atHigh)
{
    const auto isZero = [](float value) { return std::abs(value) < 0.001f; };
    return isZero(low) ? atLow : isZero((low + high) / 2) ? atMiddle : isZero(high) ? atHigh : 0;
}

void MoveOriginToPlateReference()
{
    const int before = PlateOriginCode(), code = ChooseAlignment(GetProgramText(245), before);
    if (code == before || !BeginChange(Scope(), UndoPlate)) return;
    const auto [min, max] = PlateExtents;
    const int column = code & 63, row = code & 192;
    MoveDrawingAndPlate(column == OriginLeft ? -min.x : column == OriginRight ? -max.x : -(min.x + max.x) / 2,
                        row == OriginBottom ? -min.y : row == OriginTop ? -max.y : -(min.y + max.y) / 2);
}

}  // namespace

int PlateOriginCode()
{
    const auto [min, max] = PlateExtents;
    const int column = OriginOfAxis(min.x, max.x, OriginLeft, OriginCentre, OriginRight);
    const int row = OriginOfAxis(min.y, max.y, OriginBottom, OriginMiddle, OriginTop);
    return column && row ? column + row : 0;
}

void CentrePlateOnOrigin()
{
    const auto centre = CentreOf(PlateExtents);
    MoveDrawingAndPlate(-centre.x, -centre.y);
}

void FitPlateToDrawing(bool allLayers)
{
    const auto box = LayoutBox(ScopeOf(allLayers));
    if (!HasSize(box)) return;
    SetPlate(box);
    RedrawToExtentsInMode(PlateExtents, 2);
}

void CentreDrawingOnPlate(bool allLayers)
{
    const auto box = LayoutBox(ScopeOf(allLayers));
    if (!HasSize(box)) return;
    const auto from = CentreOf(box), to = CentreOf(PlateExtents);
    TransformWithTexts(ScopeOf(allLayers), {MovePoints, to.x - from.x, to.y - from.y});
    RedrawToExtentsInMode(PlateExtents, 2);
}

void PlaceDrawingOnPlate(bool allLayers)
{
    constexpr float turnOfKey = float(Pi / 6);
    const auto scope = ScopeOf(allLayers);
    const auto box = LayoutBox(scope);
    if (!HasSize(box)) return;
    TVectorArray drawing;
    for (const auto& file : FilesOf(scope))
        if (const auto records = ReadVectors(file)) drawing.insert(drawing.end(), records->begin(), records->end());
    const auto shape = PreviewOf(drawing);
    const auto centre = CentreOf(box);
    float angle = 0;
    const auto place = [&](TVectorArray& records, const TVectorRecord2D& corner) {
        TransformRecords({TurnPoints, angle, 0, centre.x, centre.y}, records);
        TransformRecords({MovePoints, corner.x - box.min.x, corner.y - box.min.y}, records);
    };
    const auto corner = AskPlace(GetProgramText(6) + " (" + GetProgramText(784) + " <F3>:+30\xF8 <F4>:-30\xF8)", {
        .lines = [&](const TVectorRecord2D& cursor) {
            auto lines = shape;
            place(lines, cursor);
            return lines;
        },
        .functionKey = [&](int key) { angle += key == KeyF3 ? turnOfKey : key == KeyF4 ? -turnOfKey : 0; },
    });
    if (!corner || (angle != 0 && !TextsMayStay())) return;
    if (ChangeFiles(scope, [&](TVectorArray& records) { place(records, *corner); }) && CountTextLines(TextLayerOf(scope)) > 0)
        TransformTextObjects(TextLayerOf(scope), {MovePoints, corner->x - box.min.x, corner->y - box.min.y});
    RedrawInMode(2);
}

// --- the menu ------------------------------------------------------------------------------------

void RunLayoutFunctionsDialog()
{
    constexpr struct { int text; const char* icon; void (*run)(); } functions[] = {
        {2400, "Spiegeln", MirrorLayoutDialog},
        {2401, "MassX", ScaleToWidth},
        {2402, "MassY", ScaleToHeight},
        {2403, "SkalierProz", ScaleLayoutByPercent},
        {2404, "VerzerrX", StretchToWidth},
        {2405, "VerzerrY", StretchToHeight},
        {2406, "VerzerrProz", StretchByPercent},
        {2407, "VerzerrXYZ", DistortLayout},
        {112, "SchiebeXY", MoveByDistance},
        {2408, "BezugsPosXY", MoveToPosition},
        {2488, "BEZUGPRAST", MoveOriginToPlateReference},
        {2409, "Reihe", [] { RunLayoutRowCopyMenu(DrawingLayers, true); }},
        {2410, "Drehen", [] { RotateLayout(RotateByAngle, AboutPlate, Scope()); }},
        {2003, "DreheWagger", [] { RotateLayout(RotateToHorizontal, AboutDrawing, Scope()); }},
        {2004, "DreheSenkr", [] { RotateLayout(RotateToVertical, AboutDrawing, Scope()); }},
    };
    constexpr int stateOfAllLayers = 65, stateOfOneLayer = 17;
    TPopupMenuRecord menu{.X = MouseX, .Y = MouseY - 32, .Title = GetProgramText(2399), .PictureName = "LayoutFu", .PictureWidth = 80, .PictureHeight = 64,
                          .HintLines = {GetProgramText(2397), GetProgramText(2398)}};
    while (true) {
        menu.Entries = {LayoutAllLayers ? TPopupMenuEntry{GetProgramText(749), "LayerNummer"} : TPopupMenuEntry{GetProgramText(748) + " #" + std::to_string(CurrentLayer), "AktLayerNr"}};
        for (const auto& function : functions) menu.Entries.push_back({GetProgramText(function.text), function.icon});
        SetPopupStates(menu, LayoutAllLayers ? stateOfAllLayers : stateOfOneLayer);
        const int chosen = ShowPopupMenu(menu);
        if (chosen < 1) break;
        FunctionLabel = menu.Entries[size_t(chosen - 1)].Text;
        LogError(CurrentCommand, FunctionLabel);
        if (chosen == 1) LayoutAllLayers = !LayoutAllLayers;
        else functions[chosen - 2].run();
    }
    FunctionLabel.clear();
}
