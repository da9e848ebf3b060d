// Open pieces whose ends nearly meet become long paths and closed contours.
#pragma once
#include <string_view>

struct TPathJoin {
    float gap = 0.01f;                        // the farthest that two ends may lie apart
    bool keepPoints = false;                  // ends that lie 0.001 or more apart both stay
    bool show = false;
};
// One run. Returns how many chains stayed open; ErrorCode 100: too few records.
int ChainPathEnds(std::string_view source, std::string_view target, const TPathJoin& join);
int ConnectPathsIterative(std::string_view file, const TPathJoin& join, float largestGap);       // into VekAR3.TMP, with a growing gap

enum TConnectFlags { ConnectKeepsPoints = 1, ConnectWithoutCount = 2, ConnectGrowsGap = 4 };
// In place: open paths first, then the closed ones, oriented. Tells the user what failed and clears ErrorCode;
// the file then is as it was.
bool ConnectPaths(std::string_view file, int flags, bool show, float gap);
bool CloseFileContours(std::string_view file);                    // for imports: quietly, gaps up to 1 mm
bool SplitClosedAndOpenPaths(std::string_view source, std::string_view closed, std::string_view open, bool progress);

void ConnectPathsCommand();                   // 8804
void RepairLayerContours();                   // 8803
void PathCheckMenu();                         // 8801
void ClearCrossingMarks();

// Set by edit/crossing_marks.
extern bool (*MarkContourCrossingsProc)(std::string_view file, bool redraw);     // shows them; true: there are some, or it was stopped
extern bool (*ContoursCrossProc)(std::string_view file);
