// The tools that a job takes from its layers: where one is missing, or can't do its work, the user is asked.
#pragma once
#include "documents/layers_to_mill.h"

bool PrepareTool(TCollection& out, int layer, const TVectorArray& drawn, bool hasTexts = false);           // false: the user wants no output
void ChangeWrongTool(const TJobFindings::TToolOfLayer& wanted);           // that would spoil the part
