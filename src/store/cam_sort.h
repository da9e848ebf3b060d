// The view of a machining order: the objects of CAMSortDat.LG1, each labelled with its place in the order.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "services/vector_records.h"

struct TCamSortEntry {
    size_t start = 0, count = 0;              // its records in the file, head included
    float x1 = 0, y1 = 0, x2 = 0, y2 = 0;
    float angle = 0;                          // of the box about its centre, radians
    std::string name;
    float referenceX = 0, referenceY = 0;
};
std::vector<TCamSortEntry> ReadCamSortObjects(std::string_view file);

extern int CamSortMarkerMode;                 // 1 first corner, 2 box centre, 3 reference point
void ShowCamSortOrder(int mode);              // ModeFileOnGrid or ModeTrackOnGrid
void ShowCamSortFile(std::string_view file, bool withNames);
