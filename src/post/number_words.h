// Numbers and axis words as each controller reads them. Axis words begin with a blank.
#pragma once
#include <string>

#include "post/writer.h"

std::string FormatNcNumber(const TNcBlockWriter& nc, float value);
std::string FormatRoundedInteger(double value);
std::string FormatZeroPadded(int value, int width);

// Rounds to the last decimal that the controller gets, so that a coordinate has changed exactly when
// its printed value has.
float RoundToNcResolution(const TNcBlockWriter& nc, float value);

enum TDrawingAxis { DrawingX = 1, DrawingY = 2 };        // as in RotaryAxisChoice
bool IsRotary(const TNcBlockWriter& nc, TDrawingAxis axis);            // the work turns instead of moving

std::string RotaryAxisWord(const TNcBlockWriter& nc, float value);     // " A30"; nothing without such an axis
std::string NcXWord(const TNcBlockWriter& nc, float x);                // of a drawing X, whatever axis moves it
std::string NcYWord(const TNcBlockWriter& nc, float y);
std::string ToolChangeMWord(const TNcBlockWriter& nc);
std::string NcRadiusRegisterWord(int tool);
std::string NcPowerWord(float value);          // 0 to 1
