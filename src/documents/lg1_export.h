// The program's own vector files (.LG1) for machines and programs that know less than a drawing can hold.
// Every step changes the collected file; false: it couldn't be read or written.
#pragma once
#include <string_view>

void ExportLg1(std::string_view file);
bool StripLayerMarkers(std::string_view file);           // asks whether
bool ConvertLinesForLg1(std::string_view file, bool withMoves, float lift);      // separate lines for machines that know points alone
bool NormalizePathHeadersForLg1(std::string_view file, bool clearDepths);
