#include "relief/relief_results.h"

#include "relief/relief_file.h"
#include "relief/relief_grid.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/extents.h"
#include "store/layer_files.h"

static std::string_view NoteOf(TReliefResult result)
{
    constexpr std::string_view notes[] = {
        ReliefOfObjectsFile, ReliefOfPathsFile, ReliefOfPathsFile, ReliefOfPhotoFile, ReliefOfPhotoFile, "RELSAVED.SUM",
        "RELCUT.SUM", "RELCUT.SUM", "RELOLD.SUM",
    };
    return notes[result];
}

// Cells, spacings, place and height step. The rest of the header tells where the relief was saved, and the like.
std::string ReliefChecksum()
{
    const auto h = ReadCurrentReliefHeader();
    const float shape[] = {float(h.Rows), float(h.Columns), h.SpacingX, h.SpacingY, h.ZFactor, h.OriginX, h.OriginY};
    const auto file = ReadWholeFile(ReliefFileName);
    return ChecksumOf({reinterpret_cast<const char*>(shape), sizeof shape}) + ' ' + ChecksumOf(std::string_view(file).substr(std::min(file.size(), sizeof h)));
}

static std::string KindOfNote(TReliefResult result) { return std::to_string(result) + ':'; }

std::string NoteOfStamp(std::string_view source) { return KindOfNote(PathsOfStamp) + ' ' + ChecksumOf(source); }

static std::string NoteNow(TReliefResult result, std::string_view file)
{
    const auto note = result == PathsOfStamp ? NoteOfStamp(ReadWholeFile(StampSourceFile)) : KindOfNote(result) + ' ' + ReliefChecksum();
    return file.empty() ? note : note + ' ' + ChecksumOfFile(file) + '\n' + std::string(file);
}

void NoteReliefOf(TReliefResult result, std::string_view file)
{
    WriteWholeFile(NoteOf(result), NoteNow(result, file));
    if (result == PathsOfStamp) CopyFileBytes(StampSourceFile, StampedFile);
}

std::vector<std::string> FilesOfStamp()
{
    std::vector<std::string> files{std::string(StampedFile)};
    for (int layer = 0; layer < 16; layer++) files.push_back(WLayerFileName(layer));
    return files;
}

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

static int TextOfChange(TReliefResult result)
{
    constexpr int reliefChanged = 6700, pictureChanged = 6760, otherContours = 6761;
    return result == PathsOfPhoto ? pictureChanged : result == PathsOfStamp ? otherContours : reliefChanged;
}

// Where it rises: beside that, another relief may have been made since.
static bool RisesAround(const TVectorRecord& place)
{
    const auto relief = LoadReliefGridAsWork(ReliefFileName);
    TExtents3D box;
    for (int row = 0; row < relief.rows(); row++)
        for (int column = 0; column < relief.columns(); column++)
            if (const int16_t cell = relief.at(row, column); !IsEmptyCell(cell) && cell > relief.header.RawMin)
                WidenExtentsXY(box, {KindPoint, float(XOfColumn(relief.header, column)), float(YOfRow(relief.header, row))});
    return place.x > box.min.x && place.x < box.max.x && place.y > box.min.y && place.y < box.max.y;
}

int ChangeSince(std::string_view note, const TVectorRecord& place)
{
    for (const auto result : {PathsOfRelief, PathsOnRelief, PathsOfPhoto})
        if (note.starts_with(KindOfNote(result)) && note != NoteNow(result, "") && RisesAround(place)) return TextOfChange(result);
    return 0;
}

bool RequireFittingPaths(TReliefResult result)
{
    constexpr int textMakeAnew = 6701;
    if (FitsRelief(result)) return true;
    ErrorBoxText(TextLines({TextOfChange(result), textMakeAnew}));
    return false;
}
