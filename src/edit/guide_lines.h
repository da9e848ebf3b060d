// What catches a point: guide lines, which lie over the drawing without an end, and the points of the drawing.
// A point that was caught has kind 10.
#pragma once
#include <span>
#include <string_view>

#include "services/vector_records.h"
#include "ui/soft_cursor.h"

inline int& SnapCatchRadius = CursorBoxHalf;              // pixels; 0: points of the drawing don't catch
enum TSnapSource : int { SnapSelection = -2, SnapCurrentLayer = -1 };     // or the number of a layer
extern int SnapCatchValue;                                // the source that the user has chosen

bool SnapToGuideLines(TVectorRecord2D& point);            // false: left where it was
bool SnapToNearestPointInFile(std::string_view file, TVectorRecord2D& point, float radius);
bool SnapToNearestElement(TVectorRecord2D& point, int source);
bool SnapPointToNearest(TVectorRecord2D& point, int source = SnapCatchValue);      // guide line or element, the nearer one; else kind 0
bool SnapWhileEdited(TVectorRecord2D& point, std::span<const TVectorRecord> currentLayer);         // of which the file has an older state
void SnapBoxToGuideLines(TExtentsRecord& box);            // moves it; its size stays
bool CursorNearGuideLine();

enum TGuideLineFunction { GuideLineMenu = 0, GuideLineNewHorizontal = 1, GuideLineNewVertical = 2, GuideLineMove = 3, GuideLineWithoutRedraw = 256 };
void RunGuideLineCommand(int function);                   // 1695 to 1698
