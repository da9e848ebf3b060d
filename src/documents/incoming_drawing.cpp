#include "documents/incoming_drawing.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <span>
#include <utility>

#include "documents/corrected_parts.h"
#include "documents/drawn_along.h"
#include "documents/new_drawing.h"
#include "documents/vector_import.h"
#include "edit/path_collection.h"
#include "paths/contours.h"
#include "platform/files.h"
#include "platform/text.h"
#include "relief/relief_results.h"
#include "screen/menus.h"
#include "services/file_handles.h"
#include "services/number_input.h"
#include "services/parameter_file.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/contour_reversal.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/file_changes.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/layer_names.h"
#include "store/object_properties.h"
#include "store/path_header.h"
#include "store/selection.h"
#include "store/taken_paths.h"
#include "store/tool_table.h"
#include "text/text_layout.h"
#include "text/text_objects.h"
#include "tools/path_file_tools.h"
#include "ui/widgets/calculator.h"
#include "ui/work_area.h"

namespace {

constexpr int MessageIncomplete = 5;
constexpr std::string_view OldWorkNote = "VekAlt.DAT";      // while it is there, relief, scan and paths are the former drawing's

std::string BytesOf(const TVectorArray& records) { return {reinterpret_cast<const char*>(records.data()), records.size() * sizeof(TVectorRecord)}; }
std::span<TVectorRecord> RecordsIn(std::string& bytes) { return {reinterpret_cast<TVectorRecord*>(bytes.data()), bytes.size() / sizeof(TVectorRecord)}; }

int HighestLayerOf(const TIncomingDrawing& drawing)
{
    int highest = LayerCount - 1;
    while (highest > 0 && drawing.layers[highest].empty()) highest--;
    for (const auto& text : drawing.texts) highest = std::max(highest, std::min<int>(text.line.layer, LayerCount - 1));
    return highest;
}

int FirstLayerOf(const TIncomingDrawing& drawing)
{
    int layer = 0;
    while (layer < HighestLayerOf(drawing) && drawing.layers[layer].empty()) layer++;
    return layer;
}

bool TakePlaces(const std::vector<TFileContent>& files, const std::vector<std::string>& removed = {})
{
    if (ReplaceFiles(files, removed)) return true;
    ErrorBox(MessageShortWrite);
    return false;
}

// --- tools of paths: their numbers go to the machine as they stand ---

bool IsImplausibleToolRecord(const TVectorRecord& r)
{
    if (r.kind == KindToolName1 || r.kind == KindToolName2) return false;
    if (r.kind == KindToolNumber && !(r.z >= 0 && r.z < 65535)) return true;
    auto tool = InitToolRecord(0);
    ApplyPathHeaderRecord(r, tool);
    tool.FEt = std::abs(tool.FEt);            // a path may have been lifted above the surface
    return !IsPossiblePoint(r.kind == KindToolCorner ? TVectorRecord{r.kind, r.x} : r) || IsImplausibleTool(tool);
}

void CleanNamePart(TVectorRecord& record)     // a line break in it would end the comment in an NC program
{
    auto* part = reinterpret_cast<uint8_t*>(&record) + 1;
    part[0] = std::min<uint8_t>(part[0], 11);
    std::replace_if(part + 1, part + 12, [](uint8_t c) { return c > 0 && c < ' '; }, ' ');
}

// A path's head gets the empty tool in place of an impossible one, a record within a path goes. False: there was such.
bool KeepPlausibleTools(std::string& layer)
{
    const auto noTool = BuildPathHeader(0, InitToolRecord(0), 0);
    const auto records = RecordsIn(layer);
    const auto ofHead = [](const TVectorRecord& r) { return r.kind >= KindToolShape && r.kind <= KindToolNumber; };
    bool plausible = true;
    size_t kept = 0;
    for (auto r = records.begin(); r != records.end(); ++r) {
        if (r->kind == KindToolShape) {
            const std::span head(r, std::find_if_not(r, r + std::min<ptrdiff_t>(8, records.end() - r), ofHead));
            if (std::ranges::any_of(head, IsImplausibleToolRecord)) {
                for (auto& part : head) part = noTool.records[RecordsBeforeTool + part.kind - KindToolShape];
                plausible = false;
            }
        }
        if (r->kind == KindToolName1 || r->kind == KindToolName2) CleanNamePart(*r);
        if (IsToolRecordKind(r->kind) && IsImplausibleToolRecord(*r)) plausible = false;
        else records[kept++] = *r;
    }
    if (kept == records.size()) return plausible;
    TVectorArray fewer(records.begin(), records.begin() + kept);
    UpdatePathBoxes(fewer);
    layer = BytesOf(fewer);
    return false;
}

void DoubtToolRecords(TIncomingDrawing& drawing)
{
    if (!drawing.hasToolRecords) return;
    for (auto& layer : drawing.layers)
        if (!KeepPlausibleTools(layer)) drawing.toolRefused = true;
    for (auto& operation : drawing.operations) KeepPlausibleTools(operation.Input);
    for (auto& file : drawing.stamp)
        if (!KeepPlausibleTools(file.bytes)) drawing.toolRefused = true;
}

// Object numbers become those that their lines have here.
void RenumberObjects(TIncomingDrawing& drawing, const TNumberChanges& changes)
{
    for (auto& layer : drawing.layers)
        if (!RenumberElements(RecordsIn(layer), changes)) drawing.objectsDropped = true;
    for (auto& operation : drawing.operations) RenumberElements(RecordsIn(operation.Input), changes);
}

void TellWhatWasRefused(const TIncomingDrawing& drawing)
{
    if (drawing.toolRefused) InfoBox(TextLines({5554, 5555, 5556}));
    if (drawing.objectsDropped) TellDroppedObjects();
}

// --- the drawing's files ---

struct TSettingsBefore {
    std::string params = AllParams();
    TExtentsRecord plate = PlateExtents;
    decltype(PlateMargins) margins = PlateMargins;
    decltype(PlateDisplayFlags) display = PlateDisplayFlags;
    TLayerFlags shown = LayerActive;
    float arcDiameter = ArcInputDiameter;
};

void BringBack(const TSettingsBefore& before)
{
    PutAllParams(before.params);
    PlateExtents = before.plate;
    PlateMargins = before.margins;
    PlateDisplayFlags = before.display;
    LayerActive = before.shown;
    ArcInputDiameter = before.arcDiameter;
    UpdateMainCaption();
}

std::vector<TFileContent> TakeStampOf(TIncomingDrawing& drawing)
{
    auto files = std::move(drawing.stamp);
    if (files.empty()) return files;
    files.push_back({std::string(ReliefOfPhotoFile), NoteOfStamp(files.front().bytes)});
    files.push_back({std::string(NoteOfTaken(PathLayers3D)), std::move(drawing.stampTaken)});
    return files;
}

std::vector<TFileContent> TakeFilesOf(TIncomingDrawing& drawing)
{
    auto files = std::move(drawing.others.replaced);
    std::ranges::move(TakeStampOf(drawing), std::back_inserter(files));
    std::ranges::move(FilesOfStamp(), std::back_inserter(drawing.others.removed));
    for (const auto file : {StampsGoneOut, LayerNamesFile}) drawing.others.removed.emplace_back(file);
    std::ranges::move(BringOperations(std::move(drawing.operations), true, drawing.layers), std::back_inserter(files));
    std::ranges::copy(OperationFiles(), std::back_inserter(drawing.others.removed));
    files.insert(files.end(), {
        {std::string(TextStoreFile), TextStoreBytes({drawing.textSettings, drawing.texts})},
        {std::string(WorkFrameFile), drawing.frame},
        {std::string(PropertyFile), drawing.properties},
        {std::string(OldWorkNote), {}},
        {std::string(OwnTextSettingsFile), TextStoreBytes({OwnTextSettings(), {}})},
    });
    for (int layer = 0; layer <= HighestLayer; layer++) files.push_back({LayerFileName(layer), std::move(drawing.layers[layer])});
    if (MayReplaceParamFile()) files.push_back({std::string(ParamFileName), AllParams()});
    return files;
}

struct TToolRun { TToolRecord tool; size_t first, last; };
std::vector<TToolRun> ToolRunsOf(const TVectorArray& layer)
{
    std::vector<TToolRun> runs{{{}, 0, layer.size()}};     // before the first path
    for (const auto& [tool, record] : CollectPathTools(layer)) {
        if (tool.WSt == runs.back().tool.WSt && !IsOtherToolOfStation(tool, runs.back().tool)) continue;
        const size_t start = size_t(record) - RecordsBeforeTool;
        runs.back().last = start;
        runs.push_back({tool, start, layer.size()});
    }
    return runs;
}

// Parts that are made alike come onto one plate: each tool is taken once, and they are cut out last.
TVectorArray Joined(const TVectorArray& layer, const TVectorArray& added)
{
    const auto runs = ToolRunsOf(layer), others = ToolRunsOf(added);
    const auto isAlike = [](const TToolRun& a, const TToolRun& b) { return a.tool.WSt == b.tool.WSt && !IsOtherToolOfStation(a.tool, b.tool); };
    TVectorArray joined;
    const auto take = [&](const TVectorArray& records, const TToolRun& run) {
        joined.insert(joined.end(), records.begin() + run.first, records.begin() + run.last);
    };
    if (std::ranges::equal(runs, others, isAlike))
        for (size_t i = 0; i < runs.size(); i++) take(layer, runs[i]), take(added, others[i]);
    else take(layer, {{}, 0, layer.size()}), take(added, {{}, 0, added.size()});
    return joined;
}

TVectorArray LinesOf(TIncomingDrawing& drawing)
{
    TVectorArray lines;
    for (auto& layer : drawing.layers) std::ranges::copy(RecordsIn(layer), std::back_inserter(lines));
    return lines;
}

TVectorArray LettersOf(const TIncomingDrawing& drawing)
{
    TVectorArray letters;
    const auto header = ReadTextStore().header;
    for (const auto& text : drawing.texts) std::ranges::copy(LettersOfLine(header, text.line), std::back_inserter(letters));
    return letters;
}

bool BringsTexts(const TIncomingDrawing& drawing, int layer)
{
    return std::ranges::any_of(drawing.texts, [=](const TTextSlot& text) { return text.line.layer == layer; });
}

TLayersWithMore DrawnInLayersOf(const TIncomingDrawing& drawing)
{
    std::vector<TVectorArray> drawn, all;
    for (int layer = 0; layer < LayerCount; layer++) {
        const bool getsLines = !drawing.layers[layer].empty(), getsTexts = BringsTexts(drawing, layer);
        if (!getsLines && !getsTexts) continue;
        all.push_back(LinesOfLayer(layer)), all.push_back(DrawingTexts.vectors(layer));
        if (getsLines) drawn.push_back(LinesOfLayer(layer));
        if (getsTexts) drawn.push_back(DrawingTexts.vectors(layer));
    }
    return {JoinContours(drawn), JoinContours(all)};
}

void BringToCopies(TIncomingDrawing& drawing, const std::vector<TPartsDrawnAnew::TCopy>& copies)
{
    const auto header = copies.empty() ? TTextStoreHeader() : ReadTextStore().header;
    const auto texts = drawing.texts;
    for (const auto& [part, way] : copies) {
        for (auto& layer : drawing.layers) {
            const auto records = RecordsIn(layer);
            auto copy = DivideByParts({records.begin(), records.end()}, {part}).known;
            way.apply(copy);
            if (way.mirrors()) ReverseMirroredContours(copy);
            layer += BytesOf(copy);
        }
        for (auto text : texts) {
            const auto letters = LettersOfLine(header, text.line);
            if (!AreDrawnIn({part}, letters)) continue;
            TakeTextAlong(text.line, way, VectorArrayExtents(letters));
            text.frame = LayoutTextLine(header, text.line);
            drawing.texts.push_back(text);
        }
    }
}

}  // namespace

bool ReplaceDrawing(TIncomingDrawing drawing, const std::function<void()>& takeSettings)
{
    DoubtToolRecords(drawing);
    RenumberObjects(drawing, NumbersOfSection(drawing.properties));
    ShowAllUsedLayers();
    RaiseLayerCount(HighestLayerOf(drawing));
    const TSettingsBefore before;
    ResetWorkSettings(WorkEverything);
    takeSettings();
    PutParam(DrawingNameBlock, TText<255>(drawing.name));
    if (!TakePlaces(TakeFilesOf(drawing), drawing.others.removed)) return BringBack(before), false;
    ClearAfterOldDrawing();
    CountAllLayers();
    WLayerFilesUsed = AnyLayerFileUsed(PathLayers3D);
    PLayerFilesUsed = false;
    UpdateMainCaption();
    TellWhatWasRefused(drawing);
    return true;
}

void ClearAfterOldDrawing()
{
    if (!FileThere(OldWorkNote)) return;
    EmptyWorkFiles(WorkEverything & ~(WorkLayers | WorkTexts | WorkFrame | WorkObjectProperties | WorkPathLayers3D));
    RenameIfThere(IncomingReliefFile, ReliefFileName);
    for (const auto ofOldJob : {ReliefOfJobBefore, ReliefMilled}) ForgetReliefOf(ofOldJob);         // which may have been the same one
    DeleteFileIfThere(OldWorkNote);
}

bool AddToDrawing(TIncomingDrawing drawing)
{
    const auto anew = drawing.hasToolRecords ? TPartsDrawnAnew{} : PartsDrawnAnew(LinesOf(drawing), LettersOf(drawing), DrawnInLayersOf(drawing));
    if (!anew) return false;
    BringToCopies(drawing, anew->copies);
    DoubtToolRecords(drawing);
    RenumberObjects(drawing, MergeObjectProperties(drawing.properties).front());
    auto files = BringOperations(std::move(drawing.operations), false, drawing.layers);
    if (!AnyLayerFileUsed(PathLayers3D)) std::ranges::move(TakeStampOf(drawing), std::back_inserter(files));
    for (int layer = 0; layer < LayerCount; layer++) {
        auto& records = drawing.layers[layer];
        const bool getsMore = !records.empty() || (anew->isOtherJob && BringsTexts(drawing, layer));
        auto oldPaths = anew->paths | std::views::reverse | std::views::filter([=](const TMadePath& path) { return path.layer == layer; });
        if (!getsMore && oldPaths.empty()) continue;
        const auto name = LayerFileName(layer);
        auto there = FileThere(name) ? ReadVectors(name) : TVectorArray();
        if (!there) return false;
        for (const auto& path : oldPaths) there->erase(there->begin() + path.first, there->begin() + path.last);
        const auto added = RecordsIn(records);
        files.push_back({name, BytesOf(Joined(getsMore ? DivideByParts(*there, anew->old).others : *there, {added.begin(), added.end()}))});
    }
    if (!drawing.texts.empty() || anew->isOtherJob) {
        auto store = ReadTextStore();
        std::erase_if(store.lines, [&](const TTextSlot& old) {
            const bool comesAnew = BringsTexts(drawing, old.line.layer) || (anew->isOtherJob && !drawing.layers[old.line.layer].empty());
            return comesAnew && AreDrawnIn(anew->old, LettersOfLine(store.header, old.line));
        });
        store.lines.insert(store.lines.end(), drawing.texts.begin(), drawing.texts.end());
        if (store.lines.size() > MaxTextLines) return ErrorBox(3849), false;
        files.push_back({std::string(TextStoreFile), TextStoreBytes(store)});
    }
    RaiseLayerCount(HighestLayerOf(drawing));
    if (!TakePlaces(files)) return false;
    for (int layer = 0; layer < LayerCount; layer++)
        if (std::ranges::any_of(RecordsIn(drawing.layers[layer]), IsPathRecord)) LetLayerGoOut(layer);
    CountAllLayers();
    WLayerFilesUsed = AnyLayerFileUsed(PathLayers3D);
    LeaveEmptyLayer(FirstLayerOf(drawing));
    TellWhatWasRefused(drawing);
    return true;
}

void AddRecord(TIncomingDrawing& drawing, int layer, const TVectorRecord& record)
{
    drawing.hasToolRecords = drawing.hasToolRecords || IsToolRecordKind(record.kind);
    drawing.layers[layer].append(reinterpret_cast<const char*>(&record), sizeof record);
}

bool AddPoint(TIncomingDrawing& drawing, int layer, const TVectorRecord& point)
{
    const bool starts = point.kind == KindContour || point.kind == KindPenUp || StartsGroupShape(point);
    if (!IsPossiblePoint(point)) {
        drawing.startLost = drawing.startLost || starts;
        return false;
    }
    const bool standsIn = std::exchange(drawing.startLost, false) && !starts;
    if (standsIn) AddRecord(drawing, layer, {KindContour, point.x, point.y, 0});
    if (!standsIn || point.kind != KindPoint) AddRecord(drawing, layer, point);
    return true;
}

void TellDamagedFile(std::string_view name) { InfoBox(TextFromUtf8(SystemPath(name)) + "\r\n" + GetProgramText(MessageIncomplete)); }
