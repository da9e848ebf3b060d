// The cursor that the program draws itself, with exclusive or. Whoever draws on the screen calls
// HideSoftCursor first; TrackCursor brings it back.
#pragma once
#include <cstdint>

enum TCursorKind : uint8_t {               // the highest bit marks a kind that is there for a while, as in a menu
    CursorCrosshair = 0, CursorSolidCrosshair = 1, CursorNone = 2, CursorBox = 3, CursorArrow = 4, CursorCross = 5,
    CursorRelief = 14, CursorHelp = 126, CursorDrawnArrow = 127, CursorTemporary = 128,
};

extern uint8_t CursorKind, PrevCursorKind, DefaultCursorKind;
extern bool CursorBusy;                    // an hourglass in place of the arrow
extern uint16_t CrosshairPattern;          // 0xFFFF solid, 0x3333 dotted, 0x7070 none
extern bool CursorShown;
extern int CursorX, CursorY;               // where it was drawn last
extern int CursorBoxHalfX, CursorBoxHalfY; // half sizes of the box cursor
extern int CursorBoxHalf;                  // half size of the square around the crosshair's centre, 0 none
extern float ToolRadiusMM;                 // outline of the tool around the crosshair, 0 none
extern int ToolRadiusPx;

void DrawSoftCursor(int x, int y);         // a second time at the same place erases it
void HideSoftCursor();
void BuildToolCircleTable();
void SetPointerByBusy();
