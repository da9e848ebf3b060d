// Paths whose contours were moved, edited or drawn anew since, or of which some are gone: they cut a part that nobody wants any more. Where nothing
// is drawn any more that is no such change, as the paths may be all that their user keeps, nor is it one when the drawing was moved, turned or scaled
// with them.
#pragma once
#include <set>
#include <span>
#include <vector>

#include "documents/known_paths.h"
#include "services/vector_records.h"

struct TOldPaths {
    std::set<int> changed;                    // layers to mill anew
    std::set<int> deleted;                    // those of the paths. Where nothing is drawn any more, no contour was deleted
    struct TPlace { int layer, number; };     // among the paths of that layer
    std::vector<TPlace> superfluous;          // all of them, or none: whatever they were made from is gone, or has new paths
    TVectorArray ways;                        // theirs, to be shown
    TVectorArray contours;                    // what those that they were made from have become
};
TOldPaths FindOldPaths(std::span<const int> layers);
void LetOldPathsGoOut();                      // their user was asked. What some of them have lost was deleted on purpose, and isn't found again
bool MayGoOutAsOld(const TMadePath& path);    // by such an answer
int ChangeOfRelief(const TVectorArray& layer);            // or of what stamps and drawings were made from, since then: the text that tells it, or 0
