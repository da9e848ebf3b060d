#include "documents/incoming_drawing.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <utility>

#include "documents/new_drawing.h"
#include "paths/contours.h"
#include "platform/files.h"
#include "platform/text.h"
#include "services/file_handles.h"
#include "services/parameter_file.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/file_changes.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/object_properties.h"
#include "store/path_header.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "ui/main_caption.h"
#include "ui/work_area.h"

namespace {

constexpr std::string_view OldWorkNote = "VekAlt.DAT";      // while it is there, relief and paths are the former drawing's

int HighestLayerOf(const TIncomingDrawing& drawing)
{
    int highest = LayerCount - 1;
    while (highest > 0 && drawing.layers[highest].empty()) highest--;
    for (const auto& text : drawing.texts) highest = std::max(highest, std::min<int>(text.line.layer, LayerCount - 1));
    return highest;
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
    const std::span records(reinterpret_cast<TVectorRecord*>(layer.data()), layer.size() / sizeof(TVectorRecord));
    bool plausible = true;
    size_t kept = 0;
    for (auto r = records.begin(); r != records.end(); ++r) {
        if (r->kind == KindToolShape) {
            const std::span head(r, std::find_if_not(r, r + std::min<ptrdiff_t>(RecordsOfTool, records.end() - r), IsToolRecord));
            if (std::ranges::any_of(head, IsImplausibleToolRecord)) {
                for (auto& part : head) part = noTool.records[RecordsBeforeTool + part.kind - KindToolShape];
                plausible = false;
            }
        }
        if (r->kind == KindToolName1 || r->kind == KindToolName2) CleanNamePart(*r);
        if (IsForMachine(r->kind) && IsImplausibleToolRecord(*r)) plausible = false;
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
    if (!drawing.hasToolRecords) return drawing.operations.clear();
    for (auto& layer : drawing.layers)
        if (!KeepPlausibleTools(layer)) drawing.toolRefused = true;
    std::erase_if(drawing.operations, [](auto& operation) { return !KeepPlausibleTools(operation.input) || !KeepPlausibleTools(operation.made); });
}

// Object numbers become those that their lines have here.
void RenumberObjects(TIncomingDrawing& drawing, const TNumberChanges& changes)
{
    for (auto& layer : drawing.layers) {
        const std::span records(reinterpret_cast<TVectorRecord*>(layer.data()), layer.size() / sizeof(TVectorRecord));
        if (!RenumberElements(records, changes)) drawing.objectsDropped = true;
    }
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
};

void BringBack(const TSettingsBefore& before)
{
    PutAllParams(before.params);
    PlateExtents = before.plate;
    PlateMargins = before.margins;
    PlateDisplayFlags = before.display;
    LayerActive = before.shown;
    UpdateMainCaption();
}

std::vector<TFileContent> TakeFilesOf(TIncomingDrawing& drawing)
{
    auto files = std::move(drawing.others.replaced);
    std::ranges::move(BringOperations(std::move(drawing.operations), true, drawing.layers), std::back_inserter(files));
    std::ranges::move(OperationFiles(), std::back_inserter(drawing.others.removed));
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

}  // namespace

bool ReplaceDrawing(TIncomingDrawing drawing, const std::function<void()>& takeSettings)
{
    DoubtToolRecords(drawing);
    RenumberObjects(drawing, NumbersOfSection(drawing.properties));
    ShowAllUsedLayers();
    RaiseLayerCount(HighestLayerOf(drawing));
    const TSettingsBefore before;
    ResetWorkSettings(WorkEverything & ~WorkScanPicture);
    takeSettings();
    PutParam(DrawingNameBlock, TText<255>(drawing.name));
    if (!TakePlaces(TakeFilesOf(drawing), drawing.others.removed)) return BringBack(before), false;
    ClearAfterOldDrawing();
    CountAllLayers();
    UpdateMainCaption();
    TellWhatWasRefused(drawing);
    return true;
}

void ClearAfterOldDrawing()
{
    if (!FileThere(OldWorkNote)) return;
    EmptyWorkFiles(WorkEverything & ~(WorkLayers | WorkTexts | WorkFrame | WorkObjectProperties | WorkScanPicture));
    RenameIfThere(IncomingReliefFile, ReliefFileName);
    DeleteFileIfThere(OldWorkNote);
}

bool AddToDrawing(TIncomingDrawing drawing)
{
    DoubtToolRecords(drawing);
    const auto numbers = MergeObjectProperties(drawing.properties);
    if (!numbers) return false;
    RenumberObjects(drawing, numbers->front());
    auto files = BringOperations(std::move(drawing.operations), false, drawing.layers);
    for (int layer = 0; layer < LayerCount; layer++) {
        const auto& records = drawing.layers[layer];
        if (records.empty()) continue;
        const auto name = LayerFileName(layer);
        const auto there = FileThere(name) ? ReadVectors(name) : TVectorArray();
        if (!there) return false;
        files.push_back({name, std::string(BytesOf(*there)) + records});
    }
    if (!drawing.texts.empty()) {
        auto store = ReadTextStore();
        Append(store.lines, drawing.texts);
        if (store.lines.size() > MaxTextLines) return ErrorBox(MessageTooManyLines), false;
        files.push_back({std::string(TextStoreFile), TextStoreBytes(store)});
    }
    RaiseLayerCount(HighestLayerOf(drawing));
    if (!TakePlaces(files)) return false;
    CountAllLayers();
    TellWhatWasRefused(drawing);
    return true;
}

void AddRecord(TIncomingDrawing& drawing, int layer, const TVectorRecord& record)
{
    drawing.hasToolRecords = drawing.hasToolRecords || IsForMachine(record.kind);
    drawing.layers[layer].append(BytesOf(record));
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
