#include "store/file_changes.h"

#include <algorithm>
#include <set>

#include "platform/exact_paths.h"
#include "platform/files.h"
#include "platform/text.h"
#include "services/byte_reader.h"
#include "services/file_handles.h"
#include "services/vector_arrays.h"

namespace {

constexpr std::string_view MoveNoteFile = "VekMove.DAT", ReplaceNoteFile = "VekNeu.DAT";

bool WriteUnflushed(std::string_view name, std::string_view bytes)
{
    auto out = WriteNewFile(name);
    if (out.status == StatusDone) out.status = WriteFile(out.created.file, bytes);
    return FinishFile(out, false);
}

// --- several files at once: from the moment the note is there, the new ones count ---

// The note has a line for each path. Those that get new contents come first; the successor's name has their place.
constexpr char Replaced = '+', Removed = '-';

std::string SuccessorOf(const std::string& path, size_t place)
{
    return path.substr(0, path.rfind('/') + 1) + std::string(ScratchPrefix) + "-next" + std::to_string(place);
}

void TakePlaces(std::string_view note)                    // again after a crash: what is done already is skipped
{
    for (size_t at = 0, place = 0, end; (end = note.find('\n', at)) != note.npos; at = end + 1, place++) {
        const std::string path(note.substr(at + 1, end - at - 1));
        const auto status = note[at] == Removed ? RemovePath(path) : RenamePath(SuccessorOf(path, place), path);
        if (status != StatusFileNotFound) CheckIOResult(status, ErrorRename, " -> ReNameFile()", NameOfPath(path));
    }
    DeleteFileIfThere(ReplaceNoteFile);
}

// --- moves: the source changes last and at once, so while it has its old length the move hasn't begun ---

#pragma pack(push, 1)
struct TMoveNote {                            // both files before the move
    TText<255> source, target;
    int32_t sourceCount = 0, targetCount = 0;
};
#pragma pack(pop)

void CutBack(std::string_view name, int count)            // in place: the disk may be full
{
    TRecordFile file{std::string(name)};
    if (VectorRecordCount(name) <= count || !ResetLogged(file, sizeof(TVectorRecord), ModeReadWrite)) return;
    SeekLogged(file, count);
    TruncateLogged(file);
    CloseLogged(file);
}

void UndoInterruptedMove()
{
    if (!FileThere(MoveNoteFile)) return;
    const auto bytes = ReadWholeFile(MoveNoteFile);
    TByteReader in{bytes};
    const auto note = Read<TMoveNote>(in);
    if (!in.failed && VectorRecordCount(note.source) == note.sourceCount) CutBack(note.target, note.targetCount);
    DeleteFileIfThere(MoveNoteFile);
}

}  // namespace

TFileContent VectorsAs(std::string_view name, const TVectorArray& records)
{
    return {std::string(name), {reinterpret_cast<const char*>(records.data()), records.size() * sizeof(TVectorRecord)}};
}

bool ReplaceFiles(const std::vector<TFileContent>& files, const std::vector<std::string>& removed)
{
    std::vector<std::string> paths;
    for (const auto& file : files) paths.push_back(SystemPath(file.name));
    std::string note;
    for (const auto& path : paths) note += Replaced + path + '\n';
    const std::set<std::string> replaced(paths.begin(), paths.end());
    for (const auto& name : removed)
        if (const auto path = SystemPath(name); !replaced.contains(path)) note += Removed + path + '\n';

    bool written = true;
    for (size_t i = 0; i < files.size() && written; i++)
        written = !DirectoryThere(files[i].name) && CheckIOResult(WriteAtPath(SuccessorOf(paths[i], i), files[i].bytes), ErrorBlockRead, " -> BlockWrite()", files[i].name);
    if (written && WriteUnflushed(ReplaceNoteFile, note)) {
        TakePlaces(note);
        return true;
    }
    for (size_t i = 0; i < files.size(); i++) RemovePath(SuccessorOf(paths[i], i));
    return false;
}

bool MoveRecords(std::string_view source, const TVectorArray& staying, std::string_view target, const TVectorArray& moving)
{
    if (moving.empty()) return true;
    const TMoveNote note{source, target, VectorRecordCount(source), VectorRecordCount(target)};
    if (!WriteUnflushed(MoveNoteFile, {reinterpret_cast<const char*>(&note), sizeof note})) return false;
    const bool appended = AppendVectorFile(target, moving), moved = appended && WriteVectorFile(source, staying);
    if (appended && !moved) CutBack(target, note.targetCount);
    DeleteFileIfThere(MoveNoteFile);
    return moved;
}

void FinishInterruptedChanges()
{
    UndoInterruptedMove();
    if (FileThere(ReplaceNoteFile)) TakePlaces(ReadWholeFile(ReplaceNoteFile));
}

void DeleteUnfinishedFiles(const std::string& folder)
{
    for (const auto& file : FindEntries(folder + std::string(ScratchPrefix) + '*')) DeleteFileIfThere(folder + file.name);
}
