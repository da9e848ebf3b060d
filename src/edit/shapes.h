// Slot holes, rectangles with worked corners, ellipses and rhombi from a few numbers. Each is one closed contour.
#pragma once
#include "services/vector_records.h"

#pragma pack(push, 1)
struct TSlotParams {                          // block 57; angles in degrees
    uint8_t position = 1;                     // 1 the centre of the circle is given, 2 the middle of the slot
    float x = 0, y = 0;
    float length = 50;                        // of the whole slot, or of its chord
    float width = 10;
    float angle = 0;                          // of a straight slot
    float radius = 100;                       // of a curved slot's centre line
    uint8_t arc = 1;                          // a TSlotArc
    float middleAngle = 90, sweep = 30, startAngle = 105, endAngle = 75;
};
struct TRectShapeParams {                     // block 59
    float width = 50, height = 30, radius = 5;
    uint8_t reference = 5;                    // what lies at x, y: 1 the top left corner, 5 the centre, 9 the bottom right one
    float x = 0, y = 0;
    float angle = 0;                          // degrees
};
#pragma pack(pop)
static_assert(sizeof(TSlotParams) == 42);
static_assert(sizeof(TRectShapeParams) == 25);

enum TSlotArc : uint8_t { SlotMiddleAndSweep = 1, SlotMiddleAndChord, SlotStartAndSweep, SlotStartAndEnd };
enum TCornerKind { CornersRounded = 1, CornersRoundedInwards, CornersChamfered, CornersNotched };

TVectorArray LinearSlotPoints(const TSlotParams& slot);
TVectorArray CurvedSlotPoints(const TSlotParams& slot);   // empty when the numbers give no slot
TVectorArray RoundedRectPoints(const TRectShapeParams& shape, TCornerKind corners);
TVectorArray RhombusPoints(const TRectShapeParams& shape);
TVectorArray EllipsePoints(const TRectShapeParams& shape);

// Dialogs; empty when cancelled.
TVectorArray SlotHoleMenu();
TVectorArray RoundedRectDialog(TCornerKind corners);
TVectorArray EllipseDialog();
TVectorArray RhombusDialog();
