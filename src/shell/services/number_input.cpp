#include "shell/services/number_input.h"

#include "shell/services/not_built.h"

constinit float ArcInputDiameter = 0;

TNumberRead<int> TextToInt(std::string_view) { NotBuilt("TextToInt"); return {}; }
TNumberRead<double> TextToReal(std::string_view) { NotBuilt("TextToReal"); return {}; }
TNumberRead<float> EvaluateNumberInput(std::string_view) { NotBuilt("EvaluateNumberInput"); return {}; }
std::string CopyString(std::string_view, int, int) { NotBuilt("CopyString"); return {}; }
