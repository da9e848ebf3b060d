#include "services/drawing_state.h"

constinit int CurrentLayer = 0;
constinit int HighestLayer = 15;
constinit TLayerFlags LayerActive = [] { TLayerFlags all{}; all.fill(1); return all; }();
constinit std::array<int32_t, LayerCount> LayerRecordCounts{};
std::string ReliefFileName = "RELAR0.TMR";
constinit int ReliefObjectLayer = 15;
constinit int ArcResolution = 26;
constinit int CurveDivisions = 10;
