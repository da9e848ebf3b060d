#include "relief/relief_results.h"

#include "relief/relief_file.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"

static std::string_view NoteOf(TReliefResult result)
{
    constexpr std::string_view notes[] = {ReliefOfObjectsFile, ReliefOfPathsFile, ReliefOfPathsFile, ReliefOfPhotoFile, ReliefOfPhotoFile, "RELSAVED.SUM"};
    return notes[result];
}

// Cells, spacings, place and height step. The rest of the header tells where the relief was saved, and the like.
static std::string ReliefChecksum()
{
    const auto h = ReadCurrentReliefHeader();
    const float shape[] = {float(h.Rows), float(h.Columns), h.SpacingX, h.SpacingY, h.ZFactor, h.OriginX, h.OriginY};
    const auto file = ReadWholeFile(ReliefFileName);
    return ChecksumOf({reinterpret_cast<const char*>(shape), sizeof shape}) + ' ' + ChecksumOf(std::string_view(file).substr(std::min(file.size(), sizeof h)));
}

static std::string KindOfNote(TReliefResult result) { return std::to_string(result) + ':'; }

static std::string NoteNow(TReliefResult result, std::string_view file)
{
    const auto note = KindOfNote(result) + ' ' + (result == PathsOfStamp ? ChecksumOf(ReadWholeFile(StampSourceFile)) : ReliefChecksum());
    return file.empty() ? note : note + ' ' + ChecksumOfFile(file) + '\n' + std::string(file);
}

void NoteReliefOf(TReliefResult result, std::string_view file) { WriteWholeFile(NoteOf(result), NoteNow(result, file)); }
void ForgetReliefOf(TReliefResult result) { DeleteFileIfThere(NoteOf(result)); }

bool HasReliefOf(TReliefResult result)
{
    return FileByteSize(NoteOf(result)) > 0 && ReadWholeFile(NoteOf(result)).starts_with(KindOfNote(result));
}

bool FitsRelief(TReliefResult result)
{
    if (!HasReliefOf(result)) return false;
    const auto note = ReadWholeFile(NoteOf(result));
    const auto line = note.find('\n');
    return note == NoteNow(result, line == note.npos ? "" : std::string_view(note).substr(line + 1));
}

bool RequireFittingPaths(TReliefResult result)
{
    constexpr int textReliefChanged = 6700, textMakeAnew = 6701, textPictureChanged = 6760, textOtherContours = 6761;
    if (FitsRelief(result)) return true;
    ErrorBoxText(TextLines({result == PathsOfPhoto ? textPictureChanged : result == PathsOfStamp ? textOtherContours : textReliefChanged, textMakeAnew}));
    return false;
}
