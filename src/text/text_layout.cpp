#include "text/text_layout.h"

#include "shell/services/not_built.h"

bool TextFramesShown;
float MeasureTextLine(const TTextStoreHeader&, TTextLineRecord&) { NotBuilt("MeasureTextLine"); return {}; }
TTextFrame LayoutTextLine(const TTextStoreHeader&, TTextLineRecord&) { NotBuilt("LayoutTextLine"); return {}; }
void WriteTextLineVectors(const TTextStoreHeader&, const TTextLineRecord&, const TTextFrame&, TVectorArray&) { NotBuilt("WriteTextLineVectors"); }
void DrawTextLineVectors(const TTextStoreHeader&, const TTextLineRecord&, const TTextFrame&) { NotBuilt("DrawTextLineVectors"); }
void DrawTextFrame(const TTextFrame&, int, int) { NotBuilt("DrawTextFrame"); }
bool TextFrameOutsideView(const TTextFrame&) { NotBuilt("TextFrameOutsideView"); return {}; }
void DrawTextStore() { NotBuilt("DrawTextStore"); }
void ConvertTextStoreToVectors(bool) { NotBuilt("ConvertTextStoreToVectors"); }
