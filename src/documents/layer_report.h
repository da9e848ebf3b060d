// A text about what the layers hold: sizes, counts, tools, and how long the machine will take.
#pragma once

enum TReportScope { ReportSelection = 0, ReportCurrentLayer = 1, ReportAllLayers = 3 };
void WriteLayerContentsReport(TReportScope scope, bool ask = false);         // LAYERINH.TXT, opened in the text editor
