// Where the commands for a plotter or a laser go, into a file or down the serial line, and the dialogs that set this up.
#pragma once
#include <string_view>

// As the settings say. After Esc the line that has begun is finished and the last words follow, which lift the pen or
// switch the beam off. False: cancelled, or the user has been told what failed.
bool OutputPlot(std::string_view lines, std::string_view lastWords);

void RunPlotterPortDialog();
void RunLaserPortDialog();
void RunPlotterSettingsDialog();
