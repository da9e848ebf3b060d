// A text about what the layers hold: sizes, counts, tools, and how long the machine will take.
#pragma once

#include <cstdint>

struct TReportOptions {                       // what the report tells
    uint8_t Plate = 1, Total = 0, EmptyLayers = 0;
    uint8_t Extents = 1, Contours = 1, Records = 1, TextLines = 1, Characters = 1;
    uint8_t ToolName = 1, ToolData = 1, Lengths = 1;
};
static_assert(sizeof(TReportOptions) == 11);

enum TReportScope { ReportSelection = 0, ReportCurrentLayer = 1, ReportAllLayers = 3 };
void WriteLayerContentsReport(TReportScope scope, bool ask = false);         // LAYERINH.TXT, opened in the text editor
