#include "vectorops/contour_commands.h"

#include <algorithm>
#include <limits>

#include "edit/kept_properties.h"
#include "edit/overlay.h"
#include "paths/path_check.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/main_window.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/status_line.h"
#include "vectorops/contour_sorting.h"
#include "vectorops/merge_choice.h"
#include "vectorops/merging.h"

namespace {

// Contours that change their places would come under the header of another tool path.
bool LayerMayBeRearranged(int confirmations = EditAsksLines)
{
    if (!ReturnSelectionToLayer()) return false;
    if (!FileHasPathRecords(CurrentLayerFile())) return PrepareCurrentLayerEdit(confirmations);
    ErrorBoxText(TextLines({1632, MessageImpossible}));
    return false;
}

// --- the order -----------------------------------------------------------------------------------

void Reorder(const std::function<TVectorArray(const TVectorArray&)>& ordered)
{
    auto records = ReadVectors(CurrentLayerFile());
    if (!records) return;
    TKeptProperties properties;
    properties.TakeFrom(*records);
    ErrorCode = 0;
    auto changed = ordered(*records);
    if (ErrorCode > 0 || EscPressed() || !properties.PutBack(changed)) return;
    TakeUndoSnapshot();
    WriteVectorFile(CurrentLayerFile(), changed);
    UpdateCurrentLayerCount();
}

void MovePickedContour(int places)
{
    const auto point = AskPoint(GetProgramText(std::abs(places) == 1 ? 32 : 1168));
    ClearStatusLine();
    if (point.kind != KindPoint) return;
    Reorder([&](const TVectorArray& records) {
        const auto found = FindNearestRecord(records, point, FindSegments);
        return found.record.kind == KindEmpty ? records : WithContourMoved(records, found.index, places);
    });
}

void SortByContainment(TInsideOutOrder order)
{
    Reorder([&](const TVectorArray& records) {
        constexpr int many = 32000, takesLong = 5669;
        const auto contours = std::ranges::count_if(records, BeginsContour);
        if (contours > many) PrintStatusLine(-1, std::to_string(contours) + ' ' + GetProgramText(takesLong));
        return SortedInsideOutside(records, order);
    });
    ClearStatusLine();
}

// --- merging -------------------------------------------------------------------------------------

// Both sets stay in the selection, one behind the other, so that a crash loses neither.
TVectorArray PickSet(int prompt, int color, TOverlay& overlay)
{
    const size_t first = VectorRecordCount(SelectionFile);
    const auto picked = [first] {
        auto records = ReadVectorFile(SelectionFile);
        records.erase(records.begin(), records.begin() + std::min(first, records.size()));
        return records;
    };
    overlay.Add([=] { DrawVectors(picked(), color); });
    do {
        WaitMouseRelease();
        RedrawInMode(ModeDrawing);
        PrintStatusLine(-1, GetProgramText(prompt) + "  " + GetProgramText(2156));
        PickVectors(CurrentLayerFile(), PickWithoutUndo | PickAddsInPlateColor);
    } while (MouseState() != MouseRight && UiInterrupt != InterruptLeaves);
    WaitMouseRelease();
    auto set = picked();
    ClearContourStartMarkers(set);
    PenUpPointsToStarts(set);
    return set;
}

std::optional<TVectorArray> PickAndMerge(TMergeKind kind)
{
    constexpr int firstColor = 10, secondColor = 9;
    TOverlay overlay;
    const auto first = PickSet(2161, firstColor, overlay);
    if (first.empty()) return {};
    const auto second = PickSet(2162, secondColor, overlay);
    if (second.empty()) return {};
    ErrorCode = 0;                            // picking may have been ended with Esc
    return MergedContours(first, second, kind);
}

}  // namespace

void RunSortMenu()
{
    constexpr int allTheWay = std::numeric_limits<int>::max();
    if (!LayerMayBeRearranged()) return;
    auto menu = MenuAtCursor(1443);
    menu.DimBackground = false;
    TOverlay numbers;
    numbers.Add([] { NumberContourStarts(CurrentLayerFile()); });
    const std::vector<TOperation> operations{
        {1490, "SortAuto",     [] { Reorder(SortedByTravel); }},
        {1491, "KopAusLayer",  [] { MovePickedContour(-allTheWay); }},
        {1492, "LayVersc",     [] { MovePickedContour(allTheWay); }},
        {1500, "Sort1Vor",     [] { MovePickedContour(-1); }},
        {1501, "Sort1Hinten",  [] { MovePickedContour(1); }},
        {1502, "SortUmkehr",   [] { Reorder(InReverseOrder); }},
        {1503, "SortBahnStre", SplitClosedAndOpenContours},
        {1504, "SortInnAuss",  [] { SortByContainment(InnerContoursFirst); }},
        {2308, "SortInnAuss",  [] { SortByContainment(OuterContoursFirst); }},
    };
    while (RunOperationMenu(menu, operations) > 0 && ErrorCode <= ErrorAborted) RedrawInMode(ModeDrawing);
}

void MergeContours()
{
    constexpr int messageNothingLeft = 6890;
    if (!LayerMayBeRearranged(EditAsksLines | EditClearsMarkers)) return;
    const auto kind = AskMergeKind();
    if (!kind) return;
    TakeUndoSnapshot();
    const auto merged = PickAndMerge(*kind);
    const bool nothingLeft = merged && merged->empty();
    if (!merged || nothingLeft) ReturnSelectionToLayer();
    else ReturnSelectionAs(*merged);
    if (nothingLeft) ErrorBox(messageNothingLeft);
    ClearStatusLine();
    RedrawInMode(ModeDrawing);
}
