// Drawn elements that the output itself makes into cuts beside their lines, pockets and holes, as their milling properties say. They have the tool
// of their layer, and no path that could be judged.
#pragma once
#include "documents/known_contours.h"
#include "services/tool_record.h"
#include "services/vector_records.h"

bool HasPropertyCuts(const TVectorArray& drawn);
float RoomOfPropertyCuts(const TVectorArray& drawn);      // how wide a tool may be for them
int FaultOfToolForHoles(TToolRecord tool, const TVectorArray& drawn);  // as a text, where there is nothing else. Another tool makes them
int FaultOfHoles(TToolRecord tool, const TVectorArray& drawn, const TVectorArray& job);    // as a text: this tool can't make all of those in drawn
TVectorArray WithPartsLast(const TVectorArray& drawn);    // each after what lies in it, as it comes loose then
TKnownContours PartsIn(const TVectorArray& drawn);         // that are cut out of it
TKnownContours PocketsIn(const TVectorArray& drawn);
TKnownContours SingleLinesIn(const TVectorArray& drawn);   // without a property
