#include "relief/shading.h"

#include "shell/services/not_built.h"

void ShadeReliefGrid(TReliefGrid&, const TVectorRecord&) { NotBuilt("ShadeReliefGrid"); }
int16_t ShadeOfCell(const TReliefHeader&, int, int, float, float, float, const TVectorRecord&) { NotBuilt("ShadeOfCell"); return {}; }
void DrawReliefLit(std::string_view) { NotBuilt("DrawReliefLit"); }
TReliefRendering StoredRendering() { NotBuilt("StoredRendering"); return {}; }
TReliefGrid RenderRelief(TReliefGrid, const TReliefRendering&) { NotBuilt("RenderRelief"); return {}; }
bool FinishReliefCalculation(const TReliefRendering&) { NotBuilt("FinishReliefCalculation"); return {}; }
void ReliefRenderView() { NotBuilt("ReliefRenderView"); }
