#include "documents/drawing_file.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <limits>
#include <optional>
#include <utility>

#include "documents/incoming_drawing.h"
#include "documents/path_records.h"
#include "paths/cut_out_settings.h"
#include "services/byte_reader.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/relief_header.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/export_settings.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/object_properties.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "text/missing_fonts.h"
#include "text/text_options.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"
#include "ui/vector_painter.h"
#include "ui/work_area.h"

namespace {

constexpr int CurrentVersion = 10;
constexpr size_t SmallestFrame = 40;
constexpr std::string_view DrawingInFileNote = "SAVED.SUM";

// Behind the last section, where other readers stop: which layers go out in which order, and up to the end of the file what made the paths.
constexpr std::string_view JobMark = "VoxaJob2";
#pragma pack(push, 1)
struct TJobChoice {
    TLayerFlags layers;
    TText<255> order;
};
struct TOperationHead { int32_t position, kind, isInLayer, dataSize, inputSize, madeSize; };
#pragma pack(pop)
static_assert(sizeof(TJobChoice) == 307 && sizeof(TOperationHead) == 24);

// What a drawing keeps; the other kinds are curves on their way to become points.
constexpr auto StoredKinds = [] {
    std::array<bool, 256> stored{};
    for (int kind = 0; kind < 256; kind++) stored[kind] = IsPathHeadKind(kind);
    for (const int kind : {KindPoint, KindContour, KindLine, KindCurveEnd, KindCurvePoint, KindPenUp, KindAngles, KindTurn, KindToolZero})
        stored[kind] = true;
    return stored;
}();

// Records in a row that stay as they are go over in one piece; the others are handed to take, which may add to out.
template <class TStays, class TTake>
void AppendRecords(std::string_view source, TStays stays, std::string* out, TTake take)
{
    constexpr size_t size = sizeof(TVectorRecord);
    const auto* records = reinterpret_cast<const TVectorRecord*>(source.data());
    const size_t count = source.size() / size;
    size_t first = 0;
    for (size_t i = 0; i < count; i++) {
        if (stays(records[i])) continue;
        out->append(source, first * size, (i - first) * size);
        out = take(records[i]);
        first = i + 1;
    }
    out->append(source, first * size, (count - first) * size);
}

// --- writing -------------------------------------------------------------------------------------

int16_t AppendTexts(std::string& file)
{
    int16_t count = 0;
    for (const auto& slot : ReadTextStore().lines) {
        if (!TextLineHasText(slot.line)) continue;
        file += BytesOf(slot.line);
        count++;
    }
    return count;
}

void AppendLayers(std::string& file)
{
    for (int layer = 0; layer <= HighestLayer; layer++) {
        const auto records = WholeLayer(layer);
        if (records.empty()) continue;
        file += BytesOf(TVectorRecord{KindLayer, float(layer), 0, 0});
        const auto bytes = BytesOf(records);
        AppendRecords(bytes, [](const TVectorRecord& r) { return StoredKinds[r.kind]; }, &file, [&](const TVectorRecord&) { return &file; });
    }
}

void AppendBlock(std::string& file, int block)
{
    const size_t size = ParamBlockSizes[block], start = file.size();
    file.resize(start + size);
    GetParam(block, &file[start], size);
}

int32_t EndOf(const std::string& file) { return int32_t(file.size()); }

std::span<const TVectorRecord> LayersOf(const std::string& file, const TTextStoreHeader& header)
{
    const auto* first = reinterpret_cast<const TVectorRecord*>(&file[header.layerSection]);
    return {first, size_t(header.guideSection - header.layerSection) / sizeof(TVectorRecord)};
}

// The sections behind the layers, each from its place in the header to that of the next one.
void AppendSettings(std::string& file, TTextStoreHeader& header, std::string_view properties)
{
    AppendBlock(file, GuideLinesBlock);
    header.toolSection = EndOf(file);
    for (int layer = 0; layer < std::max(LayerToolCount, HighestLayer + 1); layer++) file += BytesOf(ReadToolRecord(layer));
    header.frameSection = EndOf(file);
    const auto frame = FileThere(WorkFrameFile) ? ReadWholeFile(WorkFrameFile) : "";
    if (frame.size() >= SmallestFrame) file += frame;
    else header.plate.min.kind = KindEmpty;                // there is none to show
    header.propertySection = EndOf(file);
    file += properties;
    header.settingsSection = EndOf(file);
    AppendBlock(file, LayerCorrectionBlock);
    file += BytesOf(GetPropertyCuts());       // other readers take the front of the section
}

TTextStoreHeader HeaderOfNow()
{
    auto header = ReadTextStoreHeader();
    std::copy_n(CurrentTextStoreHeader.note, std::size(header.note), header.note);       // from the dialog that asked for the name
    header.plate = PlateExtents;
    header.marginLeft = PlateMargins.left;
    header.marginTop = PlateMargins.top;
    header.marginRight = PlateMargins.right;
    header.marginBottom = PlateMargins.bottom;
    header.plateDisplay = std::min<uint8_t>(PlateDisplayFlags, 7);
    header.version = CurrentVersion;
    header.lineCount = 0;
    return header;
}

std::string SldBytes(TSldContents contents, std::string_view vectorFile)       // what fails is left in ErrorCode
{
    ErrorCode = 0;
    auto header = HeaderOfNow();
    std::string file(sizeof header, '\0');
    file.reserve(size_t(TotalLayerRecords()) * sizeof(TVectorRecord) + (1 << 20));
    if (contents == SldWholeDrawing) header.lineCount = AppendTexts(file);
    header.layerSection = EndOf(file);
    if (contents == SldWholeDrawing) AppendLayers(file);
    else file += ReadWholeFile(vectorFile);
    header.guideSection = header.toolSection = header.frameSection = header.propertySection = EndOf(file);
    const auto properties = PropertiesOfElements(LayersOf(file, header));
    if (contents != SldVectorsAlone) AppendSettings(file, header, properties);
    else header.settingsSection = EndOf(file += properties);
    header.sectionsEnd = EndOf(file);
    for (size_t i = 0; i < sizeof header.moreSections / sizeof(int32_t); i++) header.moreSections[i] = header.propertySection;
    std::memcpy(file.data(), &header, sizeof header);
    if (contents == SldWholeDrawing) file.append(JobMark).append(BytesOf(TJobChoice{GetParam(OutputLayersBlock), GetParam(ExportSettingsBlock).LayerOrder}));
    return file;
}

void AppendOperations(std::string& file)
{
    TTextStoreHeader header;
    std::memcpy(static_cast<void*>(&header), file.data(), sizeof header);
    for (const auto& [position, kind, isInLayer, data, input, made] : OperationsBehind(LayersOf(file, header))) {
        file += BytesOf(TOperationHead{position, kind, isInLayer, int32_t(data.size()), int32_t(input.size()), int32_t(made.size())});
        file.append(data).append(input).append(made);
    }
}

std::string ChecksumsOfDrawing()               // empty: no file holds it
{
    const auto file = ChecksumOfFile(CurrentDrawingName());
    return file.empty() ? file : ChecksumOf(SldBytes(SldWholeDrawing, {})) + ' ' + file;
}

}  // namespace

bool WriteSldFile(std::string_view target, TSldContents contents, std::string_view vectorFile)
{
    auto file = SldBytes(contents, vectorFile);
    if (contents == SldWholeDrawing) AppendOperations(file);
    const bool fits = file.size() <= size_t(std::numeric_limits<int32_t>::max());
    if (ErrorCode == 0 && fits && WriteWholeFile(target, file)) return true;
    ErrorBox(MessageShortWrite);
    return false;
}

void NoteDrawingInFile() { WriteWholeFile(DrawingInFileNote, ChecksumsOfDrawing()); }
bool DrawingIsInFile() { return FileByteSize(DrawingInFileNote) > 0 && ReadWholeFile(DrawingInFileNote) == ChecksumsOfDrawing(); }

// --- reading -------------------------------------------------------------------------------------

namespace {

struct TSldSections {
    TTextStoreHeader header;
    std::vector<TTextSlot> texts;
    std::string_view layers, guideLines, tools, frame, properties, machining, relief;
    std::optional<TJobChoice> job;
    std::vector<TStoredOperation> operations;
};

void AdaptOldHeader(TTextStoreHeader& header)
{
    const int version = header.version;
    if (version < 9)
        for (auto& line : header.note) line = TextToAnsi(line);          // code page 850, whose umlauts are the program's own
    const bool known = version >= 4 && version <= CurrentVersion;
    if (version == 4 || !known) header.wordSpace = 1;
    if (known && version < 8) header.objectGap = 3;
    if (version < 5 || !known) header.plate.min.kind = KindEmpty;
    if (version < 7 || !known) header.plateDisplay = 7;
}

std::vector<TTextSlot> ReadTexts(TByteReader& in, int count)
{
    std::vector<TTextSlot> texts;
    for (int i = 0; i < count; i++) {
        auto line = Read<TTextLineRecord>(in);
        if (count == 1 && TextLineIsInvalid(line)) break;
        RepairTextLine(line);
        texts.push_back({line, {}});
    }
    return texts;
}

bool LooksLikeVectors(std::string_view section)            // another kind of file shows kinds of all sorts
{
    const size_t count = section.size() / sizeof(TVectorRecord);
    size_t known = 0;
    for (size_t i = 0; i < count; i++) {
        const auto kind = uint8_t(section[i * sizeof(TVectorRecord)]);
        known += kind == KindLayer || StoredKinds[kind];
    }
    return known * 2 >= count;
}

// One version of the program has saved the relief behind the last section.
std::string_view ReliefBehind(std::string_view sections)
{
    constexpr std::string_view mark = "VoxaRel1";
    TByteReader in{sections};
    const auto readPart = [&] { return ReadBytes(in, size_t(Read<int32_t>(in))); };
    if (ReadBytes(in, mark.size()) != mark) return {};
    readPart();                               // what told whether its objects had made it
    const auto relief = readPart();
    TByteReader cells{relief};
    const auto header = Read<TReliefHeader>(cells);
    return header.Rows > 0 && header.Columns > 0 && Remaining(cells) / sizeof(int16_t) / header.Columns >= size_t(header.Rows) ? relief : std::string_view();
}

// What is damaged costs the operations, and no drawing.
void ReadJob(std::string_view sections, TSldSections& parts)
{
    TByteReader in{sections};
    if (ReadBytes(in, JobMark.size()) != JobMark || Remaining(in) < sizeof(TJobChoice)) return;
    parts.job = Read<TJobChoice>(in);
    while (!in.failed && Remaining(in) > 0) {
        const auto head = Read<TOperationHead>(in);
        const auto data = ReadBytes(in, size_t(head.dataSize)), input = ReadBytes(in, size_t(head.inputSize)), made = ReadBytes(in, size_t(head.madeSize));
        in.failed = in.failed || head.position < 0 || !IsCamOperationKind(head.kind);
        parts.operations.push_back({head.position, head.kind, head.isInLayer != 0, std::string(data), std::string(input), std::string(made)});
    }
    if (in.failed) parts.operations.clear();
}

// Nothing when the file ends too early or isn't a drawing at all.
std::optional<TSldSections> ReadSections(std::string_view file)
{
    TByteReader in{file};
    TSldSections parts;
    auto& header = parts.header = Read<TTextStoreHeader>(in);
    const int version = header.version, end = int(std::min<size_t>(file.size(), std::numeric_limits<int32_t>::max()));
    if (header.lineCount < 0 || header.lineCount > MaxTextLines) return {};
    parts.texts = ReadTexts(in, header.lineCount);
    for (auto& slot : parts.texts) UpdateCharacterCodes(slot.line, header);
    header.characterSet = TTextStoreHeader().characterSet;

    bool sound = !in.failed;
    const auto section = [&](int from, int to) {
        sound = sound && from >= int(sizeof header) && from <= to && to <= end;
        return sound ? file.substr(from, to - from) : std::string_view();
    };
    const bool hasSettings = version >= 4 && version <= CurrentVersion;       // such as this program knows
    const int layers = std::min(+header.layerSection, end);
    const bool endsAtGuides = hasSettings || (version > CurrentVersion && header.guideSection >= layers && header.guideSection <= end);
    parts.layers = section(layers, endsAtGuides ? header.guideSection : end);
    if (hasSettings) {
        parts.guideLines = section(header.guideSection, header.toolSection);
        parts.tools = section(header.toolSection, version == 4 ? end : header.frameSection);
        if (version > 4) {
            parts.frame = section(header.frameSection, header.propertySection);
            parts.properties = section(header.propertySection, header.settingsSection);
        }
        if (version == CurrentVersion || (header.settingsSection > 0 && header.sectionsEnd > header.settingsSection && header.sectionsEnd <= end))
            parts.machining = section(header.settingsSection, header.sectionsEnd);
        if (version == CurrentVersion && sound) {
            ReadJob(file.substr(header.sectionsEnd), parts);
            parts.relief = ReliefBehind(file.substr(header.sectionsEnd));
        }
    }
    const bool holdsDrawing = hasSettings || !parts.layers.empty() || !parts.texts.empty();
    if (!sound || in.position > size_t(layers) || !holdsDrawing || !LooksLikeVectors(parts.layers)) return {};
    return parts;
}

// --- layers ---

bool HasPosition(int kind) { return (kind >= KindPoint && kind <= KindLine) || kind == KindCurveEnd || kind == KindCurvePoint || kind == KindPenUp; }

void ReadLayers(std::string_view section, int layer, TIncomingDrawing& drawing)
{
    const auto stays = [&](const TVectorRecord& r) {
        if (r.kind == KindPoint || r.kind == KindLine || r.kind == KindContour) return IsPossiblePoint(r) && !drawing.startLost;     // nearly all
        return StoredKinds[r.kind] && !IsForMachine(r.kind) && !HasPosition(r.kind);
    };
    AppendRecords(section, stays, &drawing.layers[layer], [&](TVectorRecord r) {
        if (r.kind == KindLayer && r.x < LayerCount - 0.5f) layer = int(std::lround(std::max(+r.x, 0.0f)));
        if (IsForMachine(r.kind)) AddRecord(drawing, layer, r);
        if (HasPosition(r.kind)) AddPoint(drawing, layer, r);
        return &drawing.layers[layer];
    });
}

std::string PossibleRecords(std::string_view section)
{
    TIncomingDrawing drawing;
    ReadLayers(section, 0, drawing);
    return std::move(drawing.layers[0]);
}

// --- settings ---

void TakePlate(const TTextStoreHeader& header, bool hasFrame)
{
    const auto& [min, max] = header.plate;
    if (!(max.x > min.x && max.y > min.y) || !IsPossiblePoint({min.kind, min.x, min.y}) || !IsPossiblePoint({max.kind, max.x, max.y})) return;
    PlateExtents = header.plate;
    if (!hasFrame) ShowPlateFrame(false);
    PlateMargins = {header.marginLeft, header.marginBottom, header.marginRight, header.marginTop};
    PlateDisplayFlags = header.plateDisplay;
    StoreExtentsInParams();
}

std::vector<int> TakeTools(std::string_view section)       // the layers whose tools are impossible
{
    const bool all = GetParam(GeneralBlock).ToolsWithDrawing == 1;
    auto table = GetParam(ToolTableBlock);
    TByteReader in{section};
    std::vector<int> refused;
    for (int layer = 0; layer < LayerCount && Remaining(in) >= sizeof(TToolRecord); layer++) {
        auto tool = Read<TToolRecord>(in);
        if (IsImplausibleTool(tool)) refused.push_back(layer);
        if (IsImplausibleTool(tool) || (!all && IsEmptyTool(tool))) continue;
        tool.ToolColor = uint16_t(LayerColor(layer));
        UpgradeToolRecord(tool);
        table[layer] = tool;
    }
    PutParam(ToolTableBlock, table);
    return refused;
}

void TakeBlock(int block, std::string_view section)
{
    if (section.size() >= size_t(ParamBlockSizes[block])) PutParam(block, section.data(), ParamBlockSizes[block]);
}

// Older drawings have none, and follow what the user entered last. That comes back with the next drawing.
void TakePropertyCuts(std::string_view machining)
{
    TByteReader in{machining};
    ReadBytes(in, size_t(ParamBlockSizes[LayerCorrectionBlock]));
    const auto cuts = Read<TPropertyCuts>(in);
    PutParam(OwnPropertyCutsBlock, GetPropertyCuts());
    if (!in.failed) PutPropertyCuts(cuts);
}

void TakeJob(const TJobChoice& job)
{
    PutParam(OutputLayersBlock, job.layers);
    auto settings = GetParam(ExportSettingsBlock);
    settings.LayerOrder = job.order;
    PutParam(ExportSettingsBlock, settings);
}

bool ReplaceByFile(const TSldSections& parts, TIncomingDrawing drawing)
{
    drawing.textSettings = parts.header;
    AppendRecords(parts.frame, IsPossiblePoint, &drawing.frame, [&](const TVectorRecord&) { return &drawing.frame; });
    ReadLayers(parts.layers, 0, drawing);
    const bool hasFrame = !drawing.frame.empty(), mayHavePaths = drawing.hasToolRecords;
    if (!hasFrame) drawing.textSettings.plate.min.kind = KindEmpty;
    std::vector<int> refused;
    const bool replaced = ReplaceDrawing(std::move(drawing), [&] {
        if (parts.job) TakeJob(*parts.job);
        TakePlate(parts.header, hasFrame);
        refused = TakeTools(parts.tools);
        TakeBlock(GuideLinesBlock, parts.guideLines);
        TakeBlock(LayerCorrectionBlock, parts.machining);
        TakePropertyCuts(parts.machining);
    });
    if (replaced && mayHavePaths) RecordToolsOfPaths();
    if (replaced) TellRefusedTools(refused);
    return replaced;
}

bool CutsAlike(const TToolRecord& a, const TToolRecord& b) { return a.FrS == b.FrS && a.FWi == b.FWi && a.FrK == b.FrK && a.SnR == b.SnR; }

enum TLayerContent : uint8_t { NothingAdded, PathsAlone, DrawnLines };       // finished tool paths bring their own tools
using TLayerContents = std::array<TLayerContent, LayerCount>;

TLayerContents ContentsOf(const TIncomingDrawing& drawing)
{
    TLayerContents contents{};
    for (size_t layer = 0; layer < contents.size(); layer++) {
        const auto& bytes = drawing.layers[layer];
        const auto* first = reinterpret_cast<const TVectorRecord*>(bytes.data());
        const TVectorArray records(first, first + bytes.size() / sizeof(TVectorRecord));
        if (!records.empty()) contents[layer] = StretchesWithoutTool(records).empty() ? PathsAlone : DrawnLines;
    }
    for (const auto& text : drawing.texts) contents[std::clamp<int>(text.line.layer, 0, LayerCount - 1)] = DrawnLines;
    return contents;
}

// What is added follows the settings that are here, and is set, cut and shown by them.
void TellOtherSettings(const TSldSections& parts, const TLayerContents& layers)
{
    const auto settings = ReadTextStoreHeader();
    const auto signsOf = [](const TTextStoreHeader& h) {
        return std::array<float, 9>{h.enlarged, h.reduced, h.raised, h.lowered, h.widened, h.extraSlant, h.spread, h.shear, float(h.serialStart)};
    };
    const auto hasText = [&](auto wanted) {
        return std::ranges::any_of(parts.texts, [&](const TTextSlot& slot) { return std::ranges::any_of(slot.line.text.str(), wanted); });
    };
    const bool otherBlanks = settings.wordSpace != parts.header.wordSpace && hasText([](char c) { return c == ' '; });
    const bool otherSigns = signsOf(settings) != signsOf(parts.header) && hasText([](char c) { return uint8_t(c) < ' '; });
    std::string lines = otherBlanks || otherSigns ? "\r\n" + GetProgramText(6852) : "";

    TByteReader in{parts.tools};
    for (int layer = 0; layer < LayerCount; layer++) {
        const auto made = Remaining(in) >= sizeof(TToolRecord) ? Read<TToolRecord>(in) : TToolRecord(), tool = ReadToolRecord(layer);
        if (layers[layer] == NothingAdded) continue;
        const bool usesTool = layers[layer] == DrawnLines && !IsEmptyTool(made);
        std::string differences = LayerActive[layer] ? "" : ", " + GetProgramText(6853);
        if (usesTool && !CutsAlike(made, tool)) differences += ", " + GetProgramText(6854);
        if (usesTool && made.FEt != tool.FEt)
            differences += ", " + RealToText(0, 3, tool.FEt) + ' ' + GetProgramText(6855) + ' ' + RealToText(0, 3, made.FEt) + " mm";
        if (!differences.empty()) lines += "\r\n" + GetProgramText(1511, -10) + std::to_string(layer) + ':' + differences.substr(1);
    }
    if (!lines.empty()) InfoBox(TextLines({6850, 6851}) + lines);
}

void FollowToolsHere(TIncomingDrawing& drawing, std::string_view tools)
{
    TByteReader in{tools};
    for (int layer = 0; layer < LayerCount && Remaining(in) >= sizeof(TToolRecord); layer++) {
        const auto made = CutOf(Read<TToolRecord>(in));
        FollowTool(drawing.layers[layer], made, CutOf(ReadToolRecord(layer)));
    }
}

bool TakeSld(std::string_view name, std::string_view bytes, bool merge, TOtherFiles others)
{
    auto parts = ReadSections(bytes);
    if (!parts) return TellDamagedFile(name), false;
    const int version = parts->header.version;
    if (version > CurrentVersion) InfoBox(TextLines({1625, 1626}));
    AdaptOldHeader(parts->header);
    RepairTextStoreHeader(parts->header);
    ValidateSerialNumberOffset(parts->header);

    TIncomingDrawing drawing;
    if (!ReplaceMissingFonts(parts->texts)) return false;
    drawing.texts = parts->texts;
    drawing.properties = parts->properties;
    drawing.operations = std::move(parts->operations);
    for (auto& operation : drawing.operations) operation.input = PossibleRecords(operation.input), operation.made = PossibleRecords(operation.made);
    if (merge) {
        ReadLayers(parts->layers, CurrentLayer, drawing);
        FollowToolsHere(drawing, parts->tools);
        const auto layers = ContentsOf(drawing);
        if (!AddToDrawing(std::move(drawing))) return false;
        TellOtherSettings(*parts, layers);
    } else {
        drawing.name = version <= CurrentVersion ? name : "";          // saving what was read of a newer file would spoil it
        drawing.others = std::move(others);
        if (!parts->relief.empty()) drawing.others.replaced.push_back({std::string(IncomingReliefFile), std::string(parts->relief)});
        if (!ReplaceByFile(*parts, std::move(drawing))) return false;
    }
    WarnOfMissingGlyphs(parts->texts);                     // the font of that name may have fewer characters here
    return true;
}

}  // namespace

bool ReadSldFile(std::string_view name, bool merge)
{
    ErrorCode = 0;
    return TakeSld(name, ReadWholeFile(name), merge, {});
}

bool OpenSldWithFiles(std::string_view name, std::string_view bytes, TOtherFiles others) { return TakeSld(name, bytes, false, std::move(others)); }
