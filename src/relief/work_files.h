// The files in which the current relief and its copies live.
#pragma once

void MakeReliefUndo();                        // sets the current relief aside; the caller then writes a new one
