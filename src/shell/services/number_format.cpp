#include "shell/services/number_format.h"

#include "shell/services/not_built.h"


std::string RealToText(int, int, double) { NotBuilt("RealToText"); return {}; }
std::string IntToText(int64_t, int) { NotBuilt("IntToText"); return {}; }
std::string ZeroPaddedLongText(int64_t, int) { NotBuilt("ZeroPaddedLongText"); return {}; }
std::string ClockTextOfSeconds(int) { NotBuilt("ClockTextOfSeconds"); return {}; }
std::string BinaryByteText(int) { NotBuilt("BinaryByteText"); return {}; }
std::string NibbleBitsText(int) { NotBuilt("NibbleBitsText"); return {}; }
std::string DateTimeText() { NotBuilt("DateTimeText"); return {}; }
void StartWorkTimer() { NotBuilt("StartWorkTimer"); }
std::string WorkTimeText() { NotBuilt("WorkTimeText"); return {}; }
std::string YesNoLetterText(char) { NotBuilt("YesNoLetterText"); return {}; }
