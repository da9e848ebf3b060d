#include "tools/operation_list.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <utility>

#include "platform/files.h"
#include "platform/text.h"
#include "services/byte_reader.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "store/elements.h"
#include "store/path_header.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "tools/milling_params.h"
#include "tools/path_list.h"
#include "ui/widgets/parameter_dialog.h"

namespace {

constexpr std::string_view ListFile = "CAMEdDB.TMP", QueuePrefix = "CAMEdQDat";
constexpr int MostQueueFiles = 999, LinkOffset = 100, HighestPosition = 16777116;      // a float holds no larger whole number

#pragma pack(push, 1)
struct TEntryHead {
    int32_t size = 0, kind = 0;
    TText<40> queueFile;
};
#pragma pack(pop)
static_assert(sizeof(TEntryHead) == 49);

std::string QueueFileName(int number) { return std::string(QueuePrefix) + ZeroPaddedLongText(number, 3) + ".TMP"; }

std::string MadeFileOf(std::string_view queueFile) { return std::string(queueFile.substr(0, queueFile.rfind('.'))) + "B.TMP"; }

std::string ReadList() { return FileThere(ListFile) ? ReadWholeFile(ListFile) : ""; }

TCamOperation ReadEntry(TByteReader& in)
{
    const auto head = Read<TEntryHead>(in);
    if (head.size < 0) in.failed = true;
    const auto data = in.failed ? std::string_view() : ReadBytes(in, head.size);
    return in.failed ? TCamOperation{} : TCamOperation{head.kind, head.queueFile.str(), std::string(data)};
}

// A path that undo brings back may still lead to an entry whose queue file is gone: its name stays taken.
std::string FreeQueueFileName(std::string_view list, bool filesStay = true)
{
    std::set<std::string> taken;
    for (TByteReader in{list}; !in.failed && Remaining(in) > 0;) taken.insert(ReadEntry(in).QueueFile);
    for (int number = 1; number <= MostQueueFiles; number++)
        if (const auto name = QueueFileName(number); !taken.contains(name) && !(filesStay && FileThere(name))) return name;
    return {};
}

std::string EntryOf(int kind, std::string_view queueFile, std::string_view data)
{
    const TEntryHead head{int32_t(data.size()), kind, queueFile};
    return std::string(BytesOf(head)).append(data);
}

// --- the listing ---

struct TLine { TDialogText caption, value; };

std::string Listing(int title, std::initializer_list<TLine> lines)
{
    std::string text = "*** " + GetProgramText(title) + " ***";
    for (const auto& line : lines) text += "\r\n" + line.caption.str() + "\t= " + line.value.str();
    return text;
}

std::string Word(int number, std::initializer_list<TDialogText> words)           // from 1
{
    return number >= 1 && size_t(number) <= words.size() ? words.begin()[number - 1].str() : std::to_string(number);
}

std::string DepthPassListing(const TDepthPassOperation& passes)
{
    const auto real = [](float value) { return RealToText(0, 3, value); };
    return Listing(5261, {
        {GetProgramText(5262) + "   ", real(passes.MillingDepth)},
        {5263, real(passes.LayerDepth)},
        {5264, std::to_string(passes.LayerCount)},
        {5265, real(passes.PlungeAngle)},
        {5266, Word(passes.Division, {5267, 5268})},
        {5269, passes.Orientation == 'N' ? "Layer" : GetProgramText(5270)},
        {5271, real(passes.MirrorDepth)},
    });
}

std::string ContourMillingListing(const TContourMillingParams& settings)
{
    return Listing(5272, {
        {5273, std::to_string(settings.ToolNumber)},
        {5274, Word(settings.MachiningSide, {5275, 5276})},
        {5277, Word(settings.CorrectionMethod, {"2D", "2D+3D", "3D"})},
        {5278, Word(settings.MillingDirection, {5279, 5280})},
    });
}

auto ToolRecordOfPath(auto& records, size_t pathStart)     // the one that holds the link
{
    const auto start = records.begin() + std::min(pathStart, records.size());
    return std::find_if(start, records.end(), [](const auto& r) { return r.kind == KindToolCorner; });
}

}  // namespace

bool CanRunAgain(const TCamOperation& operation) { return operation.Kind == OperationDepthPasses || operation.Kind == OperationContourMilling; }

// The way alone is kept, behind a head that is never finished and tells where it came from.
static TVectorArray WithOrigin(std::span<const TVectorRecord> made, int toolRow)
{
    TVectorArray kept;
    if (toolRow != NoToolRow) StartPathHeader(kept, toolRow, ReadToolRecord(toolRow), float(CurrentLayer));
    std::ranges::copy_if(made, std::back_inserter(kept), IsPlace);
    return kept;
}

int RecordCamOperation(int kind, const TVectorArray& input, std::string_view data, std::span<const TVectorRecord> made, int toolRow)
{
    const int errorBefore = ErrorCode;
    const auto list = ReadList();
    const auto queueFile = FreeQueueFileName(list);
    int position = NoOperation;
    if (!queueFile.empty() && list.size() <= HighestPosition) {
        const bool stored = WriteVectorFile(queueFile, input) && WriteVectorFile(MadeFileOf(queueFile), WithOrigin(made, toolRow));
        if (stored && AppendToFile(ListFile, EntryOf(kind, queueFile, data))) position = int(list.size());
        else DeleteFileIfThere(queueFile), DeleteFileIfThere(MadeFileOf(queueFile));
    }
    ErrorCode = errorBefore;
    return position;
}

TVectorArray PathMadeBy(const TCamOperation& operation)
{
    const auto file = MadeFileOf(operation.QueueFile);
    return FileThere(file) ? ReadVectorFile(file) : TVectorArray{};
}

TPathOrigin OriginOf(const TCamOperation& operation)
{
    constexpr int unfinished = 1;
    const auto made = PathMadeBy(operation);
    if (made.size() <= RecordsBeforeTool || made[0].kind != KindBoxMin || WholeOfFloat(made[0].z) != unfinished) return {};
    const auto tool = ToolFromHeaderRecords(made);
    return {WholeOfFloat(made[RecordsBeforeTool - 1].z), tool.PathKind, tool};
}

TCamOperation ReadCamOperation(int position)
{
    const auto list = ReadList();
    if (position < 0 || size_t(position) >= list.size()) return {};
    TByteReader in{list, size_t(position)};
    const auto operation = ReadEntry(in);
    return !operation.QueueFile.empty() && FileThere(operation.QueueFile) ? operation : TCamOperation{};
}

TCamOperation ReadFirstOperation(int position)
{
    const auto operation = ReadCamOperation(position);
    return operation.Kind == OperationDepthPasses ? ReadFirstOperation(FindPathSource(ReadVectorFile(operation.QueueFile), 0, position)) : operation;
}

void ShowCamOperation(int position)
{
    const auto operation = ReadCamOperation(position);
    switch (operation.Kind) {
    case OperationNone: InfoBox(GetProgramText(5260)); break;
    case OperationDepthPasses: InfoBox(DepthPassListing(SettingsOf<TDepthPassOperation>(operation))); break;
    case OperationContourMilling: InfoBox(ContourMillingListing(SettingsOf<TContourMillingParams>(operation))); break;
    default: break;
    }
}

void RefuseForPasses(std::span<const TVectorRecord> element)
{
    const TPathList layer(WholeLayer(CurrentLayer));
    const auto canRemovePasses = [&](const TPathListEntry& path) {
        const auto records = std::span(layer.records).subspan(path.first, path.end - path.first);
        const auto isStart = [&](const TVectorRecord& r) { return StartsElement(r.kind) && r.x == element[0].x && r.y == element[0].y; };
        return std::ranges::any_of(records, isStart) && ReadCamOperation(FindPathOperation(layer.records, path.first)).Kind == OperationDepthPasses;
    };
    InfoBox(std::ranges::any_of(layer.paths, canRemovePasses) ? TextLines({6170, 6171}) : TextLines({7732, 7733}));
}

std::vector<std::string> OperationFiles()
{
    std::vector<std::string> files;
    for (const auto& entry : FindEntries("*.TMP"))
        if (entry.name.find(QueuePrefix) != std::string::npos) files.push_back(entry.name);
    return files;
}

void ResetCamOperations()
{
    for (const auto& file : OperationFiles()) DeleteFileIfThere(file);
    CreateEmptyFile(ListFile);
}

void LinkPathToOperation(TVectorArray& records, size_t pathStart, int position)
{
    const auto record = ToolRecordOfPath(records, pathStart);
    if (position >= 0 && record != records.end()) record->y = float(position + LinkOffset);
}

static int PositionOf(float link) { return link >= LinkOffset && link <= HighestPosition + LinkOffset ? int(link) - LinkOffset : NoOperation; }

int FindPathOperation(const TVectorArray& records, size_t pathStart)
{
    const auto record = ToolRecordOfPath(records, pathStart);
    return record == records.end() ? NoOperation : PositionOf(record->y);
}

static int SourceOf(const TVectorRecord& r) { return r.kind == KindToolCorner ? PositionOf(std::abs(+r.y)) : NoOperation; }

int FindPathSource(const TVectorArray& records, size_t pathStart, int before)
{
    const auto record = ToolRecordOfPath(records, pathStart);
    const int position = record == records.end() ? NoOperation : SourceOf(*record);
    return position < before ? position : NoOperation;
}

// --- from one drawing to another -----------------------------------------------------------------

static std::span<TVectorRecord> RecordsIn(std::string& bytes) { return {reinterpret_cast<TVectorRecord*>(bytes.data()), bytes.size() / sizeof(TVectorRecord)}; }

// To each operation the ways of the paths that lead there: mostly as it made them.
static void AddWays(std::map<int, std::string>& ways, std::span<const TVectorRecord> layers)
{
    std::string* way = nullptr;
    for (const auto& r : layers) {
        if (r.kind == KindPathEnd) way = nullptr;
        if (const int position = SourceOf(r); position != NoOperation) way = &ways[position];
        if (way && IsPlace(r)) way->append(reinterpret_cast<const char*>(&r), sizeof r);
    }
}

std::vector<TStoredOperation> OperationsBehind(std::span<const TVectorRecord> paths)
{
    const int errorBefore = ErrorCode;        // a record that is gone costs no drawing
    std::set<int> wanted;
    const auto want = [&](std::span<const TVectorRecord> records, int before) {
        for (const auto& r : records)
            if (const int position = SourceOf(r); position != NoOperation && position < before) wanted.insert(position);
    };
    std::map<int, std::string> ways;
    AddWays(ways, paths);
    std::vector<TStoredOperation> found;
    for (want(paths, AnyOperation); !wanted.empty();) {
        const int position = *wanted.rbegin();
        wanted.erase(position);
        const auto operation = ReadCamOperation(position);
        if (operation.Kind == OperationNone) continue;
        auto made = ReadWholeFile(MadeFileOf(operation.QueueFile));
        const bool isInLayer = made.ends_with(ways[position]);
        if (isInLayer) made.resize(made.size() - ways[position].size());
        found.push_back({position, operation.Kind, isInLayer, operation.Data, ReadWholeFile(operation.QueueFile), std::move(made)});
        want(RecordsIn(found.back().input), position);     // depth passes lead on to the path that they were made of
    }
    ErrorCode = errorBefore;
    std::ranges::reverse(found);
    return found;
}

std::vector<TFileContent> BringOperations(std::vector<TStoredOperation> operations, bool alone, std::span<std::string> layers)
{
    std::map<int, int> positions;             // then and now
    const auto follow = [&](std::string& bytes) {
        for (auto& r : RecordsIn(bytes)) {
            if (r.kind != KindToolCorner) continue;
            const auto now = positions.find(SourceOf(r));
            r.y = now == positions.end() ? 0 : -float(now->second + LinkOffset);
        }
    };
    std::map<int, std::string> ways;
    for (auto& layer : layers) AddWays(ways, RecordsIn(layer));
    std::vector<TFileContent> files;
    auto list = alone ? "" : ReadList();
    for (auto& [position, kind, isInLayer, data, input, made] : operations) {
        const auto queueFile = FreeQueueFileName(list, !alone);
        if (queueFile.empty() || list.size() > HighestPosition) break;
        if (isInLayer) made += std::exchange(ways[position], {});
        follow(input);
        positions[position] = int(list.size());
        list += EntryOf(kind, queueFile, data);
        files.push_back({queueFile, std::move(input)});
        files.push_back({MadeFileOf(queueFile), std::move(made)});
    }
    for (auto& layer : layers) follow(layer);
    files.push_back({std::string(ListFile), std::move(list)});
    return files;
}
