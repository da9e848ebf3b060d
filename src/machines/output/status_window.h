// The window at the right edge that tells how far an output has got, and through which the user stops it.
#pragma once
#include <cstdint>

#include "machines/machine_record.h"
#include "machines/output/output_job.h"
#include "ui/widgets/popup_window.h"

struct TRunStatus {
    int Copy = 1, Copies = 1;
    int Contour = 0, Contours = 0;            // of the path
    double LengthCut = 0, TotalLength = 0;    // of the path
    double RunCut = 0, RunLength = 0;         // of all paths and copies, for the times
    float FeedXY = 0, FeedZ = 0, SpindleSpeed = 0;
};

class TRunStatusWindow {
public:
    explicit TRunStatusWindow(const TRunStatus& shown);
    ~TRunStatusWindow();
    bool UserStops();                         // cheap enough for every record; shows what has changed now and then

private:
    void Draw();
    void DrawValues();

    const TRunStatus& status;
    const uint32_t started;
    uint32_t refreshed;
    const TModalScreen modal{false};
    TPopupWindowRecord window;
};

int EstimatedSeconds(int elapsedSeconds, double share);       // for all of it; 0 while it is too early to tell
void ShowMachineSummary(const TMachineRecord& machine, const TOutputJob& job);
