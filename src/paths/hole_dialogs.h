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

// Each element is a hole in its middle, and the first that is no mere point proposes its size.
std::vector<TVectorArray> HolesAmong(const TVectorArray& elements);            // lines whose ends meet are one
TVectorArray HoleCentres(const TVectorArray& elements);                        // each place once: a circle may have its centre point
float DrawnDiameter(const TVectorArray& elements);                             // 0: there are only points

void EditCutOutSettings();                     // of TCutOutParams, all of them
void EditDrillRowSettings();
void EditHoleSettings();
