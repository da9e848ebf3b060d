// Slot holes, rectangles with worked corners, ellipses and rhombi from a few numbers. Each is one closed contour.
#pragma once
#include "services/vector_records.h"

#pragma pack(push, 1)
struct TSlotParams {                          // block 57; angles in degrees
    uint8_t position;                         // 1 the centre of the circle is given, 2 the middle of the slot
    float x, y;
    float length;                             // of the whole slot, or of its chord
    float width;
    float angle;                              // of a straight slot
    float radius;                             // of a curved slot's centre line
    uint8_t arc;                              // a TSlotArc
    float middleAngle, sweep, startAngle, endAngle;
};
struct TRectShapeParams {                     // block 59
    float width, height, radius;
    uint8_t reference;                        // what lies at x, y: 1 the top left corner, 5 the centre, 9 the bottom right one
    float x, y;
    float angle;                              // degrees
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
