// The current relief as a surface for other programs. The user's old file stays until all of the new one is there.
#pragma once
#include <optional>
#include <string_view>

#include "relief/relief_grid.h"

struct TExchangeSettings {
    int16_t ofPointImport[2] = {2, 1};
    float Tolerance = 0.01f;                  // millimetres
};
static_assert(sizeof(TExchangeSettings) == 8);

enum TReliefExportFormat { ExportStl = 0, ExportDxfFaces = 1, ExportVda = 2, ExportStlConnected = 10, ExportStlClosed = 11 };

void ExportReliefFile(TReliefExportFormat format);        // asks for the file and the tolerance
void ExportReliefGridAsDxf();                             // 3314: a face for each cell

// Of a grid in the order of a file; no cell is farther from its rectangle than the tolerance. The number of faces, or
// nothing when the user stopped it or was told that the file can't be written.
std::optional<size_t> WriteReliefSurface(const TReliefGrid& grid, std::string_view file, TReliefExportFormat format, float tolerance);
bool WriteReliefGridAsDxf(const TReliefGrid& grid, std::string_view file);
