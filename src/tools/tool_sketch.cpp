#include "tools/tool_sketch.h"

#include "shell/services/not_built.h"

void DrawToolSketch(int, int, int, int, const TToolRecord&, int) { NotBuilt("DrawToolSketch"); }
void DrawToolOfIndex(int, int, int, int, int) { NotBuilt("DrawToolOfIndex"); }
std::string ToolLabel(const TToolRecord&) { NotBuilt("ToolLabel"); return {}; }
