// A picture, the relief or the scan behind the drawing, to trace it.
#pragma once

void RunBackgroundPicture();                  // 1113
bool LoadBackgroundPicture();                 // asks for a file, and shows it; false: the old picture stays
void BackgroundSettingsDialog();
