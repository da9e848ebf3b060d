// What is made of the current relief, or has made it, knows that relief: by a checksum in a file beside it, so that it outlasts a
// restart. Nobody has to think of throwing away paths when the relief changes, and undo makes them good again.
#pragma once

enum TReliefResult {
    ReliefOfObjects,                          // the relief as they have left it
    PathsOfRelief,                            // in the relief path layers
    PathsOfPhoto,                             // in the 3-D path layers
    ReliefInFile,                             // one that the user can open again
};
void NoteReliefOf(TReliefResult result);      // made just now
bool FitsRelief(TReliefResult result);        // false: the relief has changed since, or there is no such result
bool RequireFittingPaths(TReliefResult result);            // before they are shown or put out; else the user is told to make them anew
