#include "vectorops/save_selection.h"

#include <algorithm>
#include <cmath>

#include "edit/overlay.h"
#include "paths/contours.h"
#include "paths/orientation.h"
#include "services/folders.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/object_properties.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/forms/file_dialog.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"
#include "ui/widgets/popup_menu.h"
#include "vectorops/cursor_preview.h"

namespace {

constexpr std::string_view ScratchFile = "VekAR2.TMP";
constexpr int MarkColor = 13, MessageProfileFalls = 300;
enum TSavedKind { SavedWithDepths = 2, SavedFlat = 3, SavedProfile = 5 };      // lists of extensions of the file dialog

bool SaveAsKind(TVectorArray records, TSavedKind kind)
{
    const bool profile = kind == SavedProfile;             // relief objects look for them in the project
    const auto name = RunFileDialog(profile ? ProjectFolder() : GetParam(VectorFolderBlock).str(), "", kind, SaveAs);
    if (name.empty()) return false;
    if (!profile) PutParam(VectorFolderBlock, TText<255>(ExtractFileFolder(name)));
    DropObjects(records);
    UnlinkPaths(records);
    return WriteVectorFile(ScratchFile, records) && CopyVectorFile(ScratchFile, name, kind == SavedWithDepths ? CopyAnew : CopyAnew | CopyWithoutPathHeads);
}

// --- with a reference point ----------------------------------------------------------------------

TVectorRecord2D NearestPointOfBox(const TExtentsRecord& box, const TVectorRecord2D& to)
{
    auto nearest = ReferencePointOfBox(box, 1);
    const auto distance = [&](const TVectorRecord2D& point) { return std::hypot(point.x - to.x, point.y - to.y); };
    for (int code = 2; code <= BoxPointCount; code++)
        if (const auto point = ReferencePointOfBox(box, code); distance(point) < distance(nearest)) nearest = point;
    return nearest;
}

void DrawReferencePoints(const TExtentsRecord& box, const TVectorRecord2D& reference)
{
    constexpr int boxColor = 3, largeCross = 3;
    SetDrawMode(CopyMode, boxColor);
    DrawWorldRect(box);
    for (int code = 1; code <= BoxPointCount; code++) DrawSquareMarker(3, ReferencePointOfBox(box, code).x, ReferencePointOfBox(box, code).y);
    SetPenColor(MarkColor);
    DrawPointMarker(largeCross, reference.x, reference.y);
}

std::optional<TVectorRecord2D> AskReferencePoint(const TExtentsRecord& box, bool ofBox)
{
    const auto placeOf = [&](const TVectorRecord2D& cursor) { return ofBox ? NearestPointOfBox(box, cursor) : cursor; };
    const auto input = AskPointWithPreview(GetProgramText(113), {
        .lines = [&](const TVectorRecord2D& cursor) { return TVectorArray{{KindContour, placeOf(cursor).x, placeOf(cursor).y, 0}}; },
        .snapsTo = SnapSelection,
    });
    if (!input) return {};
    if (input->typed.Count == 2) return input->typed.Points[0];
    return placeOf(input->point);
}

// --- as a profile --------------------------------------------------------------------------------

bool StoreRepaired(const TVectorArray& profile)
{
    TakeUndoSnapshot();
    if (!WriteVectorFile(SelectionFile, profile)) return false;
    RedrawInMode(ModeDrawing);
    return true;
}

bool MakeRunToTheRight(TVectorArray& profile)
{
    const auto box = VectorArrayExtents(profile);
    const float slack = (box.max.x - box.min.x) / 10;
    const auto &first = profile.front(), &last = profile.back();
    if (first.x < last.x && first.x <= box.min.x + slack && last.x >= box.max.x - slack) return true;
    DrawDirectionArrows(SelectionFile, false);
    if (!AskYesNoTwoLines(GetProgramText(4250), GetProgramText(4251))) return false;
    profile = ReversedContours(profile);
    return StoreRepaired(profile);
}

bool RemoveUndercuts(TVectorArray& profile)
{
    constexpr float tolerated = 0.0001f;
    TVectorArray kept;
    SetDrawMode(CopyMode, MarkColor);
    for (const auto& r : profile) {
        if (kept.empty() || r.x > kept.back().x - tolerated) kept.push_back(r);
        else DrawPointMarker(1, r.x, r.y);
    }
    if (kept.size() == profile.size()) return true;
    if (!AskYesNoTwoLines(GetProgramText(MessageProfileFalls), GetProgramText(4252))) return false;
    profile = std::move(kept);
    return StoreRepaired(profile);
}

}  // namespace

void ChooseReferencePoint()
{
    enum { onBox = 1, anywhere = 2, save = 3 };
    auto records = ReadVectorFile(SelectionFile);
    const auto box = VectorArrayExtents(records);
    if (!SelectionActive || (box.max.x <= box.min.x && box.max.y <= box.min.y)) return ErrorBox(MessageNothingThere);
    const bool lines = FileHasLines(SelectionFile), paths = FileHasPathRecords(SelectionFile);

    TVectorRecord2D reference = box.min;
    TOverlay overlay;
    TPopupMenuRecord menu{.X = MouseX, .Y = MouseY - 32, .Title = GetProgramText(1319), .Entries = {
        {GetProgramText(736), "BezugPRast"}, {GetProgramText(737), "BezugPFrei"}, {GetProgramText(739), "SPEICHE"},
    }, .DimBackground = false};
    for (;;) {
        overlay.Add([&] { DrawReferencePoints(box, reference); });
        PrintStatusLine(-1, GetProgramText(2389 + lines + 2 * paths));
        const int chosen = ShowPopupMenu(menu);
        if (chosen != onBox && chosen != anywhere) break;
        reference = AskReferencePoint(box, chosen == onBox).value_or(reference);
        overlay.Clear();
    }
    if (menu.Chosen != save) return;
    TransformRecords({MovePoints, -reference.x, -reference.y}, records);
    const bool marked = std::ranges::any_of(records, [](const auto& r) { return r.kind == KindContour && r.z < 0 && ObjectNumberOfZ(r.z) == NoObject; });
    SaveAsKind(std::move(records), lines || paths || marked ? SavedWithDepths : SavedFlat);
}

void SaveSelectionAsProfile()
{
    if (!RequireSelectionConfirmed()) return;
    const auto contours = SplitContours(ReadVectorFile(SelectionFile));
    if (contours.empty()) return ErrorBox(MessageNothingThere);
    if (contours.size() > 1) return InfoBox(GetProgramText(3924));
    auto line = contours[0];                  // keeps its depths and its property where it is drawn
    if (!MakeRunToTheRight(line) || !RemoveUndercuts(line)) return;

    TVectorArray profile;
    for (const auto& r : line)
        if (profile.empty() || !SamePoint(r, profile.back())) profile.push_back({profile.empty() ? KindContour : KindPoint, r.x, r.y, 0});
    const auto corner = VectorArrayExtents(profile).min;
    const bool atOrigin = std::abs(corner.x) <= SamePointDistance && std::abs(corner.y) <= SamePointDistance;
    if (!atOrigin && AskYesNoTwoLines(GetProgramText(1813), GetProgramText(1674))) TransformRecords({MovePoints, -corner.x, -corner.y}, profile);
    if (SaveAsKind(profile, SavedProfile)) RedrawInMode(ModeDrawing);
}

bool CheckProfileFile(std::string_view name)
{
    const auto profile = ReadVectors(name).value_or(TVectorArray());
    for (size_t i = 1; i < profile.size(); i++) {
        const auto& r = profile[i];
        if (r.x > profile[i - 1].x - 0.001f && (r.kind == KindPoint || r.kind == KindApex)) continue;
        SetDrawMode(CopyMode, MarkColor);
        DrawPointMarker(1, r.x, r.y);
        ErrorBox(MessageProfileFalls);
        return false;
    }
    return true;
}
