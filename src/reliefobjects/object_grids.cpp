#include "reliefobjects/object_grids.h"

#include <limits>
#include <utility>

#include "platform/files.h"
#include "services/file_handles.h"
#include "services/whole_files.h"
#include "ui/progress.h"
#include "ui/work_area.h"

namespace {

constexpr std::string_view ObjectSnapshotFile = "ROSICH.TMR";            // the grid that was previewed last

constexpr int64_t AlwaysFree = 524'288'000;

class TChecksum {
public:
    void add(std::string_view bytes) { sum = sum * 1'000'003 + std::hash<std::string_view>()(bytes); }
    template <class T>
    void add(const T* first, size_t count) { add({reinterpret_cast<const char*>(first), count * sizeof(T)}); }
    std::string text() const { return std::to_string(sum); }

private:
    size_t sum = 0;
};

// Stands for all that the heights are made from. The number and the combine mode aren't among it.
struct TFingerprint {
    std::string ofObject, ofFiles;
    bool fileAbsent = false;                  // moved, or on a stick that was taken out: what was made of it still counts

    bool fits(std::string_view kept) const { return fileAbsent ? kept.starts_with(ofObject) : kept == ofObject + ofFiles; }
};

TFingerprint Fingerprint(TReliefObject& object, const TReliefGrid& below)
{
    TPropertyValues line;
    const int mode = std::exchange(object.combineMode, CombineAdd);
    object.Values(line);
    object.combineMode = mode;

    TChecksum sum, files;
    sum.add(&object.kind, 1);
    sum.add(line.Written());
    sum.add(object.contours.data(), object.contours.size());
    sum.add(object.secondPart.data(), object.secondPart.size());
    sum.add(&PlateExtents, 1);                // what fills the area around its contours ends there
    if (object.Dependence() == OnReliefBelow) sum.add(below.cells.data(), below.cells.size());
    bool absent = false;
    for (const auto* name : line.Files()) {
        const auto file = ObjectFile(*name);
        if (file.empty()) absent = true;
        else files.add(ReadWholeFile(file));
    }
    return {sum.text() + ' ', files.text(), absent};
}

std::optional<TReliefGrid> KeptGrid(std::string_view file, const TReliefHeader& wanted, const TFingerprint& fingerprint)
{
    const auto header = ReadReliefHeader(file);
    if (!SameCells(header, wanted) || !fingerprint.fits(header.Name)) return {};
    if (FileByteSize(file) != int64_t(sizeof header + sizeof(int16_t) * header.Rows * header.Columns)) return {};
    auto grid = LoadReliefGrid(file);
    return grid.empty() ? std::nullopt : std::optional(std::move(grid));
}

void Keep(TReliefGrid& grid, std::string_view file)
{
    if (!RoomForGrids(int64_t(grid.cells.size() * sizeof(int16_t)))) return;
    UpdateGridRange(grid);
    if (!SaveReliefGrid(grid, file, false)) ErrorCode = 0;         // it is computed again next time
}

}  // namespace

int64_t BytesFreeForGrids()
{
    const int64_t free = FreeDiskBytes(DataFolder);
    return free < 0 ? std::numeric_limits<int64_t>::max() : free - AlwaysFree;
}

bool RoomForGrids(int64_t bytes) { return bytes < BytesFreeForGrids(); }

std::optional<TReliefGrid> GridOfObject(TReliefObject& object, const TReliefGrid& below, TGridKeeping keeping)
{
    ErrorCode = 0;
    object.problem.clear();
    auto header = below.header;
    header.ZOffset = 0;
    const auto fingerprint = Fingerprint(object, below);
    header.Name = fingerprint.ofObject + fingerprint.ofFiles;
    const bool asOwn = keeping == KeepAsObjects && object.number > 0;

    if (object.Dependence() != OnOtherFiles) {
        if (auto own = object.number > 0 ? KeptGrid(ReliefObjectBackupName(object.number), header, fingerprint) : std::nullopt) return own;
        if (auto previewed = KeptGrid(ObjectSnapshotFile, header, fingerprint)) {
            if (asOwn) KeepReliefObjectBackup(object.number);
            return previewed;
        }
    }
    auto grid = AllocReliefGrid(header);
    const bool computed = !grid.empty() && object.Compute(grid, below);
    ClearProgressBox();
    if (!computed || ErrorCode > 0) return {};
    grid.header = header;                     // whatever a kind has put in its place
    if (object.problem.empty()) Keep(grid, asOwn ? ReliefObjectBackupName(object.number) : std::string(ObjectSnapshotFile));
    return grid;
}
