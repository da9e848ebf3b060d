#include "relief/relief_results.h"

#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"

static std::string_view NoteOf(TReliefResult result)
{
    constexpr std::string_view notes[] = {ReliefOfObjectsFile, ReliefOfPathsFile, ReliefOfPhotoFile, "RELSAVED.SUM"};
    return notes[result];
}

static std::string ReliefChecksum() { return std::to_string(std::hash<std::string>()(ReadWholeFile(ReliefFileName))); }

void NoteReliefOf(TReliefResult result) { WriteWholeFile(NoteOf(result), ReliefChecksum()); }

bool FitsRelief(TReliefResult result)
{
    return FileByteSize(NoteOf(result)) > 0 && ReadWholeFile(NoteOf(result)) == ReliefChecksum();
}

bool RequireFittingPaths(TReliefResult result)
{
    constexpr int textChanged = 6700, textMakeAnew = 6701;
    if (FitsRelief(result)) return true;
    ErrorBoxText(TextLines({textChanged, textMakeAnew}));
    return false;
}
