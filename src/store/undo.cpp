#include "store/undo.h"

#include <algorithm>
#include <cstring>
#include <deque>
#include <new>
#include <optional>
#include <stdexcept>
#include <utility>

#include "platform/memory_file.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/folders.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/file_changes.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "ui/main_window.h"
#include "ui/progress.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/status_message.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr size_t UndoSteps = 17, RedoSteps = 16;
constexpr int64_t LargestSnapshot = 262'144'000;
constexpr int CommandRestoring = 2;
constexpr std::string_view PropertyFile = "EIGENSCH.TMP", ParkedFile = "VekArZw.TMP";

struct TKeptFile { std::string name; int64_t start = 0, size = 0; };
struct TSnapshot {
    int flags = 0;
    TDiskFile contents;                       // of all files, one after the other
    std::vector<TKeptFile> files;
    bool selectionActive = false;
    int currentLayer = 0;
    TExtentsRecord plate;
};
std::deque<TSnapshot> UndoRing, RedoRing;     // the newest in front
int SnapshotsTaken = 0;                       // since the start

bool HoldsDrawing(int flags) { return flags & (UndoCurrentLayer | UndoSelection | UndoAllLayers); }

void AddName(std::vector<std::string>& names, std::string_view name)
{
    if (std::find(names.begin(), names.end(), name) == names.end()) names.emplace_back(name);
}

// Selected elements are in no layer. The selection and its layer go together, or undo would lose or double them.
std::vector<std::string> FilesOf(int flags)
{
    std::vector<std::string> names;
    if (HoldsDrawing(flags)) AddName(names, CurrentLayerFile());
    if (HoldsDrawing(flags) && SelectionActive) AddName(names, SelectionFile);
    for (int layer = 0; (flags & UndoAllLayers) && layer <= HighestLayer; layer++) AddName(names, LayerFileName(layer));
    if (flags & UndoTexts) AddName(names, TextStoreFile);
    if (flags & UndoObjectProperties) AddName(names, PropertyFile);
    if (flags & UndoParkedSelection) AddName(names, ParkedFile);
    if (flags & UndoObjectLayer) AddName(names, LayerFileName(ReliefObjectLayer));
    return names;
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

// A missing file comes back as an empty one, a file that can't be read is left out and stays as it is.
TSnapshot TakeSnapshot(int flags, const std::vector<std::string>& names)
{
    TSnapshot snapshot{flags, {}, {}, HoldsDrawing(flags) && SelectionActive, CurrentLayer, PlateExtents};
    CreateMemoryFile(snapshot.contents);
    for (const auto& name : names) {
        const auto start = FilePosition(snapshot.contents);
        if (!FileThere(name) || Keep(name, snapshot.contents)) snapshot.files.push_back({name, start, FilePosition(snapshot.contents) - start});
    }
    return snapshot;
}

std::vector<TFileContent> ContentsOf(TSnapshot& snapshot)  // fewer than it has files when one can't be read
{
    std::vector<TFileContent> files;
    for (const auto& kept : snapshot.files) {
        TFileContent file{kept.name, std::string(size_t(kept.size), '\0')};
        size_t count = 0;
        SeekFile(snapshot.contents, kept.start);
        if (ReadFile(snapshot.contents, file.bytes, count) != StatusDone || count != file.bytes.size()) break;
        files.push_back(std::move(file));
    }
    return files;
}

bool HasFile(const auto& files, std::string_view name)
{
    return std::ranges::any_of(files, [=](const auto& file) { return file.name == name; });
}

// What has to change beside the files of the snapshot, so that no element is lost or doubled.
void AddConsequences(const TSnapshot& snapshot, std::vector<TFileContent>& files)
{
    if (!HoldsDrawing(snapshot.flags)) return;
    for (int layer = 0; (snapshot.flags & UndoAllLayers) && layer <= HighestLayer; layer++)      // an import added layers
        if (!HasFile(files, LayerFileName(layer))) files.push_back({LayerFileName(layer), ""});
    if (SelectionActive && !HasFile(files, CurrentLayerFile()))      // selected elsewhere since then: it goes back there
        files.push_back({CurrentLayerFile(), ReadWholeFile(CurrentLayerFile()) + ReadWholeFile(SelectionFile)});
    if (!HasFile(files, SelectionFile)) files.push_back({std::string(SelectionFile), ""});
    files.push_back(SelectionNote(snapshot.selectionActive, snapshot.currentLayer));
}

// A command that was cancelled after its snapshot leaves such a step.
bool ChangesNothing(TSnapshot& snapshot)
{
    if (HoldsDrawing(snapshot.flags) && snapshot.selectionActive != SelectionActive) return false;
    if (snapshot.selectionActive && snapshot.currentLayer != CurrentLayer) return false;
    if ((snapshot.flags & UndoPlate) && std::memcmp(&snapshot.plate, &PlateExtents, sizeof PlateExtents) != 0) return false;
    const auto hasSizeOfNow = [](const TKeptFile& file) { return FileByteSize(file.name) == file.size; };
    const auto isAsNow = [](const TFileContent& file) { return file.bytes.empty() || ReadWholeFile(file.name) == file.bytes; };
    const auto isOldLayer = [&](const std::string& name) { return HasFile(snapshot.files, name) || FileByteSize(name) == 0; };
    if (!std::ranges::all_of(snapshot.files, hasSizeOfNow)) return false;
    if ((snapshot.flags & UndoAllLayers) && !std::ranges::all_of(FilesOf(snapshot.flags), isOldLayer)) return false;
    const auto files = ContentsOf(snapshot);
    return files.size() == snapshot.files.size() && std::ranges::all_of(files, isAsNow);
}

// Gives back what undoes this again. When it fails, the snapshot can be tried again.
std::optional<TSnapshot> Restore(TSnapshot& snapshot)
{
    auto names = FilesOf(snapshot.flags);
    for (const auto& file : snapshot.files) AddName(names, file.name);
    auto current = TakeSnapshot(snapshot.flags, names);
    if (current.files.size() < names.size()) return {};      // one can't be read, so there would be no way back

    ErrorCode = 0;
    auto files = ContentsOf(snapshot);
    if (files.size() < snapshot.files.size()) return {};
    AddConsequences(snapshot, files);
    if (ErrorCode > 0 || !ReplaceFiles(files)) return {};

    if (snapshot.selectionActive) {
        CurrentLayer = snapshot.currentLayer;
        DrawLayerButton(CurrentLayer, false);
    }
    if (HoldsDrawing(snapshot.flags)) SetSelectionActive(snapshot.selectionActive);
    if (snapshot.flags & UndoPlate) {
        PlateExtents = LastZoomExtents = snapshot.plate;
        StoreExtentsInParams();
    }
    if (snapshot.flags & UndoObjectLayer) DeleteTmrFilesWithRO();
    if (snapshot.flags & UndoTexts) DrawingTexts.readAgain();
    return current;
}

void Push(std::deque<TSnapshot>& ring, TSnapshot&& snapshot, size_t steps)
{
    ring.push_front(std::move(snapshot));
    if (ring.size() > steps) ring.pop_back();
}

// --- the relief: numbered copies on disk, 0 the newest ---

std::string UndoCopy(int number) { return "RelSichU" + std::to_string(number) + ".TMP"; }
std::string RedoCopy(int number) { return "RelSichR" + std::to_string(number) + ".TMP"; }

void MakeOlder(std::string (*copy)(int), int steps)
{
    for (int i = steps - 2; i >= 0; i--) RenameIfThere(copy(i), copy(i + 1));
}

void MakeNewer(std::string (*copy)(int), int steps)
{
    for (int i = 1; i < steps; i++) RenameIfThere(copy(i), copy(i - 1));
}

using TReliefPlates = std::deque<std::optional<TExtentsRecord>>;         // beside the copies, the newest first
TReliefPlates UndoPlates, RedoPlates;

void ExchangePlate(TReliefPlates& from, TReliefPlates& to)
{
    if (from.empty()) return to.push_front({});
    to.push_front(from.front() ? std::optional(std::exchange(PlateExtents, *from.front())) : std::nullopt);
    from.pop_front();
    if (to.front()) StoreExtentsInParams();
}

bool ExchangeRelief(std::string (*from)(int), int fromSteps, std::string (*to)(int), int toSteps)
{
    if (!FileThere(from(0))) return ErrorBox(MessageNothingThere), false;
    MakeOlder(to, toSteps);
    if (!CopyFileBytes(ReliefFileName, to(0))) return MakeNewer(to, toSteps), false;
    RenameIfThere(from(0), ReliefFileName);
    MakeNewer(from, fromSteps);
    return true;
}

}  // namespace

static void TakeUndoSnapshotOf(int flags, const std::vector<std::string>& names)
{
    int64_t size = 0;
    for (const auto& name : names) size += FileByteSize(name);
    if (size >= LargestSnapshot) {
        ShowStatusMessage("Too little storage capacity for data back-up.", 12);
        ShowStatusMessage("UnDo is not available!", 12);
        return AlertSound();
    }
    RedoRing.clear();
    Push(UndoRing, TakeSnapshot(flags, names), UndoSteps);
    SnapshotsTaken++;
}

void TakeUndoSnapshot(int flags) { TakeUndoSnapshotOf(flags, FilesOf(flags)); }

void TakeUndoSnapshotOfLayer(int layer)
{
    auto names = FilesOf(UndoCurrentLayer);
    AddName(names, LayerFileName(layer));
    TakeUndoSnapshotOf(UndoCurrentLayer, names);
}

bool RestoreUndoSnapshot(bool redo)
{
    auto& from = redo ? RedoRing : UndoRing;
    auto& to = redo ? UndoRing : RedoRing;
    CurrentCommand = CommandRestoring;
    bool restored = false;
    while (!from.empty() && ChangesNothing(from.front())) from.pop_front();
    if (from.empty()) {
        ErrorBox(MessageNothingThere);
    } else if (auto current = Restore(from.front())) {
        from.pop_front();
        Push(to, std::move(*current), redo ? UndoSteps : RedoSteps);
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
}

static constinit int ReliefSnapshots = 0;

int ReliefSnapshotsTaken() { return ReliefSnapshots; }

void TakeReliefUndoSnapshot(bool withPlate)
{
    ReliefSnapshots++;
    RedoPlates.clear();
    for (int i = 0; i < int(RedoSteps); i++) DeleteFileIfThere(RedoCopy(i));
    const auto free = FreeDiskBytes(DataFolder);
    if (free >= 0 && FileByteSize(ReliefFileName) >= free) return InfoBox(GetProgramText(5562));
    MakeOlder(UndoCopy, UndoSteps);
    CopyFileBytes(ReliefFileName, UndoCopy(0));
    UndoPlates.push_front(withPlate ? std::optional(PlateExtents) : std::nullopt);
}

void ReliefUndo()
{
    if (ExchangeRelief(UndoCopy, UndoSteps, RedoCopy, RedoSteps)) ExchangePlate(UndoPlates, RedoPlates);
}

void ReliefRedo()
{
    if (ExchangeRelief(RedoCopy, RedoSteps, UndoCopy, UndoSteps)) ExchangePlate(RedoPlates, UndoPlates);
}

void DeleteReliefUndoFiles()
{
    for (int i = 0; i < int(UndoSteps); i++) {
        DeleteFileIfThere(UndoCopy(i));
        DeleteFileIfThere(RedoCopy(i));
    }
}

// --- more memory than there is ---

static void TakeBack(int snapshots, int reliefSnapshots)
{
    for (; SnapshotsTaken > snapshots && !UndoRing.empty(); SnapshotsTaken--) {
        if (!ChangesNothing(UndoRing.front())) Restore(UndoRing.front());
        UndoRing.pop_front();
    }
    if (ReliefSnapshots > reliefSnapshots) ReliefUndo();
    CountAllLayers();
}

bool RunWithinMemory(const std::function<void()>& command)
{
    const int snapshots = SnapshotsTaken, reliefSnapshots = ReliefSnapshots, layer = CurrentLayer;
    try {
        command();
        return true;
    } catch (const std::bad_alloc&) {
    } catch (const std::length_error&) {                   // of a container that was to hold even more
    }
    ClearProgressBox();
    CurrentLayer = layer;
    TakeBack(snapshots, reliefSnapshots);
    ErrorCode = 0;
    ErrorBoxText(TextLines({6426, 6427}));
    return false;
}
