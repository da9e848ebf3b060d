// Corners sharpened, lines trimmed where they cross, contours cut in two or replaced by plain shapes.
#pragma once

void ExtendToCorner();                        // 641
void SplitAtIntersection();                   // 660
void SplitVector();                           // 621
enum TContourShape { ShapeRectangle = 10, ShapeCircle = 11, ShapeEllipse = 12 };
void ReplaceContourByShape(TContourShape shape);       // 633, 634, 635
