// What drilling, pockets and cut-outs ask for: their tool, target layer and sizes, and the settings they share.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "paths/cut_out_settings.h"
#include "ui/widgets/parameter_dialog.h"

struct THoleValue {
    std::string Caption;
    float& Value;
    float Min = 0, Max = 999.999f;
    bool Whole = false;
};
// A tool below 0 stands for the one of the current layer, and there is no target layer to choose. False when cancelled, and nothing has changed then.
bool RunHoleOperationWindow(std::string_view title, const TDialogPicture& picture, int& tool, int& layer, const std::vector<THoleValue>& values);

// Selected outlines around the others get no hole: they return to their layer. False: that failed.
bool LeaveOutlinesOfHoles();
// What circles that were drawn propose: their diameter, or 0 where there are none, or others among them.
float DrawnDiameter(const TVectorArray& elements);
// Of a countersink it is the outer one. Where that would leave hardly a rim, the hole was drawn.
constexpr float NarrowestSink = 1.6f, UsualSink = 2, WidestSink = 4;      // in diameters of the hole
// Asks where the drawing shows other holes than one round size, unless the user has typed one.
bool MayGetOneSize(const TVectorArray& elements, float proposed, float accepted);

void EditCutOutSettings();                     // of TCutOutParams, all of them
void EditDrillRowSettings();
void EditHoleSettings();
