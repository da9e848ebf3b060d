// The paths of the relief on their way to the machine or into a file.
#pragma once

// False: the user chose no format, or was told why there is no output.
bool OutputReliefPaths();                     // 9926
bool ExportReliefPathLayers(bool withMenu);   // whatever the relief path layers hold; else at once in the machine's format
