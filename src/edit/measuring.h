// Distances and places in the drawing. Nothing is changed.
#pragma once

enum TMeasurement { MeasureTwoPoints = 12, MeasureToPlate = 13 };
void MeasurePoints(TMeasurement what);        // 600, 606
void MeasureWithRubberBand();                 // 601; goes on from every click, and where it ended the time before
