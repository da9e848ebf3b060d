#include "vectorops/transform_selection.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "services/current_command.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/contour_reversal.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/object_properties.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/reference_point.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/forms/file_dialog.h"
#include "ui/main_window.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "vectorops/cursor_preview.h"
#include "vectorops/layout_transforms.h"

namespace {

constexpr float SmallestSize = 0.001f;        // of a box and a measured length

// What is to be changed, and from where the mouse measures the change.
struct TStep {
    int kind = TransformMove;
    bool toPosition = false;
    TVectorRecord2D reference;
    float width = 1, height = 1;              // that a factor of 1 stands for
    float boxHeight = 1;
};

// --- one step ------------------------------------------------------------------------------------

TPointTransform AboutReference(const TStep& step, int mode, float a, float b = 0) { return {mode, a, b, step.reference.x, step.reference.y}; }

TPointTransform TransformTo(const TStep& step, const TVectorRecord2D& target)
{
    const float dx = target.x - step.reference.x, dy = target.y - step.reference.y;
    switch (step.kind) {
    case TransformMoveX: return {MovePoints, dx, 0};
    case TransformMoveY: return {MovePoints, 0, dy};
    case TransformScale: {                    // in proportion; beyond the reference it is mirrored
        const float x = dx / step.width, y = dy / step.height, size = std::min(std::abs(x), std::abs(y));
        return AboutReference(step, ScalePoints, std::copysign(size, x), std::copysign(size, y));
    }
    case TransformStretchX: return AboutReference(step, ScalePoints, dx / step.width, 1);
    case TransformStretchY: return AboutReference(step, ScalePoints, 1, dy / step.height);
    case TransformSlant: return AboutReference(step, SlantPoints, dx / step.boxHeight);
    case TransformRotate: return AboutReference(step, TurnPoints, std::atan2(dy, dx));
    default: return {MovePoints, dx, dy};
    }
}

std::optional<TPointTransform> TypedTransform(const TStep& step, const TCoordinateInput& typed)
{
    const float first = typed.Points[0].x, second = typed.Points[0].y, radians = first * float(Degree);
    const auto distance = [&](float value, float reference) { return step.toPosition ? value - reference : value; };
    if (typed.Count != (step.kind == TransformMove ? 2 : 1)) return {};
    switch (step.kind) {
    case TransformMoveX: return TPointTransform{MovePoints, distance(first, step.reference.x), 0};
    case TransformMoveY: return TPointTransform{MovePoints, 0, distance(first, step.reference.y)};
    case TransformScale: return AboutReference(step, ScalePoints, first / 100, first / 100);
    case TransformStretchX: return AboutReference(step, ScalePoints, first / 100, 1);
    case TransformStretchY: return AboutReference(step, ScalePoints, 1, first / 100);
    case TransformSlant: return AboutReference(step, SlantPoints, std::abs(std::remainder(first, 180.0f)) == 90 ? 0 : -std::tan(radians));
    case TransformRotate: return AboutReference(step, TurnPoints, radians);
    default: return TPointTransform{MovePoints, distance(first, step.reference.x), distance(second, step.reference.y)};
    }
}

std::string Readout(const TStep& step, const TVectorRecord2D& cursor)
{
    const auto number = [](float value) { return TrimLeadingBlanks(RealToText(0, 3, value)); };
    const auto change = TransformTo(step, cursor);
    switch (step.kind) {
    case TransformMove: return MeasureLineText({KindPoint, step.reference.x, step.reference.y, 0}, {KindPoint, cursor.x, cursor.y, 0});
    case TransformMoveX: return "dx=" + number(change.a);
    case TransformMoveY: return "dy=" + number(change.b);
    case TransformSlant: return GetProgramText(TextAngleIs) + number(-std::atan(change.a) * float(180 / Pi));
    case TransformRotate: return GetProgramText(TextAngleIs) + number(change.a * float(180 / Pi));
    default: return number((step.kind == TransformStretchY ? change.b : change.a) * 100) + "%";
    }
}

int PromptOf(const TStep& step)
{
    constexpr struct { int distance, position; } prompts[] = {{79, 32}, {46, 46}, {47, 47}, {47, 47}, {48, 48}, {48, 48}, {80, 74}, {81, 75}};
    const auto& prompt = prompts[step.kind - TransformMove];
    return step.toPosition ? prompt.position : prompt.distance;
}

std::optional<TPointTransform> AskTransform(const TStep& step, const TVectorArray& selection, bool mayRepeat)
{
    constexpr int promptMoreCopies = 6592;
    const auto shape = PreviewOf(selection);
    const auto prompt = GetProgramText(PromptOf(step));
    const auto input = AskPointWithPreview(mayRepeat ? GetProgramText(promptMoreCopies) + ' ' + prompt : prompt, {
        .lines = [&](const TVectorRecord2D& cursor) {
            auto lines = shape;
            TransformRecords(TransformTo(step, cursor), lines);
            return lines;
        },
        .notice = [&](const TVectorRecord2D& cursor) { return Readout(step, cursor); },
        .caughtOnTheWay = step.kind != TransformSlant && step.kind != TransformRotate,
        .numbers = step.kind == TransformMove ? 2 : 1,
    });
    if (!input) return {};
    const auto typed = TypedTransform(step, input->typed);
    return typed ? typed : TransformTo(step, input->point);
}

// --- the selection -------------------------------------------------------------------------------

bool Flattens(const TPointTransform& t) { return t.mode == ScalePoints && (t.a == 0 || t.b == 0 || !std::isfinite(t.a * t.b)); }

bool ChangesSize(const TPointTransform& t) { return t.mode == ScalePoints && (std::abs(t.a) != 1 || std::abs(t.b) != 1); }

bool StoreSelection(const TVectorArray& selection)
{
    const bool stored = WriteVectorFile(SelectionFile, selection);
    if (ActiveModule == ModuleReliefEditor) RefreshView();
    else RedrawInMode(ModeDrawing);
    return stored;
}

void Transform(TVectorArray& selection, const TPointTransform& change)
{
    const auto reference = ReadReferencePointMarker(selection);
    TransformElements(change, selection);
    if (!reference) return;
    TVectorRecord moved{KindPoint, reference->x, reference->y, 0};
    TransformPoint(change, moved);
    KeepReferencePoint({KindPoint, moved.x, moved.y}, selection);
}

// The originals go home, and new elements with properties of their own are selected in their place.
bool LeaveCopy(TVectorArray& selection)
{
    const auto reference = ReadReferencePointMarker(selection);
    const auto places = PlacesOfCopies();
    if (!ReturnSelectionToLayer() || !AdoptElements(selection, PropertiesOfElements(selection))) return false;
    if (!KeepPlacesOfCopies(selection, places) || !WriteVectorFile(SelectionFile, selection)) return false;
    SetSelectionActive(true);
    if (reference) KeepReferencePoint(*reference, selection);
    return true;
}

}  // namespace

void TransformSelectionFile(const std::vector<TPointTransform>& steps, int flags)
{
    if (std::ranges::any_of(steps, Flattens)) return ErrorBox(MessageImpossible);
    auto selection = ReadVectors(SelectionFile);
    const bool changesSize = std::ranges::any_of(steps, ChangesSize);
    if (!selection || (changesSize && !MayScaleTabs(ScopeSelection))) return;
    if (!(flags & ChangeWithoutUndo)) TakeUndoSnapshot();
    if ((flags & ChangeLeavesCopy) && !LeaveCopy(*selection)) return;
    for (const auto& step : steps) Transform(*selection, step);
    if (Mirrors(steps) && !(flags & ChangeWithoutUndo)) ReverseMirroredContours(*selection);
    if (StoreSelection(*selection) && changesSize) TellIfHolesKeepSizes(ScopeSelection);
}

// --- with the mouse ------------------------------------------------------------------------------

static std::optional<TStep> FirstStep(int mode, const TVectorArray& selection)
{
    const int kind = mode & 15;
    const auto box = VectorArrayExtents(selection);
    const auto marker = ReadReferencePointMarker(selection);
    const bool moves = kind == TransformMove || kind == TransformMoveX || kind == TransformMoveY;
    TStep step{kind, (mode & TransformToPosition) != 0, box.min, WidthOf(box), HeightOf(box), HeightOf(box)};
    if (marker) {
        step.reference = *marker;
        step.width = std::max(std::abs(marker->x - box.min.x), std::abs(box.max.x - marker->x));
        step.height = std::max(std::abs(marker->y - box.min.y), std::abs(box.max.y - marker->y));
    } else if (moves || kind == TransformRotate) {
        const auto reference = AskPlace(GetProgramText(730), {.snapsTo = SnapSelection});
        if (!reference) return {};
        step.reference = *reference;
    }
    for (float* size : {&step.width, &step.height, &step.boxHeight}) *size = std::max(*size, SmallestSize);
    return step;
}

void TransformSelectionInteractively(int mode, int copies)
{
    auto selection = ReadVectors(SelectionFile).value_or(TVectorArray{});
    if (selection.empty()) return;
    auto step = FirstStep(mode, selection);
    if (!step) return;
    const bool mayRepeat = copies != TransformWithoutCopies && (step->kind == TransformMove || step->kind == TransformMoveX || step->kind == TransformMoveY);
    do {
        const auto change = AskTransform(*step, selection, mayRepeat);
        if (!change) {
            if (copies == TransformNewElements) ClearSelection();
            return;
        }
        if (Flattens(*change)) return ErrorBox(MessageImpossible);
        if (ChangesSize(*change) && !MayScaleTabs(ScopeSelection)) return;
        if (copies != TransformNewElements) TakeUndoSnapshot();
        if (copies == TransformLeavesCopies && !LeaveCopy(selection)) return;
        Transform(selection, *change);
        if (Mirrors({&*change, 1})) ReverseMirroredContours(selection);
        if (!StoreSelection(selection)) return;
        if (ChangesSize(*change)) TellIfHolesKeepSizes(ScopeSelection);
        if (copies == TransformNewElements) copies = TransformLeavesCopies;
        if (mayRepeat) step->reference.x += change->a, step->reference.y += change->b;
    } while (mayRepeat && !CtrlKeyUp());
}

void MoveVectors(bool copy)
{
    bool toPosition = false;
    auto menu = MenuAtCursor(copy ? 1307 : 777);
    while (true) {
        menu.Entries = {toPosition ? TPopupMenuEntry{GetProgramText(336), "ABSOLUT"} : TPopupMenuEntry{GetProgramText(337), "RELATIV"},
                        {GetProgramText(727), "SCHIEBEXY"}, {GetProgramText(728), "SCHIEBEN"}, {GetProgramText(729), "SCHIEBEY"}};
        const int chosen = ShowPopupMenu(menu);
        if (chosen < 1) return;
        if (chosen > 1) {
            constexpr int modes[] = {TransformMove, TransformMoveX, TransformMoveY};
            const int mode = modes[chosen - 2] + (toPosition ? TransformToPosition : 0);
            return TransformSelectionInteractively(mode, copy ? TransformLeavesCopies : TransformWithoutCopies);
        }
        toPosition = !toPosition;
    }
}

void InsertVectorFileAtPoint()
{
    constexpr int vectorFiles = 1;
    if (!ReturnSelectionToLayer()) return;
    auto folder = GetParam(VectorFolderBlock);
    const auto file = RunFileDialog(std::string_view(folder), "", vectorFiles, OpenExisting);
    if (file.empty()) return;
    folder = ExtractFileFolder(file);
    PutParam(VectorFolderBlock, folder);
    auto inserted = ReadVectors(file).value_or(TVectorArray{});
    if (inserted.size() < 2) return;
    if (FileHasPathRecords(file) && !AskYesNoTwoLines(GetProgramText(1632), GetProgramText(1083))) return;

    std::erase_if(inserted, [](const TVectorRecord& r) { return r.kind == KindLayer || r.kind == KindEmpty; });
    DropObjects(inserted);
    UnlinkPaths(inserted);                    // the links of older files led to operations of another drawing
    TakeUndoSnapshot();
    if (!WriteVectorFile(SelectionFile, inserted)) return;
    KeepReferencePoint({}, inserted);         // the file's origin
    SetSelectionActive(true);
    TransformSelectionInteractively(TransformMove | TransformToPosition, TransformNewElements);
}

// --- turning and scaling -------------------------------------------------------------------------

void RotateSelectionQuarter(bool counterClockwise)
{
    const auto selection = ReadVectors(SelectionFile).value_or(TVectorArray{});
    const auto centre = ReadReferencePointMarker(selection).value_or(CentreOf(VectorArrayExtents(selection)));
    TransformSelectionFile({{TurnPoints, float(counterClockwise ? Pi / 2 : -Pi / 2), 0, centre.x, centre.y}});
}

void RotateVectors()
{
    RunOperationMenu(1310, {
        {"+90\xF8", "drehep90", [] { RotateSelectionQuarter(true); }},
        {"-90\xF8", "drehem90", [] { RotateSelectionQuarter(false); }},
        {784, "DREHEN", [] { TransformSelectionInteractively(TransformRotate, TransformWithoutCopies); }},
        {2003, "DreheWagger", [] { RotateLayout(RotateToHorizontal, AboutDrawing, ScopeSelection); }},
        {2004, "DreheSenkr", [] { RotateLayout(RotateToVertical, AboutDrawing, ScopeSelection); }},
    });
}

void ScaleSelectionToLength(TScaledLength length)
{
    const bool alongX = length == ScaledDistanceX || length == ScaledWidth, picked = length == ScaledDistanceX || length == ScaledDistanceY;
    const auto selection = ReadVectors(SelectionFile).value_or(TVectorArray{});
    auto [from, to] = VectorArrayExtents(selection);
    if (picked) {
        const auto points = PickTwoPoints(ScopeSelection);
        if (!points) return;
        from = {KindPoint, points->start.x, points->start.y}, to = {KindPoint, points->end.x, points->end.y};
    }
    const float measured = std::abs(alongX ? to.x - from.x : to.y - from.y);
    if (!(measured >= SmallestSize)) return ErrorBox(MessageImpossible);
    float wanted = measured;
    if (!AskFourReals(GetProgramText(alongX ? 13 : 14) + ' ' + TrimLeadingBlanks(RealToText(0, 3, measured)), {{GetProgramText(104), wanted}})) return;
    const float factor = wanted / measured;
    const auto centre = ReadReferencePointMarker(selection).value_or(from);
    TransformSelectionFile({{ScalePoints, factor, factor, centre.x, centre.y}});
}

void ScaleVectors()
{
    RunOperationMenu(781, {
        {105, "MASS", [] { TransformSelectionInteractively(TransformScale, TransformWithoutCopies); }},
        {1317, "MASS", [] { ScaleSelectionToLength(ScaledDistanceX); }},
        {1318, "MASS", [] { ScaleSelectionToLength(ScaledDistanceY); }},
        {2723, "MASS", [] { ScaleSelectionToLength(ScaledWidth); }},
        {2724, "MASS", [] { ScaleSelectionToLength(ScaledHeight); }},
        {1020, "VERZERRX", [] { TransformSelectionInteractively(TransformStretchX, TransformWithoutCopies); }},
        {1021, "VERZERRY", [] { TransformSelectionInteractively(TransformStretchY, TransformWithoutCopies); }},
    });
}

// --- mirroring -----------------------------------------------------------------------------------

static void MirrorSelection(const TPointTransform& mirror)
{
    auto selection = ReadVectors(SelectionFile);
    if (!selection) return;
    PrintStatusLine(-1, GetProgramText(732));
    WaitMouseRelease();
    const bool replaces = WaitYesNo();
    ClearStatusLine();
    if (CloseRequested) return;
    TakeUndoSnapshot();
    if (!replaces && !LeaveCopy(*selection)) return;
    Transform(*selection, mirror);
    ReverseMirroredContours(*selection);
    StoreSelection(*selection);
}

void MirrorAtBoxEdge()
{
    const auto [from, to] = VectorArrayExtents(ReadVectors(SelectionFile).value_or(TVectorArray{}));
    const bool hasSize = to.x - from.x > 0.01f || to.y - from.y > 0.01f;
    const auto upright = [=](float sum) { return [=] { if (hasSize) MirrorSelection({MirrorPointsX, sum}); }; };
    const auto level = [=](float sum) { return [=] { if (hasSize) MirrorSelection({MirrorPointsY, 0, sum}); }; };
    RunOperationMenu(1308, {
        {653, "TeModLi", upright(2 * from.x)},
        {654, "TeModZe", upright(from.x + to.x)},
        {655, "TeModRe", upright(2 * to.x)},
        {362, "TeModUn", level(2 * from.y)},
        {361, "TeModMi", level(from.y + to.y)},
        {360, "TeModOb", level(2 * to.y)},
        {1309, "SpiegelDreh", MirrorAtDraggedLine},
    });
}

static TPointTransform MirrorAtLine(const TVectorRecord2D& from, const TVectorRecord2D& to)
{
    return {MirrorPointsAtLine, std::atan2(to.y - from.y, to.x - from.x), 0, from.x, from.y};
}

void MirrorAtDraggedLine()
{
    const auto from = AskPlace(GetProgramText(730), {.snapsTo = SnapSelection});
    if (!from) return;
    const auto shape = PreviewOf(ReadVectors(SelectionFile).value_or(TVectorArray{}));
    const auto to = AskPlace(GetProgramText(731), {.lines = [&](const TVectorRecord2D& cursor) {
        auto lines = shape;
        TransformRecords(MirrorAtLine(*from, cursor), lines);
        lines.insert(lines.end(), {{KindContour, from->x, from->y, 0}, {KindPoint, cursor.x, cursor.y, 0}});
        return lines;
    }});
    if (to && (to->x != from->x || to->y != from->y)) MirrorSelection(MirrorAtLine(*from, *to));
}
