#include "ui/progress.h"

#include "shell/services/not_built.h"

constinit bool ProgressDisplayOn{};

void ProgressStart(int) { NotBuilt("ProgressStart"); }
void ProgressStartIfOn(int) { NotBuilt("ProgressStartIfOn"); }
void ProgressShow(int) { NotBuilt("ProgressShow"); }
void ProgressStep(int) { NotBuilt("ProgressStep"); }
void ProgressUpdate(int) { NotBuilt("ProgressUpdate"); }
void ProgressSetTotal(int) { NotBuilt("ProgressSetTotal"); }
void ProgressStartRange(int, int, int) { NotBuilt("ProgressStartRange"); }
void EndProgressRange() { NotBuilt("EndProgressRange"); }
void ProgressTick() { NotBuilt("ProgressTick"); }
void ClearProgressBox() { NotBuilt("ClearProgressBox"); }
void DrawCellText(int, int, std::string_view) { NotBuilt("DrawCellText"); }
void CellLabel(int, int, std::string_view, int, int, bool) { NotBuilt("CellLabel"); }
void CellLabelPlain(int, int, std::string_view, int, int) { NotBuilt("CellLabelPlain"); }
void CellText(int, int, std::string_view, int, int, bool) { NotBuilt("CellText"); }
void CellBoxRGB(int, int, int, TColor) { NotBuilt("CellBoxRGB"); }
void CellTextRGB(int, int, std::string_view, TColor, TColor, bool) { NotBuilt("CellTextRGB"); }
void CellLabelRGB(int, int, std::string_view, TColor, TColor, bool) { NotBuilt("CellLabelRGB"); }
