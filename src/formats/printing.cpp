#include "formats/printing.h"

#include "shell/services/not_built.h"

void PrintDrawing() { NotBuilt("PrintDrawing"); }
void PrintFilePlain(std::string_view) { NotBuilt("PrintFilePlain"); }
void ExportPicture(std::string_view) { NotBuilt("ExportPicture"); }
void SpoolPlotFile(std::string_view) { NotBuilt("SpoolPlotFile"); }
void ChooseRolandPrinter() { NotBuilt("ChooseRolandPrinter"); }
