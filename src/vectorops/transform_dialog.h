// The selection moved, turned, scaled, sized or slanted by numbers, about one of nine points of its box.
// The dialog opens as it was left, so that a step is repeated with two clicks.
#pragma once

void RunTransformDialog();                    // 643
void ApplyTransformDialog(bool copiesAllowed);             // without them it serves a tool, which sees to undo itself
void ResetTransformDialog();                  // for a new drawing
