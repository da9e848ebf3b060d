// Contours cut in two, opened, closed, bridged, and given another point.
#pragma once

void SplitContour();                          // 631; across to another contour it joins the two
void SplitContourAtPoint();                   // 639
void InsertPoint();                           // 617
void ClosePickedContour();                    // 610
