// The drawing in millimetres (y upwards) on the work area's pixels, and the pass that every
// interactive loop runs on each turn: TrackCursor.
#pragma once
#include <cstdint>

#include "platform/canvas.h"
#include "services/vector_records.h"

extern float ScaleX, ScaleY;                                   // pixels per millimetre
extern float ViewMinX, ViewMinY, ViewMaxX, ViewMaxY;           // what the work area shows
extern int ZoomMargin;                                         // pixels left free around a zoomed box
extern TExtentsRecord LastZoomExtents;                         // whoever borrows the view puts this back too
extern float WorldPenX, WorldPenY;
extern bool PenUp;                                             // the next WorldLineTo moves to its start first
enum TDrawOp : uint8_t { DrawOpLine = 10, DrawOpMove = 11, DrawOpMovedLine = 12 };
extern uint8_t LastDrawOp;
extern TVectorRecord2D CursorWorldPos;                         // under the mouse, on the grid while it shows and catches
extern float GridX, GridY;                                     // millimetres
extern bool GridShown;
extern bool WheelZoomOn, CursorZoomAllowed;
extern int HoverHintIndex;                                     // of the menu hint that shows; -1 none

TPixel WorldToScreen(float x, float y);                         // kept within 32000 pixels
int WorldToScreenX(float x);
int WorldToScreenY(float y);
TVectorRecord2D ScreenToWorld(int x, int y);
void WorldMoveTo(float x, float y);
void WorldLineTo(float x, float y);
void WorldLineToPoint(float x, float y);                       // a line without length marks its point
struct TWorldPoint { float x = 0, y = 0; };
bool ClipSegmentToView(TWorldPoint& start, TWorldPoint& end);  // false: nothing of it shows

void ZoomToExtents(const TExtentsRecord& box);                 // and clears the work area
void ZoomAtCursor(bool inwards);
void HandleMouseWheel();
void PanAtEdge();
void DrawGrid();

void TrackCursor();                                            // mouse, one key, wheel, grid, readout, cursor
void TrackCursorQuiet();                                       // without wheel, panning and readout
TPixel LocateCursor();                                         // only CursorWorldPos

// While it lives, something in the drawing is picked: what lies under the pointer. The grid is for new points.
struct TFreeCursor {
    explicit TFreeCursor(bool picks = true);
    ~TFreeCursor();
    TFreeCursor(const TFreeCursor&) = delete;
private:
    const bool before;
};

void DrawCoordinateBox(bool withLabels);
bool CursorOverSideMenus();
