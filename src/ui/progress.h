// The progress bar in the readout box, and texts on cells of 8 x 16 pixels.
#pragma once
#include <cstdint>
#include <string_view>

#include "ui/screen_regions.h"

extern bool ProgressDisplayOn;

void ProgressStart(int total);
void ProgressStartIfOn(int total);
void ProgressStep(int current);            // bar only
void ProgressUpdate(int current);          // bar and percentage
void ProgressTick();                       // of unknown length
void ClearProgressBox();

void DrawCellText(int x, int y, std::string_view text);
void CellLabel(int column, int row, std::string_view text, int background, int foreground, bool inverted);
void CellLabelPlain(int column, int row, std::string_view text, int background, int foreground);
void CellText(int column, int row, std::string_view text, int background, int foreground, bool inverted);
void CellBoxRGB(int column, int row, int length, TColor color);
void CellTextRGB(int column, int row, std::string_view text, TColor background, TColor foreground, bool inverted);
void CellLabelRGB(int column, int row, std::string_view text, TColor background, TColor foreground, bool inverted);
