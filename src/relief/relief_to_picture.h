// Reliefs as pictures in which brightness stands for height, and the work area as a picture. Empty cells are black.
// What fails leaves an older file of that name as it was.
#pragma once
#include "relief/relief_grid.h"

bool WriteReliefBitmap(const TReliefGrid& workGrid, std::string_view file);        // .BMP of 8 bits or .JPG, in the palette's colours
bool WriteReliefPcx(const TReliefGrid& workGrid, std::string_view file);
bool WriteReliefTiff(const TReliefGrid& workGrid, std::string_view file);          // 16 bits, not compressed
bool ReliefToTiff(const TReliefGrid& workGrid, std::string_view file);             // by the user's converter, or else as above

// Pictures of the current relief, under a name that the user chooses.
void ExportReliefBmp();
void ExportReliefPicture();
void ExportReliefPcx();
void ExportReliefTiff16();

void WorkFrameMenu();
void GreyWeightDialog();                      // for the next picture that becomes a relief
