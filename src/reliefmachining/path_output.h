// The paths of the relief on their way to the machine or into a file.
#pragma once

bool OutputReliefPaths();                     // 9926; false: there are none, and the user was told
void ExportReliefPathLayers(bool withMenu);   // whatever the relief path layers hold; else at once in the machine's format
