#include "store/file_changes.h"

#include <algorithm>
#include <set>

#include "platform/exact_paths.h"
#include "platform/files.h"
#include "services/file_handles.h"
#include "services/whole_files.h"
#include "store/layer_files.h"

namespace {

constexpr std::string_view NoteFile = "VekNeu.DAT";

bool WriteNote(std::string_view lines)
{
    auto out = WriteNewFile(NoteFile);
    Put(out, lines);
    return FinishFile(out, false);
}

// From the moment the note is there, the new files count. It has a line for each path; those that get new contents come
// first. Until all is done, the new contents and the old ones lie beside the path, under names with the line's number.
enum TChangeKind : char { Replaced = '+', Removed = '-' };
struct TChange { char kind; std::string path, coming, before; };

std::string PathFromHere(const std::string& path)          // so that the note is right in a copy of the folder, too
{
    const auto here = path.starts_with('/') ? SystemPath(ExpandPath("")) : std::string();
    return path.starts_with(here) ? path.substr(here.size()) : path;
}

TChange ChangeOf(char kind, const std::string& path, size_t line)
{
    const auto beside = path.substr(0, path.rfind('/') + 1) + std::string(ScratchPrefix);
    return {kind, path, beside + "-next" + std::to_string(line), beside + "-old" + std::to_string(line)};
}

bool TakePlace(const TChange& change)                     // again after a crash: what is done already is skipped
{
    auto status = KeepPath(change.path, change.before);
    if (status == StatusDone || status == StatusFileNotFound)
        status = change.kind == Removed ? RemovePath(change.path) : RenamePath(change.coming, change.path);
    return status == StatusFileNotFound || CheckIOResult(status, ErrorRename, " -> ReNameFile()", NameOfPath(change.path));
}

bool GoBack(const TChange& change)                        // a crash in here, and the next start goes forward again
{
    if (change.kind == Replaced) KeepPath(change.path, change.coming);
    auto status = RenamePath(change.before, change.path);
    if (status == StatusFileNotFound) status = RemovePath(change.path);      // it was new
    return status == StatusDone || status == StatusFileNotFound;
}

std::vector<TChange> HalfDone;                            // of a step that was refused, as long as its disk takes nothing back either

bool TakePlaces(const std::vector<TChange>& changes)
{
    const auto refused = std::ranges::find_if_not(changes, TakePlace);
    const bool done = refused == changes.end();
    if (!done) HalfDone.assign(changes.begin(), refused);
    if (!TakeBackHalfDone()) return false;
    for (const auto& change : changes) RemovePath(change.before);
    DeleteFileIfThere(NoteFile);
    return done;
}

void RemoveComing(const std::vector<TChange>& changes)
{
    if (!HalfDone.empty()) return;            // a start would go forward with them
    for (const auto& change : changes)
        if (change.kind == Replaced) RemovePath(change.coming);
}

}  // namespace

TFileContent VectorsAs(std::string_view name, const TVectorArray& records)
{
    return {std::string(name), std::string(BytesOf(records))};
}

bool TakeBackHalfDone()
{
    if (HalfDone.empty()) return true;
    if (!FileThere(NoteFile)) return false;   // nor are the others
    while (!HalfDone.empty() && GoBack(HalfDone.back())) HalfDone.pop_back();
    if (HalfDone.empty()) DeleteFileIfThere(NoteFile);
    return HalfDone.empty();
}

bool ReplaceFiles(const std::vector<TFileContent>& files, const std::vector<std::string>& removed)
{
    if (!HalfDone.empty()) return TakeBackHalfDone(), false;             // the new contents were made of what is half done
    std::vector<TChange> changes;
    std::set<std::string> replaced;
    for (const auto& file : files) {
        changes.push_back(ChangeOf(Replaced, SystemPath(file.name), changes.size()));
        replaced.insert(changes.back().path);
    }
    for (const auto& name : removed)
        if (const auto path = SystemPath(name); !replaced.contains(path)) changes.push_back(ChangeOf(Removed, path, changes.size()));
    std::string note;
    for (const auto& change : changes) note += change.kind + PathFromHere(change.path) + '\n';

    const auto canBeKept = [](const TChange& change) {    // an older one left there must not come back
        const auto status = RemovePath(change.before);
        return status == StatusFileNotFound || CheckIOResult(status, ErrorErase, " -> Erase()", NameOfPath(change.path));
    };
    bool done = std::ranges::all_of(changes, canBeKept);
    for (size_t i = 0; i < files.size() && done; i++)
        done = !DirectoryThere(files[i].name) &&
               CheckIOResult(WriteAtPath(changes[i].coming, files[i].bytes), ErrorBlockRead, " -> BlockWrite()", files[i].name);
    done = done && WriteNote(note) && TakePlaces(changes);
    if (!done) RemoveComing(changes);
    return done;
}

bool MoveRecords(std::string_view source, const TVectorArray& staying, std::string_view target, const TVectorArray& moving)
{
    if (moving.empty()) return true;
    auto records = FileThere(target) ? ReadVectors(target) : TVectorArray();
    if (!records) return false;
    records->insert(records->end(), moving.begin(), moving.end());
    return ReplaceFiles({VectorsAs(target, *records), VectorsAs(source, staying)});
}

void FinishInterruptedChanges()
{
    if (!FileThere(NoteFile)) return;
    const auto note = ReadWholeFile(NoteFile);
    std::vector<TChange> changes;
    for (size_t at = 0, line = 0, end; (end = note.find('\n', at)) != note.npos; at = end + 1, line++) {
        const auto path = PathFromHere(note.substr(at + 1, end - at - 1));
        if (!NameInFolder("", path).empty()) changes.push_back(ChangeOf(note[at], path, line));
    }
    if (!TakePlaces(changes)) RemoveComing(changes);
}

void DeleteUnfinishedFiles(const std::string& folder)
{
    for (const auto& file : FindEntries(folder + std::string(ScratchPrefix) + '*')) DeleteFileIfThere(folder + file.name);
}
