// What was computed knows what it was made from: by a checksum in a file beside it, so that it outlasts a restart. Nobody has
// to think of throwing away what is old when the relief changes, and undo makes it good again.
#pragma once
#include <string>
#include <string_view>

#include "services/vector_records.h"
#include "tools/operation_list.h"

std::string ReliefChecksum();                 // of the relief at hand

enum TReliefResult {
    ReliefOfObjects,                          // the relief as they have left it
    PathsOfRelief,                            // that mill it, in the relief path layers
    ReliefInFile = 5,                         // one that the user can open again; its notes begin with this number
};
void NoteReliefOf(TReliefResult result, std::string_view file = {});       // made just now; the file has to stay as it is, too
void ForgetReliefOf(TReliefResult result);    // it is gone
bool HasReliefOf(TReliefResult result);       // it is there
bool FitsRelief(TReliefResult result);        // and nothing that it was made from has changed since

// The paths of reliefs, photographs and stamps know it by their operation, which goes with them into a layer of the drawing.
enum TPathSource { MadeFromDrawing, MadeFromRelief, MadeFromPicture };         // which lies in the relief's file, too
void RecordSource(TVectorArray& paths, TPathSource source, const TVectorArray& contours = {});       // drawn ones, if they follow any
int ChangeOfRelief(const TCamOperation& made);             // or picture, since then: the text that tells it, or 0
