// Single points of the drawing, or all in a box that the user drags: moved, deleted, aligned, given a depth.
#pragma once
#include <optional>

#include "services/vector_records.h"

void AlignPoint();                            // 612
void DeletePoint();                           // 613
void MovePoint();                             // 618
void DeleteVector();                          // 619
void EditPickedVector();                      // 627, depth
void ReverseActiveContours();                 // 55, the selection's

// Right after a click was taken as a point: does the user go on and drag a box from there? Nothing: it was a click.
std::optional<TExtentsRecord> DragBoxFromPoint(const TVectorRecord& point);
