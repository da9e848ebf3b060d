// What lies around the contours that are machined.
#pragma once
#include <vector>

#include "services/vector_records.h"

// What is drawn and isn't machined now; some of the current layer may have been left out, too. What stays out of the output isn't on
// the plate: distributed parts lie above the originals.
std::vector<TVectorArray> OtherContours();
struct TPathAnew {                             // made while it lives: its contours may lie in any layer, and what its user has selected lies beside them
    explicit TPathAnew(const TVectorArray& selected = {});
    ~TPathAnew();
};
std::vector<TVectorArray> ClosedOnes(std::vector<TVectorArray> contours);           // also those in single lines

enum TPlace { Within, Beside };
bool LieAt(TPlace place, const std::vector<TVectorArray>& contours, const TVectorArray& shapes);        // some of them
bool LieInOutline(const TVectorArray& shapes);
