// Where a photograph becomes tool paths: it is loaded as the current relief, prepared with the relief's commands and
// machined in one of several ways. The paths lie in 3-D path layer 0; all 3-D path layers are emptied at the start.
#pragma once

void RunPhotoCutModule(bool withHatchWizard = false);     // 9923, 1754: with a screen and a loop of its own

// From the choice of the picture to the program for one controller.
void RunPhotoHatchJob(int command);           // 1791, 1794 to 1797
void RunStoneBlastingJob();                   // 1792
