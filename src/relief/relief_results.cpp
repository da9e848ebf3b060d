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

static std::string ChecksumOf(std::string_view bytes) { return ' ' + std::to_string(std::hash<std::string_view>()(bytes)); }

// Cells, spacings, place and height step. The rest of the header tells where the relief was saved, and the like.
static std::string ReliefChecksum()
{
    const auto h = ReadCurrentReliefHeader();
    const float shape[] = {float(h.Rows), float(h.Columns), h.SpacingX, h.SpacingY, h.ZFactor, h.OriginX, h.OriginY};
    const auto file = ReadWholeFile(ReliefFileName);
    return ChecksumOf({reinterpret_cast<const char*>(shape), sizeof shape}) + ChecksumOf(std::string_view(file).substr(std::min(file.size(), sizeof h)));
}

static std::string KindOfNote(TReliefResult result) { return std::to_string(result) + ':'; }

static std::string NoteNow(TReliefResult result)
{
    return KindOfNote(result) + (result == PathsOfStamp ? ChecksumOf(ReadWholeFile(StampSourceFile)) : ReliefChecksum());
}

void NoteReliefOf(TReliefResult result) { WriteWholeFile(NoteOf(result), NoteNow(result)); }
void ForgetReliefOf(TReliefResult result) { DeleteFileIfThere(NoteOf(result)); }

bool HasReliefOf(TReliefResult result)
{
    return FileByteSize(NoteOf(result)) > 0 && ReadWholeFile(NoteOf(result)).starts_with(KindOfNote(result));
}

bool FitsRelief(TReliefResult result) { return HasReliefOf(result) && ReadWholeFile(NoteOf(result)) == NoteNow(result); }

bool RequireFittingPaths(TReliefResult result)
{
    constexpr int textReliefChanged = 6700, textMakeAnew = 6701, textPictureChanged = 6760, textOtherContours = 6761;
    if (FitsRelief(result)) return true;
    ErrorBoxText(TextLines({result == PathsOfPhoto ? textPictureChanged : result == PathsOfStamp ? textOtherContours : textReliefChanged, textMakeAnew}));
    return false;
}
