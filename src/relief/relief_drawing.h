// Reliefs in the work area, each height in a colour of the palette's ramp, plain or lit from the upper left.
// A file that is missing or short draws nothing.
#pragma once
#include <string_view>

#include "relief/relief_grid.h"
#include "services/screen_region.h"

void InstallReliefViews();                    // at start-up: what the drawing's redraw and the 3-D path view need of the relief

void DrawCurrentRelief();                     // as the settings want it, with the vectors of its objects
void DrawReliefAsSet();                       // without them
void DrawReliefRaster();
void DrawReliefLit(std::string_view file);
void DrawReliefGrey();
void DrawReliefFileBackground(std::string_view file);
void DrawReliefBoxShadow();
void DrawReliefLegend();                      // in the menu bar: the colours that heights have as the settings want them
// A grid in memory, over the range that its header names; only the part within the box.
void DrawWorkGrid(const TReliefGrid& workGrid);
void DrawWorkGrid(const TReliefGrid& workGrid, const TExtentsRecord& box);
void DrawWorkGrid(const TReliefGrid& workGrid, const TExtentsRecord& box, bool lit);          // whatever the settings say
void DrawWorkGridGrey(const TReliefGrid& workGrid);       // as the picture that it was made of
void DrawGridInPanel(const TReliefGrid& grid, const TScreenRegion& panel);          // a pixel a cell, row 0 at the top

enum TReliefLevelMark { FlattenAbove, FlattenBelow };      // what reaches the level, or what doesn't rise above it, looks flat
void DrawReliefAtLevel(float level, TReliefLevelMark mark);
// Levels are millimetres. They include the relief's z offset while the projection is on.
float LevelOfRaw(const TReliefHeader& header, int raw);
int RawOfLevel(const TReliefHeader& header, float level);              // held within its range

void RedrawRelief();                          // in the view as it is
void ZoomToRelief();
void SetPlateToRelief();                      // without a redraw

// Around a module with a screen of its own: view, zoom and drawing mode are kept and come back.
void EnterGraphicsSubMode();
void LeaveGraphicsSubMode(int redrawMode);    // below 0: without a redraw
