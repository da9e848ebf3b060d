// What is made in a part that is cut out belongs to it: its pockets, countersinks, names, bevels and threads.
#pragma once
#include <span>

#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "store/undo.h"
#include "tools/made_paths.h"

// A part of that form which stands elsewhere in the current layer gets the same paths there: it is a copy, or was moved, turned or mirrored. Cut out with
// it, a pocket would become a window.
class TPathsAlong {
public:
    TPathsAlong();
    ~TPathsAlong();                           // takes them back, unless they stay
    void stay() { areBack = true; }

    TKnownContours finished;                  // they need no other path

protected:
    void wasChanged() { areBack = false; }

private:
    TOneUndoStep step;                        // with what is stored then
    bool areBack = true;
};

struct TPathOnWay { const TMadePath* path; TPathMap way; };
bool AreWantedThere(std::span<const TPathOnWay> paths, bool isLikely);         // asks for a part of that form
