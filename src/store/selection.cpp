#include "store/selection.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <map>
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
#include "store/tool_changes.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr std::string_view ClipboardFile = "VekArZwC.TMP", ClipboardProperties = "VekArZwC.EIG", ClipboardTools = "VekArZwC.WKZ";

bool Active = false, Parked = false;

bool WriteHome(std::string_view file, const std::optional<THome>& home)
{
    const auto note = HomeNote(file, home);
    auto out = WriteNewFile(note.name);
    Put(out, note.bytes);
    return FinishFile(out, file == ParkedFile);            // once for a module, as what lies there without a note is scratch
}

std::optional<TVectorArray> ElementsIn(std::string_view file) { return FileThere(file) ? ReadVectors(file) : TVectorArray(); }

bool MoveAll(std::string_view source, std::string_view target)
{
    const auto all = ElementsIn(source);
    if (all && MoveRecords(source, {}, target, *all)) return true;
    ErrorBox(MessageShortWrite);
    return false;
}

THome HomeOfElementsIn(std::string_view file) { return ReadHome(file).value_or(THome{CurrentLayer}); }         // a full disk may have no room for the note
THome HomeOfSelection() { return HomeOfElementsIn(SelectionFile); }

// Elements go back into their layer in one step with the other changes.
bool PutBack(const THome& home, const TVectorArray& elements, const TPlaces& places, std::vector<TFileContent> changes, const TPlaces& away = {})
{
    const auto name = LayerFileName(home.layer);
    const auto layer = elements.empty() || !FileThere(name) ? TVectorArray() : ReadVectors(name);
    if (layer && !elements.empty()) changes.insert(changes.begin(), VectorsAs(name, WithElementsBack(*layer, elements, places, away)));
    const bool done = layer && ReplaceFiles(changes);
    if (!done) ErrorBox(MessageShortWrite);
    UpdateLayerCount(home.layer);
    return done;
}

bool PutAllBack(std::string_view file)
{
    const auto home = HomeOfElementsIn(file);
    const auto elements = ElementsIn(file);
    return elements && PutBack(home, *elements, PlacesOf(*elements, home), {{std::string(file), ""}, HomeNote(file, {})});
}

TPlaces PlacesOfSelected() { return PlacesOf(ElementsIn(SelectionFile).value_or(TVectorArray()), HomeOfSelection()); }

// Elements that are about to join the selected ones, whose places come first.
bool KeepPlaces(TPlaces places, const TVectorArray& joining, const TPlaces& joiningPlaces, int layer)
{
    auto elements = ElementsIn(SelectionFile).value_or(TVectorArray());
    Append(elements, joining);
    Append(places, joiningPlaces);
    if (WriteHome(SelectionFile, HomeOf(layer, elements, places))) return true;
    ErrorBox(MessageShortWrite);
    return false;
}

// The layer didn't have them: they push back what lies behind them.
bool KeepPlacesOfNew(const TVectorArray& joining, const TPlaces& places, int layer)
{
    return KeepPlaces(PlacesInLayer(PlacesOfSelected(), places), joining, places, layer);
}

}  // namespace

constinit const bool& SelectionActive = Active;
constinit const bool& SelectionParked = Parked;

constinit bool SelectionHandlesPending = false;

bool SetSelectionActive(bool active)
{
    const auto before = ReadHome(SelectionFile), parked = Parked ? ReadHome(ParkedFile) : std::nullopt;
    Active = active;
    if (active && before && (parked || before->layer == CurrentLayer)) return true;
    const bool noted = WriteHome(SelectionFile, active ? std::optional(THome{parked ? parked->layer : CurrentLayer}) : std::nullopt);
    if (noted || (!active && !before)) return true;        // else the next start would lose them, or take scratch for elements
    ErrorBox(MessageShortWrite);
    return false;
}

bool BeginSelection()
{
    const bool wasActive = SelectionActive;
    if (!wasActive && !CreateEmptyFile(SelectionFile)) return ErrorBox(MessageShortWrite), false;
    if (SetSelectionActive(true)) return true;
    Active = wasActive;
    return false;
}

void TakeOverSelectionFile()
{
    Active = ReadHome(SelectionFile).has_value();
    if (!Active) WriteHome(SelectionFile, {});
}

void ClearSelection()
{
    ForgetReferencePoint();
    CreateEmptyFile(SelectionFile);
    SetSelectionActive(false);
}

bool ReturnSelectionToFile(std::string_view file)
{
    if (SelectionActive) {
        const int layer = HomeOfSelection().layer;
        if (Parked && file == ParkedFile && !ReadHome(ParkedFile)) WriteHome(ParkedFile, HomeOfSelection());
        DrawVectors(ReadVectorFile(SelectionFile), LayerColor(layer));
        if (!(file == LayerFileName(layer) ? PutAllBack(SelectionFile) : MoveAll(SelectionFile, file))) return false;
    }
    ClearSelection();
    return true;
}

bool ReturnSelectionToLayer()
{
    const auto home = HomeOfSelection();
    if (!Parked || !home.places.empty()) return ReturnSelectionToFile(LayerFileName(home.layer));
    return ReturnSelectionToFile(ParkedFile);
}

TVectorArray SelectedInOrder()
{
    const auto elements = ElementsIn(SelectionFile).value_or(TVectorArray());
    return WithElementsBack({}, elements, PlacesOf(elements, HomeOfSelection()));
}

bool ReturnSelectionAs(const TVectorArray& successors)
{
    if (Parked) {                             // what a module makes is new in the current layer
        const bool moved = MoveRecords(SelectionFile, {}, CurrentLayerFile(), successors);
        if (moved) ClearSelection();
        UpdateCurrentLayerCount();
        return moved;
    }
    const auto elements = ElementsIn(SelectionFile);
    if (!elements) return false;
    const auto home = HomeOfSelection(), before = HomeOf(home.layer, *elements, PlacesOfSelected());
    const auto places = PlacesOf(successors, before, AllMadeOfThem);
    if (!PutBack(home, successors, places, {{std::string(SelectionFile), ""}, HomeNote(SelectionFile, {})})) return false;
    ClearSelection();
    return true;
}

bool KeepPlacesInLayer(const TVectorArray& picked, const TPlaces& numbers)
{
    const auto selected = PlacesOfSelected();
    return KeepPlaces(selected, picked, PlacesInLayer(numbers, selected), CurrentLayer);
}

bool ReturnFromSelection(const TPickedElements& split)
{
    const auto home = HomeOfSelection();
    if (Parked) {
        const bool moved = MoveRecords(SelectionFile, split.staying, ParkedFile, split.taken);
        SetSelectionActive(VectorRecordCount(SelectionFile) > 0);
        return moved;
    }
    TPlaces staying = PlacesOf(ReadVectorFile(SelectionFile), home), returning;
    for (const int number : split.numbers) returning.push_back(std::exchange(staying[number], -1));
    std::erase(staying, -1);
    const auto note = HomeNote(SelectionFile, split.staying.empty() ? std::nullopt : std::optional(HomeOf(home.layer, split.staying, staying)));
    if (!PutBack(home, split.taken, returning, {VectorsAs(SelectionFile, split.staying), note}, staying)) return false;
    TakeOverSelectionFile();
    return true;
}

void SelectWholeCurrentLayer()
{
    if (SelectionActive && FileHasPathRecords(CurrentLayerFile()) && !ReturnSelectionToLayer()) return;        // in front of its path it would have no tool
    const auto all = ReadVectorFile(CurrentLayerFile());
    if (all.empty() && SelectionActive) return;           // all of it is selected already
    if (all.empty()) return ErrorBox(MessageNothingThere);
    if (!BeginSelection()) return;
    if (!KeepPlacesInLayer(all, NumbersOf(all)) || !MoveAll(CurrentLayerFile(), SelectionFile))
        return void(SetSelectionActive(VectorRecordCount(SelectionFile) > 0));
    UpdateCurrentLayerCount();
    DrawVectors(all, ColorSelected);
}

void ParkSelection()
{
    EndUndoStep();
    auto home = ReadHome(ParkedFile);         // a module within a module adds to it
    if (!home) {
        const auto elements = SelectionActive ? ElementsIn(SelectionFile).value_or(TVectorArray()) : TVectorArray();
        auto places = PlacesOf(elements, HomeOfSelection());
        for (int& place : places) place = std::min(place, EndOfLayer);         // so that they are told from what the module makes
        home = HomeOf(HomeOfSelection().layer, elements, places);
        if (!Parked) CreateEmptyFile(ParkedFile);          // else a full disk had no room for the note
    }
    Parked = true;
    if (!WriteHome(ParkedFile, home)) return ErrorBox(MessageShortWrite);      // also with nothing selected: the module may put elements there
    if (!SelectionActive || MoveAll(SelectionFile, ParkedFile)) ClearSelection();
}

void RestoreParkedSelection()
{
    EndUndoStep();
    if (!ReturnSelectionToLayer()) return;
    const auto home = HomeOfElementsIn(ParkedFile);
    const auto elements = ElementsIn(ParkedFile);
    if (!elements) return ErrorBox(MessageShortWrite);
    const bool elsewhere = home.layer != CurrentLayer;     // a layer chosen in the module gets only what was made there
    const auto places = PlacesOf(*elements, home);
    TVectorArray returning, selected;
    TPlaces returningPlaces;
    for (size_t first = 0, end, i = 0; first < elements->size(); first = end, i++) {
        end = ElementEnd(*elements, first);
        const bool returns = elsewhere && places[i] != NoPlace;
        if (returns) returningPlaces.push_back(places[i]);
        auto& side = returns ? returning : selected;
        side.insert(side.end(), elements->begin() + first, elements->begin() + end);
    }
    if (!selected.empty() && FileHasPathRecords(CurrentLayerFile()))
        InfoBox(GetProgramText(1505, -29) + "\r\n" + GetProgramText(1632) + "\r\n" + GetProgramText(1035) + "\r\n" + GetProgramText(1036));
    const auto note = selected.empty() ? std::nullopt : std::optional(elsewhere ? THome{CurrentLayer} : home);
    if (!PutBack(home, returning, returningPlaces, {VectorsAs(SelectionFile, selected), HomeNote(SelectionFile, note),
                                                    {std::string(ParkedFile), ""}, HomeNote(ParkedFile, {})})) return;
    Parked = false;
    TakeOverSelectionFile();
}

void RecoverSelection()
{
    FinishInterruptedChanges();
    const auto note = HomeNoteName(SelectionFile);
    const bool cutOff = FileThere(note) && FileByteSize(note) == 0;         // by a power cut: the layer of now is as good as any
    const int layer = HomeOfSelection().layer;
    Active = cutOff || ReadHome(SelectionFile);
    Parked = ReadHome(ParkedFile).has_value();
    const bool returned = ReturnSelectionToLayer();        // first, as what a module had picked among the parked ones has its place with them
    Parked = Parked && !PutAllBack(ParkedFile);
    if (!returned) CurrentLayer = layer;      // they stay selected
}

// --- the whole drawing ---

TVectorArray WholeLayer(int layer)
{
    const auto name = LayerFileName(layer);
    auto records = FileByteSize(name) > 0 ? ReadVectorFile(name) : TVectorArray();
    for (const auto& [file, away] : {std::pair{SelectionFile, Active}, {ParkedFile, Parked}}) {
        const auto home = away ? HomeOfElementsIn(file) : THome{-1};
        if (std::min(home.layer, +HighestLayer) != layer) continue;
        const auto elements = ElementsIn(file).value_or(TVectorArray());
        if (!elements.empty()) records = WithElementsBack(records, elements, PlacesOf(elements, home));
    }
    return records;
}

bool ElementsAwayFromLayers()
{
    return (Active && VectorRecordCount(SelectionFile) > 0) || (Parked && VectorRecordCount(ParkedFile) > 0);
}

// --- copies ---

static TPlaces BehindOriginals(const TPlaces& originals, size_t count = 1)
{
    const int number = HomeOfSelection().layer;
    const auto layer = FileHasPathRecords(LayerFileName(number)) ? WholeLayer(number) : TVectorArray();
    std::vector<int> paths;                   // of each place; 0: it lies in none
    for (size_t i = 0, heads = 0, inPath = 0; i < layer.size(); i = ElementEnd(layer, i)) {
        if (layer[i].kind == KindToolNumber) inPath = ++heads;
        if (layer[i].kind == KindPathEnd) inPath = 0;
        paths.push_back(int(inPath));
    }
    const auto pathAt = [&](int place) { return size_t(place) < paths.size() ? paths[place] : 0; };
    TPlaces places;
    std::map<int, std::vector<size_t>> copiesIn;
    for (size_t i = 0; i < count; i++)
        for (const int place : originals) copiesIn[pathAt(place)].push_back(places.size()), places.push_back(place);
    int copiesBefore = 0;
    for (const auto& [path, copies] : copiesIn) {
        const int last = places[std::ranges::max(copies, {}, [&](size_t copy) { return places[copy]; })];
        for (const size_t copy : copies) places[copy] = path > 0 ? last + ++copiesBefore : NoPlace;
    }
    return places;
}

TPlaces PlacesOfCopies(size_t count) { return BehindOriginals(PlacesOfSelected(), count); }

bool KeepPlacesOfCopies(const TVectorArray& copies, const TPlaces& places)
{
    return std::ranges::count(places, NoPlace) == std::ssize(places) || KeepPlacesOfNew(copies, places, HomeOfSelection().layer);
}

// --- the clipboard ---

static int PathsIn(int layer)
{
    return int(std::ranges::count_if(ReadVectorFile(LayerFileName(layer)), [](const TVectorRecord& r) { return r.kind == KindToolNumber; }));
}

static THome HomeOfCut(const TVectorArray& elements, const TPlaces& places)
{
    auto home = HomeOf(HomeOfSelection().layer, elements, places);
    home.paths = PathsIn(home.layer);
    return home;
}

static bool FillClipboard(const TVectorArray& elements, const std::optional<THome>& home = {})
{
    const TFileContent properties{std::string(ClipboardProperties), PropertiesOfElements(elements)};
    const auto cuts = ToolsOfElements(elements, HomeOfSelection().layer);
    const TFileContent tools{std::string(ClipboardTools), std::string(BytesOf(cuts))};
    if (ReplaceFiles({VectorsAs(ClipboardFile, elements), properties, tools, HomeNote(ClipboardFile, home)})) return true;
    ErrorBox(MessageShortWrite);
    return false;
}

void ClearVectorClipboard() { FillClipboard({}); }

void ForgetCutPlaces()
{
    WriteHome(ClipboardFile, {});
    auto elements = ElementsIn(ClipboardFile);
    if (!elements) return;
    UnlinkPaths(*elements);
    WriteVectorFile(ClipboardFile, *elements);
}

void CopySelection()
{
    const auto elements = SelectionActive ? ReadVectors(SelectionFile) : std::nullopt;
    if (elements) FillClipboard(*elements, HomeOfCut(*elements, PlacesOfCopies()));
}

void CutSelection()
{
    if (SelectionActive) {
        const auto elements = ReadVectors(SelectionFile);
        TakeUndoSnapshot();
        if (!elements || !FillClipboard(*elements, HomeOfCut(*elements, PlacesOfSelected()))) return;
        DrawVectors(*elements, PolygonColorIndex);
    }
    ClearSelection();
}

// Elements of a tool path that go back into it keep its tool.
static bool FollowToolOfLayer(TVectorArray& pasted, bool isHome)
{
    const auto stored = FileThere(ClipboardTools) ? ReadWholeFile(ClipboardTools) : "";
    std::vector<TToolCut> tools(stored.size() / sizeof(TToolCut));
    if (!tools.empty()) std::memcpy(tools.data(), stored.data(), tools.size() * sizeof(TToolCut));
    const auto now = CutOf(ReadToolRecord(HomeOfSelection().layer));
    for (auto& tool : tools)
        if (isHome && tool.ofPath) tool = now;
    return FollowTool(pasted, tools, now);
}

void PasteVectorClipboard()
{
    const auto stored = ReadVectorFile(ClipboardFile);
    auto elements = stored;
    if (elements.empty()) return;
    TakeUndoSnapshot();
    if (!ReturnSelectionToLayer()) return;    // else the original would be moved with its copy
    if (!AdoptElements(elements, ReadWholeFile(ClipboardProperties)) || !BeginSelection()) return;
    const auto home = ReadHome(ClipboardFile);
    const bool isHome = home && home->layer == HomeOfSelection().layer && home->paths == PathsIn(home->layer);
    const auto places = isHome ? PlacesOf(elements, *home) : TPlaces();
    const bool passes = FollowToolOfLayer(elements, isHome);
    if (isHome && !KeepPlacesOfNew(elements, places, home->layer)) return ClearSelection();
    if (!AppendVectorFile(SelectionFile, elements)) {
        ErrorBox(MessageShortWrite);
        return void(SetSelectionActive(VectorRecordCount(SelectionFile) > 0));
    }
    WriteHome(ClipboardFile, isHome ? std::optional(HomeOfCut(stored, BehindOriginals(places))) : std::nullopt);        // pasted once more, they are copies
    DrawVectors(elements, ColorSelected);
    if (passes) TellOfPasses();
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
