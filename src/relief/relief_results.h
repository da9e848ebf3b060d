// What was computed knows what it was made from: by a checksum in a file beside it, so that it outlasts a restart. Nobody has
// to think of throwing away paths when the relief or the drawing changes, and undo makes them good again.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "services/vector_records.h"

constexpr std::string_view StampSourceFile = "VekARH0.TMP";       // the layer with its texts, while the stamp module runs
constexpr std::string_view StampedFile = "STAMPED.TMP";            // what the last stamp of this job was made from
constexpr std::string_view StampsGoneOut = "STAMPS.TMP";           // of this job: what they were made from, also mirrored
constexpr std::string_view PathsCutBefore = "RELCUT.TMP";

enum TReliefResult {
    ReliefOfObjects,                          // the relief as they have left it
    PathsOfRelief, PathsOnRelief,             // in the relief path layers: they mill it, or a drawing was projected onto it
    PathsOfPhoto, PathsOfStamp,               // in the 3-D path layers
    ReliefInFile,                             // one that the user can open again
    ReliefRoughed, ReliefMilled,              // by paths that went out, and lie in that file; a finished one is begun anew next time
    ReliefOfJobBefore,                        // it stays when a new drawing begins
};
void NoteReliefOf(TReliefResult result, std::string_view file = {});       // made just now; the file has to stay as it is, too
void ForgetReliefOf(TReliefResult result);    // it is gone
bool HasReliefOf(TReliefResult result);       // it is the last that was made in its place
bool FitsRelief(TReliefResult result);        // and nothing that it was made from has changed since
int ChangeSince(std::string_view note, const TVectorRecord& place);         // the text that tells it; 0: none there, or nobody can know
bool RequireFittingPaths(TReliefResult result);            // before they are shown or put out; else the user is told to make them anew

std::string ReliefChecksum();                 // of the current one
std::vector<std::string> FilesOfStamp();      // what it was made from, and its paths: drawings keep them
std::string NoteOfStamp(std::string_view source);          // of the first of them
