// What was made in parts is made anew with them: by its own command, as its user wanted it then, for the contours and the tool of now.
#pragma once
#include "documents/paths_along.h"

struct TPartsAnew : TPathsAlong {              // holes, pockets, countersinks, threads and edges
    TPartsAnew();
};
