#include "relief/dialog/selection_vectors.h"

#include <algorithm>
#include <iterator>

#include "relief/relief_drawing.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/element_homes.h"
#include "store/elements.h"
#include "store/layer_files.h"
#include "store/object_properties.h"
#include "store/selection.h"
#include "ui/drawing.h"
#include "ui/help_texts.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"
#include "ui/widgets/status_line.h"

constinit bool ShowObjectVectors = false, ShowPoolVectors = false;

namespace {

constexpr int ColorOfPool = 9, ColorOfHighlight = ColorRed, ColorOfObjectVectors = 13;

void PickFrom(std::string_view file, int flags)
{
    ClearSelection();
    PrintStatusLine(1, GetProgramText(MessageSelectFirst));
    SignalBeep();
    PickVectors(file, flags | PickWithoutUndo);
    RefreshStatusLine();
}

void DrawIfThere(std::string_view file, int color)
{
    if (VectorRecordCount(file) > 1) DrawVectorFile(file, CopyMode, color, 0);
}

TVectorArray RecordsOf(const std::string& file) { return FileThere(file) ? ReadVectors(file).value_or(TVectorArray()) : TVectorArray(); }

// --- objects go along with their relief ---

std::string_view LineOfStart(const TVectorRecord& start, const TObjectLines& lines)
{
    const auto line = lines.find(start.kind == KindContour ? ObjectNumberOfZ(start.z) : NoObject);
    return line == lines.end() ? std::string_view() : line->second;
}

bool IsReliefObject(const TVectorRecord& start, const TObjectLines& lines)
{
    const auto line = LineOfStart(start, lines);
    return !line.empty() && KindOfPropertyLine(line) > ObjectPocket;
}

std::set<int> LayersOfRelief(const TObjectLines& lines)    // the objects' layer, and those that are inserted there
{
    std::set<int> layers{ReliefObjectLayer};
    for (const auto& r : RecordsOf(ObjectVectorFileName())) {
        auto inserted = PropertyValues(LineOfStart(r, lines), FindPropertyKind(ObjectLayerInsert)->code);
        if (inserted.empty()) continue;
        if (const int layer = ParseSmallInt(inserted); layer >= 0 && layer < LayerCount) layers.insert(layer);
    }
    return layers;
}

}  // namespace

std::string ObjectVectorFileName() { return LayerFileName(ReliefObjectLayer); }

void SetReliefObjectLayer(int layer, bool redraw)
{
    if (layer == ReliefObjectLayer || layer < 0 || layer >= LayerCount) return;
    UpdateLayerCount(ReliefObjectLayer);
    ReliefObjectLayer = layer;
    auto settings = GetParam(ViewBlock);
    settings.ReliefObjectLayer = int16_t(layer);
    PutParam(ViewBlock, settings);
    EnsureFile(ObjectVectorFileName());
    if (redraw) RedrawRelief();
}

TObjectsOnTheirWay TakeObjectsAlong(std::span<const TPointTransform> way)
{
    const auto before = ReadAllObjectProperties();
    auto lines = before;
    TObjectsOnTheirWay taken;
    const auto move = [&](TVectorArray& records) {         // a copy of an object shares its line, which goes this way once
        auto moved = before;
        taken.leftBehind.merge(MoveElements(way, records, moved));
        for (auto& [number, line] : ChangedProperties(before, moved)) lines[number] = std::move(line);
    };
    std::vector<std::string> files{std::string(ParkedFile)};
    for (const int layer : LayersOfRelief(before)) files.push_back(LayerFileName(layer));
    for (const auto& file : files) {
        const auto records = RecordsOf(file);
        auto ranges = ElementsOf(records);
        std::erase_if(ranges, [&](const TElementRange& range) { return !IsReliefObject(records[range.first], before); });
        TVectorArray objects;
        for (const auto& [first, last] : ranges) objects.insert(objects.end(), records.begin() + first, records.begin() + last);
        if (objects.empty()) continue;
        move(objects);
        auto changed = records;
        for (const auto* from = objects.data(); const auto& [first, last] : ranges) {
            std::copy_n(from, last - first, changed.data() + first);
            from += last - first;
        }
        taken.files.push_back(VectorsAs(file, changed));
        const auto home = file == ParkedFile ? ReadHome(file) : std::nullopt;                // its elements are known by their bytes
        if (home) taken.files.push_back(HomeNote(file, HomeOf(home->layer, changed, PlacesOf(records, *home))));
    }
    if (const auto changed = ChangedProperties(before, lines); !changed.empty())
        std::ranges::move(FilesWithProperties(changed), std::back_inserter(taken.files));
    return taken;
}

bool HasReliefObjects(int layer)
{
    if (LayerRecordCounts[layer] == 0) return false;
    const auto lines = ReadAllObjectProperties();
    return std::ranges::any_of(RecordsOf(LayerFileName(layer)), [&](const TVectorRecord& r) { return IsReliefObject(r, lines); });
}

bool AddFreeVectors(const TVectorArray& made)
{
    auto vectors = FileThere(ParkedFile) ? ReadVectorFile(ParkedFile) : TVectorArray{};
    Append(vectors, made);
    auto home = ReadHome(ParkedFile).value_or(THome{CurrentLayer});
    const auto added = HomeOf(home.layer, made, TPlaces(NumbersOf(made).size(), NoPlace));         // not in the place of one that is gone
    Append(home.places, added.places);
    Append(home.checksums, added.checksums);
    if (ReplaceFiles({VectorsAs(ParkedFile, vectors), HomeNote(ParkedFile, home)})) return true;
    ErrorBox(MessageShortWrite);
    return false;
}

TVectorArray LoadActiveVectors() { return FileThere(SelectionFile) ? ReadVectorFile(SelectionFile) : TVectorArray{}; }

bool SaveActiveVectors(const TVectorArray& records) { return WriteVectorFile(SelectionFile, records); }

bool SelectionHasSeveralElements()
{
    const auto records = LoadActiveVectors();
    return !records.empty() && std::any_of(records.begin() + 1, records.end(), [](const auto& r) { return r.kind == KindContour; });
}

void PickObjectVectors() { PickFrom(ObjectVectorFileName(), PickKeepsSource); }

void SayWhereVectorsComeFrom() { ErrorBoxText(TextLines({MessageNothingThere, 5802, 5803})); }

bool RequirePool()
{
    if (VectorRecordCount(ParkedFile) > 0) return true;
    SayWhereVectorsComeFrom();
    return false;
}

bool FinishVectorOperation(int helpTopic)
{
    if (SelectionActive && VectorRecordCount(SelectionFile) > 0) return true;      // picked already
    if (!RequirePool()) {
        ClearSelection();
        return false;
    }
    TPopupWindowRecord note;
    if (GetParam(GeneralBlock).HelpNotesOn && !AutomarkOn) OpenHelpNote(helpTopic, note, true);
    if (AutomarkOn) {
        ClearSelection();
        SetSelectionActive(MoveRecords(ParkedFile, {}, SelectionFile, ReadVectorFile(ParkedFile)));
    }
    else {
        DrawIfThere(ParkedFile, ColorOfPool);
        PickFrom(ParkedFile, 0);
    }
    CloseHelpNote(note);
    return SelectionActive;
}

void DrawActiveVectorsHighlighted() { DrawIfThere(SelectionFile, ColorOfHighlight); }

void DrawIntermediateVectors()
{
    if (ShowObjectVectors) DrawIfThere(ObjectVectorFileName(), ColorOfObjectVectors);
    if (ShowPoolVectors) DrawIfThere(ParkedFile, ColorOfPool);
}
