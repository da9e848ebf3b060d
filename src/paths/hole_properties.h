// How the machine is to treat an element: cut out inside or outside of it, clear it, or drill a hole.
#pragma once
#include "store/object_properties.h"

// z of an element's start. Inside the cutter goes round counter-clockwise, outside clockwise, always on the left of the line.
enum TCutOutMark { MarkInside = -1, MarkOutside = -2, MarkAsPath = -4, NoMark = 0 };

void EditMachiningProperty();                  // of the selection

struct THoleOperation {
    int Kind = 0;                              // a TObjectKind
    float Values[4] = {};                      // as its property line has them: radii, half angles
};
THoleOperation HoleOperationOfElement(float startZ, const TObjectLines& lines);
bool HasHoles(const TVectorArray& elements);               // whose sizes stand in their properties
bool HoleWithinLimits(const THoleOperation& hole);         // those of its window: the line may have come with any drawing
