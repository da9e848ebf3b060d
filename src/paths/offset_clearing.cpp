#include "paths/offset_clearing.h"

#include "shell/services/not_built.h"

constinit bool OutlineClearingRuns = false;

bool ClearWithRetry(std::string_view, float, float, int) { NotBuilt("ClearWithRetry"); return false; }
bool OffsetContourFile(std::string_view, std::string_view, float, TCorrectionParams&, int) { NotBuilt("OffsetContourFile"); return false; }
float PrecisionOfPitch(float) { NotBuilt("PrecisionOfPitch"); return 0; }
bool AppendPassMarker(std::string_view, float) { NotBuilt("AppendPassMarker"); return false; }
bool AppendClearingBoundary(std::string_view, std::string_view, const TClearingArea&, int, int) { NotBuilt("AppendClearingBoundary"); return false; }
bool ClearingPasses(std::string_view, std::string_view, std::string_view, const TClearingPasses&, const TCorrectionParams&) { NotBuilt("ClearingPasses"); return false; }
bool StampClearingPasses(std::string_view, std::string_view, std::string_view, const TClearingPasses&, TCorrectionParams&) { NotBuilt("StampClearingPasses"); return false; }
bool ClearingPassesWithRemainder(std::string_view, std::string_view, std::string_view, const TClearingPasses&, const TCorrectionParams&) { NotBuilt("ClearingPassesWithRemainder"); return false; }
bool ClearingRounds(std::string_view, const TClearingPasses&, TCorrectionParams&) { NotBuilt("ClearingRounds"); return false; }
bool ClearingRoundsWithRemainder(std::string_view, const TClearingPasses&, TCorrectionParams&) { NotBuilt("ClearingRoundsWithRemainder"); return false; }
bool ClearingRound(std::string_view, const TClearingPasses&, TCorrectionParams&) { NotBuilt("ClearingRound"); return false; }
bool ClearOutside(std::string_view, const TClearingArea&, const TOutsideClearing&, TCorrectionParams&) { NotBuilt("ClearOutside"); return false; }
bool ClearOutsideWithRemainder(std::string_view, const TClearingArea&, const TOutsideClearing&, TCorrectionParams&) { NotBuilt("ClearOutsideWithRemainder"); return false; }
bool ConcentricOffsets(std::string_view, std::string_view, const TClearingArea&, const TConcentricOffsets&, TCorrectionParams&) { NotBuilt("ConcentricOffsets"); return false; }
bool StampClearing(std::string_view, float, float, const TClearingPasses&, TCorrectionParams&) { NotBuilt("StampClearing"); return false; }
bool MillPathClearing(std::string_view, std::string_view, float, float, TCorrectionParams&, int) { NotBuilt("MillPathClearing"); return false; }
bool OutlineClearing(std::string_view, std::string_view, float, float, TCorrectionParams&, int) { NotBuilt("OutlineClearing"); return false; }
bool OutlineClearingWithRemainder(std::string_view, std::string_view, float, float, TCorrectionParams&, int) { NotBuilt("OutlineClearingWithRemainder"); return false; }
