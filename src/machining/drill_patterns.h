// Holes without a drawing: one, on a circle, in rows, on the plate, along the selection.
#pragma once
#include "services/vector_records.h"

void DrillRowCommand();                       // 801

// Each gives the places in the order in which they are drilled.
TVectorArray HolesOnCircle(const TVectorRecord& centre, int count, float startAngle, float diameter);     // degrees

enum TRowDirection { RowsToRight = 1, RowsToLeft = 2, RowsToAndFro = 3 };
enum TRowOrder { RowsDownwards = 1, RowsUpwards = 2 };
struct THoleMatrix {
    int columns = 1, rows = 1;
    float dx = 1, dy = 1;
    float shiftPercent = 0;                   // of dx, from each row to the next; what is pushed out is left out
    int direction = RowsToAndFro, order = RowsUpwards;
};
TVectorArray HolesInMatrix(const TVectorRecord& first, const THoleMatrix& matrix);
