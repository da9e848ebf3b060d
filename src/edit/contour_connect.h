// Contours joined end to end, closed, made longer by a point, and deleted with a click.
#pragma once
#include <string_view>

void ConnectStrokes();                        // 637
void AppendPointToContour();                  // 638
void ConnectContourEnds();                    // 629
void DeletePickedContour();                   // 640; 69 without a selection

bool RisesAboveStart(std::string_view file);  // by more than 0.002 mm, as profiles may
