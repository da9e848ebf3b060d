// The commands that put lines beside the selected ones into the current layer. When no line comes out, the selection
// goes back to its layer, whatever was to become of it.
#pragma once

void RunMillPathMenu();                       // 51
void RunToolRadiusCorrectionMenu();           // 56: outlines of a width around lines
void RepeatOffsetContours();                  // 70: one after the other, until the user says no
void OutlineVectors(int flags);               // 71 to 73; TOutlineFlags
void OutlineVectorsSecondKind();              // 74
void OffsetInSteps();                         // 704
void RunToolRadiusCorrection2DMenu();         // 705: closed contours, outwards or inwards
void RunOffsetLeftRightMenu();                // 711
