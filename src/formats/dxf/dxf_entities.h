// Draws the entities that DXF had in its release 12, with their blocks, layers and line types. Units are taken as
// millimetres, and everything as lying in the plane of x and y. The warning names what is passed over that way.
#pragma once
#include <map>
#include <string>

#include "formats/imported.h"
#include "formats/pen.h"

struct TDxfImport {
    TImported imported;                       // its layers are numbered as in the file's table
    std::map<int, std::string> layerNames;    // of those in use
    TImportNotices notices;                   // the warning, for whoever has more to add
};

// The shift is added before the numbers become floats: a map that lies kilometres out keeps its millimetres.
TDxfImport ReadDxf(std::string_view text, TPlanePoint shift = {});
