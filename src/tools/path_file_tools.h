// The tools that the paths of a file carry: edited together, and the order of the paths by them.
#pragma once
#include <string_view>
#include <vector>

#include "services/tool_record.h"
#include "services/vector_records.h"
#include "store/path_header.h"

struct TPathTool {
    TToolRecord Tool;
    int Record = 0;                            // of kind 150; the path begins RecordsBeforeTool earlier
};
std::vector<TPathTool> CollectPathTools(const TVectorArray& records);
size_t EndOfPath(const TVectorArray& records, size_t start);            // behind its last record
std::vector<int> ShownLayersWithPaths();
bool MeansDrawing(std::string_view file);                 // asks: it holds no paths, but other layers do

// What is cut before the first path or between two has no tool: a layer without one, or lines drawn beside its paths. From first up to last.
struct TStretch { size_t first, last; };
std::vector<TStretch> StretchesWithoutTool(const TVectorArray& records);
TVectorArray WithoutToolPaths(const TVectorArray& records);        // these stretches alone

bool CheckPathTools(const TVectorArray& records);         // false: one of them is implausible, and the user was told
bool GivePathItsTool(TVectorArray& records, const TPathTool& path, const TToolRecord& tool);          // alone. True: its depth passes stay as they are
// The dialog opens at the first of these. The others get its new depth, too, if they had the same cutter and depth.
void EditPathFileTools(std::string_view name, const std::vector<int>& together = {0});
bool EditOneTool(TToolRecord& tool);

enum TToolOrder { OrderByStation = 1, OrderByStationDown = 2, OrderByName = 3, OrderReversed = 14 };   // and the menu's other lines
int ChooseToolOrderKey();                      // 0 or less: nothing chosen
void OrderPathsByTool(std::string_view name, int key);
int ChooseToolOrderAndSort(std::string_view name);          // the chosen order; 0: none
