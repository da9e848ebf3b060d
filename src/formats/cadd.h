// Macros of Generic CADD. Lines, points, circles and arcs through three points are read; lines alone are written.
// A command has its first point on its own line and each further one on the next.
#pragma once
#include <string>
#include <string_view>

#include "formats/imported.h"

TImported ReadGenericCaddMacro(std::string_view text);
std::string WriteGenericCaddMacro(const TVectorArray& records);

void ImportGenericCaddMacro();
void ExportGenericCaddMacro(std::string_view file);
