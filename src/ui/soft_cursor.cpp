#include "ui/soft_cursor.h"

#include "shell/services/not_built.h"

constinit uint8_t CursorKind{}, PrevCursorKind{}, DefaultCursorKind{};
constinit bool CursorBusy{};
constinit uint16_t CrosshairPattern{};
constinit bool CursorShown{};
constinit int CursorX{}, CursorY{};
constinit int CursorBoxHalfX{}, CursorBoxHalfY{};
constinit int CursorBoxHalf{};
constinit float ToolRadiusMM{};
constinit int ToolRadiusPx{};

void DrawSoftCursor(int, int) { NotBuilt("DrawSoftCursor"); }
void HideSoftCursor() { NotBuilt("HideSoftCursor"); }
void BuildToolCircleTable() { NotBuilt("BuildToolCircleTable"); }
void SetPointerByBusy() { NotBuilt("SetPointerByBusy"); }
void DrawCursorBox(int, int) { NotBuilt("DrawCursorBox"); }
