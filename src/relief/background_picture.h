// A picture, the relief or the scan behind the drawing, to trace it.
#pragma once

void RunBackgroundPicture();                  // 1113
bool LoadBackgroundPicture();                 // asks for a file; false: the old picture stays
bool BackgroundSettingsDialog();
