// The program's own vector files (.LG1, .H2R) into the layers that their markers name. The file is read and
// checked first: what returns false has changed nothing, and the user has been told.
#pragma once
#include <optional>
#include <string_view>

#include "services/vector_records.h"

bool ImportVectorFileToLayers(std::string_view name, bool open);     // open: in place of the drawing, else added to it

std::optional<TVectorArray> ReadDrawingRecords(std::string_view name);         // the same records, one layer behind the other

bool BeginsWithToolPath(const TVectorArray& records);
