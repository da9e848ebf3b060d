// What the dialogs and commands of the relief share: two contours in one work file, small texts on the screen, and
// the rows that an outline fills.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "services/vector_records.h"

bool ClearFirstRecordZ();                     // of VekAR1.TMP: the element is no object any more
bool AppendWithSeparator(std::string_view target, std::string_view source);
bool SplitAtSeparator(std::string_view source, std::string_view target);     // the way back: the target gets what was appended

float MeasureDistance();                      // between two points that the user picks; 0 when cancelled

void DrawLabelAtCell(int column, int row, std::string_view text, int textColour, int background);
void DrawTextSmall(int x, int y, std::string_view text);
void DrawTextRightAligned(int x, int y, std::string_view text);
void DrawInfoPanel(int x1, int y1, int x2, std::string_view title, int y2);
void ShowFileMessage(std::string_view file);
std::string BooleanText(int value);           // yes for 1, no for 0
std::string FormatThousands(int32_t count);   // 1.234.567

// --- outlines as rows of cells ---
void AddOutlineFrame(TVectorArray& outline, const TExtentsRecord& relief, float rowSpacing);     // so that what lies outside gets filled
struct TCellRow {
    std::span<int16_t> cells;
    float origin = 0, spacing = 1;            // x of the first cell, and from one to the next
};
void FillBetweenCrossings(const TCellRow& row, std::vector<float> crossings, int16_t value);
void FillRowSpan(const TCellRow& row, float x1, float x2, int16_t value);
