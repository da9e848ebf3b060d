#include "store/selection.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <utility>

#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/file_changes.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/object_properties.h"
#include "store/reference_point.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr std::string_view ParkedFile = "VekArZw.TMP", ClipboardFile = "VekArZwC.TMP", ClipboardProperties = "VekArZwC.EIG";

bool Active = false, Parked = false;

// While a file holds elements that are in no layer, one beside it names the layer they belong to.
std::string NoteOf(std::string_view file) { return ReplaceExtension(file, ".LAY"); }
std::string LayerNote(bool holdsElements, int layer) { return holdsElements ? std::to_string(layer) : ""; }

void NoteLayer(std::string_view file, bool holdsElements)
{
    auto out = WriteNewFile(NoteOf(file));
    Put(out, LayerNote(holdsElements, CurrentLayer));
    FinishFile(out, false);
}

bool MoveAll(std::string_view source, std::string_view target)
{
    const auto all = ReadVectors(source);
    if (!FileThere(source) || (all && MoveRecords(source, {}, target, *all))) return true;
    ErrorBox(MessageShortWrite);
    return false;
}

int NotedLayer(std::string_view file) { return std::clamp(std::atoi(ReadWholeFile(NoteOf(file)).c_str()), 0, LayerCount - 1); }

// The layer that a full disk keeps them from; nothing when all are back.
std::optional<int> ReturnLeftBehind(std::string_view file)
{
    if (FileByteSize(NoteOf(file)) == 0) return {};
    const int layer = NotedLayer(file);
    if (!MoveAll(file, LayerFileName(layer))) return layer;
    NoteLayer(file, false);
    return {};
}

}  // namespace

constinit const bool& SelectionActive = Active;
constinit const bool& SelectionParked = Parked;

constinit bool SelectionHandlesPending = false;

void SetSelectionActive(bool active)
{
    Active = active;
    NoteLayer(SelectionFile, active);
}

TFileContent SelectionNote(bool active, int layer) { return {NoteOf(SelectionFile), LayerNote(active, layer)}; }

void ClearSelection()
{
    ForgetReferencePoint();
    CreateEmptyFile(SelectionFile);
    SetSelectionActive(false);
}

bool ReturnSelectionToFile(std::string_view file)
{
    if (SelectionActive) {
        DrawVectors(ReadVectorFile(SelectionFile), CurrentLayerColor());
        if (!MoveAll(SelectionFile, file)) return false;
    }
    ClearSelection();
    return true;
}

bool ReturnSelectionToLayer()
{
    const bool returned = ReturnSelectionToFile(CurrentLayerFile());
    UpdateCurrentLayerCount();
    return returned;
}

void SelectWholeCurrentLayer()
{
    const auto all = ReadVectorFile(CurrentLayerFile());
    if (all.empty() && SelectionActive) return;           // all of it is selected already
    if (all.empty()) return ErrorBox(MessageNothingThere);
    if (!SelectionActive) CreateEmptyFile(SelectionFile);
    SetSelectionActive(true);
    if (!MoveAll(CurrentLayerFile(), SelectionFile)) return SetSelectionActive(VectorRecordCount(SelectionFile) > 0);
    UpdateCurrentLayerCount();
    DrawVectors(all, ColorSelected);
}

void ParkSelection()
{
    if (FileByteSize(NoteOf(ParkedFile)) == 0) CreateEmptyFile(ParkedFile);   // a module within a module adds to it
    Parked = true;
    NoteLayer(ParkedFile, true);              // also with nothing selected: the module may put elements there
    if (!SelectionActive || MoveAll(SelectionFile, ParkedFile)) ClearSelection();
}

std::vector<std::string_view> FilesBesideLayer(int layer)
{
    std::vector<std::string_view> files;
    const bool parked = Parked && FileByteSize(NoteOf(ParkedFile)) > 0 && VectorRecordCount(ParkedFile) > 0;
    if (parked && std::min(NotedLayer(ParkedFile), +HighestLayer) == layer) files.push_back(ParkedFile);
    if (SelectionActive && layer == CurrentLayer && VectorRecordCount(SelectionFile) > 0) files.push_back(SelectionFile);
    return files;
}

void RestoreParkedSelection()
{
    if (!ReturnSelectionToLayer()) return;
    Parked = false;
    if (VectorRecordCount(ParkedFile) > 0) {
        if (FileHasPathRecords(CurrentLayerFile()))
            InfoBox(GetProgramText(1505, -29) + "\r\n" + GetProgramText(1632) + "\r\n" + GetProgramText(1035) + "\r\n" + GetProgramText(1036));
        SetSelectionActive(true);
        if (!MoveAll(ParkedFile, SelectionFile)) return SetSelectionActive(false);
    }
    CreateEmptyFile(ParkedFile);
    NoteLayer(ParkedFile, false);
}

void RecoverSelection()
{
    FinishInterruptedChanges();
    ReturnLeftBehind(ParkedFile);
    const auto kept = ReturnLeftBehind(SelectionFile);
    if (!kept) return ClearSelection();
    CurrentLayer = *kept;                     // they stay selected
    SetSelectionActive(true);
}

static bool FillClipboard(const TVectorArray& elements)
{
    if (ReplaceFiles({VectorsAs(ClipboardFile, elements), {std::string(ClipboardProperties), PropertiesOfElements(elements)}})) return true;
    ErrorBox(MessageShortWrite);
    return false;
}

void ClearVectorClipboard() { FillClipboard({}); }

void CopySelection()
{
    const auto elements = SelectionActive ? ReadVectors(SelectionFile) : std::nullopt;
    if (elements) FillClipboard(*elements);
}

void CutSelection()
{
    if (SelectionActive) {
        const auto elements = ReadVectors(SelectionFile);
        TakeUndoSnapshot(UndoCurrentLayer | UndoSelection);
        if (!elements || !FillClipboard(*elements)) return;
        DrawVectors(*elements, PolygonColorIndex);
    }
    ClearSelection();
}

void PasteVectorClipboard()
{
    auto elements = ReadVectorFile(ClipboardFile);
    if (elements.empty()) return;
    TakeUndoSnapshot(UndoCurrentLayer | UndoSelection);
    AdoptElements(elements, ReadWholeFile(ClipboardProperties));
    if (!SelectionActive) CreateEmptyFile(SelectionFile);
    SetSelectionActive(true);
    if (AppendVectorFile(SelectionFile, elements)) return DrawVectors(elements, ColorSelected);
    ErrorBox(MessageShortWrite);
    SetSelectionActive(VectorRecordCount(SelectionFile) > 0);
}

namespace {

bool RequireSelectionWith(bool (*mayPick)())
{
    if (!SelectionActive) {
        if (VectorRecordCount(CurrentLayerFile()) == 0) {
            ErrorBox(MessageNothingThere);
            return false;
        }
        if (mayPick()) {
            PrintStatusLine(1, GetProgramText(MessageSelectFirst), 261, 274);
            SignalBeep();
            WaitMouseRelease();
            PickVectors(CurrentLayerFile(), 0);
            ClearStatusLine();
            WaitMouseRelease();
        }
    }
    return SelectionActive && VectorRecordCount(SelectionFile) > 0;
}

}  // namespace

bool RequireSelection()
{
    return RequireSelectionWith([] { return true; });
}

bool RequireSelectionConfirmed()
{
    return RequireSelectionWith([] { return ConfirmPathLayerEdit(CurrentLayerFile()) > 1; });
}

bool ConvertPenUpMarkers(std::string_view file, int mode)
{
    auto records = ReadVectorFile(file);
    if (records.empty()) return true;
    if (mode == ShapesToContours) PenUpPointsToStarts(records);
    else JoinToGroup(records);
    return WriteVectorFile(file, records);
}
