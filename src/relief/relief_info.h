// What the user is told about the current relief.
#pragma once
#include "relief/relief_grid.h"

void ShowReliefInfo();                        // the panel at the lower right
void ShowReliefEntryInfo();                   // stays until the screen is drawn again
void ShowReliefInfoWindow();                  // until it is closed
void OpenReliefInfoWindow();                  // beside a dialog
void OpenReliefInfoWindow(const TReliefHeader& other);     // about another relief
void CloseReliefInfoWindow();

struct TReliefMeasures { double volume = 0, area = 0; };  // above the lowest cell, and of the surface; empty cells count in neither
TReliefMeasures MeasureRelief(const TReliefGrid& grid);
void ShowReliefVolumeArea();
