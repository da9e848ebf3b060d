// Vectors as the smallest DXF file that every program reads: entities alone, on layers named by their numbers.
#pragma once
#include <string>
#include <string_view>

#include "services/vector_records.h"

enum TDxfExportOption { DxfLinesAndArcs = 1, DxfPolylines = 2 };
struct TDxfExportOptions {
    int Decimals = 4;
    int Entities = DxfLinesAndArcs;           // polylines keep the depths of their points
    int FirstLayer = 0;                       // up to the first layer marker or tool path
};
std::string WriteDxf(const TVectorArray& records, const TDxfExportOptions& options);

void ExportDxf(std::string_view file);
bool DxfKeepsDepths();                        // as its options are set
bool ExportDxfWithSavedOptions(std::string_view file, std::string_view name);
