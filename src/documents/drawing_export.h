// The way out of the program: every export and machine output works on one vector file that holds the chosen layers,
// their texts as vectors and, when wanted, the tool paths of layers that have none yet.
#pragma once
#include <string_view>
#include <vector>

using TOutputLayerList = std::vector<int>;               // in output order

// With paths it is what will be cut: tool paths each with its own tool, everything else with that of its layer. Drawn lines that have a
// path stay out, and the user is asked about all that would spoil the part (output_judge.h). ErrorCode 1: stopped by the user, 100: there
// was nothing.
bool WriteLayersForExport(std::string_view target, const TOutputLayerList& layers, bool withPaths, bool asks = true);
bool WriteDrawingOfJob(std::string_view target, const TOutputLayerList& layers);       // while its paths go out, whose serial numbers stay noted
bool FailWithoutData(const TOutputLayerList& layers);      // false: they hold nothing, and the user is told when others do

// A mark in the collected file counts the chosen layers. For the program's own formats it becomes the layer's own number,
// so that its tool finds it again, and tool paths get one too.
bool MarkOwnLayers(std::string_view file);

// Serial numbers in the texts of the job that was collected last, and in those that its paths were made from, are used up when it has gone out,
// and count on at the end of the output.
void NoteExportWentOut();
void CountSerialNumbersOn();
