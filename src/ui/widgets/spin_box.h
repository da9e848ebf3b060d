// A number between a minus and a plus button: clicked, held, turned with the wheel or typed.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "services/screen_region.h"
#include "ui/widgets/popup_window.h"

struct TSpinFieldRecord {
    float Value = 0, Min = 0, Max = 0, Step = 1;
    int Decimals = 3;
    std::string Text = {};                     // typed into the status line and not yet taken
    int HeldButton = 0;                        // 1 minus, 2 plus
    uint32_t RepeatStamp = 0;                  // of the last step, for HundredthsElapsed
    int RepeatInterval = 0;
    TScreenRegion StatusMinusRegion = {}, StatusPlusRegion = {};
    TScreenRegion CancelRegion = {}, OkRegion = {}, MinusRegion = {}, PlusRegion = {}, ValueRegion = {};
    int Column = 0, Row = 0;                   // of the value's text
    bool Editable = false;                     // typed in place instead of after a click
    int Result = 0;                            // the leaving code (fields.h), 0 while it runs
};

// --- one number asked in a box of its own; the value is as before after LeaveCancel ---
int RunSpinBox(std::string_view title, int column, int row, bool withTitle, float& value, float min, float max, float step, int decimals);
int AskRealValue(std::string_view title, int row, float& value, float min, float max, float step);
int AskIntegerValue(std::string_view title, int row, int32_t& value, int32_t min, int32_t max, int32_t step);
float SpinStepFor(float value);                // a step that suits the size of the number

// --- a spin control inside another window ---
void PlaceSpinControl(int column, int row, std::string_view caption, TSpinFieldRecord& spin);
void OpenSpinBox(int column, int row, bool withTitle, std::string_view title, bool buttonsActive, TSpinFieldRecord& spin, TPopupWindowRecord& window);
void OpenTitledSpinBox(int column, int row, std::string_view title, TSpinFieldRecord& spin, TPopupWindowRecord& window);
int SpinControlStep(TSpinFieldRecord& spin, bool wheelAllowed);        // one turn; returns Result
bool StepSpinValue(TSpinFieldRecord& spin, int button);                // for a held button: at once, after 0.4 s, then every 0.05 s
void ReleaseSpinButton(TSpinFieldRecord& spin);
void DrawSpinValue(const TSpinFieldRecord& spin);
void ClearWheelStep();
bool ApplyWheelStep(float& value, float step);

// --- several numbers in one window: draw it, run it, close it, update what depends on the values, until there is a result ---
struct TMultiSpinEntry {
    std::string Caption;
    float Value = 0, Min = 0, Max = 0, Step = 1;
    int Decimals = 3;
    TSpinFieldRecord Spin = {};
};
void LayOutMultiSpinWindow(int column, int rightColumn, int row, std::vector<TMultiSpinEntry>& entries, TPopupWindowRecord& window, std::string_view title);
void DrawMultiSpinWindow(std::vector<TMultiSpinEntry>& entries, TPopupWindowRecord& window, std::string_view title);
int RunMultiSpinWindow(std::vector<TMultiSpinEntry>& entries);         // 0 after a change or a wish to zoom, else LeaveNext or LeaveCancel
