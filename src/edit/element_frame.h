// Measuring in the drawing, and the point where a closed contour starts.
#pragma once

enum TMeasurement { MeasureTwoPoints = 12, MeasureToPlate = 13 };
void MeasurePoints(TMeasurement what);        // 600, 606
void MeasureWithRubberBand();                 // 601; goes on from every click, and where it ended the time before
void SetContourStartPosition();               // 607
