// Contours joined end to end, closed, made longer by a point, and deleted with a click.
#pragma once

void ConnectStrokes();                        // 637
void AppendPointToContour();                  // 638
void ConnectContourEnds();                    // 629
void DeletePickedContour();                   // 640; 69 without a selection
