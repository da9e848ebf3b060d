// What kinds of elements a vector file holds, and properties for all of them.
#pragma once
#include <string_view>

#include "services/vector_records.h"

enum TElementClass { ClosedContours = 1, SinglePoints = 2, OpenPaths = 4 };
enum TSeparateLines { LinesAreUnsuitable = 0, LinesCountAsPoints = 1, LinesIgnored = 2 };       // one is enough for no class at all
struct TElementClasses {
    int Classes = 0;                           // a sum of TElementClass
    int Object = 0;                            // the number, or the cut-out mark below 0, of the element that has one
};
TElementClasses ClassifyPathElements(std::string_view name, int separateLines);
void TellUnsuitable();                         // the selection, and whether depths are the reason
int SingleElementKind(std::string_view name);  // 1 a contour or path, 2 a point, 0 something else or more than one

// Numbers the elements that have none of this kind, and stores the line for each. False: no number is left, or a full disk.
bool AssignObjectProperty(TVectorArray& records, std::string_view code, std::string_view values);
// The same in a file. The relief that was computed last becomes that of its first element.
bool AssignObjectProperty(std::string_view name, std::string_view code, std::string_view values, bool keepReliefBackup);
