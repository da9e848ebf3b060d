// The relief editor's commands for relief objects: those that create one, and those that work on the stored ones.
#pragma once

void BeginReliefObjectCommands();             // when the editor starts
bool RunReliefObjectCommand(int command);     // false: it is none of theirs
void SwitchReliefObjectLayer(int layer);      // and builds the relief of its objects
void ReliefProjectionShapeMenu();
