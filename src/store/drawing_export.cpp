#include "store/drawing_export.h"

#include "shell/services/not_built.h"

bool WriteLayersForExport(std::string_view, const TOutputLayerList&, bool) { NotBuilt("WriteLayersForExport"); return false; }
void ExportLg1(std::string_view) { NotBuilt("ExportLg1"); }
bool StripLayerMarkers(std::string_view) { NotBuilt("StripLayerMarkers"); return false; }
bool ConvertLinesForLg1(std::string_view, bool, float) { NotBuilt("ConvertLinesForLg1"); return false; }
bool NormalizePathHeadersForLg1(std::string_view, bool) { NotBuilt("NormalizePathHeadersForLg1"); return false; }
bool CopyToExportTarget(std::string_view, std::string_view) { NotBuilt("CopyToExportTarget"); return false; }
