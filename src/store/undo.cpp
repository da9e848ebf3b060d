#include "store/undo.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <deque>
#include <memory>
#include <new>
#include <optional>
#include <span>
#include <stdexcept>
#include <utility>

#include "platform/memory_file.h"
#include "services/byte_reader.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/folders.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/file_changes.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_changes.h"
#include "store/view_marks.h"
#include "ui/main_window.h"
#include "ui/progress.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/status_message.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr size_t Steps = 17;                  // that can be undone, and then all done again
constexpr int64_t LargestSnapshot = 262'144'000;          // of what has changed since the one before
constexpr int CommandRestoring = 2;

struct TKeptFile {
    std::string name;
    std::shared_ptr<TDiskFile> contents;      // of several files, one after the other; snapshots share what didn't change
    int64_t start = 0, size = 0;
};
// A relief is too large for the memory. Its copy on the disk goes with the last step that has it.
struct TEraseFile {
    void operator()(const std::string* name) const
    {
        DeleteFileIfThere(*name);
        delete name;
    }
};
using TReliefCopy = std::shared_ptr<const std::string>;

std::vector<TToolCut> ToolsOfLayers()
{
    const auto table = std::make_unique<TToolTable>(GetParam(ToolTableBlock));
    std::vector<TToolCut> tools;
    for (int layer = 0; layer < LayerCount; layer++) tools.push_back(CutOf((*table)[layer]));
    return tools;
}

enum TPart { PartDrawing = 1, PartRelief = 2 };            // what a step may change: steps without a common one don't touch each other

struct TSnapshot {
    int flags = 0;
    std::vector<TKeptFile> files;
    bool parked = false;
    TExtentsRecord plate;
    TPlateMargins margins;
    int reliefObjectLayer = 0;
    int lastRecord = 0;                       // of the spreadsheet
    TReliefCopy relief = {};
    int number = 0;                           // counted since the start
    std::vector<TToolCut> tools = ToolsOfLayers();         // the tool table keeps no steps, and tabs follow it
    float guidesX = 0, guidesY = 0;           // how far this step has moved the guide lines
    int changes = 0;                          // TPart, known once the command has ended; only these are restored
};
std::deque<TSnapshot> UndoRing, RedoRing;     // the newest in front
int SnapshotsTaken = 0;                       // since the start
bool StepIsOpen = false, StepHasBegun = false;             // TOneUndoStep
bool StepPending = false;                     // the newest was taken after the last undo: once the drawing has changed, nothing can be redone

const TKeptFile* Find(const TSnapshot& snapshot, std::string_view name)
{
    const auto found = std::ranges::find(snapshot.files, name, &TKeptFile::name);
    return found == snapshot.files.end() ? nullptr : &*found;
}

// The drawing is kept whole, with what is selected or parked.
std::vector<std::string> FilesOf(int flags)
{
    std::vector<std::string> names{std::string(PropertyFile)};
    for (int layer = 0; layer < LayerCount; layer++) names.push_back(LayerFileName(layer));
    for (const auto& [file, used] : {std::pair{SelectionFile, SelectionActive}, {ParkedFile, SelectionParked}})
        if (used) names.insert(names.end(), {std::string(file), HomeNoteName(file)});
    if (flags & UndoTexts) names.emplace_back(TextStoreFile);
    if (flags & UndoReliefFile) names.emplace_back(ReliefOfObjectsFile);
    for (int layer = 0; (flags & UndoReliefPaths) && layer < PathLayerCount; layer++) names.push_back(PLayerFileName(layer));
    if (flags & UndoReliefPaths) names.emplace_back(ReliefOfPathsFile);
    for (int layer = 0; (flags & UndoPhotoPaths) && layer < PathLayerCount; layer++) names.push_back(WLayerFileName(layer));
    return names;
}

// --- files in memory ---

size_t NextBlock(TDiskFile& file, std::span<char> block)
{
    size_t count = 0;
    return ReadFile(file, block, count) == StatusDone ? count : 0;
}

bool Keep(std::string_view name, TDiskFile& contents)
{
    static std::vector<char> block(1 << 18);
    TDiskFile source;
    auto status = OpenFile(source, name, TFileAccess::Read);
    for (size_t count = block.size(); status == StatusDone && count == block.size();) {
        status = ReadFile(source, block, count);
        if (status == StatusDone) status = WriteFile(contents, {block.data(), count});
    }
    return CheckIOResult(status, ErrorBlockRead, " -> UnDo", name);
}

// For paths of reliefs and photographs, which are too large for the memory. It is gone when it is closed.
bool CreateUnnamedFile(TDiskFile& file)
{
    const auto name = DataFolder + "RelSichP.TMP";
    const bool created = OpenFile(file, name, TFileAccess::Create) == StatusDone;
    DeleteFileIfThere(name);
    return created;
}

bool HaveSameBytes(TDiskFile& a, TDiskFile& b, int64_t size)              // from where they are
{
    static std::vector<char> blockOfA(1 << 18), blockOfB(1 << 18);
    for (auto left = size; left > 0;) {
        const size_t count = std::min<int64_t>(left, int64_t(blockOfA.size()));
        if (NextBlock(a, std::span(blockOfA).first(count)) != count || NextBlock(b, std::span(blockOfB).first(count)) != count) return false;
        if (std::memcmp(blockOfA.data(), blockOfB.data(), count) != 0) return false;
        left -= int64_t(count);
    }
    return true;
}

// The header of the texts holds the file note and the text settings. No step takes them back.
int64_t HeadThatStays(std::string_view name) { return name == TextStoreFile ? int64_t(sizeof(TTextStoreHeader)) : 0; }

bool IsAsNow(const TKeptFile& kept)
{
    const auto head = HeadThatStays(kept.name);
    if (std::max(FileByteSize(kept.name), head) != std::max(kept.size, head)) return false;
    if (kept.size <= head) return true;
    TDiskFile file;
    if (OpenFile(file, kept.name, TFileAccess::Read) != StatusDone) return false;
    SeekFile(file, head);
    SeekFile(*kept.contents, kept.start + head);
    return HaveSameBytes(file, *kept.contents, kept.size - head);
}

std::optional<std::string> ContentOf(const TKeptFile& kept)
{
    std::string bytes(kept.size, '\0');
    size_t count = 0;
    SeekFile(*kept.contents, kept.start);
    if (kept.size > 0 && (ReadFile(*kept.contents, bytes, count) != StatusDone || count != bytes.size())) return {};
    return bytes;
}

std::string WithHeadOfNow(std::string_view texts)
{
    auto header = ReadTextStoreHeader();
    TByteReader in{texts};
    header.lineCount = Read<TTextStoreHeader>(in).lineCount;               // 0 when there was none
    std::string bytes(BytesOf(header));
    return bytes += texts.substr(std::min(texts.size(), sizeof header));
}

// --- the relief ---

std::string ReliefCopyName(int number) { return "RelSichU" + std::to_string(number) + ".TMP"; }

TReliefCopy CopyRelief()                      // none: the disk is too full
{
    const auto free = FreeDiskBytes(DataFolder);
    if (free >= 0 && FileByteSize(ReliefFileName) >= free) return {};
    int number = 0;
    while (FileThere(ReliefCopyName(number))) number++;
    const TReliefCopy copy(new std::string(ReliefCopyName(number)), TEraseFile());
    const bool done = FileThere(ReliefFileName) ? CopyFileBytes(ReliefFileName, *copy) : CreateEmptyFile(*copy);
    return done ? copy : nullptr;
}

bool HasReliefOfNow(const TSnapshot& snapshot)
{
    if (!snapshot.relief) return true;
    const auto size = FileByteSize(*snapshot.relief);
    TDiskFile then, now;
    return size == FileByteSize(ReliefFileName) && OpenFile(then, *snapshot.relief, TFileAccess::Read) == StatusDone &&
        OpenFile(now, ReliefFileName, TFileAccess::Read) == StatusDone && HaveSameBytes(then, now, size);
}

void ReturnToObjectLayer(int layer)
{
    ReliefObjectLayer = layer;
    auto settings = GetParam(ViewBlock);
    settings.ReliefObjectLayer = int16_t(layer);
    PutParam(ViewBlock, settings);
}

// --- snapshots ---

bool SamePlate(const TSnapshot& snapshot)
{
    return std::memcmp(&snapshot.plate, &PlateExtents, sizeof PlateExtents) == 0 && std::memcmp(&snapshot.margins, &PlateMargins, sizeof PlateMargins) == 0;
}

// A missing file comes back as an empty one, a file that can't be read is left out and stays as it is.
// Nothing: more has changed since the one before than there is room for.
std::optional<TSnapshot> TakeSnapshot(int flags, const TSnapshot* before)
{
    TSnapshot snapshot{flags, {}, SelectionParked, PlateExtents, PlateMargins, ReliefObjectLayer, DrawingTexts.lastRecord()};
    if ((flags & UndoReliefFile) && !(snapshot.relief = CopyRelief())) return {};
    std::vector<std::string> changed;
    int64_t size = 0;
    for (const auto& name : FilesOf(flags)) {
        const auto* kept = before ? Find(*before, name) : nullptr;
        if (kept && IsAsNow(*kept)) {
            snapshot.files.push_back(*kept);
        } else {
            changed.push_back(name);
            size += FileByteSize(name);
        }
    }
    if (size >= LargestSnapshot) return {};
    const auto contents = std::make_shared<TDiskFile>();
    if (!(flags & (UndoReliefPaths | UndoPhotoPaths)) || size >= FreeDiskBytes(DataFolder) || !CreateUnnamedFile(*contents)) CreateMemoryFile(*contents);
    for (const auto& name : changed) {
        const auto start = FilePosition(*contents);
        if (!FileThere(name) || Keep(name, *contents)) snapshot.files.push_back({name, contents, start, FilePosition(*contents) - start});
    }
    return snapshot;
}

int LayerOfFile(std::string_view name)                     // -1: it is none of the drawing
{
    for (int layer = 0; layer < LayerCount; layer++)
        if (name == LayerFileName(layer)) return layer;
    return -1;
}

bool IsAway(std::string_view name)                         // elements in no layer, or the note of their home
{
    return std::ranges::any_of(std::array{SelectionFile, ParkedFile}, [&](auto file) { return name == file || name == HomeNoteName(file); });
}

// True: the layer has another tool by now, which the elements follow.
bool FollowToolOfNow(std::string& elements, int layer, const TSnapshot& snapshot)
{
    const auto &then = snapshot.tools[std::clamp(layer, 0, LayerCount - 1)], now = CutOf(ReadToolRecord(layer));
    if (CutAlike(then, now)) return false;
    FollowTool(elements, then, now);
    return true;
}

bool IsOfRelief(std::string_view name)        // or of the photograph that lies in its place
{
    return name == ReliefOfObjectsFile || name == ReliefOfPathsFile || name.starts_with("PLayer") || name.starts_with("WLayer");
}

void ShiftGuideLines(float x, float y)
{
    auto guides = GetParam(GuideLinesBlock);
    for (float& at : guides.x) at += at > NoGuideLine ? x : 0;
    for (float& at : guides.y) at += at > NoGuideLine ? y : 0;
    PutParam(GuideLinesBlock, guides);
}

// What has to change for these parts to be as they were. Nothing: it can't be read.
std::optional<std::vector<TFileContent>> Differences(const TSnapshot& snapshot, int parts)
{
    struct TAway { std::string elements, note; };
    TAway selected, parked;
    std::vector<TFileContent> changes;
    for (const auto& kept : snapshot.files) {
        if (kept.name.starts_with("WLayer") && ActiveModule != ModuleRasterPhoto) continue;        // a stamp's paths may lie there by now
        if (!(parts & (IsOfRelief(kept.name) ? PartRelief : PartDrawing)) || (!IsAway(kept.name) && IsAsNow(kept))) continue;
        auto bytes = ContentOf(kept);
        if (!bytes) return {};
        if (!IsAway(kept.name)) {
            const int layer = LayerOfFile(kept.name);
            if (kept.name == TextStoreFile) bytes = WithHeadOfNow(*bytes);
            const bool follows = layer >= 0 && FileThere(kept.name) && FollowToolOfNow(*bytes, layer, snapshot);
            if (!follows || *bytes != ReadWholeFile(kept.name)) changes.push_back({kept.name, std::move(*bytes)});
            continue;
        }
        auto& away = ExtractFilePart(kept.name, 'N') == ExtractFilePart(ParkedFile, 'N') ? parked : selected;
        (kept.name == SelectionFile || kept.name == ParkedFile ? away.elements : away.note) = std::move(*bytes);
    }
    if (!(parts & PartDrawing)) return changes;

    // What was parked then is selected in the drawing, and the other way round.
    if (snapshot.parked && !SelectionParked) selected = {parked.elements + selected.elements, parked.note};
    if (!snapshot.parked && SelectionParked) parked = std::exchange(selected, {});
    for (auto* away : {&selected, &parked}) {
        const int layer = std::atoi(away->note.c_str());
        const bool ofPath = FileThere(LayerFileName(layer)) && FileHasPathRecords(LayerFileName(layer));
        if (!ofPath) FollowToolOfNow(away->elements, layer, snapshot);     // a path has its own tool
    }
    if (selected.elements.empty()) selected.note.clear();
    if (SelectionParked && parked.note.empty()) parked.note = ReadWholeFile(HomeNoteName(ParkedFile));

    const auto change = [&](std::string_view file, bool used, const TAway& away) {
        if ((used ? ReadWholeFile(file) : "") != away.elements) changes.push_back({std::string(file), away.elements});
        if ((used ? ReadWholeFile(HomeNoteName(file)) : "") != away.note) changes.push_back({HomeNoteName(file), away.note});
    };
    change(SelectionFile, SelectionActive, selected);
    if (SelectionParked) change(ParkedFile, true, parked);
    return changes;
}

bool DrawingDiffers(const TSnapshot& snapshot)
{
    if ((snapshot.flags & UndoPlate) && !SamePlate(snapshot)) return true;
    if ((snapshot.flags & UndoObjectLayer) && snapshot.reliefObjectLayer != ReliefObjectLayer) return true;
    const bool sameTools = std::ranges::equal(snapshot.tools, ToolsOfLayers(), CutAlike);      // else elements may differ, and only follow their tool
    const auto differs = [](const auto& kept) { return !IsOfRelief(kept.name) && !IsAway(kept.name) && !IsAsNow(kept); };
    if (sameTools && std::ranges::any_of(snapshot.files, differs)) return true;
    const auto changes = Differences(snapshot, PartDrawing);
    return !changes || !changes->empty();
}

bool ReliefDiffers(const TSnapshot& snapshot)             // nobody sees its notes
{
    const auto isNote = [](std::string_view name) { return name == ReliefOfObjectsFile || name == ReliefOfPathsFile; };
    return !HasReliefOfNow(snapshot) ||
        std::ranges::any_of(snapshot.files, [&](const auto& kept) { return IsOfRelief(kept.name) && !isNote(kept.name) && !IsAsNow(kept); });
}

int PartsThatDiffer(const TSnapshot& snapshot)            // 0: a command that was cancelled after its snapshot
{
    return (DrawingDiffers(snapshot) ? PartDrawing : 0) | (ReliefDiffers(snapshot) ? PartRelief : 0);
}

// Gives back what undoes this again. When it fails, the snapshot can be tried again.
std::optional<TSnapshot> Restore(const TSnapshot& snapshot)
{
    auto current = TakeSnapshot(snapshot.flags, &snapshot);
    if (!current || current->files.size() < FilesOf(snapshot.flags).size()) return {};       // one can't be read, so there would be no way back

    ErrorCode = 0;
    const auto changes = Differences(snapshot, snapshot.changes);
    if (!changes || ErrorCode > 0 || !ReplaceFiles(*changes)) return {};
    if ((snapshot.changes & PartRelief) && snapshot.relief && !CopyFileBytes(*snapshot.relief, ReliefFileName)) return {};
    current->changes = snapshot.changes;
    current->number = snapshot.number;
    if (!(snapshot.changes & PartDrawing)) return current;

    TakeOverSelectionFile();
    ShowAllUsedLayers();                      // some may have been taken away since
    if (SelectionActive && !SelectionParked) {
        CurrentLayer = ReadHome(SelectionFile)->layer;
        DrawLayerButton(CurrentLayer, false);
    }
    if (snapshot.flags & UndoPlate) {
        PlateExtents = LastZoomExtents = snapshot.plate;
        PlateMargins = snapshot.margins;
        StoreExtentsInParams();
    }
    current->guidesX = -snapshot.guidesX, current->guidesY = -snapshot.guidesY;
    ShiftGuideLines(current->guidesX, current->guidesY);
    if (snapshot.flags & UndoObjectLayer) ReturnToObjectLayer(snapshot.reliefObjectLayer);
    if (snapshot.flags & UndoLastRecord) DrawingTexts.returnToRecord(snapshot.lastRecord);
    if (snapshot.flags & UndoTexts) DrawingTexts.readAgain();
    return current;
}

// --- where a step is seen ---

bool ShowsRelief() { return ActiveModule == ModuleReliefEditor || ActiveModule == ModuleReliefWizard || ActiveModule == ModuleRasterPhoto; }

// Text editors don't have the drawing's selection, the relief editor shows only its free vectors and objects.
bool ShowsChangeOf(std::string_view file)
{
    switch (ActiveModule) {
    case ModuleTexts: case ModuleSignText: return !IsAway(file);
    case ModuleReliefEditor: return IsAway(file) || file == PropertyFile || file == LayerFileName(ReliefObjectLayer);
    default: return false;
    }
}

bool IsSeenHere(const TSnapshot& step)
{
    if ((step.changes & PartRelief) && ShowsRelief()) return true;
    if (!(step.changes & PartDrawing) || ActiveModule == ModuleMain) return step.changes & PartDrawing;
    const auto changes = Differences(step, PartDrawing);
    return changes && std::ranges::all_of(*changes, ShowsChangeOf, &TFileContent::name);
}

// Later steps that are seen elsewhere only stay as they are, unless this one needs them to be undone first.
std::deque<TSnapshot>::iterator LatestSeenHere(std::deque<TSnapshot>& ring)
{
    int passed = 0;
    for (auto step = ring.begin(); step != ring.end(); passed |= step++->changes)
        if (!(step->changes & passed) && IsSeenHere(*step)) return step;
    return ring.end();
}

struct TSeenElsewhere { int what, where; };
TSeenElsewhere WhereItIsSeen(const TSnapshot& step)
{
    constexpr TSeenElsewhere inDrawing{6707, 6708}, onRelief{6715, 6716};
    return step.changes & PartDrawing ? inDrawing : onRelief;
}

void Push(std::deque<TSnapshot>& ring, TSnapshot&& snapshot)
{
    ring.push_front(std::move(snapshot));
    if (ring.size() > Steps) ring.pop_back();
}

}  // namespace

// Commands that were cancelled leave no step, and what could be redone before them still can.
void EndUndoStep()
{
    if (StepHasBegun || !std::exchange(StepPending, false) || UndoRing.empty()) return;
    auto& step = UndoRing.front();
    int changed = step.changes = PartsThatDiffer(step);
    if (changed == 0) return UndoRing.pop_front();
    if (!(changed & PartRelief)) {            // its copy is large
        step.relief = nullptr;
        step.flags &= ~(UndoReliefFile | UndoReliefPaths | UndoPhotoPaths);
    }
    std::erase_if(RedoRing, [&](const TSnapshot& next) { return (next.changes & changed) && (changed |= next.changes); });
}

// The first one has kept the drawing.
static void AddToStep(TSnapshot& step, int flags)
{
    const auto more = TakeSnapshot(flags & ~step.flags, &step);
    if (!more) return;
    for (const auto& kept : more->files)
        if (!Find(step, kept.name)) step.files.push_back(kept);
    if (!step.relief) step.relief = more->relief;
    step.flags |= flags;
}

void TakeUndoSnapshot(int flags)
{
    if (StepHasBegun && !UndoRing.empty()) return AddToStep(UndoRing.front(), flags);
    EndUndoStep();
    auto snapshot = TakeSnapshot(flags, UndoRing.empty() ? nullptr : &UndoRing.front());
    if (!snapshot) {
        ShowStatusMessage("Too little storage capacity for data back-up.", 12);
        ShowStatusMessage("UnDo is not available!", 12);
        return AlertSound();
    }
    snapshot->number = ++SnapshotsTaken;
    Push(UndoRing, std::move(*snapshot));
    StepPending = true;
    StepHasBegun = StepIsOpen;
}

void MoveGuideLines(float x, float y)
{
    ShiftGuideLines(x, y);
    if (!StepPending) return;                 // it was made without a snapshot
    UndoRing.front().guidesX += x;
    UndoRing.front().guidesY += y;
}

TOneUndoStep::TOneUndoStep() : outer(std::exchange(StepIsOpen, true)) {}

TOneUndoStep::~TOneUndoStep()
{
    StepIsOpen = outer;
    StepHasBegun = StepHasBegun && outer;
}

bool RestoreUndoSnapshot(bool redo)
{
    EndUndoStep();
    auto& from = redo ? RedoRing : UndoRing;
    auto& to = redo ? UndoRing : RedoRing;
    CurrentCommand = CommandRestoring;
    bool restored = false;
    auto step = LatestSeenHere(from);
    while (step != from.end() && !(PartsThatDiffer(*step) & step->changes)) {          // a selection that is back already
        from.erase(step);
        step = LatestSeenHere(from);
    }
    const auto [what, where] = from.empty() ? TSeenElsewhere{} : WhereItIsSeen(from.front());
    if (from.empty()) {
        ErrorBox(MessageNothingThere);
    } else if (step == from.end()) {
        ErrorBoxText(TextLines({what, where}));
    } else if (auto current = Restore(*step)) {
        if (step != from.begin())
            for (const int text : {what, where}) ShowStatusMessage(GetProgramText(text));
        from.erase(step);
        Push(to, std::move(*current));
        restored = true;
    } else {
        ErrorBox(MessageShortWrite);
    }
    CountAllLayers();
    WaitMouseRelease();
    return restored;
}

void FreeUndoStores()
{
    UndoRing.clear();
    RedoRing.clear();
    StepPending = false;
}

void DeleteReliefUndoFiles()
{
    for (auto* ring : {&UndoRing, &RedoRing})
        for (auto& step : *ring) {
            step.relief = nullptr;
            step.flags &= ~UndoReliefFile;
        }
    for (int number = 0; number <= int(2 * Steps); number++)
        for (const auto& leftByOlderVersion : {ReliefCopyName(number), "RelSichR" + std::to_string(number) + ".TMP"}) DeleteFileIfThere(leftByOlderVersion);
}

// --- more memory than there is ---

static void TakeBack(int snapshots)
{
    StepPending = false;
    while (!UndoRing.empty() && UndoRing.front().number > snapshots) {       // the command may have undone some itself
        auto& step = UndoRing.front();
        if ((step.changes = PartsThatDiffer(step)) != 0) Restore(step);
        UndoRing.pop_front();
    }
    CountAllLayers();
}

bool RunWithinMemory(const std::function<void()>& command)
{
    const int snapshots = SnapshotsTaken, layer = CurrentLayer;
    try {
        EndUndoStep();
        command();
        EndUndoStep();                  // what is selected or opened from now on isn't part of it
        return true;
    } catch (const std::bad_alloc&) {
    } catch (const std::length_error&) {                   // of a container that was to hold even more
    }
    ClearProgressBox();
    CurrentLayer = layer;
    TakeBack(snapshots);
    ErrorCode = 0;
    ErrorBoxText(TextLines({6426, 6427}));
    return false;
}
