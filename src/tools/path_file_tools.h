// The tools that the paths of a file carry: edited together, and the order of the paths by them.
#pragma once
#include <string_view>
#include <vector>

#include "services/tool_record.h"
#include "services/vector_records.h"
#include "store/path_header.h"

struct TPathTool {
    TToolRecord Tool;
    int Record = 0;                            // its KindToolShape; the path begins RecordsBeforeTool earlier
};
std::vector<TPathTool> CollectPathTools(const TVectorArray& records);
// What is cut before the first path or between two has no tool: a layer without one, or lines drawn beside its paths. From first up to last.
struct TStretch { size_t first, last; };
std::vector<TStretch> StretchesWithoutTool(const TVectorArray& records);
TVectorArray WithoutToolPaths(const TVectorArray& records);        // these stretches alone

bool CheckPathTools(const TVectorArray& records);         // false: one of them is implausible, and the user was told
void EditPathFileTools(std::string_view name, int index = 0);      // the dialog opens at this path
bool EditOneTool(TToolRecord& tool);

enum TToolOrder { OrderByStation = 1, OrderByStationDown = 2, OrderByName = 3, OrderReversed = 14 };   // and the menu's other lines
int ChooseToolOrderKey();                      // 0 or less: nothing chosen
void OrderPathsByTool(std::string_view name, int key);
void ChooseToolOrderAndSort(std::string_view name);
