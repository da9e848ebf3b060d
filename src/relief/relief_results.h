// What was computed knows what it was made from: by a checksum in a file beside it, so that it outlasts a restart. Nobody has
// to think of throwing away paths when the relief or the drawing changes, and undo makes them good again.
#pragma once
#include <string_view>

constexpr std::string_view StampSourceFile = "VekARH0.TMP";       // the layer with its texts, while the stamp module runs

enum TReliefResult {
    ReliefOfObjects,                          // the relief as they have left it
    PathsOfRelief, PathsOnRelief,             // in the relief path layers: they mill it, or a drawing was projected onto it
    PathsOfPhoto, PathsOfStamp,               // in the 3-D path layers
    ReliefInFile,                             // one that the user can open again
};
void NoteReliefOf(TReliefResult result, std::string_view file = {});       // made just now; the file has to stay as it is, too
void ForgetReliefOf(TReliefResult result);    // it is gone
bool HasReliefOf(TReliefResult result);       // it is the last that was made in its place
bool FitsRelief(TReliefResult result);        // and nothing that it was made from has changed since
bool RequireFittingPaths(TReliefResult result);            // before they are shown or put out; else the user is told to make them anew
