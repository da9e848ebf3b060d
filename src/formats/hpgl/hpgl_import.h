// Plot files into the drawing: what pen n draws goes to layer n - 1. Labels, fills and scalings are not read; the user
// is told which commands were passed over.
#pragma once
#include <string_view>

#include "formats/imported.h"

TImported ReadHpgl(std::string_view text, double resolution);      // millimetres of a plotter's step

void ImportHpgl();
