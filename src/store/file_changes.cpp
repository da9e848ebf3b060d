#include "store/file_changes.h"

#include <algorithm>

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

std::string SuccessorOf(std::string_view name) { return std::string(name) + ".NEU"; }

void TakePlaces(std::string_view note)
{
    for (size_t at = 0, end; (end = note.find('\n', at)) != note.npos; at = end + 1) {
        const auto name = note.substr(at, end - at);
        RenameIfThere(SuccessorOf(name), name);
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

bool ReplaceFiles(const std::vector<TFileContent>& files)
{
    std::string note;
    bool written = true;
    for (const auto& file : files) {
        written = written && WriteUnflushed(SuccessorOf(file.name), file.bytes);
        note += file.name + '\n';
    }
    if (written && WriteUnflushed(ReplaceNoteFile, note)) {
        TakePlaces(note);
        return true;
    }
    for (const auto& file : files) DeleteFileIfThere(SuccessorOf(file.name));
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
