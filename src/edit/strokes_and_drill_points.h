// Contours as a tool engraves them: as a hole, as a wide stroke, or ending at a distance from the next line.
#pragma once

void EditDrillHole();                         // 622
void SetStrokeWidth();                        // 624, settings of the next two
void WidenStroke();                           // 625
void ShortenStroke();                         // 626
