// Numbered points that a dialog shows and the user moves, and heights and cells picked on the relief with the mouse.
#pragma once
#include <functional>
#include <optional>
#include <string_view>

#include "services/relief_header.h"
#include "services/vector_records.h"

constexpr int MarkerCount = 4;

void DrawNumberedMarker(const TVectorRecord& point, int color, int number, float z);        // numbers count from 0
void ShowPointerLabel(std::string_view text, std::optional<float> bar = {});     // while the pointer is in the work area; filled from 0 to 1
void ErasePointerLabel();                     // before anything is drawn where it may lie
void FreeMarkerBackgrounds();                 // after a redraw there is nothing to put back
// Clicked or typed; z stays. The snap source is -2 for the selection, -3 for the current layer. False: the point is as it was.
using TOutlineAt = std::function<TVectorArray(const TVectorRecord& point)>;        // what follows the pointer, in place of a line
bool EditMarkedPoint(TVectorRecord& point, int number, int snapSource, const TOutlineAt& outlineAt = {});
void DrawPathPointMarker(const TVectorRecord& record);

std::optional<float> PickReliefHeight(bool absolute = false);            // else above the lowest cell
std::optional<TVectorRecord> ProbeReliefHeight();         // shows the height beside the pointer until a click; the cell, with its height

struct TReliefCell { int column = 0, row = 0; bool operator==(const TReliefCell&) const = default; };
void DrawReliefPickFrame(const TReliefHeader& header, TReliefCell cell, int halfWidth, int halfHeight);      // pixels; a second call erases it
