// A stamp milled with several tools: pass i goes into the 3-D path layer i, the clearing into layer 10.
#pragma once
#include "machining/stamps/stamp_settings.h"
#include "store/correction_parameters.h"

void RunStampPasses();                        // 2010
bool StampPasses(const TStampParams& params); // with at least one pass. False with ErrorCode, and the layers are as they were

// Both take what PrepareStampOffsets gives, and leave what fails in ErrorCode. Having no room is no failure.
TVectorArray StampPassPath(const TPreparedOffsets& offsets, const TStampPassRow& row, const TStampParams& params);
struct TStampArea {
    bool inside = false;
    float distance = 0;                       // that the clearing keeps from the contours
    TExtentsRecord box;                       // that is cleared around them
};
TVectorArray ClearStampArea(const TPreparedOffsets& offsets, const TStampArea& area, const TStampPassRow& row, const TStampParams& params,
                            const TCorrectionParams& correction);
