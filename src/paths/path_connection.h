// Open pieces whose ends nearly meet become long paths and closed contours.
#pragma once
#include <string_view>

#include "services/vector_records.h"

constexpr float LargestGapInContours = 1;     // between pieces that were drawn as one

struct TPathJoin {
    float gap = 0.01f;                        // the farthest that two ends may lie apart
    bool keepPoints = false;                  // of ends that lie 0.001 or more apart both stay, else from 0.005 on
    bool show = false;
    bool (*goesOn)(size_t step) = nullptr;    // false: stop, and give nothing
};
struct TChainedPaths {
    TVectorArray records;                     // only contours are left, those that were closed before come first
    std::vector<size_t> places;               // of each: the last of its pieces in the source
    int open = 0;                             // paths whose ends found nothing within the gap
};
TChainedPaths ChainPathEnds(const TVectorArray& records, const TPathJoin& join);
TChainedPaths ConnectPathsIterative(const TVectorArray& records, TPathJoin join, float largestGap);    // the nearest ends first: the gap grows

enum TConnectFlags { ConnectKeepsPoints = 1, ConnectWithoutCount = 2, ConnectGrowsGap = 4 };
// In place: open paths first, then the closed ones, oriented. Tells the user what failed and clears ErrorCode;
// the file then is as it was.
bool ConnectPaths(std::string_view file, int flags, bool show, float gap);
TVectorArray ClosedContours(const TVectorArray& records, bool (*goesOn)(size_t step) = nullptr);        // for imports: quietly, the gap grows from 0.01 mm

void ConnectPathsCommand();                   // 8804
void RepairLayerContours();                   // 8803
void PathCheckMenu();                         // 8801
void ClearCrossingMarks();
