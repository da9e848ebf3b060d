#include "text/text_blocks.h"

#include "shell/services/not_built.h"

constinit bool TextBlockMode = false;

void UpdateTextBlock(int, const TTextLineRecord&, int) { NotBuilt("UpdateTextBlock"); }
void PositionTextBlock(int) { NotBuilt("PositionTextBlock"); }
bool FitTextsToPlate(int, int) { NotBuilt("FitTextsToPlate"); return false; }
void DrawCurrentBlockFrame(int) { NotBuilt("DrawCurrentBlockFrame"); }
void EraseBlockFrame() { NotBuilt("EraseBlockFrame"); }
void DrawTextCaret(std::string_view) { NotBuilt("DrawTextCaret"); }
void DrawReferenceMarker(float, float) { NotBuilt("DrawReferenceMarker"); }
void DrawCurrentTextLine(int) { NotBuilt("DrawCurrentTextLine"); }
void DrawTextLineRange(int, int, int) { NotBuilt("DrawTextLineRange"); }
void RedrawTextLineRange(int, int) { NotBuilt("RedrawTextLineRange"); }
