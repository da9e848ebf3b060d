// What was made in parts is made anew with them: by its own command, as its user wanted it then, for the contours and the tool of now.
#pragma once
#include <set>

#include "documents/paths_along.h"

class TPartsAnew : private TPathsAlong {       // holes, pockets, countersinks, threads and edges
public:
    TPartsAnew();                              // for other contours, before the parts are cut out anew,
    void stay();                               // and for another tool or thickness afterwards, in those that were
    using TPathsAlong::finished;

private:
    std::set<int> through;                     // operations whose depth is that of their part,
    std::set<int> deleted;                     // and those whose contours are gone
    int last = -1;                             // operation before the command
};
