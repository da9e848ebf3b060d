#include "relief/relief_results.h"

#include <algorithm>
#include <iterator>

#include "relief/relief_file.h"
#include "services/file_handles.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/file_contents.h"
#include "tools/path_file_tools.h"

static constexpr std::string_view WholeRelief = "RELAR0.TMR";     // also while a slab of it is machined

static std::string_view NoteOf(TReliefResult result)
{
    return result == ReliefOfObjects ? ReliefOfObjectsFile : result == PathsOfRelief ? ReliefOfPathsFile : "RELSAVED.SUM";
}

// Cells, spacings, place and height step. The rest of the header tells where the relief was saved, and the like.
std::string ReliefChecksum()
{
    const auto h = ReadReliefHeader(WholeRelief);
    const float shape[] = {float(h.Rows), float(h.Columns), h.SpacingX, h.SpacingY, h.ZFactor, h.OriginX, h.OriginY};
    const auto file = ReadWholeFile(WholeRelief);
    return ChecksumOf({reinterpret_cast<const char*>(shape), sizeof shape}) + ' ' + ChecksumOf(std::string_view(file).substr(std::min(file.size(), sizeof h)));
}

static std::string NoteNow(TReliefResult result, std::string_view file)
{
    const auto note = std::to_string(result) + ": " + ReliefChecksum();
    return file.empty() ? note : note + ' ' + ChecksumOfFile(file) + '\n' + std::string(file);
}

void NoteReliefOf(TReliefResult result, std::string_view file) { WriteWholeFile(NoteOf(result), NoteNow(result, file)); }
void ForgetReliefOf(TReliefResult result) { DeleteFileIfThere(NoteOf(result)); }

bool HasReliefOf(TReliefResult result) { return FileByteSize(NoteOf(result)) > 0; }

bool FitsRelief(TReliefResult result)
{
    if (!HasReliefOf(result)) return false;
    const auto note = ReadWholeFile(NoteOf(result));
    const auto line = note.find('\n');
    return note == NoteNow(result, line == note.npos ? "" : std::string_view(note).substr(line + 1));
}

// A letter for what it is stands before the relief's checksum.
void RecordSource(TVectorArray& paths, TPathSource source, const TVectorArray& contours)
{
    TVectorArray way;
    if (!contours.empty()) std::ranges::copy_if(paths, std::back_inserter(way), [](const auto& r) { return !IsPathHeadKind(r.kind); });
    const auto data = source == MadeFromDrawing ? "" : (source == MadeFromPicture ? 'P' : 'R') + ReliefChecksum();
    const int operation = RecordCamOperation(OperationCollected, contours, data, way);
    for (const auto& path : CollectPathTools(paths)) LinkPathToOperation(paths, size_t(path.Record), operation);
}

int ChangeOfRelief(const TCamOperation& made)
{
    constexpr int reliefChanged = 6700, pictureChanged = 6760;
    if (made.Kind != OperationCollected || made.Data.empty() || !ReliefFileHasData(WholeRelief) || made.Data.substr(1) == ReliefChecksum()) return 0;
    return made.Data[0] == 'P' ? pictureChanged : reliefChanged;
}
