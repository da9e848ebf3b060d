#include "shell/edit_menu.h"

#include "services/drawing_state.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "shell/main_loop.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/object_properties.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/main_window.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"
#include "ui/world_view.h"

namespace {

constexpr std::string_view ClipboardFile = "VekArZwC.TMP";

// What an entry needs; without it the entry is grey.
struct TSituation {
    bool layer, anyLayer, selection, clipboard, group;
};

TSituation Situation()
{
    return {
        .layer = LayerRecordCounts[CurrentLayer] > 0,
        .anyLayer = TotalLayerRecords() > 0,
        .selection = SelectionActive,
        .clipboard = VectorRecordCount(ClipboardFile) > 0,
        .group = SelectionActive && SelectionGroupState(SelectionFile) == IsGroup,
    };
}

void ChangeGroup(TPenUpMode mode)
{
    constexpr int messageDifferent = 6589;
    if (mode == ContoursToOneGroup && !HaveOneProperty(ReadVectorFile(SelectionFile)) &&
        !AskGoOn({messageDifferent, messageDifferent + 1})) return;
    TakeUndoSnapshot();
    if (mode == ContoursToOneGroup) WriteVectorFile(SelectionFile, SelectedInOrder());
    ConvertPenUpMarkers(SelectionFile, mode);
}

struct TEditEntry {
    int text;
    std::string_view icon;
    bool (*available)(const TSituation&);
    void (*run)();
    int state = 1;
};

constexpr int PickEntry = 3;
constexpr TEditEntry EditEntries[] = {
    {1557, "SUCHALLE", [](const TSituation& s) { return s.layer; }, SelectWholeCurrentLayer},
    {1556, "EntMarkAlle", [](const TSituation& s) { return s.selection; }, ReturnSelectionWithUndo},
    {2238, "MarkPos", [](const TSituation& s) { return s.layer; }, [] { SelectVectorsCommand(CurrentLayerFile(), PickByVertex); }},
    {713, "EntMarkPos", [](const TSituation& s) { return s.selection; }, DeselectPickedElements},
    {2328, "MarkInLayer", [](const TSituation& s) { return s.anyLayer; }, PickInAnyLayerCommand},
    {4025, "BAHNDREH", [](const TSituation& s) { return s.selection; }, [] { RunCommand(55); }},
    {2731, "_Wegeinfo", [](const TSituation& s) { return s.layer || s.selection; }, ShowPathInfoCommand},
    {3006, "Ausschneiden", [](const TSituation& s) { return s.selection; }, CutSelection, 33},
    {701, "Kopieren_W", [](const TSituation& s) { return s.selection; }, CopySelection, 33},
    {1355, "Einfuegen", [](const TSituation& s) { return s.clipboard; }, PasteVectorClipboard, 33},
    {3375, "LOESCHEN", [](const TSituation& s) { return s.selection; }, DeleteSelection, 33},
    {2239, "GRUPPIEREN", [](const TSituation& s) { return s.selection && !s.group; }, [] { ChangeGroup(ContoursToOneGroup); }},
    {2240, "GRUPPIERAUFHEB", [](const TSituation& s) { return s.group; }, [] { ChangeGroup(ShapesToContours); }},
};

int ShowEditPopupMenu(const TSituation& situation)
{
    auto menu = MenuAtCursor(GetProgramText(1555, -20));
    for (const auto& entry : EditEntries)
        menu.Entries.push_back({GetProgramText(entry.text, -29), std::string(entry.icon),
                                entry.available(situation) ? entry.state : entry.state | MenuUnavailable});
    return ShowPopupMenu(menu);
}

}  // namespace

bool RunEditPopupMenu()
{
    const auto situation = Situation();
    const int chosen = ShowEditPopupMenu(situation);
    if (chosen > 0 && EditEntries[chosen - 1].available(situation)) EditEntries[chosen - 1].run();
    EnableSearchMarks();
    return chosen == PickEntry && situation.layer;
}

TGroupState SelectionGroupState(std::string_view file)
{
    if (VectorRecordCount(file) == 0) return NothingThere;
    return FileHasPenUpPoints(file) ? IsGroup : NoGroup;
}

void ReturnSelectionWithUndo()
{
    TakeUndoSnapshot();
    ReturnSelectionToLayer();
}

void PickInAnyLayerCommand()
{
    if (!SelectionActive) ClearSelection();
    ClearKeyBuffer();
    const TFreeCursor picks;
    do TrackCursor();
    while (MouseState() == MouseNone);
    PickNearestElementAnyLayer(7);
}

void ShowPathInfoCommand()
{
    if (RequireSelectionConfirmed()) SelectionStatisticsBox();
}
