#include "tools/operation_list.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "platform/files.h"
#include "platform/text.h"
#include "services/byte_reader.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "store/path_header.h"
#include "store/tool_table.h"
#include "ui/widgets/parameter_dialog.h"

namespace {

constexpr std::string_view ListFile = "CAMEdDB.TMP", QueuePrefix = "CAMEdQDat";
constexpr int MostQueueFiles = 999, LinkOffset = 100, HighestPosition = 16777116;      // a float holds no larger whole number

#pragma pack(push, 1)
struct TEntryHead {
    int32_t size = 0, kind = 0;
    TText<40> queueFile;
};
struct TContourMillingStart { int16_t tool; float allowance; int16_t method, side, direction; };    // of the settings of contour milling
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
std::string FreeQueueFileName(std::string_view list)
{
    std::set<std::string> taken;
    for (TByteReader in{list}; !in.failed && Remaining(in) > 0;) taken.insert(ReadEntry(in).QueueFile);
    for (int number = 1; number <= MostQueueFiles; number++)
        if (const auto name = QueueFileName(number); !taken.contains(name) && !FileThere(name)) return name;
    return {};
}

bool AppendEntry(int kind, std::string_view queueFile, std::string_view data)
{
    const TEntryHead head{int32_t(data.size()), kind, queueFile};
    return AppendToFile(ListFile, std::string(reinterpret_cast<const char*>(&head), sizeof head) + std::string(data));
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

std::string DepthPassListing(std::string_view data)
{
    TByteReader in{data};
    const auto passes = Read<TDepthPassOperation>(in);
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

std::string ContourMillingListing(std::string_view data)
{
    TByteReader in{data};
    const auto start = Read<TContourMillingStart>(in);
    return Listing(5272, {
        {5273, std::to_string(start.tool)},
        {5274, Word(start.side, {5275, 5276})},
        {5277, Word(start.method, {"2D", "2D+3D", "3D"})},
        {5278, Word(start.direction, {5279, 5280})},
    });
}

auto ToolRecordOfPath(auto& records, size_t pathStart)     // the one that holds the link
{
    const auto start = records.begin() + std::min(pathStart, records.size());
    return std::find_if(start, records.end(), [](const auto& r) { return r.kind == KindToolCorner; });
}

}  // namespace

bool CanRunAgain(const TCamOperation& operation) { return operation.Kind == OperationDepthPasses || operation.Kind == OperationContourMilling; }

// The path is kept behind a head of its own, which is never finished and tells where it came from.
static TVectorArray WithOrigin(std::span<const TVectorRecord> made, int toolRow)
{
    TVectorArray kept;
    if (toolRow != NoToolRow) StartPathHeader(kept, toolRow, ReadToolRecord(toolRow), float(CurrentLayer));
    kept.insert(kept.end(), made.begin(), made.end());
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
        if (stored && AppendEntry(kind, queueFile, data)) position = int(list.size());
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
    case OperationDepthPasses: InfoBox(DepthPassListing(operation.Data)); break;
    case OperationContourMilling: InfoBox(ContourMillingListing(operation.Data)); break;
    default: break;
    }
}

void ResetCamOperations()
{
    for (const auto& entry : FindEntries("*.TMP"))
        if (entry.name.find(QueuePrefix) != std::string::npos) DeleteFileIfThere(entry.name);
    CreateEmptyFile(ListFile);
}

void LinkPathToOperation(TVectorArray& records, size_t pathStart, int position)
{
    const auto record = ToolRecordOfPath(records, pathStart);
    if (position >= 0 && record != records.end()) record->y = float(position + LinkOffset);
}

void UnlinkPaths(TVectorArray& records)
{
    for (auto& r : records)
        if (r.kind == KindToolCorner) r.y = 0;
}

static int PositionOf(float link) { return link >= LinkOffset && link <= HighestPosition + LinkOffset ? int(link) - LinkOffset : NoOperation; }

int FindPathOperation(const TVectorArray& records, size_t pathStart)
{
    const auto record = ToolRecordOfPath(records, pathStart);
    return record == records.end() ? NoOperation : PositionOf(record->y);
}

int FindPathSource(const TVectorArray& records, size_t pathStart, int before)
{
    const auto record = ToolRecordOfPath(records, pathStart);
    const int position = record == records.end() ? NoOperation : PositionOf(std::abs(+record->y));
    return position < before ? position : NoOperation;
}
