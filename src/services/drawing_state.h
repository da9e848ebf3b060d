// What every module may ask about the drawing at hand. The functions of store/ keep it up to date.
#pragma once
#include <array>
#include <cstdint>
#include <string>

constexpr int LayerCount = 51;                // numbers 0 to 50; a drawing uses 0 to HighestLayer

using TLayerFlags = std::array<uint8_t, LayerCount>;

extern int CurrentLayer;                      // the layer, and with it the tool, that commands work on
extern int HighestLayer;                      // a general setting; imports may raise it
extern TLayerFlags LayerActive;               // layers that are shown, measured and exported
extern std::array<int32_t, LayerCount> LayerRecordCounts;
extern const bool& SelectionActive;           // SelectionFile holds the selection; SetSelectionActive changes it

extern std::string ReliefFileName;            // the relief at hand
extern int ReliefObjectLayer;                 // a view setting: the layer of the objects that shape it

extern int ArcResolution;                     // view settings, see store/curve_points.h; whoever borrows them puts them back
extern int CurveDivisions;                    // lines for each piece of a curve
