// Small windows that ask for one value: a slider, a line of text, a list of tool numbers.
// The numbers that they return are the leaving codes of ui/widgets/fields.h.
#pragma once
#include <bitset>
#include <optional>
#include <string>
#include <string_view>

#include "store/tool_table.h"
#include "ui/widgets/fields.h"

struct TSliderRange {
    float Start = 0, End = 0;                  // where the slider's ends are
    float Min = 0, Max = 0;                    // what may be typed
};
// The value changes along the way: after a cancel it is where the slider left it. LeaveMiddle: to be picked in the drawing.
int EnterSliderValue(int x, int y, int width, float& value, float step, const TSliderRange& range, std::string_view caption, int height = 50);
void EnterToolValue(int row, std::string_view caption, float& value, float min, float max);     // at the work area's right edge
void EnterCoarseValue(int row, std::string_view caption, float& value, float min, float max);   // in steps of 1
int EnterValueInRange(int row, std::string_view caption, float& value, const TSliderRange& range);

struct TTextEntry {
    std::string Caption, Prompt;
    int Width = 20;                            // characters
    int Anchor = 5;                            // 1 to 9: places on the work area, from the top left corner
    std::string Allowed = {};                  // characters; empty: all
    int Kind = FieldText;
};
int EnterTextPopup(const TTextEntry& entry, std::string& text);

using TToolNumbers = std::bitset<ToolCount>;
std::optional<TToolNumbers> ParseToolNumbers(std::string_view text);       // "1,3,7-11 15"
std::optional<TToolNumbers> EnterToolNumberList(std::string_view caption, std::string_view prompt, int width, int anchor);
