#include "relief/level_chooser.h"

#include "shell/services/not_built.h"

std::optional<float> ChooseReliefLevel(float, TLevelLimits, const TReliefHeader&, TReliefLevelMark) { NotBuilt("ChooseReliefLevel"); return {}; }
std::optional<TLevelBand> ChooseReliefLevelRange(TLevelBand, TLevelLimits, const TReliefHeader&) { NotBuilt("ChooseReliefLevelRange"); return {}; }
