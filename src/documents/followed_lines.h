// What a tool leaves of drawn lines that it follows.
#pragma once
#include "services/tool_record.h"
#include "services/vector_records.h"

bool IsTooThick(const TToolRecord& tool, TVectorArray lines);        // small letters close up under it, the marks of a scale run together, or it drills
bool HoldsOutline(const TVectorArray& drawn, const TToolRecord& tool = {});       // of a part or a hole
bool SpoilsOutline(const TToolRecord& tool, const TVectorArray& drawn);           // it takes its radius off the part
double StrokeWidth(const TVectorArray& letters);           // of closed ones
