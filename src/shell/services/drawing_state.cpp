#include "shell/services/drawing_state.h"

constinit int CurrentLayer = 0;
constinit int HighestLayer = 15;
constinit TLayerFlags LayerActive = [] { TLayerFlags all{}; all.fill(1); return all; }();
constinit std::array<int32_t, LayerCount> LayerRecordCounts{};
constinit bool SelectionActive = false;
constinit int ArcResolution = 26;
constinit int CurveDivisions = 10;
