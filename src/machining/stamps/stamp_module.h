// The screen on which the current layer becomes the paths of a stamp. They go into the 3-D path layers, and stay there afterwards.
#pragma once

void RunStampModule();                        // 9929
